import { functionTable } from '../../src/shell/functionTable.ts'

/** The client's menu functions by group, with their ids as numbers. */
export const groups = functionTable.map(({ id, title, functions }) => ({
  id,
  title,
  functions: functions.map(([id, title]): [id: number, title: string] => [Number(id), title]),
}))

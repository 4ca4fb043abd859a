import { functionTable } from '../../src/shell/functionTable.ts'

/** The client's functions by group; here every menu id is a number. */
export const groups = functionTable.map(({ id, title, functions }) => ({
  id,
  title,
  functions: functions.map(([id, title]): [id: number, title: string] => [Number(id), title]),
}))

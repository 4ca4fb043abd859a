/**
 * A table that is asked with what somebody has sent: it holds its own rows only, where any other object also has a
 * "constructor".
 */
export const codeTable = <Table extends object>(rows: Table): Table =>
  Object.assign(Object.create(null), rows)

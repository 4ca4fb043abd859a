/**
 * Creates a lookup table without a prototype, so that a key from a request, such as "constructor", finds no
 * inherited property.
 */
export const codeTable = <Table extends object>(rows: Table): Table =>
  Object.assign(Object.create(null), rows)

import type * as passes from '../../../src/features/pel/passes/records.ts'

export const pelApplyType = { new: '0', change: '1' } satisfies Record<
  keyof typeof passes.pelApplyType,
  string
>

/** The value of `STATE` while the handler has to enter the pass number. */
export const confirmation = '8'

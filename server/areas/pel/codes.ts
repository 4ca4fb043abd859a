import type * as passes from '../../../src/features/pel/passes/records.ts'

export const pelApplyType = { new: '0', change: '1' } satisfies Record<
  keyof typeof passes.pelApplyType,
  string
>

/** The stage at which the handler gives the pass its number. */
export const confirmation = '8'

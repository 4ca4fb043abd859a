import type { Code } from '@/outside/backend'

/** Something that waits at the pel service to be decided. */
export interface ApprovalItem {
  ID: Code
  STATE?: Code
  APPLYTYPE?: Code
  APPLYLEVEL?: Code
}

/** Who may be sent something to read. */
export interface Leader {
  NAME?: string
  user_id: Code
}

/** One who was chosen, as the decision names them. */
export interface ToldLeader {
  checked: true
  label: string
  value: Code
}

export interface ItemDecision {
  /** "0" passes, "1" rejects. */
  RESULT: string
  OPINION: string
  /** Where other leaders can be told: those chosen, in the order of the ticks. */
  checkOptionsOne?: ToldLeader[]
}

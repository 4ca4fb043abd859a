import type { Code } from '@/outside/backend'

/** An application that waits for a decision in the pel service. */
export interface ApprovalItem {
  ID: Code
  STATE?: Code
  APPLYTYPE?: Code
  APPLYLEVEL?: Code
}

/** A leader to whom a decided application can be sent for reading. */
export interface Leader {
  NAME?: string
  user_id: Code
}

/** A chosen leader in the format of the decision request. */
export interface ToldLeader {
  checked: true
  label: string
  value: Code
}

export interface ItemDecision {
  /** "0" passes, "1" rejects. */
  RESULT: string
  OPINION: string
  /** The leaders who get the application for reading, in the order in which the user chose them. */
  checkOptionsOne?: ToldLeader[]
}

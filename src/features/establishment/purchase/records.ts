import type { Code } from '@/outside/backend'

/** A unit asks to buy vehicles beyond its standard. */
export interface PurchaseRequest {
  orgName: string
  orgId: Code
  contactPerson: string
  contactPhone: string
  /** The vehicles that the unit has and may have, and the staff that it may have. */
  carTotalCount: string
  carEstablishmentCount: string
  personEstablishmentCount: string
  /** What is beyond the standard, and why. */
  detail: string
  applyReason: string
  /** Stored pictures. */
  applicationLetterUrl: string
  evidenceUrl: string
}

export const purchaseStatus = { waiting: 0, passed: 1, returned: 3 } as const

export interface PurchaseRow extends PurchaseRequest {
  id: Code
  processInstanceId: string
  /** The user's open task on it. */
  taskId?: string
  approvalStatus: number
  createTime: string
  /** The last decision. */
  approvalPerson?: string
  approvalAdvice?: string
  approvalResult?: number
}

/** A decision on a request, as the pel service tells it. */
export interface PurchaseOpinion {
  OVER_STANDARD_ID: Code
  APPROVALMAN: string
  /** 0: agreed. */
  RESULT: Code
  OPINION?: string
  APPROVALDATE: string
}

import type { Code } from '@/outside/backend'

/** A unit's request to buy vehicles beyond its standard. */
export interface PurchaseRequest {
  orgName: string
  orgId: Code
  contactPerson: string
  contactPhone: string
  /** Number of present vehicles, allowed vehicles and allowed staff. */
  carTotalCount: string
  carEstablishmentCount: string
  personEstablishmentCount: string
  /** What is beyond the standard, and why. */
  detail: string
  applyReason: string
  /** Paths of the uploaded pictures. */
  applicationLetterUrl: string
  evidenceUrl: string
}

export const purchaseStatus = { waiting: 0, passed: 1, returned: 3 } as const

export interface PurchaseRow extends PurchaseRequest {
  id: Code
  processInstanceId: string
  /** The user's open approval task, if any. */
  taskId?: string
  approvalStatus: number
  createTime: string
  /** The last decision. */
  approvalPerson?: string
  approvalAdvice?: string
  approvalResult?: number
}

/** A decision on a request, as the pel service returns it. */
export interface PurchaseOpinion {
  OVER_STANDARD_ID: Code
  APPROVALMAN: string
  /** 0: agreed. */
  RESULT: Code
  OPINION?: string
  APPROVALDATE: string
}

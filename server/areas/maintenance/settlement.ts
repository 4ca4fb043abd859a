/*
 * Takes an approved application through budget, settlement sheet and rating until it is closed.
 * The endpoints check access and pass the request to storeLines(), settle() or rateRepair(), which
 * test the current status with inHand() before they write. The budget lies in a table of its own
 * under the id of the application, while status, sheet and rating are fields of the application.
 * Settling turns the budget into a cost of the vehicle, so the budget can't be changed after that.
 */
import type {
  BudgetLines,
  CostLine,
  Maintenance,
  MaterialLine,
  WorkLine,
} from '../../../src/features/maintenance/records.ts'
import { type Amount, cents, product, sum } from '../../../src/kit/money.ts'
import type { Call } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { requireVisible, whoMaySee, withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { enterCost } from '../costs/costs.ts'
import { maintenances, withCurrentData } from './applications.ts'
import { costNames, maintenanceStatus } from './codes.ts'

/**
 * Holds one budget per application, with its three lists side by side.
 */
export const budgets = defineTable<BudgetLines & { bizid: string }>('maintenanceBudgets', 'bizid')

/**
 * Every budget without lines shares these arrays, so build new lists instead of changing them in
 * place.
 */
const noLines: BudgetLines = { maintenanceCostTableData: [], materialsData: [], manhourData: [] }
/**
 * An application without a budget gets an empty one, which isn't stored by this call.
 */
const budgetOf = (platform: WithTables, bizid: string) =>
  budgets(platform).find(bizid) ?? { ...noLines, bizid }

/** Returns the application if it has one of the statuses in `steps`; otherwise refuses. */
function inHand(platform: WithTables, bizid: unknown, ...steps: number[]) {
  const record = withCurrentData(platform, maintenances(platform).get(bizid))
  // The comparison is strict, so a status must be a number. The refusal also catches a second
  // request that was sent from an outdated page.
  if (!steps.includes(record.status)) throw new Refusal('该申请的状态已改变，请返回查看', 409)
  return record
}

/** Replaces the given lists of the budget, and sets the status to `awaitsSheet`. */
export function storeLines(platform: WithTables, key: unknown, lists: Partial<BudgetLines>) {
  // Accepting `awaitsSheet` too lets users correct the budget until the sheet is stored.
  const { bizid } = inHand(platform, key, maintenanceStatus.awaitsBudget, maintenanceStatus.awaitsSheet)
  const budget = { ...budgetOf(platform, bizid), ...lists }
  // The cost lines must be complete at every call, so they have to be stored before any material
  // or work lines.
  if (budget.maintenanceCostTableData.length !== costNames.length) throw new Refusal('费用预算不完整')
  if (charges(budget).some((charge) => cents(charge) < 0)) throw new Refusal('金额不正确')
  // The stated prices include cost types 3 and 4, which charges() omits. Both sums are therefore
  // checked against the limit.
  const stated = budget.maintenanceCostTableData.map(({ price }) => price)
  if ([stated, charges(budget)].some((all) => Number(sum(all)) >= 1e10)) throw new Refusal('金额过大')
  // Both writes follow all checks, so a refused budget leaves the stored lines and the status as
  // they were.
  budgets(platform).add(budget)
  maintenances(platform).change(bizid, { status: maintenanceStatus.awaitsSheet })
}

/** Returns the amounts of a budget. Omits cost types 3 and 4, the totals of the material and work lists. */
const charges = ({ maintenanceCostTableData, materialsData, manhourData }: BudgetLines): Amount[] => [
  ...maintenanceCostTableData.filter(({ costtype }) => ![3, 4].includes(costtype)).map(({ price }) => price),
  ...materialsData.map(({ price, amount }) => product(price, amount)),
  ...manhourData.map(({ unitprice, totalhour }) => product(unitprice, totalhour)),
]

type Sheet = Pick<Maintenance, 'bizid' | 'filername' | 'filerpath'>

/**
 * Picks the two fields of the sheet, so that other fields of a request body don't get into the
 * application.
 */
function sheetOf({ filername, filerpath }: Sheet) {
  if (!filerpath) throw new Refusal('附件不能为空')
  return { filername, filerpath }
}

/** Stores the settlement sheet, and books the budget as a cost of the vehicle. */
export function settle(platform: WithTables, user: User, sheet: Sheet) {
  // Settling is possible from `awaitsSheet` alone and leaves that status, so repeating it is
  // refused and doesn't book the cost again.
  const { bizid, ...record } = inHand(platform, sheet.bizid, maintenanceStatus.awaitsSheet)
  maintenances(platform).change(bizid, { ...sheetOf(sheet), status: maintenanceStatus.awaitsRating })
  // The cost takes the id of the application as its own. Its amount is calculated from the budget
  // lines: cost lines of 50 and 20.55, material of 685 and work of 40 give 795.55.
  enterCost(platform, {
    costId: bizid,
    kind: 'maintenance',
    origin: ['维保申请', bizid],
    carId: record.carid,
    payer: record.orgId,
    time: record.repairbegin,
    until: record.repairend,
    amount: sum(charges(budgetOf(platform, bizid))),
    type: String(record.ordertype),
    company: record.repaircompanyname,
    remark: record.wrongdesc,
    createby: user.userId,
  })
}

/**
 * Stores the rating and closes the application, after which none of the steps here accepts it.
 */
export function rateRepair(
  platform: WithTables,
  sent: Pick<Maintenance, 'bizid' | 'scorer' | 'scorecontent'>,
) {
  const { bizid } = inHand(platform, sent.bizid, maintenanceStatus.awaitsRating)
  const [scorer, scorecontent] = [Number(sent.scorer), String(sent.scorecontent ?? '')]
  // Rejects a missing score, which became NaN, as well as 0 and fractions such as 4.5. The text
  // '4' passes, because it was converted before.
  if (![1, 2, 3, 4, 5].includes(scorer)) throw new Refusal('请选择评分')
  maintenances(platform).change(bizid, { scorer, scorecontent, status: maintenanceStatus.closed })
}

function listed<Line>(body: Line[]) {
  if (!Array.isArray(body)) throw new Refusal('请求数据格式不正确')
  return body
}

/**
 * The permission that all writing endpoints below ask for; the lists can be read without it.
 */
const granted = '维保查询'

/** The steps after the approval: budget, settlement sheet and rating. */
export function serveSettlements(platform: Platform) {
  const { get, post, put } = platform

  const lists = {
    Costs: 'maintenanceCostTableData',
    Materials: 'materialsData',
    Worktimes: 'manhourData',
  } as const
  for (const [name, list] of Object.entries(lists)) {
    get(`/api/talMaintenance${name}List`, whoMaySee(maintenances, 'bizid.equals'), (_, { bizid }) => {
      const lines = budgetOf(platform, bizid)[list]
      // toReversed() returns a copy, so the stored order stays unchanged.
      return lines.length ? { data: lines.toReversed() } : undefined
    })
  }

  // The id of a cost line follows from application and cost type, whatever the client sent: type 7
  // gets an id that ends in '-7'.
  const costs = (lines: CostLine[]) => ({
    maintenanceCostTableData: listed(lines).map((line) => ({
      ...line,
      costid: `${line.bizid}-${line.costtype}`,
    })),
  })
  // Creating the costs starts the budget afresh: `noLines` empties the material and work lists,
  // whereas the update below keeps them.
  post(
    '/api/createTalMaintenanceCosts',
    whoMaySee(maintenances, '0.bizid', granted),
    ({ body }: Call<CostLine[]>, { bizid }) => storeLines(platform, bizid, { ...noLines, ...costs(body) }),
  )
  put(
    '/api/updateTalMaintenanceCosts',
    whoMaySee(maintenances, '0.bizid', granted),
    ({ body }: Call<CostLine[]>, { bizid }) => storeLines(platform, bizid, costs(body)),
  )

  // Serves one of the two detail lists: creating appends lines to the stored ones, updating
  // replaces the whole list.
  function serveLines(list: 'materialsData' | 'manhourData', create: string, update: string) {
    post<(MaterialLine | WorkLine)[]>(create, withPermission(granted), ({ body, user }) => {
      // An empty list contains no application id.
      if (!listed(body).length) return
      // The application is looked up here and not by whoMaySee(), because an empty list has to be
      // accepted first.
      const { bizid } = requireVisible(platform, user, maintenances, body[0].bizid)
      storeLines(platform, bizid, { [list]: [...budgetOf(platform, bizid)[list], ...body] })
    })
    // The application id isn't read from the first line here, so an empty list can still be sent
    // to remove all lines.
    put(update, whoMaySee(maintenances, 'bizid', granted), ({ body }: Call<unknown[]>, { bizid }) =>
      storeLines(platform, bizid, { [list]: listed(body) }),
    )
  }
  serveLines('materialsData', '/api/createTalMaintenanceMaterials', '/api/updateTalMaintenanceMaterials')
  serveLines('manhourData', '/api/talMaintenanceWorktimes', '/api/talMaintenanceWorktimes')

  post<Maintenance>('/api/insertAnnex', whoMaySee(maintenances, 'bizid', granted), ({ body, user }) =>
    settle(platform, user, body),
  )
  // Replaces the file of a settled application until it is rated. It bypasses settle(), which
  // would book the cost.
  post<Maintenance>('/api/updateAnnex', whoMaySee(maintenances, 'bizid', granted), ({ body }) =>
    maintenances(platform).change(
      inHand(platform, body.bizid, maintenanceStatus.awaitsRating).bizid,
      sheetOf(body),
    ),
  )
  post<Maintenance>('/api/setScore', whoMaySee(maintenances, 'bizid', granted), ({ body }) =>
    rateRepair(platform, body),
  )
}

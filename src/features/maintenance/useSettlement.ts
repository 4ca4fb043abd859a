import { computed, watch } from 'vue'
import { refuse } from '@/kit/asking/faults'
import { megabyte } from '@/kit/asking/uploads'
import { ifReadable } from '@/kit/reading/ifReadable'
import { questionAbout } from '@/kit/sending/overwriting'
import { useWrite } from '@/kit/sending/write'
import { toast } from '@/kit/showing/messages'
import { type Failure, partOf, reasonOf } from '@/outside/backend'
import {
  createBudget,
  insertAnnex,
  isPartial,
  readBudget,
  readMaintenance,
  storedAs,
  updateAnnex,
  updateBudget,
} from './api'
import {
  type Budget,
  budgetFault,
  budgetOf,
  isSameBudget,
  sentLines,
  takeBudgetChanges,
} from './budget/budget'
import { type BudgetLines, type Maintenance, maintenanceStatus } from './records'
import { unread, type useMaintenance } from './useMaintenance'

const unsaved = (reply: Failure) =>
  `${reasonOf(reply) || '提交失败'}${isPartial(reply) ? '\n费用可能只保存了一部分，请再点一次“确定”' : ''}`

export function isSheet({ type, size }: File) {
  // The uploader has its own words for a file that is too large.
  if (size > 5 * megabyte || ['image/jpeg', 'image/png', 'image/jpg'].includes(type)) return true
  toast.failed('请上传正确图片格式！')
  return false
}

/** Sends the budget of a repair, and the settlement sheet that closes it. */
export function useSettlement(maintenance: ReturnType<typeof useMaintenance>, bizid: string) {
  const write = useWrite()
  const record = computed(() => maintenance.record)

  /** What the server held when it was last read. */
  let storedSheet = ''
  let storedBudget: BudgetLines | undefined
  watch(record, (read) => (storedSheet = read?.filerpath ?? ''))
  watch(
    () => maintenance.budget,
    (read) => (storedBudget = read && sentLines(read)),
  )

  function askAbout(budget: Budget, read: BudgetLines) {
    const stored = budgetOf(read, bizid)
    const changes = questionAbout('费用预算', takeBudgetChanges(budget, storedBudget!, stored, bizid))
    storedBudget = sentLines(stored)
    const leavesSheet = !storedSheet && record.value!.filerpath
    if (!leavesSheet) return changes
    return `本次只提交费用，维修结算单需稍后重新上传。${changes ? `\n${changes}` : '是否继续？'}`
  }

  async function sendBudget() {
    const { budget } = maintenance
    if (!record.value || !budget) return unread()
    const fault = budgetFault(budget)
    if (fault) return refuse(fault, document.getElementById('total')!)
    const { status } = record.value
    async function send() {
      // An earlier try, or a colleague, may have created it.
      const now = await ifReadable(readMaintenance(bizid))
      const isFirst = (now?.status ?? status) === maintenanceStatus.awaitsBudget
      const lines = sentLines(budget!)
      return isFirst ? createBudget(lines) : updateBudget(lines, bizid)
    }
    await write(send, {
      overwrites: () => partOf(readBudget(bizid), (read) => () => askAbout(budget, read)),
      done: '提交成功',
      refused: unsaved,
      failed: unsaved,
      isDone: () => partOf(readBudget(bizid), (stored) => isSameBudget(budgetOf(stored, bizid), budget)),
    })
  }

  /** The first sheet closes the budget as it is stored, which a colleague may have changed meanwhile. */
  function beforeClosing(stored: Budget) {
    if (maintenance.budget && isSameBudget(stored, maintenance.budget)) return undefined
    const isAsOpened = storedBudget && isSameBudget(stored, storedBudget)
    const changes = isAsOpened ? '费用的修改尚未提交' : `已保存的费用合计为${stored.totalPrice}元，与本页不同`
    return `${changes}，提交附件后将不能再修改。是否继续？`
  }

  /** A sheet that a colleague has uploaded since is not replaced unseen. */
  const beforeReplacing = (path: string, { filerpath, filername }: Maintenance) =>
    filerpath && ![storedSheet, path].includes(filerpath)
      ? `维修结算单已由他人更新（${filername ?? ''}），是否以本页的附件替换？`
      : undefined

  async function sendSheet() {
    if (!record.value) return unread()
    const sent = { ...record.value }
    const { filerpath } = sent
    if (!filerpath) return refuse(filerpath === '' ? '附件不能为空' : '请上传附件！', '上传附件')
    const isDone = storedAs(sent, 'filerpath')
    if (storedSheet) {
      const failed = '附件更新失败'
      return write(() => updateAnnex(sent), {
        overwrites: () =>
          partOf(readMaintenance(bizid), (stored) => () => beforeReplacing(filerpath, stored)),
        done: '附件更新成功',
        refused: failed,
        failed,
        isDone,
        after: () => (storedSheet = filerpath),
      })
    }
    const failed = '上传附件失败'
    await write(() => insertAnnex(sent), {
      overwrites: () => partOf(readBudget(bizid), (stored) => () => beforeClosing(budgetOf(stored, bizid))),
      done: '上传附件成功',
      refused: failed,
      failed,
      isDone,
    })
  }

  return { sendBudget, sendSheet }
}

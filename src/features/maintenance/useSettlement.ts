import { computed, watch } from 'vue'
import { showFieldError } from '@/kit/asking/faults'
import { megabyte } from '@/kit/asking/uploads'
import { useScreen } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import { failureText } from '@/kit/showing/failureText'
import { agrees, toast } from '@/kit/showing/messages'
import { type Failure, isUnanswered } from '@/outside/backend'
import { createBudget, insertAnnex, isPartial, updateAnnex, updateBudget } from './api'
import { budgetFault, isSameBudget, sentLines } from './budget/budget'
import { type BudgetLines, maintenanceStatus } from './records'
import { showReadError, type useMaintenance } from './useMaintenance'

function unsaved(reply: Failure) {
  const text = failureText(reply, { refused: '提交失败', failed: '提交失败' })
  if (!isPartial(reply)) return text
  // Without a response, the next tap asks for confirmation. So the message doesn't suggest a retry.
  return `${text}\n费用可能只保存了一部分${isUnanswered(reply) ? '' : '，请再点一次“确定”'}`
}

export function isSheet({ type, size }: File) {
  // The uploader shows its own message if a file is too large.
  if (size > 5 * megabyte || ['image/jpeg', 'image/png', 'image/jpg'].includes(type)) return true
  toast.failed('请上传正确图片格式！')
  return false
}

/** Sends the budget of a repair and its settlement sheet. The first sheet makes the budget final. */
export function useSettlement(maintenance: ReturnType<typeof useMaintenance>, bizid: string) {
  const write = useWrite()
  const shown = { refresh: maintenance.readStatus, after: useScreen().goBack }
  const record = computed(() => maintenance.record)

  /** Last known data of the server. `storedBudget` is undefined if the server may have saved only a part. */
  let storedSheet = ''
  let storedBudget: BudgetLines | undefined
  let mayHaveSheet = false
  watch(record, (read) => (storedSheet = read?.filerpath ?? ''))
  watch(
    () => maintenance.budget,
    (read) => (storedBudget = read && sentLines(read)),
  )

  async function sendBudget() {
    const { budget } = maintenance
    if (!record.value || !budget) return showReadError()
    const fault = budgetFault(budget)
    if (fault) return showFieldError(fault, document.getElementById('total')!)
    const leavesSheet = !storedSheet && !mayHaveSheet && record.value.filerpath
    if (leavesSheet && !(await agrees('本次只提交费用，维修结算单需稍后重新上传。是否继续？'))) return
    const lines = sentLines(budget)
    const isFirst = record.value.status === maintenanceStatus.awaitsBudget
    async function send() {
      const reply = await (isFirst ? createBudget(lines) : updateBudget(lines, bizid))
      // The server may have saved all or a part of the budget.
      if (!reply.ok && isPartial(reply)) storedBudget = undefined
      return reply
    }
    await write(send, {
      ...shown,
      done: '提交成功',
      refused: unsaved,
      failed: unsaved,
      about: 'budget',
    })
  }

  /** Returns a warning if the stored budget, which becomes final, may be incomplete or outdated. */
  function closingDoubt() {
    const { budget } = maintenance
    if (!budget) return
    if (!storedBudget || budget.isTorn) return '费用可能未完整保存'
    if (!isSameBudget(storedBudget, budget)) return '费用的修改尚未提交'
  }

  async function sendSheet() {
    if (!record.value) return showReadError()
    const sent = { ...record.value }
    const { filerpath } = sent
    if (!filerpath) return showFieldError(filerpath === '' ? '附件不能为空' : '请上传附件！', '上传附件')
    if (storedSheet) {
      const failed = '附件更新失败'
      return write(() => updateAnnex(sent), {
        done: '附件更新成功',
        refused: failed,
        failed,
        about: 'sheet',
        isRepeatable: true,
        after: () => (storedSheet = filerpath),
      })
    }
    // The first sheet makes the budget final.
    const doubt = closingDoubt()
    if (doubt && !(await agrees(`${doubt}，提交附件后将不能再修改。是否继续？`))) return
    const failed = '上传附件失败'
    async function send() {
      const reply = await insertAnnex(sent)
      mayHaveSheet = isUnanswered(reply)
      return reply
    }
    await write(send, {
      ...shown,
      done: '上传附件成功',
      refused: failed,
      failed,
      about: 'sheet',
    })
  }

  return { sendBudget, sendSheet }
}

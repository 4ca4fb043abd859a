import { reactive, ref, shallowRef } from 'vue'
import { fetchVehicleCard, type VehicleCard } from '@/features/organisation/vehicleCard'
import { topLine } from '@/kit/write'
import { onSessionRenewed } from '@/outside/session'
import { readBudget, readMaintenance } from './api'
import { approvalResult } from './application'
import { type Budget, budgetOf } from './budget/budget'
import { type Maintenance, statusNames } from './records'

export interface ShownMaintenance extends Maintenance {
  approvalResult: string
  approvalStatus: string
}

export const unread = () => topLine.failed('获取失败！')

/** An application with all that its details show: the card of its vehicle, and its budget. */
export function useMaintenance(bizid: string) {
  const record = ref<ShownMaintenance>()
  const isAwaited = ref(true)
  const card = shallowRef<VehicleCard>()
  const budget = ref<Budget>()
  const lacksBudget = ref(false)

  async function loadRecord() {
    const reply = await readMaintenance(bizid)
    isAwaited.value = false
    if (!reply.ok) return unread()
    const { status, carid } = reply.body
    const texts = { approvalResult: approvalResult(status), approvalStatus: statusNames[status] ?? '' }
    record.value = { ...reply.body, ...texts }
    card.value = await fetchVehicleCard(carid)
  }

  async function loadBudget() {
    lacksBudget.value = false
    const reply = await readBudget(bizid)
    if (reply.ok) budget.value = budgetOf(reply.body, bizid)
    lacksBudget.value = !reply.ok
  }

  void loadRecord()
  void loadBudget()
  onSessionRenewed(() => {
    if (!record.value) void loadRecord()
    if (lacksBudget.value) void loadBudget()
  })
  return reactive({ record, isAwaited, card, budget, lacksBudget, loadBudget })
}

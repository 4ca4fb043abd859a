import { computed, reactive, ref, shallowReactive } from 'vue'
import { readVehicleCard, type VehicleCard } from '@/features/organisation/vehicleCard'
import { isAwaited, useLoaded } from '@/kit/reading/loaded'
import { toast } from '@/kit/showing/messages'
import { onSessionRenewed } from '@/outside/session'
import { readBudget, readMaintenance } from './api'
import { approvalResult } from './application'
import { type Budget, budgetOf } from './budget/budget'
import { type Maintenance, maintenanceStatusNames } from './records'

export interface ShownMaintenance extends Maintenance {
  approvalResult: string
  approvalStatus: string
}

export const showReadError = () => toast.failed('获取失败！')

const statusTexts = ({ status }: Maintenance) => ({
  approvalResult: approvalResult(status),
  approvalStatus: maintenanceStatusNames[status] ?? '',
})

/** Loads an application, the card of its vehicle, and its budget. */
export function useMaintenance(bizid: string) {
  const record = ref<ShownMaintenance>()
  const source = shallowReactive({ isLoaded: false, isLoading: Boolean(bizid), load: loadRecord })
  const card = useLoaded<VehicleCard | undefined>(undefined, () => readVehicleCard(record.value!.carid))
  const budget = ref<Budget>()
  const lacksBudget = ref(false)

  async function loadRecord() {
    source.isLoading = true
    const reply = await readMaintenance(bizid)
    Object.assign(source, { isLoaded: reply.ok, isLoading: false })
    if (!reply.ok) return showReadError()
    record.value = { ...reply.body, ...statusTexts(reply.body) }
    void card.load()
  }

  /** Updates only the labels, because `record.status` decides whether the budget is created or updated. */
  async function readStatus() {
    const reply = await readMaintenance(bizid)
    if (reply.ok) Object.assign(record.value!, statusTexts(reply.body))
  }

  async function loadBudget() {
    lacksBudget.value = false
    const reply = await readBudget(bizid)
    if (reply.ok) budget.value = budgetOf(reply.body, bizid)
    lacksBudget.value = !reply.ok
  }

  if (bizid) {
    void loadRecord()
    void loadBudget()
  }
  onSessionRenewed(() => {
    if (bizid && !record.value) void loadRecord()
    if (lacksBudget.value) void loadBudget()
  })
  return reactive({
    record,
    source,
    isAwaited: computed(() => isAwaited(source)),
    card,
    budget,
    lacksBudget,
    loadBudget,
    readStatus,
  })
}

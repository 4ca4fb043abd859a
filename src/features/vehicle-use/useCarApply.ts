import { ref, shallowRef } from 'vue'
import { toast } from '@/kit/messages'
import { listCarSends, readCarApply } from './api'
import type { CarApply, CarSend } from './request'

/** The request that a screen was opened for. `settled` tells that it has arrived or won't. */
export function useCarApply(bizid = '', failed = '数据接口异常！') {
  const request = shallowRef<CarApply>()
  const settled = ref(!bizid)

  async function load() {
    const reply = await readCarApply(bizid)
    settled.value = true
    if (reply.ok) request.value = reply.body
    else toast(failed)
  }
  if (bizid) void load()
  else toast('数据加载错误！')

  return { request, settled }
}

/** The cars sent for a request; none until they have arrived. What waits for any car at all says nothing yet. */
export function useCarSends(bizid = '') {
  const cars = ref<CarSend[]>([])
  if (!bizid) return cars
  void listCarSends(bizid).then((reply) => {
    if (reply.ok) cars.value = (reply.body.data ?? []).filter(({ carno, carModel }) => carno || carModel)
  })
  return cars
}

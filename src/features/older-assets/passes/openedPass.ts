import { computed, ref } from 'vue'
import { useRecord } from '@/kit/loaded'
import { useScreen } from '@/kit/screen'
import { partOf } from '@/outside/backend'
import { temporary } from '@/outside/storage'
import { readPass } from './api'
import { offersFor } from './passes'
import type { PassRecord, PassRow } from './records'

/** The application of the vehicle that a list has opened, and what its user may do with that one. */
export function useOpenedPass() {
  const { query } = useScreen<'checkdetail'>()
  const row = ref<PassRow>()
  const openedIn = ({ applyDetailList }: PassRecord) =>
    applyDetailList.find(({ applyDetailId }) => String(applyDetailId) === query.id)

  /** Call it after the hand-over to pickers: what came back from one stays. */
  function read() {
    return useRecord(() => readPass(query.id), {
      read: ({ data }) => {
        const found = openedIn(data)
        row.value ??= found && { ...found }
        return data
      },
      failed: '数据加载失败！',
    })
  }

  const offers = computed(() => offersFor(query.usertype, temporary.read('currentgroupid'), row.value))
  /** After a lost answer: whether the vehicle stands elsewhere by now. */
  const hasMoved = () =>
    partOf(readPass(query.id), ({ data }) => {
      const now = openedIn(data)
      return now?.flowStatus !== row.value?.flowStatus || now?.operationStatus !== row.value?.operationStatus
    })
  return { query, row, read, offers, hasMoved }
}

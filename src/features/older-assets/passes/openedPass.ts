import { computed, ref } from 'vue'
import { questionIfChanged } from '@/features/applications/readAgain'
import { type Loaded, useLoaded } from '@/kit/reading/loaded'
import { useScreen } from '@/kit/screen/screen'
import type { Lines } from '@/kit/showing/lines'
import { partOf } from '@/outside/backend'
import { temporary } from '@/outside/storage'
import { readPass } from './api'
import { leadOf, olderPassFacts, passHead, passOffers } from './passes'
import type { OlderPassRecord, OlderPassRow } from './records'

/** The application of the vehicle that a list has opened, and what its user may do with that one. */
export function useOpenedPass() {
  const { query } = useScreen<'checkdetail'>()
  const row = ref<OlderPassRow>()
  let pass: Loaded<OlderPassRecord | undefined>
  const openedIn = ({ applyDetailList: [first, ...others] = [] }: OlderPassRecord) =>
    others.length ? [first, ...others].find((row) => String(row?.applyDetailId) === query.id) : first

  /** Call it after the hand-over to pickers: what came back from one stays. */
  function read() {
    const kept = row.value
    pass = useLoaded<OlderPassRecord | undefined, { data: OlderPassRecord }>(
      undefined,
      () => readPass(query.id),
      ({ data }) => {
        const found = openedIn(data)
        row.value = kept ?? (found && { ...found })
        return data
      },
      '数据加载失败！',
    )
    if (query.id) void pass.load()
    return pass
  }

  const offers = computed(() => passOffers(query.usertype, temporary.read('currentgroupid'), row.value))
  function vehicleIn(record: OlderPassRecord): Lines {
    const opened = openedIn(record)
    return opened ? [...leadOf(opened), ...olderPassFacts(opened)] : []
  }
  const contentOf = (record: OlderPassRecord): Lines => [
    ...vehicleIn(record),
    ...passHead(record),
    ['申请函', record.applyLetterFile],
    ['申领表', record.applyFormFile],
  ]
  /** Before a decision: whether the vehicle is still applied for as it was read. */
  const isAsRead = () =>
    questionIfChanged(
      contentOf(pass.value!),
      partOf(readPass(query.id), ({ data }) => contentOf(data)),
    )
  return { query, row, read, offers, isAsRead }
}

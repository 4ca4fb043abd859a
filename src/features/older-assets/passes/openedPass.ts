/*
 * Gathers what the page of one opened vehicle pass needs: its application, its row, the permitted
 * buttons and a check for changes. The id in the query selects both the request and the row. `row`
 * and `offers` are computed from the loaded record, so they follow it whenever it changes.
 */
import { computed } from 'vue'
import { questionIfChanged } from '@/features/applications/readAgain'
import { useRecord } from '@/kit/reading/loaded'
import { useScreen } from '@/kit/screen/screen'
import type { Lines } from '@/kit/showing/lines'
import { mapBody } from '@/outside/backend'
import { temporary } from '@/outside/storage'
import { readPass } from './api'
import { leadOf, olderPassFacts, passHead, passOffers } from './passes'
import type { OlderPassRecord } from './records'

/** Loads the application of the opened vehicle, and determines which buttons the user gets. */
export function useOpenedPass() {
  const { query } = useScreen<'checkdetail'>()
  // A single vehicle is returned without comparing ids. Otherwise the ids are compared as text, so
  // that 12 matches '12'.
  const openedIn = ({ applyDetailList: [first, ...others] = [] }: OlderPassRecord) =>
    others.length ? [first, ...others].find((row) => String(row?.applyDetailId) === query.id) : first

  const pass = useRecord(query.id && (() => readPass(query.id)), {
    read: ({ data }) => data,
    failed: '数据加载失败！',
  })
  const row = computed(() => pass.value && openedIn(pass.value))
  // Until the record is loaded, `row` is `undefined` and `passOffers` offers nothing.
  const offers = computed(() => passOffers(query.usertype, temporary.read('currentgroupid'), row.value))
  function vehicleIn(record: OlderPassRecord): Lines {
    const opened = openedIn(record)
    return opened ? [...leadOf(opened), ...olderPassFacts(opened)] : []
  }
  // Used for both the loaded and the newly read record, so that their lines can be compared. A
  // field that is left out here also goes unnoticed as a change.
  const contentOf = (record: OlderPassRecord): Lines => [
    ...vehicleIn(record),
    ...passHead(record),
    ['申请函', record.applyLetterFile],
    ['申领表', record.applyFormFile],
  ]
  /** Returns a question for the user if others have changed the application since it was loaded. */
  const isAsRead = () =>
    questionIfChanged(
      contentOf(pass.value!),
      mapBody(readPass(query.id), ({ data }) => contentOf(data)),
    )
  // `isAsRead` may only be called once `pass` has a value.
  return { query, pass, row, offers, isAsRead }
}

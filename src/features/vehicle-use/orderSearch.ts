/*
 * Connects the generic search list to the trip query. The list passes the current filter and page
 * to `load`, which renames the filter's fields to query parameters and adds a flag that depends on
 * a server setting.
 */
import { useServerSetting } from '@/kit/reading/dictionary'
import { useSearchList } from '@/kit/reading/searchList'
import { findTrips, type TripSearch } from './api'

const defaultFilter = {
  unitName: '',
  orgId: '',
  orgName: '',
  leaseGroupId: '',
  leaseGroupName: '',
  startTime: '',
  endTime: '',
  carNo: '',
  driverName: '',
  isapproval: '',
  statusName: '',
  bizid: '',
}
export type OrderFilter = typeof defaultFilter

/** Filter and list of orders. `among` contains query parameters that the user can't change. */
export function useOrderSearch(preset: Partial<OrderFilter>, among: TripSearch = {}) {
  const offersGuarantee = useServerSetting('是否需要自备用车等其他用车')

  return useSearchList({
    defaultFilter,
    preset,
    pickers: ['deptSelect', 'leaseComSelect'],
    failed: '',
    // `among` is spread first, so a key that is also listed below, such as `orgId`, takes the
    // filter's value even if that is empty.
    async load(given, page, size) {
      // Without this wait, the first query could run before the setting is known and omit
      // `isOtherApplyDisplay`.
      await offersGuarantee.loaded
      return findTrips({
        ...among,
        bizid: given.bizid.trim(),
        isapproval: given.isapproval,
        orgId: given.orgId,
        orgName: given.orgName,
        assignTeam: given.leaseGroupId,
        unitName: given.unitName,
        carNo: given.carNo,
        driverName: given.driverName,
        useStartTime: given.startTime,
        useEndTime: given.endTime,
        isOtherApplyDisplay: offersGuarantee.value === '1' ? 1 : undefined,
        page,
        size,
      })
    },
  })
}

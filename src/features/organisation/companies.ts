/*
 * Requests the insurers as one plain array and the repair shops page by page.
 */
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { get } from '@/outside/backend'
import { dataWithAnyCode } from '@/outside/success'

export interface Insurer {
  id: string | number
  insuranceCompanyName: string
  insuranceCompanyAdress: string
  contactsMobile: string
}

export interface RepairShop {
  id: string | number
  repairName: string
  repairAdress: string
  contactsName: string
  contactsMobile: string
  /** 1 for a shop that may be chosen. */
  deleteflag: number
}

export const fetchInsurers = () => get<Insurer[]>('/api/getTalInsurancebyName', { success: Array.isArray })

/**
 * Callers count pages from 0 and the server from 1, so `page` 0 is requested as 1. The
 * `deleteflag.equals` filter limits the list to shops that may be chosen.
 */
export const listRepairShops = (name: string | undefined, page: number, size: number) =>
  asPage(
    get<Listed<RepairShop>>('/api/talRepairsByCriteria', {
      query: { page: page + 1, size, 'deleteflag.equals': 1, 'repairName.contains': name },
      success: dataWithAnyCode,
    }),
  )

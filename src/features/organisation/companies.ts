import { get } from '@/outside/backend'
import { dataPresent } from '@/outside/success'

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

/** Pages count from 1. */
export const fetchRepairShops = (page: number, size: number, name?: string) =>
  get<{ data: RepairShop[]; recordsTotal: number }>('/api/talRepairsByCriteria', {
    query: { page, size, 'deleteflag.equals': 1, 'repairName.contains': name },
    success: dataPresent,
  })

import { routes, withProps } from '@/shell/navigation'

const list = (of: string) => withProps(() => import('./screens/sampleList.vue'), { of })
const form = (of: string) => withProps(() => import('./screens/sampleForm.vue'), { of })

/** Mock-ups of future screens. They don't send what the user enters. */
export const samplesRoutes = routes({
  oilApply: form('oilApply'),
  oilApprovalList: list('oilApprovalList'),
  oilReportPage: form('oilReportPage'),
  oilBackcourtList: list('oilBackcourtList'),
  oilBackcountPage: form('oilBackcountPage'),
  backCost: () => import('./screens/backCost.vue'),
  carGroupSelect: () => import('./screens/carGroupSelect.vue'),
  publicCarPer: list('publicCarPer'),
  rentCar: form('rentCar'),
  rentCarMangerAdd: form('rentCarMangerAdd'),
  leasingCompany: list('leasingCompany'),
  addCompany: form('addCompany'),
  editCompany: form('editCompany'),
  socialBillboard: () => import('./screens/socialBillboard.vue'),
  purchaseCarList: list('purchaseCarList'),
  purchaseCarDetail: form('purchaseCarDetail'),
  purchaseCarQueryList: list('purchaseCarQueryList'),
  purchaseCarQueryDetail: form('purchaseCarQueryDetail'),
  dispositionCarList: list('dispositionCarList'),
  dispositionCarDetail: form('dispositionCarDetail'),
  dispositionQueryList: list('dispositionQueryList'),
  dispositionQueryDetail: form('dispositionQueryDetail'),
  carNoList: list('carNoList'),
  assignmentCarNo: form('assignmentCarNo'),
  overproofReportSelectEdit: form('overproofReportSelectEdit'),
  Insurancedetail: form('Insurancedetail'),
  InsuranceoutList: list('InsuranceoutList'),
  Insuranceoutapply: form('Insuranceoutapply'),
  Insuranceoutdetail: form('Insuranceoutdetail'),
  signIn: () => import('./screens/signIn.vue'),
  takePicture: () => import('./screens/takePicture.vue'),
  HelloWorld: () => import('./screens/HelloWorld.vue'),
})

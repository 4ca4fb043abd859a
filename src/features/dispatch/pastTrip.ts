import type { Fault } from '@/kit/asking/faults'
import { sum } from '@/kit/money'

/** A trip entered after it took place. The form has no field for `prereturntime`, which stays empty. */
export const emptyPastTrip = {
  orgName: '',
  orgId: '',
  parentOrgId: '',
  parentOrgName: '',
  contactsname: '',
  contactsmobile: '',
  username: '',
  preusetime: '',
  preusetimeShort: '',
  prereturntime: '',
  prereturntimeShort: '',
  startplace: '',
  toplace: '',
  usereason: '',
  usernum: '',
  approveId: '',
}
export type PastTrip = typeof emptyPastTrip

/** Maps the labels of a leased car's fees to their fields. */
export const fees = {
  租车费用: 'othercharge',
  过路过桥费用: 'etccharge',
  停车费用: 'parkingcharge',
  住宿费用: 'hotelcharge',
  餐补费用: 'mealcharge',
} as const
export type Fee = (typeof fees)[keyof typeof fees]

export const emptyPastCar = {
  carno: '',
  carid: '',
  carModel: '',
  carModelStr: '',
  driverName: '',
  driverId: '',
  returndate: '',
  returndateShort: '',
  serviceMileAge: '',
  othercharge: '',
  etccharge: '',
  parkingcharge: '',
  hotelcharge: '',
  mealcharge: '',
  /** Despite its name, the total of a leased car's fees. */
  oilcharge: '' as number | '',
  totalmileage: '',
  servicecharge: '',
  orgId: '',
  orgName: '',
  parentOrgId: '',
  parentOrgName: '',
}
export type PastCar = typeof emptyPastCar

export const mostPastCars = 5

export const totalOf = (car: PastCar) => Number(sum(Object.values(fees).map((fee) => car[fee])))

/** The differences between trips with the unit's own cars and leases. */
export const pastTripKinds = {
  own: { hasFees: false, lookIn: '用车查询', lacksMileage: (whole: number) => whole <= 0 },
  leased: { hasFees: true, lookIn: '租赁订单查询', lacksMileage: (whole: number) => !(whole > 0) },
}
type Kind = typeof pastTripKinds.own

/** Returns the first error of the form. The approver and the fees may be empty. */
export function pastTripFault(trip: PastTrip, cars: PastCar[], { lacksMileage }: Kind) {
  const checks: [isWrong: boolean, ...Fault][] = [
    [!trip.orgName, '请选择使用部门', '使用部门'],
    [!trip.contactsname, '请输入联系人姓名', '联系人'],
    [!trip.contactsmobile, '请输入联系人手机号', '联系人手机号'],
    [!trip.username, '请输入用车人姓名', '用车人'],
    [!trip.preusetime, '请选择出发时间', '出发时间'],
    [!trip.startplace, '请输入出发地址', '出发地址'],
    [!trip.toplace, '请输入到达地址', '到达地址'],
    [!trip.usereason, '请选择用车事由', '用车事由'],
    [!trip.usernum, '请输入用车人数', '用车人数'],
    [parseInt(trip.usernum) === 0, '用车人数不能为0！', '用车人数'],
    [!cars.length, '车辆信息不能为空！', '车辆信息'],
    ...cars.flatMap((car, row): [boolean, ...Fault][] => [
      [!car.carid, '车辆信息不能为空！', '车牌号', row],
      [!car.carModel, '车型不能为空！', '车型', row],
      [!car.driverName, '驾驶员不能为空！', '驾驶员', row],
      [!car.returndate, '回场时间不能为空！', '回场时间', row],
      [trip.preusetime > car.returndate, '回场时间不能小于出发时间', '回场时间', row],
      [!car.serviceMileAge, '服务里程不能为空！', '服务里程(km)', row],
      [lacksMileage(parseInt(car.serviceMileAge, 10)), '服务里程必须大于0！', '服务里程(km)', row],
    ]),
  ]
  return checks.find(([isWrong]) => isWrong)?.slice(1) as Fault | undefined
}

/** Converts a car to the format of `patchApply`. */
export const pastCarDetail = (car: PastCar) => ({
  carNo: car.carno,
  driverId: car.driverId,
  driverName: car.driverName,
  carmodel: car.carModel,
  backTime: car.returndate,
  serviceMileAge: car.serviceMileAge,
})
export type PastCarDetail = ReturnType<typeof pastCarDetail>

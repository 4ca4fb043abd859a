import type { Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import type { WithTables } from '../server/core/records.ts'
import { button, expect, open } from './fixture'
import { chooseVehicle, fill, type Filling, ownVehicles } from './forms'

export const amount = '321.40'

/** Values for the form of each kind of cost, except the vehicle. */
export const costForms = {
  oil: {
    '加充费用(元)：': amount,
    '加充数量(升/度)：': '41.2',
    '加充时间：': { hour: '06' },
    '加充地点：': '城北加油站',
    '能源种类：': { choice: '95号汽油' },
  },
  etc: {
    '费用(元)：': amount,
    '票据张数：': '2',
    '入口时间：': { hour: '06' },
    '出口时间：': { hour: '08' },
    '行驶路径：': '南昌北—永修',
  },
  parking: {
    '停车地点：': '省医院',
    '停车费用(元)：': amount,
    '票据张数：': '2',
    '停车开始时间：': { hour: '06' },
    '停车结束时间：': { hour: '08' },
  },
  insurance: {
    '保险单号：': 'PD_77',
    '保险种类：': { choice: '商业险' },
    '保险公司：': { choice: '安平财产保险公司' },
    '保险起始日期：': { hour: '06' },
    '保险到期日期：': { hour: '08' },
    '保险费用(元)：': amount,
    '备注：': '加保玻璃险',
  },
  maintenance: {
    '维保类型：': { choice: '保养' },
    '维保开始日期：': { hour: '06' },
    '维保结束日期：': { hour: '08' },
    '维修厂名称：': { choice: '红谷汽车维修中心' },
    '维保费用(元)：': amount,
    '故障描述：': '更换机油',
  },
  inspection: {
    '年检费用(元)：': amount,
    '年检起始日期：': { hour: '06' },
    '年检到期日期：': { hour: '08' },
  },
  other: {
    '地点：': '洪城汽配城',
    '费用(元)：': amount,
    '票据张数：': '2',
    '发生时间：': { hour: '06' },
    '原因：': '更换雨刮',
  },
} satisfies Record<string, Filling>

/** Opens and fills the form. The vehicle comes last, to test that its picker keeps the other values. */
export async function fillCostForm(page: Page, platform: WithTables, kind: keyof typeof costForms) {
  await open(page, `${kind}CostList`)
  await button(page, '新增').click()
  await fill(page, costForms[kind])
  const [{ carId }] = ownVehicles(platform)
  // Tests a plate with eight characters, as new-energy vehicles have. Other plates have seven.
  const { carNo } = vehicles(platform).change(carId, { carNo: '赣AD60123' })
  await chooseVehicle(page, carNo)
  await expect(button(page, '提交')).toBeEnabled()
}

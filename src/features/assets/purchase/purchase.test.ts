/*
 * Tests the rules of vehicle purchases, and where they share code with disposals, those too. The
 * first table checks which follow-up step each of three viewers gets. The second breaks a valid
 * form in different ways and expects the first message a user would see. The last two tests cover
 * values whose codes differ between response, request and vehicle record.
 */
import { expect, test, vi } from 'vitest'
import { type Form, rowFault } from '@/features/applications/form'
import { disposal } from '../disposal/disposal'
import { headFault, oldVehicleOf, oldVehiclePicking } from '../lines/line'
import type { AssetLine } from '../lines/records'
import { noPurchase, type Purchase, purchase, purchaseFault, purchaseOf, sentPurchase } from './purchase'

vi.mock('@/shell/navigation', () => ({}))
vi.mock('@/kit/screen/screen', () => ({}))
vi.mock('@/kit/showing/messages', () => ({}))
vi.mock('./api', () => ({ assetLists: () => ({}) }))

/**
 * The applicant is the number 7, but the first viewer's id is the string "7". The steps for the
 * applicant therefore also depend on a comparison that ignores the type.
 */
const line = (fields: Partial<AssetLine>) => ({ did: 'L1', applyuser: 7, ...fields }) as AssetLine
const viewers = [
  { userId: '7', isHandler: false, isAdministrator: false },
  { userId: '8', isHandler: true, isAdministrator: false },
  { userId: '9', isHandler: false, isAdministrator: true },
]
const [plan, confirm, pickUp] = ['上传处置方案', '确认处置方案', '上传提货单']

// Codes appear both as numbers and as strings, because the server's type allows either. An
// addition at progress 2 already offers the pick-up step, which a replacement offers at 5.
test.each([
  ['replacement', purchase, 0, 1, ['', '', '']],
  ['replacement', purchase, 0, 2, [plan, '', '']],
  ['replacement', purchase, '0', '4', [confirm, confirm, confirm]],
  ['replacement', purchase, 0, 5, ['', pickUp, '']],
  ['replacement', purchase, 0, 6, ['', '', '']],
  ['addition', purchase, '1', '2', ['', pickUp, '']],
  ['disposal', disposal, '', 2, [plan, '', '']],
  ['disposal', disposal, '', 4, ['', confirm, '']],
  ['disposal', disposal, '', 5, ['', '', '']],
])(
  'the next steps for a vehicle %s at stage $3 are $4 (for its applicant, the handler and an administrator)',
  (_, business, orderstatus, endsttaus, steps) => {
    // `followUp` returns `false` or `undefined` if there is no step, and both become an empty
    // string for the comparison.
    expect(
      viewers.map((viewer) => business.followUp(line({ orderstatus, endsttaus }), viewer) || ''),
    ).toEqual(steps)
  },
)

const whole = {
  ...noPurchase(),
  carId: 1,
  isKeepLicense: '否',
  carBrand: '红旗',
  powerType: '1',
  buyCarType: '轿车',
}

// Several cases contain more than one error, to fix the order of the checks: contact before phone,
// vehicles before letters, and the license question before the brand. In the last case, an
// addition skips the questions about an old vehicle and starts with the brand.
test.each<[Partial<Form<Purchase>>, unknown]>([
  [{}, undefined],
  [{ contact: '', phone: '' }, '请输入联系人！'],
  [{ phone: '12812345678' }, '请输入正确的联系手机号！'],
  [{ vehicles: [], letters: [] }, '请新增车辆！'],
  [{ vehicles: [noPurchase()], letters: [] }, '请至少上传一个申请函！'],
  [{ vehicles: [{ ...whole, buyCarType: '' }, noPurchase()] }, '请选择拟购车车型！'],
  [{ vehicles: [whole, { ...whole, isKeepLicense: '', carBrand: '' }] }, '请选择是否保留车牌！'],
  [{ vehicles: [noPurchase()], kind: '1' }, '拟购车车辆品牌不能为空！'],
])('the first error in the purchase form (case %#) is $1', (changes, text) => {
  const head = { orgId: 1, orgName: '省财政厅', contact: '赵磊', phone: '13812345678', kind: '0' }
  const form = { ...head, vehicles: [whole], letters: [{ annexurl: '/a', annexname: 'a' }], ...changes }
  // The rows are checked only if the head has no fault, so a missing letter is reported before an
  // incomplete vehicle.
  const fault = headFault(form, '请新增车辆！') ?? rowFault(form, (row) => purchaseFault(row, form.kind))
  expect(fault?.[0]).toBe(text)
})

test('when a returned purchase application is sent again, its values are converted to the format of the request', () => {
  const read = {
    carId: 3,
    assetCardNumber: 'ZC1',
    isKeepLicense: 0,
    isnewenergy: '是',
    carmodel: '红旗',
    powerType: '纯电动',
    powerStr: 3,
  }
  // Goes from response to form to request. The label "是" becomes 0, the license code 0 becomes
  // "否", and the energy type is sent as its code "3", not as its label.
  const row = purchaseOf(line(read))
  const sent = { did: 'L1', carBrand: '红旗', powerType: '3', isnewenergy: 0 }
  expect(sentPurchase(row, '0')).toMatchObject({ ...sent, assetCardNumber: 'ZC1', isKeepLicense: '否' })
  expect(sentPurchase(row, '1')).not.toHaveProperty('isKeepLicense')
})

test('the code "0" means a new energy vehicle in an application, but not in a vehicle record', () => {
  expect(oldVehicleOf(line({ isnewenergy: '0' })).newEnergyFlagValue).toBe('是')
  expect(oldVehiclePicking.fields({ carId: 1, carNo: '', newEnergyFlag: '0' }).newEnergyFlagValue).toBe('否')
})

import { expect, test } from 'vitest'
import { address, behind, storedPath, withoutEmpty } from './address'
import { batchDone, bodyPresent, code0, code0or200, dataOrCode, recordPresent, type Success } from './success'

test('a value can never break out of its place in an address', () => {
  expect(
    address('/api/list', { orgId: '1&size=9', name: 'A#1=张', page: 0, none: undefined, empty: '' }),
  ).toBe('/api/list?orgId=1%26size%3D9&name=A%231%3D%E5%BC%A0&page=0&empty=')
  expect(withoutEmpty({ page: 0, bizid: '', orgId: undefined, carNo: '川A' })).toEqual({
    page: 0,
    carNo: '川A',
  })
  expect(storedPath('a%2Fb c&d#e+f%zz/图.png')).toBe('a%2Fb%20c%26d%23e%2Bf%25zz/图.png')
})

test.each([
  ['', 'files/1.png', '/files/1.png'],
  ['', '/files/1.png', '/files/1.png'],
  ['/', '/files/1.png', '/files/1.png'],
  ['https://files.example/car/', '/1.png', 'https://files.example/car/1.png'],
  ['https://files.example/get?path=', '/1.png', 'https://files.example/get?path=/1.png'],
])('behind "%s" the file "%s" is at %s', (prefix, path, expected) => {
  expect(behind(prefix, path)).toBe(expected)
})

test.each<[string, Success, unknown, boolean]>([
  ['a code as a number', code0, { code: 0 }, true],
  ['a code as text', code0, { code: '0' }, true],
  ['an empty code', code0, { code: '' }, false],
  ['no code', code0, {}, false],
  ['another code', code0or200, { code: 500 }, false],
  ['an empty reply', bodyPresent, '', false],
  ['a refusal in an envelope', bodyPresent, { code: 500, msg: '无权限' }, false],
  ['a success in an envelope', bodyPresent, { code: 200, msg: '成功' }, true],
  ['data beside an unusual code', dataOrCode, { code: 1, data: [{}] }, true],
  ['a refusal without data', dataOrCode, { code: 500, msg: '无权限' }, false],
  ['a refusal with an empty list', dataOrCode, { code: 500, msg: '无权限', data: [] }, false],
  ['a refusal with an empty record', dataOrCode, { code: 500, msg: '无权限', data: {} }, false],
  ['a refusal with its reason as data', dataOrCode, { code: 500, data: { message: '无权限' } }, false],
  ['a harmless code without data', dataOrCode, { code: '0', recordsTotal: 0 }, true],
  ['a record with a code of its own', recordPresent, { id: 7, code: 'A7', message: '备注' }, true],
  ['a refusal in place of a record', recordPresent, { code: 500, message: '无权限' }, false],
  ['the same of the older interface', recordPresent, { resultCode: 1, errorMsg: '无权限' }, false],
  ['a batch with a failed task', batchDone, { code: 200, data: { fail_count: 1 } }, false],
  ['a batch without a failed task', batchDone, { code: 200, data: { fail_count: '0' } }, true],
])('%s', (_, success, body, expected) => {
  expect(success(body, 200)).toBe(expected)
})

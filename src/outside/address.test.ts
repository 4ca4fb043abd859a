/*
 * Pins down how addresses are built and which response bodies count as a success. The address
 * cases cover escaping, empty values and the slash between prefix and path. The success cases run
 * each check on small bodies, because servers report errors in different shapes, even with status
 * 200.
 */
import { expect, test } from 'vitest'
import { address, behind, storedPath, withoutEmpty } from './address'
import {
  anyReply,
  batchDone,
  bodyPresent,
  code0,
  code0or200,
  dataOrCode,
  dataOrNoError,
  dataWithAnyCode,
  recordPresent,
  type Success,
} from './success'

test('special characters in URL values are encoded, and empty filter values can be left out', () => {
  // An `&` or `=` inside a value must not start another parameter: `1&size=9` stays the value of
  // `orgId`. Only `undefined` is dropped here; 0 and the empty string are sent.
  expect(
    address('/api/list', { orgId: '1&size=9', name: 'A#1=张', page: 0, none: undefined, empty: '' }),
  ).toBe('/api/list?orgId=1%26size%3D9&name=A%231%3D%E5%BC%A0&page=0&empty=')
  // Page 0 is a real value, so a plain truthiness check would drop too much.
  expect(withoutEmpty({ page: 0, bizid: '', orgId: undefined, carNo: '川A' })).toEqual({
    page: 0,
    carNo: '川A',
  })
  // An existing escape such as `%2F` is kept and not escaped twice, while the stray percent sign
  // of `%zz` becomes `%25`. Slashes stay, as they separate folders.
  expect(storedPath('a%2Fb c&d#e+f%zz/图.png')).toBe('a%2Fb%20c%26d%23e%2Bf%25zz/图.png')
})

// Prefix and path meet in exactly one slash, whether both, one or neither brings it. After
// `?path=` the path is a query value and keeps its own slash.
test.each([
  ['', 'files/1.png', '/files/1.png'],
  ['', '/files/1.png', '/files/1.png'],
  ['/', '/files/1.png', '/files/1.png'],
  ['https://files.example/car/', '/1.png', 'https://files.example/car/1.png'],
  ['https://files.example/get?path=', '/1.png', 'https://files.example/get?path=/1.png'],
])('with the prefix "%s", the file path "%s" becomes %s', (prefix, path, expected) => {
  expect(behind(prefix, path)).toBe(expected)
})

// Data outweighs an unusual code for the checks with `data` in their name, but not for
// `bodyPresent` and `anyReply`: there a write that was refused may still return rows.
// `recordPresent` has to tell a record's own `code`, such as `A7`, from an error whose other
// members are all empty. The string `'0'` as `fail_count` is truthy in JavaScript, yet has to mean
// that nothing failed.
test.each<[string, Success, unknown, boolean]>([
  ['the code 0 as a number', code0, { code: 0 }, true],
  ['the code 0 as a string', code0, { code: '0' }, true],
  ['an empty code', code0, { code: '' }, false],
  ['no code', code0, {}, false],
  ['an error code', code0or200, { code: 500 }, false],
  ['an empty body', bodyPresent, '', false],
  ['an error code and a message', bodyPresent, { code: 500, msg: '无权限' }, false],
  ['a success code and a message', bodyPresent, { code: 200, msg: '成功' }, true],
  ['data and an unusual code', dataOrCode, { code: 1, data: [{}] }, true],
  ['an error code and no data', dataOrCode, { code: 500, msg: '无权限' }, false],
  ['an error code and an empty list', dataOrCode, { code: 500, msg: '无权限', data: [] }, false],
  ['an error code and an empty record', dataOrCode, { code: 500, msg: '无权限', data: {} }, false],
  [
    'an error code and an error message as data',
    dataOrCode,
    { code: 500, data: { message: '无权限' } },
    false,
  ],
  ['a success code and no data', dataOrCode, { code: '0', recordsTotal: 0 }, true],
  ['rows of the older interface and an unusual code', dataOrNoError, { resultCode: 1, dataList: [{}] }, true],
  ['an error code and no rows', dataOrNoError, { resultCode: 1, errorMsg: '无权限', dataList: [] }, false],
  ['no body, if none is needed', dataOrNoError, '', true],
  ['rows and an unusual code', dataWithAnyCode, { code: 1, data: [{}] }, true],
  ['a success code and an empty list', dataWithAnyCode, { code: 0, data: [] }, true],
  ['a success code, but no list', dataWithAnyCode, { code: 0 }, false],
  ['an error code and an empty list, if a list is needed', dataWithAnyCode, { code: 1, data: [] }, false],
  ['an error code and data, for a write', bodyPresent, { code: '1', msg: '车辆已被占用', data: [{}] }, false],
  ['an error code and data, for a decision', anyReply, { code: '1', msg: '车辆已被占用', data: [{}] }, false],
  ['a record that has its own field "code"', recordPresent, { id: 7, code: 'A7', message: '备注' }, true],
  ['an error instead of a record', recordPresent, { code: 500, success: false, message: '无权限' }, false],
  [
    'an error with empty members instead of a record',
    recordPresent,
    { code: '500', msg: '无权限查看该单据', data: null, totalSize: 0, carNo: '' },
    false,
  ],
  [
    'an error of the older interface instead of a record',
    recordPresent,
    { resultCode: 1, errorMsg: '无权限' },
    false,
  ],
  ['a failed task in a batch', batchDone, { code: 200, data: { fail_count: 1 } }, false],
  ['no failed task in a batch', batchDone, { code: 200, data: { fail_count: '0' } }, true],
])('a response with %s counts as a success: $3', (_, success, body, expected) => {
  // The status is 200 in every case, so the body alone decides the result.
  expect(success(body, 200)).toBe(expected)
})

/*
 * Checks the platform through its endpoints, and the list helpers and sample data by direct calls.
 * A test of endpoints starts its own platform with `servePlatform` and steers it by what that
 * returns: `ask` sends a request with given headers, `as` acts for a named user, `clock` sets the
 * time and `messages` holds the SMS texts sent.
 */
import { constants, createPublicKey, publicEncrypt } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { criteria, filter, notAfter, notBefore, page, type Query } from './core/queries.ts'
import { seed } from './index.ts'
import { vehicles } from './areas/fleet/vehicles.ts'
import { servePlatform } from './testing.ts'

test.each<{ query: Query; ids: number[] }>([
  { query: { 'name.contains': '车' }, ids: [1, 2] },
  { query: { 'name.contains': '车', 'deleted.equals': '0' }, ids: [1] },
  { query: { 'name.contains': '', 'id.greaterOrEqualThan': '10' }, ids: [10] },
  {
    query: { 'time.greaterOrEqualThan': '2026-03-02', 'time.lessOrEqualThan': '2026-03-03 00:00:00' },
    ids: [2],
  },
  { query: { 'time.lessOrEqualThan': '2026-03-03 10:00:00' }, ids: [1] },
  { query: { sort: 'time,desc', page: '1', size: '2' }, ids: [1] },
])('a list request returns exactly the rows for its filter, order and page: %j', ({ query, ids }) => {
  // The mixed types matter: the filter value "0" has to match the number 0, and id 2 must count as
  // less than "10", which a comparison of texts would get wrong. Sorted by falling time the ids
  // are 10, 2, 1, so page 1 of size 2, counted from 0, holds only id 1.
  const rows = [
    { id: 1, name: '轿车', deleted: 0, time: '2026-03-01 08:00:00' },
    { id: 2, name: '货车', deleted: '1', time: '2026-03-03 18:00:00' },
    { id: 10, name: '司机', deleted: 0, time: '2026-03-04 00:00:00' },
  ]
  expect(criteria(rows, query).data.map(({ id }) => id)).toEqual(ids)
})

test('a date filter with the same first and last day finds the whole day, even if the end is sent as midnight', () => {
  const rows = ['2026-03-01 23:59:59', '2026-03-02 00:00:00', '2026-03-02 23:59:59', '2026-03-03 00:00:00']
  const filters = { from: notBefore, to: notAfter }
  // All three ends mean the whole of 2 March: its first and last seconds stay, while the last
  // second of 1 March and the midnight that begins 3 March drop out.
  for (const to of ['2026-03-02', '2026-03-02 00:00:00', '2026-03-02 23:59:59']) {
    expect(filter(rows, { from: '2026-03-02', to }, filters)).toEqual(rows.slice(1, 3))
  }
})

test('a list can number its pages from 0 or 1, and returns the first page if the request names none', () => {
  const rows = Array.from({ length: 11 }, (_, index) => index)
  // With 11 rows and the default size of 10, page "1" counted from 0 begins at row 10. Counted
  // from 1 with size 5, page "1" begins at row 0 and page "3" holds just the one row left.
  expect([page(rows)[0], page(rows, '1')[0], page(rows, '1', '5', 1)[0], page(rows, '3', '5', 1)]).toEqual([
    0,
    10,
    0,
    [10],
  ])
})

test('a user can sign in with the right password and captcha, even if the request contains an old token', async () => {
  const { ask, platform } = await servePlatform()
  const stale = { Authorization: 'old' }
  const { body: captcha } = await ask('GET', '/api/catpcha/digitalCaptcha', undefined, stale)
  // The captcha's key is the property name and its image the value. The part after the comma is
  // base64 of markup in which the digits stand as text between tags.
  const [[key, image]] = Object.entries<string>(captcha)
  const digits = [...atob(image.split(',')[1]).matchAll(/>(\d)</g)].map(([, digit]) => digit).join('')
  const der = Buffer.from(platform.passwordKey.publicKey, 'base64')
  const publicKey = createPublicKey({ key: der, format: 'der', type: 'spki' })
  const encrypted = (password: string) =>
    publicEncrypt({ key: publicKey, padding: constants.RSA_PKCS1_PADDING }, Buffer.from(password)).toString(
      'base64',
    )
  const signIn = (path: string, password: string, code = '') =>
    ask(
      'POST',
      path,
      { username: '李明', password: encrypted(password) },
      { ...stale, dapoCaptchaKey: key, dapoCaptcha: JSON.stringify({ code }) },
    )
  expect((await signIn('/api/system/loginNoValidate', 'wrong')).body.token).toBeUndefined()
  const { token } = (await signIn('/api/system/login', platform.password, digits)).body
  expect(token).toBeTruthy()
  // The same captcha is refused a second time although password and digits are right, so one
  // captcha serves for one sign-in.
  expect((await signIn('/api/system/login', platform.password, digits)).status).toBe(400)
  const me = '/api/system/vornCurrentUserDetails'
  expect((await ask('GET', me, undefined, { Authorization: token })).body.username).toBe('李明')
  expect((await ask('GET', me, undefined, stale)).status).toBe(401)
})

test.each([
  { wrong: 1, minutes: 1, code: '0' },
  { wrong: 5, minutes: 1, code: '1' },
  { wrong: 0, minutes: 11, code: '1' },
])(
  'after $wrong wrong SMS codes and $minutes minutes, the right one gets the result $code (0 means accepted)',
  async ({ wrong, minutes, code }) => {
    const { as, ask, clock, messages, platform } = await servePlatform()
    const { username, mobile: phonenumber } = as('李明').user
    await ask('POST', '/api/getVerificationCode', { username, phonenumber })
    const reset = async (verificationcode: string) =>
      (await ask('POST', '/api/resetUserDetails', { username, verificationcode })).body.code
    for (let tried = 0; tried < wrong; tried++) await reset('0')
    clock.time = new Date(clock.time.getTime() + minutes * 60_000)
    const right = messages[0].slice(-6)
    // The elements are awaited in turn, so the second try repeats a code that was just sent. It
    // gets "1" in all three cases, which shows that even an accepted code works only once.
    expect([await reset(right), await reset(right)]).toEqual([code, '1'])
    expect(messages.length > 1 && messages[1].includes(platform.password)).toBe(code === '0')
  },
)

test('a user can request a new SMS code after one minute, and then only the new code works', async () => {
  const { as, ask, clock, messages } = await servePlatform()
  const { username, mobile: phonenumber } = as('李明').user
  const request = async (seconds: number) => {
    clock.time = new Date(clock.time.getTime() + seconds * 1000)
    return (await ask('POST', '/api/getVerificationCode', { username, phonenumber })).body.code
  }
  // The requests come at 0, 30, 60 and 90 seconds. The one at 60 succeeds although one was refused
  // at 30, so a refusal does not restart the minute; the one at 90 fails because the second code
  // is only 30 seconds old.
  const answers = [await request(0), await request(30), await request(30), await request(30)]
  expect(answers.join()).toBe('0,1,0,1')
  const [former, last] = messages.map((text) => text.slice(-6))
  const reset = async (verificationcode: string) =>
    (await ask('POST', '/api/resetUserDetails', { username, verificationcode })).body.code
  expect([await reset(former), await reset(last)]).toEqual(['1', '0'])
})

test('a leasing company cannot see the users, drivers and vehicles of a government unit', async () => {
  const { as, platform } = await servePlatform()
  const [{ carId }] = vehicles(platform).by('orgId', as('孙丽').user.orgId)
  const read = async (name: string) => {
    const phone = as(name)
    // The driver's id is read as the user whose organisation holds the car, so the question is
    // about a real driver even if the reader may not list any.
    const { driverList } = (await as('孙丽').get('/api/getDriversList')).data
    return [
      (await phone.get('/api/system/findVornUserByParms?username=张伟')).recordsTotal,
      (await phone.post('/UserManage/QueryLinkUserList.aspx', { 'model.UserName': '张伟' })).totalRecordNum,
      (await phone.get(`/api/getDriversList?fleetid=${as('孙丽').user.orgId}`)).data.totalSize,
      (await phone.get(`/api/talDrivers/${driverList[0].driverId}`)).data,
      (await phone.get(`/api/getCarDetail?carId=${carId}`)).data,
    ].map(Boolean)
  }
  // The first reader gets all five answers, which proves the requests valid; the empty answers of
  // the second then come from its rights.
  expect(await read('李明')).not.toContain(false)
  expect(await read('何婷')).not.toContain(true)
})

test('an uploaded file can be loaded only with the path from the upload response', async () => {
  const { as } = await servePlatform()
  const form = new FormData()
  form.append('file', new File(['letter'], '../申请函.pdf'))
  const { result, data } = await as('李明').post('/api/uploadFile?addressUrl=SpecialMissionUrl', form)
  expect([result, data.fileName]).toEqual(['0', '../申请函.pdf'])
  expect(await as('王芳').post(`/api/showCommonImage?picUrl=${data.fileUrl}`)).toBe('letter')
  // A climb out of the folder, a bare name and a real path with a climb added must each look like
  // a missing file.
  for (const path of ['/files/../package.json', 'package.json', `${data.fileUrl}/../x`]) {
    expect(await as('王芳').post(`/api/showCommonImage?picUrl=${path}`)).toMatchObject({ code: '404' })
  }
})

test('the sample data are the same at every start', () => {
  const time = new Date('2026-03-04T10:00:00')
  // Passwords are salted anew each time.
  const made = () => JSON.stringify(seed(time), (name, value) => (name === 'password' ? '' : value))
  expect(made() === made()).toBe(true)
})

test('an uploaded file survives a restart of the platform, even right after the response', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'platform-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'tables.json')
  const form = new FormData()
  form.append('file', new File(['letter'], '申请函.pdf'))
  const { data } = await (await servePlatform(undefined, { file })).as('李明').post('/api/uploadFile', form)
  // The second platform starts on the same file while the first was neither stopped nor waited
  // for, so the upload has to be stored by the time its response arrives.
  const { as } = await servePlatform(undefined, { file })
  expect(await as('王芳').post(`/api/showCommonImage?picUrl=${data.fileUrl}`)).toBe('letter')
})

/*
 * Tests pass applications through the service's own operations, from the request over three
 * approvals to the entry of the number. `office` prepares the users, the helpers and some vehicles
 * without a pass, and each test calls it for itself. Some tests also change the platform directly,
 * to see how open applications react.
 */
import { expect, test } from 'vitest'
import type {
  IssuedPass,
  PelPassApplication,
  PelPassRecord,
} from '../../../src/features/pel/passes/records.ts'
import { endAllAbout } from '../../core/approvals.ts'
import { servePlatform } from '../../testing.ts'
import { assignPlate } from '../assets/outcomes.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { pelPasses } from './passes.ts'

async function office() {
  const { as, platform } = await servePlatform()
  const phones = Object.fromEntries(['赵磊', '冯涛', '高琳', '许峰'].map((name) => [name, as(name)]))
  // The paging values make lists arrive on one page. `body` is spread last and can replace them.
  const ask = (name: string, operation: string, body: object = {}) =>
    phones[name].post(`/pel/api/passCheck/${operation}`, { pi: 1, ps: 99, ...body })
  // Returns undefined when nothing waits for this person, despite the declared type. Tests use
  // this to show that an application has left the list.
  const waiting = async (name: string, CARNO: string): Promise<PelPassRecord> =>
    (await ask(name, 'queryPassCheckListForApproval', { CARNO })).object.list[0]
  // Vehicles with neither a pass number nor any application, so that earlier data cannot cause a
  // refusal. The list is read once and does not follow later changes.
  const free = vehicles(platform)
    .by('orgId', phones['赵磊'].user.orgId)
    .filter(({ carId, passNo }) => !passNo && !pelPasses(platform).by('carId', carId).length)
  return {
    as,
    platform,
    ask,
    waiting,
    free,
    issued: async (): Promise<IssuedPass[]> => (await ask('赵磊', 'queryCorrCareList')).object.list,
    // Approves in the required order. Each approver reads the application again, because `STATE`
    // has to be the current one. After the third approval it waits for the first person again, who
    // has to enter the number.
    async pass(CARNO: string) {
      for (const name of ['冯涛', '高琳', '许峰']) {
        const { ID, STATE } = await waiting(name, CARNO)
        expect(await ask(name, 'approvalPassCheck', { ID, STATE, RESULT: '0' })).toMatchObject({ result: 0 })
      }
      return waiting('冯涛', CARNO)
    },
  }
}
const LIST = (CARNO: string, more: object = {}) =>
  ({ LIST: [{ CARNO, ...more }] }) as Partial<PelPassApplication>

test('a new pass needs an unused number, and a change of vehicle moves this number to the new vehicle', async () => {
  const { ask, free, issued, pass, platform, waiting } = await office()
  const [one, other] = free
  await ask('赵磊', 'addPassCheck', LIST(one.carNo))
  const { ID } = await pass(one.carNo)
  // Read before the new pass is confirmed, so this number belongs to another pass.
  const [{ CORRCARD: taken }] = await issued()
  const confirm = (ID: unknown, CORRCARD?: string) => ask('冯涛', 'confirmPassCheck', { ID, CORRCARD })
  // A refused number leaves the application open, which is why the same `ID` succeeds at the third
  // attempt.
  expect((await confirm(ID, ' ')).message).toBe('请输入通行证号！')
  expect((await confirm(ID, taken)).message).toContain('该通行证号已发给')
  expect(await confirm(ID, '省直7001')).toMatchObject({ result: 0 })

  const { ID: OLDAPPLYID, CORRCARD } = (await issued()).find(({ CARNO }) => CARNO === one.carNo)!
  await ask('赵磊', 'changePassCheck', LIST(other.carNo, { OLDAPPLYID, CORRCARD }))
  const change = await pass(other.carNo)
  expect(change).toMatchObject({ APPLYTYPE: '1', CORRCARD: '省直7001', CARNOCHANGE: one.carNo })
  // The old vehicle gets a new plate while the change is open. The application then has to show
  // the new plate, not the one from the time of the request.
  const plate = assignPlate(platform, one.carId)
  expect(await waiting('冯涛', other.carNo)).toMatchObject({ CARNOCHANGE: plate })
  // A change is confirmed without a number, because it keeps the one of the old pass.
  await confirm(change.ID)
  const numbers = [one, other].map(({ carId }) => vehicles(platform).get(carId).passNo)
  expect(numbers).toEqual([undefined, '省直7001'])
})

test('a batch decision skips applications that were already decided, and a message lists their vehicles', async () => {
  const { ask, free, waiting } = await office()
  const [one, other] = free
  await ask('赵磊', 'addPassCheck', { LIST: [{ CARNO: one.carNo }, { CARNO: other.carNo }] })
  const IDS = [(await waiting('冯涛', one.carNo)).ID, (await waiting('冯涛', other.carNo)).ID]
  // `RESULT` "1" rejects, whereas "0" in `pass` approves.
  const decide = (name: string, IDS: unknown[]) => ask(name, 'approvalPassCheckBatch', { IDS, RESULT: '1' })
  // The third approver cannot decide before the first. The refusal changes nothing, so both
  // applications are still open for the next step.
  expect((await decide('许峰', IDS)).message).toContain('当前不由您处理')
  expect(await decide('冯涛', IDS.slice(1))).toMatchObject({ result: 0 })
  // The second application was rejected just before. The batch still decides the first one and
  // names only the other vehicle.
  expect((await decide('冯涛', IDS)).message).toBe(`1条已审批，其余未成功：${other.carNo}（该申请已处理）`)
  expect(await waiting('冯涛', one.carNo)).toBeUndefined()
  // The history holds a single entry, so the refused attempts left no trace in it.
  const { listData } = await ask('赵磊', 'queryOpinionList', { APPLYCARID: IDS[1] })
  expect(listData).toMatchObject([{ APPROVALLEVELSTR: '待业务处理人员审批', RESULTSTR: '驳回' }])
})

test('a unit cannot apply for a pass for a vehicle of another unit', async () => {
  const { ask, free, platform } = await office()
  const foreign = vehicles(platform).rows.find(({ orgId }) => orgId !== free[0].orgId)!.carNo
  expect((await ask('赵磊', 'addPassCheck', LIST(foreign))).message).toBe(`${foreign}不是本单位的车辆`)
  expect((await ask('赵磊', 'addPassCheck')).message).toBe('车辆信息不能为空！')
  expect((await ask('高琳', 'addPassCheck', LIST(foreign))).result).toBe(1)
})

test('a vehicle or a pass can be part of only one open application at a time', async () => {
  const { as, ask, free, issued } = await office()
  const [one, other, third] = free.map(({ carNo }) => carNo)
  // The duplicate refuses the whole request. Nothing is stored, so the next request for the same
  // vehicle succeeds.
  const twice = await ask('赵磊', 'addPassCheck', { LIST: [{ CARNO: one }, { CARNO: one }] })
  expect(twice.message).toBe('同一车辆不能重复申请')
  expect(await ask('赵磊', 'addPassCheck', LIST(one))).toMatchObject({ result: 0 })
  const underWay = `${one}已有通行证申请正在办理`
  expect((await ask('赵磊', 'addPassCheck', LIST(one))).message).toContain(underWay)
  // The standard interface has to respect applications made through this service too. It names the
  // vehicle by id and returns its error in `msg`.
  const standard = { liaisonman: '赵磊', multifiles: [{}], carlist: [{ carid: free[0].carId }] }
  expect((await as('赵磊').post('/api/talCarpass/newCarpass', standard)).msg).toContain(underWay)

  const [{ ID: OLDAPPLYID, CORRCARD }] = await issued()
  const change = (CARNO: string) => ask('赵磊', 'changePassCheck', LIST(CARNO, { OLDAPPLYID, CORRCARD }))
  expect(await change(other)).toMatchObject({ result: 0 })
  // `third` has no application of its own, so only the open change of the pass can cause this
  // refusal.
  expect((await change(third)).message).toBe(`通行证${CORRCARD}已有变更申请正在办理`)
})

test('when a vehicle is disposed of, its open pass application ends, and the history shows the reason', async () => {
  const { as, ask, free, platform, waiting } = await office()
  const [{ carId, carNo }] = free
  await ask('赵磊', 'addPassCheck', LIST(carNo))
  const { ID } = await waiting('冯涛', carNo)
  // Ends the application directly with a reason, without going through a disposal.
  endAllAbout(platform, as('赵磊').user, carId, '车辆已处置')
  expect(await waiting('冯涛', carNo)).toBeUndefined()
  // The ended application no longer waits for approval but stays in the applicant's list.
  const { object } = await ask('赵磊', 'queryPassCheckList', { ID })
  expect(object.list).toMatchObject([{ LCSTATE: '3' }])
  const { listData } = await ask('赵磊', 'queryOpinionList', { APPLYCARID: ID })
  expect(listData).toMatchObject([{ RESULTSTR: '已终止', OPINION: '车辆已处置' }])
})

/*
 * Fills the news tables with sample notices, guides and documents. All dates are counted back from
 * the platform's current time, so the samples stay recent whenever the platform starts. Each list
 * is read from the top, and a later entry gets an older date.
 */
import { samplePaper } from '../../core/files.ts'
import type { Platform } from '../../core/platform.ts'
import { dayBefore } from '../../core/samples/days.ts'
import { documents, notifications } from './publications.ts'

/**
 * The title comes first; any number of paragraphs may follow.
 */
type Text = [title: string, ...paragraphs: string[]]

/** Newest first. */
const notices: Text[] = [
  [
    '关于进一步加强节假日公务用车管理的通知',
    '节假日期间，除值班、应急和执法执勤用车外，其他公务用车一律封存停驶。',
    '确需用车的，请提前一个工作日在平台提交申请，并写明用车事由和往返地点。',
  ],
  [
    '公务用车平台本周六凌晨升级维护',
    '本周六 0:00 至 4:00 平台升级，期间不能提交和审批用车申请。',
    '紧急用车请直接致电各单位车队值班电话。',
  ],
  [
    '关于开展公务用车标识化喷涂检查的通知',
    '请各单位在月底前完成自查，标识缺损的车辆应及时补喷。',
    '检查结果将纳入年度考核。',
  ],
  ['定点加油站调整公告', '新增沿江北大道、省府东路两处定点加油站，原红谷中大道站停止使用。'],
  ['关于规范回场登记的提醒', '车辆回场后请于当日登记里程和各项费用，逾期登记的订单将进入监督检查清单。'],
  ['汛期行车安全提示', '遇积水路段请绕行，切勿冒险涉水。车辆受淹后不要再次启动，请立即联系车队。'],
  ['新能源公务车充电卡启用通知', '充电卡随车配发，凭卡可在全省定点充电站充电，费用由平台统一结算。'],
  ['关于更新驾驶员信息的通知', '驾驶证换证、联系电话变更的，请联系单位管理员在平台更新。'],
  ['一季度公务用车运行情况通报', '全省公务用车使用率稳步提升，百公里能耗同比下降，详见附件。'],
  ['公务用车保险集中续保安排', '本年度续保工作已经开始，请各单位核对车辆清单。'],
  ['关于启用回访评价功能的通知', '用车结束后，欢迎为车辆和驾驶员打分，帮助我们改进服务。'],
  ['公务用车平台使用培训通知', '培训采用线上方式，各单位审批人和调度员请准时参加。'],
]
const guides: Text[] = [
  [
    '如何申请用车',
    '在首页选择“用车申请”，填写出发时间、地点和用车事由，确认后提交。',
    '提交后可在“用车查询”中查看进度。审批通过并派车后，可以看到车牌号和驾驶员电话。',
  ],
  ['如何审批用车申请', '在首页点击“待办事项”，打开“用车审批”，核对申请内容后选择处理意见。'],
  ['如何登记车辆回场', '打开“车辆回场”，选择对应的派车单，填写时间、里程和费用后提交。'],
  ['车辆维保办理流程', '提交维保申请，审批通过后送修理厂维修，完工后上传结算单。'],
  ['忘记密码怎么办', '在登录页点击“忘记密码”，输入用户名和手机号，收到验证码后即可重置。'],
]
const papers = [
  '公务用车管理办法',
  '公务用车配备使用标准',
  '派车单样表',
  '车辆交接登记表',
  '驾驶员安全承诺书',
  '平台操作手册',
]

export function seedNews(platform: Platform) {
  const before = (days: number) => `${dayBefore(platform.now(), days)} 09:30:00`
  // `pace` is the number of days between two entries: with 9, the twelve notices are 1, 10, 19 and
  // finally 100 days old.
  const publish = (texts: Text[], type: 1 | 2, pace: number) =>
    texts.forEach(([notificationTitle, ...paragraphs], index) =>
      notifications(platform).add({
        id: String(notifications(platform).size + 1),
        notificationTitle,
        createdby: '省机关事务管理局',
        createdon: before(1 + index * pace),
        richSnippets: paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join(''),
        multifiles: index % 4 ? [] : [{ annexurl: samplePaper, annexname: '附件.png' }],
        deleteflag: 0,
        type,
      }),
    )
  publish(notices, 1, 9)
  publish(guides, 2, 40)
  papers.forEach((documentTitle, index) =>
    documents(platform).add({ id: String(index + 1), documentTitle, createdon: before(5 + index * 30) }),
  )
}

/*
 * Describes the tiles of the pel home as plain data, from groups through parts down to single
 * tiles. Each part calls `tiles` once, which turns short tuples into objects and gives them a
 * common tone. The targets are typed as `RouteName`, so a tile can only name a route that the type
 * knows.
 */
import {
  CarFront,
  Check,
  Gem,
  KeyRound,
  type LucideIcon,
  Pencil,
  RectangleEllipsis,
  Recycle,
  Search,
  ShoppingCart,
  SlidersHorizontal,
  SquareParking,
  Star,
  Ticket,
} from '@lucide/vue'
import type { RouteName } from '@/shell/navigation'
import type { IconTone } from '@/shell/routerBaseInfo'

interface PelFunction {
  name: string
  /**
   * The name of a route, not an address.
   */
  url: RouteName
  imgUrl: LucideIcon
  /**
   * Tells apart tiles with the same `imgUrl`: in the parts that use it, a pencil marks applying, a
   * check approving and a magnifier querying.
   */
  sign?: LucideIcon
  tone: IconTone
}

/**
 * The position in the tuple decides the meaning: label, route, main icon, optional sign. With the
 * tone "teal", ['通行证申请', 'pelPassportApply', Ticket, Pencil] becomes a tile with `imgUrl` Ticket
 * and `sign` Pencil. A tuple of three leaves `sign` undefined.
 */
const tiles = (tone: IconTone, ...functions: [string, RouteName, LucideIcon, LucideIcon?][]) =>
  functions.map(([name, url, imgUrl, sign]): PelFunction => ({ name, url, imgUrl, sign, tone }))

/** The functions on the pel home. Each group has one or more parts, which may have a title. */
export const groups: { title: string; parts: { title?: string; tiles: PelFunction[] }[] }[] = [
  {
    title: '车辆全流程管理',
    parts: [
      {
        tiles: tiles(
          'blue',
          ['购置更新管理', 'pelPurchaseList', ShoppingCart],
          ['处置管理', 'pelDispositionList', Recycle],
          ['车牌管理', 'pelCarNoList', RectangleEllipsis],
        ),
      },
      {
        title: '编制管理',
        tiles: tiles(
          'violet',
          ['编制申请', 'pelOrganizationApply', SlidersHorizontal, Pencil],
          ['编制审批', 'pelOrganizationApprovalList', SlidersHorizontal, Check],
          ['编制查询', 'pelOrganizationQueryList', SlidersHorizontal, Search],
        ),
      },
      {
        title: '通行证管理',
        tiles: tiles(
          'teal',
          ['通行证申请', 'pelPassportApply', Ticket, Pencil],
          ['通行证审批', 'pelPassportApprovalList', Ticket, Check],
          ['通行证查询', 'pelPassportQueryList', Ticket, Search],
        ),
      },
      {
        title: '超标准管理',
        tiles: tiles(
          'orange',
          ['超标准购车申请', 'pelOverproofAdd', Gem, Pencil],
          ['超标准购车审批', 'pelOverproofApprovalList', Gem, Check],
          ['超标准购车查询', 'pelOverproofQueryList', Gem, Search],
        ),
      },
    ],
  },
  {
    title: '跨部门车辆综合保障服务',
    parts: [
      {
        tiles: tiles(
          'green',
          ['用车申请', 'pelCrossDeptCarApply', CarFront],
          ['车辆分派', 'pelCrossDeptCarAssignmentList', KeyRound],
          ['车辆回场', 'pelCrossDeptCarReturnList', SquareParking],
          ['用车评价', 'pelCrossDeptCarScoreList', Star],
        ),
      },
    ],
  },
]

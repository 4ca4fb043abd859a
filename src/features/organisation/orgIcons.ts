/*
 * Chooses the icon and caption for a node of an organisation tree. The outlines are path strings
 * that two tables pair with a text, one keyed by organisation type and the other by the state of a
 * vehicle's terminal. `iconOf` finds out the kind of node and looks in the matching table. Drivers
 * and unlisted codes give `undefined`, so a caller must cope with a node that has no icon.
 */
import { isDriver, isVehicle, type OrgNode } from './organisation'

// Icons of Lucide (ISC licence, © Cole Bemis and Lucide Contributors), each joined into one path, because a
// tree opens more slowly with the library's components. To add an icon, join its paths, start each with an
// absolute `M`, and convert circles and rectangles to arcs.
const building2 =
  'M10 12h4M10 8h4M14 21v-3a2 2 0 0 0-4 0v3M6 10H4a2 2 0 0 0-2 2v7a2 2 0 0 0 2 2h16a2 2 0 0 0 2-2V9a2 2 0 0 0-2-2h-2M6 21V5a2 2 0 0 1 2-2h8a2 2 0 0 1 2 2v16'
const usersRound =
  'M18 21a8 8 0 0 0-16 0M5 8a5 5 0 0 0 10 0A5 5 0 0 0 5 8M22 20c0-3.37-2-6.5-4-8a5 5 0 0 0-.45-8.3'
const carFront =
  'm21 8-2 2-1.5-3.7A2 2 0 0 0 15.646 5H8.4a2 2 0 0 0-1.903 1.257L5 10 3 8M7 14h.01M17 14h.01M5 10h14a2 2 0 0 1 2 2v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4a2 2 0 0 1 2-2M5 18v2M19 18v2'
const wrench =
  'M14.7 6.3a1 1 0 0 0 0 1.4l1.6 1.6a1 1 0 0 0 1.4 0l3.106-3.105c.32-.322.863-.22.983.218a6 6 0 0 1-8.259 7.057l-7.91 7.91a1 1 0 0 1-2.999-3l7.91-7.91a6 6 0 0 1 7.057-8.259c.438.12.54.662.219.984z'
const shieldCheck =
  'M20 13c0 5-3.5 7.5-7.66 8.95a1 1 0 0 1-.67-.01C7.5 20.5 4 18 4 13V6a1 1 0 0 1 1-1c2 0 4.5-1.2 6.24-2.72a1.17 1.17 0 0 1 1.52 0C14.51 3.81 17 5 19 5a1 1 0 0 1 1 1zM9 12l2 2 4-4'
const keyRound =
  'M2.586 17.414A2 2 0 0 0 2 18.828V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.172a2 2 0 0 0 1.414-.586l.814-.814a6.5 6.5 0 1 0-4-4zM16 7.5a.5.5 0 0 0 1 0a.5.5 0 0 0-1 0'
const car =
  'M19 17h2c.6 0 1-.4 1-1v-3c0-.9-.7-1.7-1.5-1.9C18.7 10.6 16 10 16 10s-1.3-1.4-2.2-2.3c-.5-.4-1.1-.7-1.8-.7H5c-.6 0-1.1.4-1.4.9l-1.4 2.9A3.7 3.7 0 0 0 2 12v4c0 .6.4 1 1 1h2M5 17a2 2 0 0 0 4 0a2 2 0 0 0-4 0M9 17h6a2 2 0 0 0 4 0a2 2 0 0 0-4 0'
/**
 * Two half arcs of radius 10 form the circle, from x = 2 to x = 22 and back, around the centre
 * 12,12.
 */
const circleParking = 'M2 12a10 10 0 0 0 20 0a10 10 0 0 0-20 0M9 17V7h4a3 3 0 0 1 0 6H9'
const unplug =
  'm19 5 3-3M2 22l3-3M6.3 20.3a2.4 2.4 0 0 0 3.4 0L12 18l-6-6-2.3 2.3a2.4 2.4 0 0 0 0 3.4ZM7.5 13.5 10 11M10.5 16.5 13 14M12 6l6 6 2.3-2.3a2.4 2.4 0 0 0 0-3.4l-2.6-2.6a2.4 2.4 0 0 0-3.4 0Z'

type Icons = Partial<Record<string, { outline: string; text: string }>>

const kinds: Icons = {
  0: { outline: building2, text: '单位' },
  1: { outline: usersRound, text: '部门' },
  2: { outline: carFront, text: '车队' },
  3: { outline: wrench, text: '维修公司' },
  4: { outline: shieldCheck, text: '保险公司' },
  5: { outline: keyRound, text: '租赁公司' },
}
/**
 * Codes 3 and 4 share an outline, so only the text tells them apart.
 */
const states: Icons = {
  1: { outline: car, text: '行驶在线' },
  2: { outline: circleParking, text: '停车在线' },
  3: { outline: unplug, text: '离线' },
  4: { outline: unplug, text: '终端未安装' },
}

/**
 * `String` lets a code match as a number or a string: `orgType` 2 and '2' both give 车队. A vehicle
 * without `carStatus` looks up 'undefined' and gets no icon.
 */
export function iconOf(node: OrgNode) {
  if (isVehicle(node)) return states[String(node.carStatus)]
  return isDriver(node) ? undefined : kinds[String(node.orgType)]
}

/*
 * Draws one tile of the province map as SVG. drawTile picks the towns near the tile and adds layer
 * upon layer to one Sheet: land, woods, town blocks, border, water, roads and names, with more
 * detail at higher zoom. The border, shore and rivers are computed once, when the module loads,
 * and shared by all tiles. Shapes that look random get their keys from places on the map, not from
 * tile numbers, so that adjoining tiles agree on them. Positions in a town are columns and rows of
 * its grid, which pointIn and lineIn bend into place.
 */
import { border, districts, lake, neighbours, placesIn, province, rivers } from './atlas.ts'
import { distance, isInside, moved, noise, type Point, winding } from './geometry.ts'
import { avenueName, places, streetName } from './places.ts'
import { roads } from './roads.ts'
import { Sheet } from './sheet.ts'
import { lineIn, pointIn, reach, type Town, towns, townsNamed } from './towns.ts'

const colours = {
  abroad: '#e9ebee',
  land: '#f3f4ee',
  border: '#b4aec6',
  wood: '#e1ecd8',
  park: '#cfe8c6',
  town: '#eeece8',
  house: '#e2dfda',
  water: '#b1d3f2',
  waterName: '#4a7fb3',
  street: '#fff',
  kerb: '#d6d3cc',
  road: '#fdf0c0',
  roadKerb: '#e6d29a',
  expressway: '#f9cf92',
  expresswayKerb: '#e5ad62',
  name: '#333b49',
  quietName: '#757c88',
  place: '#8a6a4a',
}

const outline = winding(border, 0.4, 9000)
const shore = winding(lake.shore, 0.6, 2500)
/**
 * Joins straight stretches through the towns with winding ones between them. In a town the river
 * keeps to column 0.5, the strip that blocksOf leaves free. A river without towns winds along its
 * mouth points alone.
 */
const courses = rivers.map(({ name, width, towns: names, mouth }) => {
  const parts = townsNamed(names).map((town) => {
    // Counts from the town's edge outwards: with radius 4.3, at(-0.5) is row -4.8 and at(2) is row
    // 6.3. The points two blocks outside make the river enter and leave in line with the grid.
    const at = (blocks: number) => [0.5, Math.sign(blocks) * town.radius + blocks] as const
    const [before, after] = [pointIn(town, ...at(-2)), pointIn(town, ...at(2))]
    return { before, line: lineIn(town, at(-0.5), at(0.5)), after }
  })
  const line = parts.flatMap(({ line, after }, index) => {
    const next = parts[index + 1]
    return [...line, ...winding([line.at(-1)!, after, ...(next ? [next.before, next.line[0]] : mouth)], 0.5)]
  })
  return { name, width, line: parts.length ? line : winding(mouth, 0.3, 12_000) }
})

/** Draws a map tile as SVG, with the same roads that the vehicles use. */
export function drawTile(zoom: number, x: number, y: number) {
  const sheet = new Sheet(zoom, x, y)
  const near = towns.filter(({ centre, radius, block }) => sheet.shows(centre, (radius + 2) * block))
  sheet.area([outline], colours.land)
  if (zoom >= 7) drawWoods(sheet)
  if (zoom >= 8) for (const town of near) drawBlocks(sheet, town)
  sheet.lines([outline], colours.border, 1.2)
  for (const { line, width } of courses) {
    // Uses the true width unless that gets too thin to see. A river of width 1000 is at least
    // min(2, 4) = 2 pixels wide at zoom 6 and 4 at zoom 9.
    sheet.lines([line], colours.water, Math.max(sheet.pixels(width * 0.75), Math.min(zoom - 4, width / 250)))
  }
  sheet.area([shore], colours.water)
  if (zoom >= 6) drawRoads(sheet, near)
  drawNames(sheet, near)
  return sheet.picture(colours.abroad)
}

const ring = (at: (angle: number) => Point, corners = 36) =>
  Array.from({ length: corners }, (_, corner) => at((corner / corners) * 2 * Math.PI))

/**
 * Varies a radius between about 0.57 and 1.43. The angle is multiplied by whole numbers, so the
 * curve has the same value at 0 and 2π and a ring closes without a jump.
 */
const bulge = (angle: number, key: number) =>
  1 +
  0.22 * Math.sin(angle * 2 + key * 40) +
  0.14 * Math.sin(angle * 3 + key * 90) +
  0.07 * Math.sin(angle * 7 + key)

/** Draws forests, and at higher zoom also copses and ponds, each in a cell of a grid in degrees. */
function drawWoods(sheet: Sheet) {
  const patches = (cell: number, share: number, metres: number) =>
    sheet.cells(cell).flatMap((corner) => {
      // Dividing by the share makes it the portion of cells with a patch, and spreads the keys
      // that remain over 0 to 1. With share 0.7, noise 0.35 gives key 0.5 and a forest of about
      // 7,250 m before bulging, while noise 0.8 gives 1.14 and no patch.
      const key = noise(...corner, cell) / share
      const middle: Point = [corner[0] + noise(key, 1) * cell, corner[1] + noise(key, 2) * cell]
      if (key > 1 || !isInside(middle, border)) return []
      // Checks all towns, not just those near the tile; otherwise a patch could appear on one tile
      // and be cut off at the next.
      if (towns.some((town) => distance(town.centre, middle) < town.radius * town.block + metres)) return []
      const size = (angle: number) => metres * (0.45 + key * 0.55) * bulge(angle, key)
      const edge = (angle: number) =>
        moved(middle, Math.cos(angle) * size(angle), Math.sin(angle) * size(angle))
      return [ring(edge, sheet.zoom > 9 ? 72 : 24)]
    })
  sheet.area(patches(0.2, 0.7, 10_000), colours.wood)
  if (sheet.zoom >= 11) sheet.area(patches(0.025, 0.35, 800), colours.wood)
  if (sheet.zoom >= 13) sheet.area(patches(0.012, 0.12, 130), colours.water)
}

/**
 * Includes both ends, and is empty if `to` is below `from`. Callers rely on that for lines without
 * blocks or inner points.
 */
const span = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)

/** Returns the blocks of a town that the tile shows, by column and row of their first corner. */
function blocksOf(sheet: Sheet, town: Town) {
  // Starts one before the lowest line because a block is named by its first corner. With radius
  // 4.3 the corners run from -5 to 4, and a block stays if its middle is less than 4 blocks from
  // the centre: (3, 1) at 3.81 does, (3, 2) at 4.30 doesn't.
  const lines = span(-reach(town, 0) - 1, reach(town, 0))
  return lines
    .flatMap((column) => lines.map((row) => ({ column, row, key: noise(town.name, column, row) })))
    .filter(({ column, row }) => Math.hypot(column + 0.5, row + 0.5) < town.radius - 0.3)
    .filter(({ column }) => column || !town.hasRiver)
    .filter(({ column, row }) => sheet.shows(pointIn(town, column + 0.5, row + 0.5), town.block * 1.2))
    .map((block) => ({ ...block, isPark: block.key < 0.11, lanes: block.key < 0.55 ? 2 : 3 }))
}

function drawBlocks(sheet: Sheet, town: Town) {
  // Lies roughly 0.5 to 0.9 blocks outside the radius, so the ends of the streets stay on built-up
  // ground.
  const edge = (angle: number) => town.radius + 0.2 + bulge(angle, town.centre[0]) * 0.5
  sheet.area(
    [ring((angle) => pointIn(town, Math.cos(angle) * edge(angle), Math.sin(angle) * edge(angle)))],
    colours.town,
  )
  if (sheet.zoom < 11) return
  // Goes up the left side and down the right one, so that the outline doesn't cross itself. lineIn
  // adds points along both sides, which lets them follow the bent grid.
  const plot = (left: number, low: number, right: number, high: number) => [
    ...lineIn(town, [left, low], [left, high]),
    ...lineIn(town, [right, high], [right, low]),
  ]
  const blocks = blocksOf(sheet, town)
  const parks = blocks.filter(({ isPark }) => isPark)
  sheet.area(
    parks.map(({ column, row }) => plot(column + 0.06, row + 0.06, column + 0.94, row + 0.94)),
    colours.park,
  )
  const ponds = parks.map(({ column, row, key }) =>
    ring((angle) => {
      // At most about 0.31 blocks, which keeps the pond inside its park, whose edges are 0.44 from
      // the middle.
      const size = 0.22 * bulge(angle, key)
      return pointIn(town, column + 0.5 + Math.cos(angle) * size, row + 0.5 + Math.sin(angle) * size)
    }),
  )
  sheet.area(ponds, colours.water)
  if (sheet.zoom < 16) return
  // 18 divides by 2 and by 3, so lanes at halves or thirds of a block run along the edges of lots.
  // A house begins 0.013 into its lot and ends by 0.044 of 0.056, which leaves room for them.
  const lots = span(0, 17).flatMap((across) => span(0, 17).map((along) => [across / 18, along / 18]))
  const houses = blocks
    .filter(({ isPark }) => !isPark)
    .flatMap(({ column, row }) => lots.map(([across, along]) => [column + across, row + along]))
    .filter(([x, y]) => noise(x, y) < 0.72 && sheet.shows(pointIn(town, x, y), 150))
    .map(([x, y]) =>
      plot(x + 0.013, y + 0.014, x + 0.032 + noise(x, y, 1) * 0.012, y + 0.027 + noise(x, y, 2) * 0.015),
    )
  sheet.area(houses, colours.house)
}

function drawRoads(sheet: Sheet, near: Town[]) {
  const { zoom } = sheet
  const grid = (isTaken: (line: number) => boolean) =>
    near.flatMap((town) =>
      span(-reach(town, 0), reach(town, 0))
        .filter(isTaken)
        .flatMap((line) => {
          const end = reach(town, line) + (line ? 0.35 : 0)
          return [lineIn(town, [line, -end], [line, end]), lineIn(town, [-end, line], [end, line])]
        }),
    )
  // Cuts blocks at halves or thirds. In about three of ten blocks, the lanes along the avenues end
  // at the first cross lane instead of going through.
  const lanes = () =>
    near.flatMap((town) =>
      blocksOf(sheet, town)
        .filter(({ isPark }) => !isPark)
        .flatMap(({ column, row, lanes }) =>
          span(1, lanes - 1).flatMap((lane) => [
            lineIn(
              town,
              [column + lane / lanes, row],
              [column + lane / lanes, row + (noise(row, column) < 0.3 ? 1 / lanes : 1)],
            ),
            lineIn(town, [column, row + lane / lanes], [column + 1, row + lane / lanes]),
          ]),
        ),
    )
  const between = (isFast: boolean) =>
    roads.filter((road) => road.isExpressway === isFast).map(({ line }) => line)
  const width = (metres: number, least: number) => Math.max(sheet.pixels(metres), least)
  // Ordered from narrow to wide, so that wider roads cover narrower ones. `lines` is a function
  // here, so that kinds hidden at this zoom are filtered out before their lines are computed.
  const kinds = [
    {
      from: 13,
      lines: lanes,
      fill: colours.street,
      kerb: colours.kerb,
      width: width(9, (zoom - 11.5) * 1.1),
    },
    {
      from: 11,
      lines: () => grid(Boolean),
      fill: colours.street,
      kerb: colours.kerb,
      width: width(22, (zoom - 10) * 1.5),
    },
    {
      from: 7,
      lines: () => [...between(false), ...grid((line) => !line)],
      fill: colours.road,
      kerb: colours.roadKerb,
      width: width(24, (zoom - 7) * 0.8),
    },
    {
      from: 6,
      lines: () => between(true),
      fill: colours.expressway,
      kerb: colours.expresswayKerb,
      width: width(28, (zoom - 5.5) * 0.8),
    },
  ]
    .filter(({ from }) => zoom >= from)
    .map((kind) => ({ ...kind, lines: kind.lines() }))
  // Draws all kerbs before the first fill. If each kind were finished in turn, the kerb of a wide
  // road would close off the streets that join it.
  for (const { lines, kerb, width } of kinds) sheet.lines(lines, kerb, width + (zoom > 8 ? 1.4 : 0.8))
  for (const { lines, fill, width } of kinds) sheet.lines(lines, fill, width)
}

function drawNames(sheet: Sheet, near: Town[]) {
  const { zoom } = sheet
  if (zoom <= 8)
    for (const { name, x, y } of placesIn(neighbours)) sheet.name([x, y], name, 13, colours.quietName)
  if (zoom <= 5) return sheet.name([115.7, 27.6], province, 14, colours.name)
  if (zoom >= 8) sheet.name(lake.middle, lake.name, 13, colours.waterName)
  if (zoom >= 12) {
    const every = (line: Point[]) =>
      span(1, line.length - 2).filter((at) => at % Math.max(8, 2 ** (17 - zoom)) === 7)
    const labelAlong = (line: Point[], name: string, colour: string) =>
      every(line).forEach((at) => sheet.nameAlong(line[at], line[at + 1], name, 11, colour))
    for (const { line, name } of courses) labelAlong(line, name, colours.waterName)
    for (const { line, name } of roads) labelAlong(line, name, colours.place)
  }
  for (const town of near) {
    const isCity = town.name === town.city
    // Counts the city itself, so a large city has at least two further towns. Its name appears one
    // zoom level before that of other cities.
    const isLarge = towns.filter(({ city }) => city === town.name).length > 2
    if (zoom >= (isLarge ? 6 : isCity ? 7 : 8) && zoom <= (isCity ? 11 : 13)) {
      sheet.name(
        town.centre,
        town.name,
        isCity ? Math.min(16, zoom + 5) : 12,
        isCity ? colours.name : colours.quietName,
        zoom < 10,
      )
    }
    if (zoom >= 11 + Number(town !== towns[0]) && zoom <= 13) {
      for (const { name, x, y } of placesIn(districts[town.name]))
        sheet.name(pointIn(town, x, y), name, 13, colours.quietName)
    }
    if (zoom >= 14) drawStreetNames(sheet, town)
  }
  for (const { point, name, town } of places) {
    if (zoom >= (town.name === town.city ? 13 : 14)) sheet.name(point, name, 12, colours.place, true)
  }
}

function drawStreetNames(sheet: Sheet, town: Town) {
  const shares = sheet.zoom >= 17 ? [0.2, 0.5, 0.8] : [0.25]
  for (const line of span(-reach(town, 0), reach(town, 0))) {
    // One pass handles the avenue and the street with the same number, as a round town gives both
    // the same reach.
    for (const block of span(-reach(town, line), reach(town, line) - 1)) {
      // At zoom 14, labels every other block in a chequered pattern. A remainder of -1 also counts
      // as odd, so negative lines work too.
      if (sheet.zoom < 15 && (line + block) % 2) continue
      for (const at of shares.map((share) => block + share)) {
        sheet.nameAlong(
          pointIn(town, line, at),
          pointIn(town, line, at + 0.02),
          avenueName(line),
          11,
          colours.quietName,
        )
        sheet.nameAlong(
          pointIn(town, at, line),
          pointIn(town, at + 0.02, line),
          streetName(line),
          11,
          colours.quietName,
        )
      }
    }
  }
}

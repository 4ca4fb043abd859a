import { around, type Placed, squareKey } from './plane'

export interface Group<Item> extends Placed {
  members: Item[]
}

/** A spatial index: finds nearby items without comparing all of them. */
export class Grid<Item extends Placed> {
  private readonly squares = new Map<number, Item[]>()
  private readonly side: number

  constructor(side: number) {
    this.side = side
  }

  private keyOf({ x, y }: Placed) {
    return squareKey(Math.floor(x / this.side), Math.floor(y / this.side))
  }

  add(item: Item) {
    const key = this.keyOf(item)
    if (!this.squares.get(key)?.push(item)) this.squares.set(key, [item])
  }

  in(column: number, row: number) {
    return this.squares.get(squareKey(column, row))
  }

  /** Searches the square of `place` and the eight squares around it. */
  findNear(place: Placed, fits: (item: Item) => boolean) {
    const key = this.keyOf(place)
    for (let step = 0; step < around.length; step++) {
      const found = this.squares.get(key + around[step])?.find(fits)
      if (found) return found
    }
  }
}

/** Merges each group into an earlier one whose centre is within the radius. */
function joined<Item extends Placed>(groups: Group<Item>[], radius: number): Group<Item>[] {
  const grid = new Grid<Placed & { members: Item[] }>(radius)
  const result: { members: Item[] }[] = []
  groups.forEach(({ x, y, members }) => {
    const near = grid.findNear({ x, y }, (other) => (other.x - x) ** 2 + (other.y - y) ** 2 < radius ** 2)
    if (near) return near.members.push(...members)
    const group = { x, y, members: [...members] }
    result.push(group)
    grid.add(group)
  })
  return result.map(({ members }) => ({
    x: members.reduce((sum, { x }) => sum + x, 0) / members.length,
    y: members.reduce((sum, { y }) => sum + y, 0) / members.length,
    members,
  }))
}

/** Groups items until all groups are at least `radius` apart. A group lies at the mean of its members. */
export function grouped<Item extends Placed>(items: readonly Item[], radius: number): Group<Item>[] {
  let groups = items.map((item): Group<Item> => ({ x: item.x, y: item.y, members: [item] }))
  for (let former = Infinity; groups.length < former;) {
    former = groups.length
    groups = joined(groups, radius)
  }
  return groups
}

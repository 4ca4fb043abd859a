import { around, type Placed, squareKey } from './plane'

export interface Group<Item> extends Placed {
  members: Item[]
}

/** Things by the square of a grid in which they stand. */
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

  /** Looks at least a side's length around the place. */
  findNear(place: Placed, fits: (item: Item) => boolean) {
    const key = this.keyOf(place)
    for (let step = 0; step < around.length; step++) {
      const found = this.squares.get(key + around[step])?.find(fits)
      if (found) return found
    }
  }
}

/** Each item joins the first earlier one within the radius; a group lies at the middle of its members. */
export function grouped<Item extends Placed>(items: readonly Item[], radius: number): Group<Item>[] {
  const grid = new Grid<Group<Item>>(radius)
  const groups: Group<Item>[] = []
  items.forEach((item) => {
    const near = grid.findNear(item, ({ x, y }) => (x - item.x) ** 2 + (y - item.y) ** 2 < radius ** 2)
    if (near) return near.members.push(item)
    const group = { x: item.x, y: item.y, members: [item] }
    groups.push(group)
    grid.add(group)
  })
  return groups.map(({ members }) => ({
    x: members.reduce((sum, { x }) => sum + x, 0) / members.length,
    y: members.reduce((sum, { y }) => sum + y, 0) / members.length,
    members,
  }))
}

/** Something at a place of the plane. */
export interface Placed {
  x: number
  y: number
}

export interface Group<Item> extends Placed {
  members: Item[]
}

/** Each item joins the first earlier one within the radius; a group lies at the middle of its members. */
export function grouped<Item extends Placed>(items: readonly Item[], radius: number): Group<Item>[] {
  const cells = new Map<number, Item[][]>()
  const groups: Item[][] = []
  const cellOf = (x: number, y: number) => Math.floor(x / radius) * 2 ** 22 + Math.floor(y / radius)
  const around = [0, -1, 1].flatMap((column) => [0, -1, 1].map((row) => column * 2 ** 22 + row))

  function groupNear({ x, y }: Item) {
    const cell = cellOf(x, y)
    for (const step of around) {
      const near = cells
        .get(cell + step)
        ?.find(([first]) => (first.x - x) ** 2 + (first.y - y) ** 2 < radius ** 2)
      if (near) return near
    }
  }

  for (const item of items) {
    const near = groupNear(item)
    if (near) near.push(item)
    else {
      const cell = cellOf(item.x, item.y)
      groups.push([item])
      cells.set(cell, [...(cells.get(cell) ?? []), groups[groups.length - 1]])
    }
  }
  return groups.map((members) => ({
    members,
    x: members.reduce((sum, { x }) => sum + x, 0) / members.length,
    y: members.reduce((sum, { y }) => sum + y, 0) / members.length,
  }))
}

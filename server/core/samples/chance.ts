/** Chance that is the same every time, so that every platform starts with the same province. */
export class Chance {
  constructor(private state: number) {}

  /** From 0 up to 1. */
  share() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  /** A whole number; both ends occur. */
  between(least: number, most: number) {
    return least + Math.floor(this.share() * (most - least + 1))
  }

  pick<Item>(items: readonly Item[]) {
    return items[this.between(0, items.length - 1)]
  }

  happens(share: number) {
    return this.share() < share
  }
}

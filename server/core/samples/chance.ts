/** Random numbers that repeat for the same `state`, so that every platform gets the same sample data. */
export class Chance {
  constructor(private state: number) {}

  /** Returns a number from 0 (inclusive) to 1 (exclusive). */
  share() {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  /** Returns an integer from `least` to `most`, both inclusive. */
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

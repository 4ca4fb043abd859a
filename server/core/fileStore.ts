import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Where the bytes lie: in a folder, or in memory for platforms that keep nothing. */
export class FileStore {
  #memory = new Map<string, Uint8Array>()

  constructor(private folder?: string) {}

  write(name: string, bytes: Uint8Array) {
    if (!this.folder) return void this.#memory.set(name, bytes)
    mkdirSync(this.folder, { recursive: true })
    writeFileSync(join(this.folder, name), bytes, { flush: true })
  }

  read(name: string) {
    return this.folder ? readFileSync(join(this.folder, name)) : this.#memory.get(name)!
  }
}

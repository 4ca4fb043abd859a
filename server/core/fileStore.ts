import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Stores the contents of files in a folder, or in memory if there is no folder. */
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

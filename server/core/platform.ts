import type { endpoints } from './endpoints.ts'
import type { FileStore } from './files.ts'
import type { PasswordKey } from './passwordKey.ts'
import type { Records } from './records.ts'

/** What the endpoints of a business area work with. */
export interface Platform extends ReturnType<typeof endpoints> {
  records: Records
  files: FileStore
  passwordKey: PasswordKey
  /** The one password of the seeded accounts, to which a reset returns. */
  password: string
  now(): Date
  /** The time as it stands in records: "YYYY-MM-DD HH:mm:ss". */
  time(): string
  sendMessage(mobile: string, text: string): void
}

import type { CountedBusiness } from '../../src/features/home/todo.ts'
import type { endpoints } from './endpoints.ts'
import type { FileStore } from './fileStore.ts'
import type { PasswordKey } from './passwordKey.ts'
import type { Records } from './records.ts'
import type { User } from './users.ts'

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
  /** Adds a count: the rows of the list that it leads to, for those who hold a function of that list if it has any. */
  count(name: CountedBusiness, rows: (user: User) => readonly unknown[], ...behind: string[]): void
  countsOf(user: User): Record<string, number>
}

/** The platform's clock while it is filled: a seed may set it to the times that it tells of. */
export interface Clock {
  time: Date
}

/** In milliseconds. Nobody has seen the platform after `unseenSince`, so its past may be written from there on. */
export interface Round {
  unseenSince: number
  next: number
}

/** One business area. */
export interface Area {
  /** Registers its endpoints and its counts. */
  serve(platform: Platform): void
  /** Adds its sample records to those of the areas before it, the same ones every time. */
  seed?(platform: Platform, clock: Clock): void
  /** Adds what its sample staff have done since somebody last looked, and what they do until the next round. */
  goOn?(platform: Platform, clock: Clock, round: Round): void
}

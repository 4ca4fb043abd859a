import type { CountedBusiness } from '../../src/features/home/todo.ts'
import type { endpoints } from './endpoints.ts'
import type { FileStore } from './fileStore.ts'
import type { PasswordKey } from './passwordKey.ts'
import type { Records } from './records.ts'
import type { User } from './users.ts'

/** The platform's functions and data that areas use in their endpoints. */
export interface Platform extends ReturnType<typeof endpoints> {
  records: Records
  files: FileStore
  passwordKey: PasswordKey
  /** Initial password of all sample accounts. Resetting a password restores it. */
  password: string
  now(): Date
  /** The current time in the format of the records: "YYYY-MM-DD HH:mm:ss". */
  time(): string
  sendMessage(mobile: string, text: string): void
  /** Adds a count to the home screens. If `behind` is given, users need one of these functions. */
  count(name: CountedBusiness, rows: (user: User) => readonly unknown[], ...behind: string[]): void
  countsOf(user: User): Record<string, number>
}

/** The platform's clock while sample records are created. Areas set it to the time of each record. */
export interface Clock {
  time: Date
}

/**
 * Times in milliseconds. Users may have seen the map up to `unseenSince`, so `goOn` adds only later departures.
 * `next` is the earliest time of its next call.
 */
export interface Round {
  unseenSince: number
  next: number
}

export interface Area {
  /** Registers the endpoints and counts of the area. */
  serve(platform: Platform): void
  /** Creates the same sample records every time. Those of the previous areas already exist. */
  seed?(platform: Platform, clock: Clock): void
  /** Adds the records that the sample staff would have created since the previous call. */
  goOn?(platform: Platform, clock: Clock, round: Round): void
}

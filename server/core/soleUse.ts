import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { dirname, relative, resolve } from 'node:path'
import { text } from 'node:stream/consumers'

/** In another container a process may have the same number, but it began at another microsecond. */
const own = `${process.pid} ${performance.timeOrigin}`

/**
 * Keeps the other processes of this machine away from a file until this one ends. It listens on a socket beside it:
 * however a process ends, from then on nobody answers there.
 */
export async function useAlone(file: string) {
  const address =
    process.platform === 'win32'
      ? `\\\\.\\pipe\\${createHash('sha256').update(resolve(file)).digest('hex')}`
      : relative('', `${file}.lock`)
  const holder = await holderOf(address)
  if (holder === own) return
  if (holder)
    throw new Error(
      `${file} 正由另一个本地平台使用（进程 ${parseInt(holder)}），请先停止它，或用 PLATFORM_FILE 指定另一个文件`,
    )
  mkdirSync(dirname(file), { recursive: true })
  rmSync(address, { force: true })
  const lock = createServer((socket) => socket.end(own)).listen(address)
  await once(lock, 'listening')
  lock.unref()
}

async function holderOf(address: string) {
  const socket = connect(address)
  try {
    return await text(socket)
  } catch {
    return undefined
  }
}

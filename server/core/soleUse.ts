import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { closeSync, mkdirSync, openSync, realpathSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'

/** In another container a process may have the same number, but it began at another microsecond. */
const own = `${process.pid} ${performance.timeOrigin}`

/** The file to which a path leads. A link may lead into a volume where there is no file yet. */
export function realFile(path: string) {
  mkdirSync(dirname(path), { recursive: true })
  closeSync(openSync(path, 'a'))
  return realpathSync(path)
}

/**
 * Keeps the other processes of this machine away from a file until this one ends. It listens on a socket: however a
 * process ends, from then on nobody answers there.
 */
export async function useAlone(path: string) {
  const address = socketOf(realFile(path))
  const holder = await holderOf(address)
  if (holder === own) return
  if (holder)
    throw new Error(
      `${path} 正由另一个本地平台使用（进程 ${parseInt(holder)}），请先停止它，或用 PLATFORM_FILE 指定另一个文件`,
    )
  rmSync(address, { force: true })
  const lock = createServer((socket) => socket.end(own)).listen({ path: address, writableAll: true })
  await once(lock, 'listening')
  lock.unref()
}

/** It lies beside the file, unless the path is too long for the name of a socket. */
function socketOf(file: string) {
  const hash = createHash('sha256').update(file).digest('base64url')
  if (process.platform === 'win32') return `\\\\.\\pipe\\${hash}`
  const beside = `${file}.lock`
  return Buffer.byteLength(beside) > 100 ? join(tmpdir(), `${hash}.lock`) : beside
}

async function holderOf(address: string) {
  const socket = connect(address)
  try {
    return await text(socket)
  } catch {
    return undefined
  }
}

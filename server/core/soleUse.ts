import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { closeSync, mkdirSync, openSync, realpathSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'

/** Identifies this process. In different containers, process ids can be equal, but not start times. */
const own = `${process.pid} ${performance.timeOrigin}`

/** Resolves symbolic links. Creates the file if it is missing, because `realpathSync` needs it. */
export function realFile(path: string) {
  mkdirSync(dirname(path), { recursive: true })
  closeSync(openSync(path, 'a'))
  return realpathSync(path)
}

/**
 * Locks a file for this process, and throws if another process holds it. The lock is an open socket, so it
 * ends with the process, even after a crash.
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

/** Returns a path beside the file, or in the temporary folder if that path is too long for a socket. */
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

/*
 * Checks `useAlone` against real lock sockets, with the second platform imitated inside this
 * process, so that both have the same process id and only the start time in the socket's answer
 * tells them apart.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useAlone } from './soleUse.ts'

test('a platform cannot use the file of a platform in another container, even if both have the same process id', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'alone-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'tables.json')
  const link = join(folder, 'link.json')
  symlinkSync(file, link)
  const takenByOther = async () => {
    // Answers with this process id but start time 1, so the holder differs from `own`.
    const other = createServer((socket) => socket.end(`${process.pid} 1`)).listen(`${file}.lock`)
    await once(other, 'listening')
    await expect(useAlone(link)).rejects.toThrow(`（进程 ${process.pid}）`)
    other.close()
  }
  await takenByOther()
  await useAlone(link)
  await useAlone(file)
  // Simulates another process that started at the same time and replaced the lock.
  rmSync(`${file}.lock`)
  await takenByOther()
})

test('two platforms can use two table files with long paths, but not a table file and a link to it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'alone-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  vi.stubEnv('TMPDIR', folder)
  // 35 characters of three bytes make 105, over the limit of 100, so the lock goes to `TMPDIR`.
  const [file, neighbour] = ['tables.json', 'others.json'].map((name) => join(folder, '车'.repeat(35), name))
  const link = join(folder, 'link.json')
  symlinkSync(file, link)

  vi.resetModules()
  vi.stubGlobal('performance', { timeOrigin: 1 })
  const otherProcess = await import('./soleUse.ts')
  // Must come first: it creates the long folder, without which the link has no target to open.
  await otherProcess.useAlone(file)
  await expect(useAlone(link)).rejects.toThrow(`（进程 ${process.pid}）`)
  await useAlone(neighbour)
})

import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { useAlone } from './soleUse.ts'

test('a file is kept from a process of the same number in another container, and not from its own', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'alone-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'tables.json')
  const other = createServer((socket) => socket.end(`${process.pid} 1`)).listen(`${file}.lock`)
  await once(other, 'listening')
  await expect(useAlone(file)).rejects.toThrow(`（进程 ${process.pid}）`)
  other.close()
  await useAlone(file)
  await useAlone(file)
})

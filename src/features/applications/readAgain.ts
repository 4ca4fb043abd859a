import type { Lines } from '@/kit/lines'
import type { Reply } from '@/outside/backend'

/**
 * The older pages name no task, so whoever decides there could pass what nobody has read: for `ask` of `write`, beside a
 * `refresh` that shows what has changed.
 */
export async function unlessChanged(read: Lines, again: Promise<Reply<Lines>>): Promise<Reply<undefined>> {
  const reply = await again
  if (!reply.ok) return reply as Reply<undefined>
  const changed = reply.body
    .filter(([, value], place) => (value ?? '') !== (read[place]?.[1] ?? ''))
    .map(([label]) => label)
  if (!changed.length) return { ok: true, body: undefined }
  const msg = `申请内容已修改（${changed.join('、')}），请核对后再提交`
  return { ok: false, refused: false, status: 409, body: { msg } }
}

/*
 * Treats several records as one: they are read in parallel, and a later second read is turned into
 * the same kind of labelled lines as the first for comparison.
 */
import type { Lines } from '@/kit/lines'
import { useRecord } from '@/kit/loaded'
import { partOf, type Reply } from '@/outside/backend'
import { unlessChanged } from './readAgain'

/** What is decided together, read when the screen opens and once more before the decision goes out. */
export function useBatch<Key, Item>(
  keys: Key[],
  read: (key: Key) => Promise<Reply<Item>>,
  { nameOf, contentOf }: { nameOf: (item: Item) => string; contentOf: (item: Item) => Lines },
) {
  // One failed reply becomes the reply for the whole batch, so a partial list is never returned.
  // The bodies keep the order of `keys`.
  async function readAll(): Promise<Reply<Item[]>> {
    const replies = await Promise.all(keys.map(read))
    const lost = replies.find(({ ok }) => !ok)
    return (lost ?? { ok: true, body: replies.map(({ body }) => body) }) as Reply<Item[]>
  }
  // Puts the item's name before each label, because items share labels: "车牌号" of an item named "A"
  // becomes "A的车牌号".
  const content = (items: Item[] = []): Lines =>
    items.flatMap((item) => contentOf(item).map(([label, value]) => [`${nameOf(item)}的${label}`, value]))

  const items = useRecord(readAll)
  return {
    items,
    names: () => items.value?.map(nameOf) ?? [],
    isAsRead: () => unlessChanged(content(items.value), partOf(readAll(), content)),
  }
}

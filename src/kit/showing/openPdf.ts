/*
 * Opens the preview as soon as the first page is drawn, then feeds later pages into the same list
 * until the user closes it or moves on.
 */
import { showImagePreview } from 'vant/es'
import { shallowReactive } from 'vue'
import type { Reply } from '@/outside/backend'
import { loadOnTap } from '@/shell/arrivals'
import { currentVisit } from '@/shell/navigation'
import { Declined } from '@/shell/newVersion'
import { toast } from './messages'

/** Shows a PDF as pictures, because web views can't display it. Loads the large PDF library on demand. */
export async function openPdf(asked: Promise<Reply<Blob | string>>) {
  const visit = currentVisit()
  // The preview receives this array itself, so it has to be reactive for pages pushed after the
  // opening to appear.
  const pages = shallowReactive<string[]>([])
  let isClosed = false
  const onClose = () => {
    isClosed = true
    pages.forEach((page) => URL.revokeObjectURL(page))
  }
  toast.loading()
  try {
    const [reply, { drawPages }] = await Promise.all([asked, loadOnTap(() => import('./pdfPages'))])
    if (!reply.ok) return toast.failed('文件加载失败，请重试')
    const { body } = reply
    const file = typeof body === 'string' ? await (await fetch(body)).blob() : body
    for await (const page of drawPages(file)) {
      // Leaving the loop early also runs the `finally` of `drawPages`, which ends its worker. A
      // URL created after `onClose` would never be revoked.
      if (isClosed || visit !== currentVisit()) return
      pages.push(URL.createObjectURL(page))
      if (pages.length > 1) continue
      toast.close()
      showImagePreview({ images: pages, onClose })
    }
  } catch (error) {
    if (error instanceof Declined) toast.close()
    else toast.failed('文件无法打开，请重试')
  }
}

import { isConfirmed } from './question'

const scriptOf = (page: Document) =>
  page.querySelector('script[type=module][src*="assets/"]')?.getAttribute('src')

/** True if the server's start page has a new script. A missing file alone is no proof of a new version. */
export async function isUpdated() {
  const page = await fetch('./', { cache: 'no-cache' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )
  const script = scriptOf(new DOMParser().parseFromString(page, 'text/html'))
  return Boolean(script) && script !== scriptOf(document)
}

/** The user declined to load the new version. */
export class Declined extends Error {}

let prepare = async () => {}
export const beforeReload = (action: () => Promise<void>) => void (prepare = action)

/** Asks before the reload, which discards unsaved input. */
const agrees = () =>
  isConfirmed({
    className: 'new-version',
    message: '应用已更新，重新加载后才能打开。未提交的内容可能需要重新填写。',
    confirmButtonText: '重新加载',
    cancelButtonText: '稍后',
  })

export async function offerNewVersion() {
  if (!(await agrees())) throw new Declined()
  await prepare()
  window.location.reload()
  // Never resolves, so that callers report no error while the page reloads.
  await new Promise(() => {})
}

import { isConfirmed } from './question'

const scriptOf = (page: Document) =>
  page.querySelector('script[type=module][src*="assets/"]')?.getAttribute('src')

/** Only a start page that names another script is worth loading: a server may lack a file of this version, too. */
export async function isUpdated() {
  const page = await fetch('./', { cache: 'no-cache' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )
  const script = scriptOf(new DOMParser().parseFromString(page, 'text/html'))
  return Boolean(script) && script !== scriptOf(document)
}

/** The user would rather stay for now. */
export class Declined extends Error {}

let prepare = async () => {}
export const beforeReload = (action: () => Promise<void>) => void (prepare = action)

/** Asks first, as something may have been typed that would be lost. */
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
  // Whoever waits for the file has nothing to say any more.
  await new Promise(() => {})
}

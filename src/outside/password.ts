import { fetchSettings, settings } from './settings'

/** What the server's key can hold. */
const longestInBytes = 117

/** The password as only the server can read it; nothing when it is too long. Throws without its means. */
export async function encryptPassword(password: string) {
  if (!window.settings) await fetchSettings()
  if (!settings.passwordKey) throw new Error('The settings have not arrived')
  if (new TextEncoder().encode(password).length > longestInBytes) return undefined
  const { default: JSEncrypt } = await import('jsencrypt')
  const cipher = new JSEncrypt()
  cipher.setPublicKey(settings.passwordKey)
  return cipher.encrypt(password) || undefined
}

export const preloadEncryption = () => import('jsencrypt').catch(() => undefined)

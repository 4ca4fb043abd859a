import { fetchSettings, settings } from './settings'

/** The most bytes that a 1024-bit RSA key can encrypt. */
const longestInBytes = 117

/** Encrypts with the server's public key. Returns `undefined` if the password is too long. */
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

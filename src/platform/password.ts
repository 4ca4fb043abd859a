import { settings } from './settings'

/** The password as only the server can read it; nothing when it is too long to be encrypted. */
export async function encryptPassword(password: string) {
  const { default: JSEncrypt } = await import('jsencrypt')
  const cipher = new JSEncrypt()
  cipher.setPublicKey(settings.passwordKey)
  return cipher.encrypt(password) || undefined
}

import { createPrivateKey, createPublicKey, generateKeyPairSync } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'

// Its module entry doesn't load in Node, and Node itself refuses this padding.
const JSEncrypt = createRequire(import.meta.url)('jsencrypt') as typeof import('jsencrypt').default

export interface PasswordKey {
  /** The public half as Base64 text on one line. */
  publicKey: string
  decrypt(cipher: string): string | undefined
}

let ofThisProcess: string | undefined

/** The key with which clients encrypt passwords: made once, kept in the file when there is one. */
export function passwordKey(file?: string): PasswordKey {
  const pem = file ? kept(file) : (ofThisProcess ??= newKey())
  const cipher = new JSEncrypt()
  cipher.setPrivateKey(pem)
  return {
    publicKey: createPublicKey(createPrivateKey(pem))
      .export({ type: 'spki', format: 'der' })
      .toString('base64'),
    decrypt: (text) => cipher.decrypt(text) || undefined,
  }
}

function kept(file: string) {
  const held = existsSync(file) ? readFileSync(file, 'utf8') : ''
  // A full disk leaves less than a key.
  if (held.includes('-----END')) return held
  const pem = newKey()
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, pem, { mode: 0o600 })
  return pem
}

/** 1024 bits are what the clients of the platform expect. */
function newKey() {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 1024 })
  return privateKey.export({ type: 'pkcs1', format: 'pem' }).toString()
}

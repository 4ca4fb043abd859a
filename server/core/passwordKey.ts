import { createPrivateKey, createPublicKey, generateKeyPairSync } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'

// Node's own crypto can refuse PKCS #1 v1.5 padding. `jsencrypt` accepts it, but can't be imported in Node.
const JSEncrypt = createRequire(import.meta.url)('jsencrypt') as typeof import('jsencrypt').default

export interface PasswordKey {
  /** The public key in Base64, on one line. */
  publicKey: string
  decrypt(cipher: string): string | undefined
}

let ofThisProcess: string | undefined

/** The RSA key pair for passwords. It is created once, and stored in `file` if there is one. */
export function passwordKey(file?: string): PasswordKey {
  const pem = file ? readOrCreateKey(file) : (ofThisProcess ??= newKey())
  const cipher = new JSEncrypt()
  cipher.setPrivateKey(pem)
  return {
    publicKey: createPublicKey(createPrivateKey(pem))
      .export({ type: 'spki', format: 'der' })
      .toString('base64'),
    decrypt: (text) => cipher.decrypt(text) || undefined,
  }
}

function readOrCreateKey(file: string) {
  const held = existsSync(file) ? readFileSync(file, 'utf8') : ''
  // The key is incomplete if the disk was full when it was written.
  if (held.includes('-----END')) return held
  const pem = newKey()
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, pem, { mode: 0o600 })
  return pem
}

/** The clients expect a key of 1024 bits. */
function newKey() {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 1024 })
  return privateKey.export({ type: 'pkcs1', format: 'pem' }).toString()
}

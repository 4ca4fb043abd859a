import { createRequire } from 'node:module'
import { gzipSync } from 'node:zlib'
import { Bytes } from '../../core/endpoints.ts'

type Painter = (
  drawing: Buffer,
  options: { density: number },
) => { webp: (options: { effort: number; quality: number }) => { toBuffer: () => Promise<Buffer> } }

/** The painter is a native package, which not every machine can install. */
function loadPainter() {
  try {
    return createRequire(import.meta.url)('sharp') as Painter
  } catch {
    return null
  }
}
let painter: Painter | null | undefined

const lasting = { 'Cache-Control': 'public, max-age=86400' }

/**
 * A drawing as pixels, twice as fine as its size, as a map service sends them. A phone unpacks those on the side,
 * while each drawing that arrives stops it for a frame or two.
 */
export async function pictureOf(drawing: string) {
  if (painter === undefined) painter = loadPainter()
  if (!painter)
    return new Bytes('image/svg+xml', gzipSync(drawing), { ...lasting, 'Content-Encoding': 'gzip' })
  const picture = painter(Buffer.from(drawing), { density: 144 }).webp({ effort: 2, quality: 85 })
  return new Bytes('image/webp', await picture.toBuffer(), lasting)
}

import { createRequire } from 'node:module'
import { gzipSync } from 'node:zlib'
import { Bytes } from '../../core/endpoints.ts'

type Painter = (
  drawing: Buffer,
  options: { density: number },
) => { webp: (options: { effort: number; quality: number }) => { toBuffer: () => Promise<Buffer> } }

/** Returns `null` on machines that can't install the native package `sharp`. */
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
 * Converts an SVG tile to a WebP image of twice the resolution. Phones decode images in the background,
 * whereas each SVG blocks the screen for a frame or two.
 */
export async function pictureOf(drawing: string) {
  if (painter === undefined) painter = loadPainter()
  if (!painter)
    return new Bytes('image/svg+xml', gzipSync(drawing), { ...lasting, 'Content-Encoding': 'gzip' })
  const picture = painter(Buffer.from(drawing), { density: 144 }).webp({ effort: 2, quality: 85 })
  return new Bytes('image/webp', await picture.toBuffer(), lasting)
}

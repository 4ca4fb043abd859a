import { getDocument, type PDFPageProxy, PDFWorker, version } from 'pdfjs-dist/legacy/build/pdf.mjs'
import Reader from './pdfReader?worker'

// The library stays at version 5, as 6 does not run in the oldest web views. Its known weakness lies in the scripts of
// files, which only its own viewer runs; `isEvalSupported` keeps it from making code of fonts and functions too.

/** A page can still be read when it is drawn larger. */
const pageWidth = 1440

/** Fetched when a letter names a Chinese font without bringing it along, or was scanned in a rare format. */
const helpers = Object.entries(
  import.meta.glob<string>(
    ['/node_modules/pdfjs-dist/cmaps/*GB*.bcmap', '/node_modules/pdfjs-dist/wasm/*.wasm'],
    { query: '?url&no-inline', import: 'default', eager: true },
  ),
)
class Helpers {
  async fetch({ filename }: { filename: string }) {
    const address = helpers.find(([path]) => path.endsWith(`/${filename}`))?.[1]
    if (!address) throw new Error(`There is no ${filename}`)
    return new Uint8Array(await (await fetch(address)).arrayBuffer())
  }
}

/** An image that cannot be read is left out in silence, and an empty page would pass for the letter. */
function tellGap({ objs, commonObjs }: PDFPageProxy, canvas: HTMLCanvasElement) {
  if ([...objs, ...commonObjs].every(([, image]) => image !== null)) return
  const pen = canvas.getContext('2d')!
  pen.resetTransform()
  pen.fillStyle = '#c4302b'
  pen.fillRect(0, 0, pageWidth, 120)
  pen.fillStyle = '#fff'
  pen.font = '60px sans-serif'
  pen.textAlign = 'center'
  pen.fillText('本页有内容无法显示，请在电脑上查看', pageWidth / 2, 82)
}

async function draw(page: PDFPageProxy) {
  const canvas = document.createElement('canvas')
  const viewport = page.getViewport({ scale: pageWidth / page.getViewport({ scale: 1 }).width })
  Object.assign(canvas, { width: viewport.width, height: viewport.height })
  await page.render({ canvas, viewport }).promise
  tellGap(page, canvas)
  return new Promise<Blob | null>((drawn) => canvas.toBlob(drawn, 'image/jpeg'))
}

/** The pages of a PDF as pictures, one after the other. */
export async function* drawPages(file: Blob) {
  const data = await file.arrayBuffer()
  const port = new Reader()
  // The library goes on waiting for a reader that could not be fetched or has broken off.
  const breakdown = new Promise<never>((_, tell) => port.addEventListener('error', tell))
  const unlessBroken = <Result>(answer: Promise<Result>) => Promise.race([answer, breakdown])
  const opening = getDocument({
    data,
    isEvalSupported: false,
    worker: PDFWorker.create({ port }),
    BinaryDataFactory: Helpers,
    useWorkerFetch: false,
    cMapUrl: './',
    // Where WebAssembly is not allowed, the reader looks here, beside its own script, for another decoder of scans.
    wasmUrl: `./pdfjs-${version}/`,
  })
  try {
    const pdf = await unlessBroken(opening.promise)
    for (let number = 1; number <= pdf.numPages; number++) {
      const picture = await unlessBroken(pdf.getPage(number).then(draw))
      if (picture) yield picture
    }
  } finally {
    await unlessBroken(opening.destroy()).catch(() => undefined)
    port.terminate()
  }
}

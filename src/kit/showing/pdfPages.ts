import { getDocument, type PDFPageProxy, PDFWorker, version } from 'pdfjs-dist/legacy/build/pdf.mjs'
import Reader from './pdfReader?worker'

// pdf.js stays at version 5, because version 6 doesn't run in the oldest web views. The known vulnerability
// of version 5 only affects viewers that run scripts of PDF files. `isEvalSupported: false` stops it from
// generating code.

/** Pixels. Enough to zoom in and still read the text. */
const pageWidth = 1440

/** Files that pdf.js loads on demand: Chinese character maps, and decoders for rare picture formats. */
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

/** pdf.js silently skips unreadable pictures. This adds a warning, because the page would look complete. */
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

/** Returns the pages of a PDF as pictures, one after the other. */
export async function* drawPages(file: Blob) {
  const data = await file.arrayBuffer()
  const port = new Reader()
  // Rejects if the worker fails to load or crashes. pdf.js itself would wait forever.
  const breakdown = new Promise<never>((_, tell) => port.addEventListener('error', tell))
  const unlessBroken = <Result>(answer: Promise<Result>) => Promise.race([answer, breakdown])
  const opening = getDocument({
    data,
    isEvalSupported: false,
    worker: PDFWorker.create({ port }),
    BinaryDataFactory: Helpers,
    useWorkerFetch: false,
    cMapUrl: './',
    // Without WebAssembly, the worker loads another picture decoder from here, relative to its own script.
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

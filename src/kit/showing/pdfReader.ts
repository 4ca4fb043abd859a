// A worker has functions of its own: what old web views lack has to reach it too, and first.
import '@/outside/oldWebViews'
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs'

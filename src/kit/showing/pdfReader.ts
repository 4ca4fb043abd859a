// A worker has functions of its own: what old web views lack has to reach it too.
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs'
import '@/outside/oldWebViews'

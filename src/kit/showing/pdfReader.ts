// A worker has its own global scope, so it needs the polyfills for old web views too. They must come first.
import '@/outside/oldWebViews'
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs'

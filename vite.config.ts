import { once } from 'node:events'
import { existsSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import {
  type Connect,
  defineConfig,
  normalizePath,
  type Plugin,
  type PreviewServer,
  runnerImport,
  type ViteDevServer,
} from 'vite'
import { useAlone } from './server/core/soleUse.ts'
import { chunks } from './tools/chunks.ts'
import { lateFiles } from './tools/lateFiles.ts'
import { oneAdapter } from './tools/oneAdapter.ts'
import { scanDecoder } from './tools/scanDecoder.ts'
import { vantStyles } from './tools/vantStyles.ts'

const port = Number(process.env.PORT ?? 5173)
const alias = { '@': fileURLToPath(new URL('./src', import.meta.url)) }

/**
 * Runs the local platform in Vite's server. After a code change, the old platform may still write the tables.
 * The new one reads them once its server listens.
 */
function localPlatform(): Plugin {
  const file = process.env.PLATFORM_FILE ?? '.local/tables.json'
  const serve = async ({ middlewares, httpServer, config }: ViteDevServer | PreviewServer) => {
    const claim = () =>
      useAlone(file).catch(({ message }) => {
        config.logger.error(message)
        process.exit(1)
      })
    await claim()
    // Node can't import this file, because it doesn't know the alias "@" that the client's files use.
    const entry = fileURLToPath(new URL('./server/index.ts', import.meta.url))
    const { module, dependencies } = await runnerImport<typeof import('./server/index.ts')>(entry, {
      resolve: { alias },
    })
    // Two processes that start at the same time can both get the lock. The second `claim` stops one of them.
    await claim()
    config.configFileDependencies.push(...[entry, ...dependencies].map(normalizePath))
    const { createPlatform } = module
    const answers = once(httpServer!, 'listening').then((): Connect.NextHandleFunction => {
      const { port } = httpServer!.address() as AddressInfo
      const { app, greeting } = createPlatform({ file, home: `http://127.0.0.1:${port}/` })
      for (const line of greeting) config.logger.info(line)
      return app
    })
    middlewares.use(async (...call) => (await answers)(...call))
  }
  return {
    name: 'local-platform',
    configureServer: serve,
    configurePreviewServer: serve,
  }
}

/** Lets browsers cache built files for good, because their names contain a hash of the content. */
const lastingFiles = (): Plugin => ({
  name: 'lasting-files',
  configurePreviewServer({ middlewares, config }) {
    middlewares.use(({ url = '' }, response, next) => {
      if (/^\/assets\/[\w.-]+$/.test(url) && existsSync(join(config.build.outDir, url))) {
        response.setHeader('Cache-Control', 'public, max-age=31536000, immutable')
      }
      next()
    })
  },
})

export default defineConfig({
  // Routes are in the URL's hash. An unknown path is a missing file and has to return 404.
  appType: 'mpa',
  base: './',
  plugins: [
    vue(),
    components({
      dirs: ['src/kit'],
      resolvers: [VantResolver({ importStyle: false })],
      dts: 'src/components.d.ts',
    }),
    vantStyles(),
    oneAdapter(),
    lateFiles(),
    scanDecoder(),
    lastingFiles(),
    localPlatform(),
  ],
  resolve: { alias },
  // Removes Vue's Options API (`data`, `methods`) from the build, as no component uses it.
  define: { __VUE_OPTIONS_API__: false },
  optimizeDeps: { include: ['vant/es', 'vant/es/picker/PickerColumn'] },
  build: {
    target: 'chrome80',
    cssTarget: ['chrome80', 'ios14'],
    chunkSizeWarningLimit: 800,
    rolldownOptions: { output: { codeSplitting: chunks } },
  },
  server: {
    port,
    host: '127.0.0.1',
    // Keeps the platform's tables and private key in `.local` from being served.
    fs: { allow: ['index.html', 'src', 'node_modules'] },
  },
  // `cors` would add "Vary: Origin", and browsers would load prefetched scripts a second time.
  preview: { port, host: '127.0.0.1', cors: false, open: process.stdout.isTTY },
})

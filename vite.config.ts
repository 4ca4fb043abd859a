import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { type Connect, defineConfig, type Plugin } from 'vite'
import { createPlatform } from './server/index.ts'

const port = Number(process.env.PORT ?? 5173)

/** The local platform answers the requests that the province's servers would answer. */
function localPlatform(): Plugin {
  const serve = (middlewares: Connect.Server) => {
    const platform = createPlatform({ file: process.env.PLATFORM_FILE ?? '.local/tables.json' })
    middlewares.use(platform.app)
    for (const line of platform.greeting) console.log(line)
  }
  return {
    name: 'local-platform',
    configureServer: (server) => serve(server.middlewares),
    configurePreviewServer: (server) => serve(server.middlewares),
  }
}

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    components({
      dirs: ['src/kit'],
      resolvers: [VantResolver({ importStyle: false })],
      dts: 'src/components.d.ts',
    }),
    localPlatform(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  optimizeDeps: { include: ['vant/es'] },
  build: { target: 'chrome80', chunkSizeWarningLimit: 800 },
  server: { port, host: '127.0.0.1' },
  preview: { port, host: '127.0.0.1', open: process.stdout.isTTY },
})

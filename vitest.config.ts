import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

// Most containers run in UTC. The platform has to use the province's time zone by itself.
process.env.TZ = 'UTC'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  test: {
    // Some tests process a year of trips, which takes minutes on a busy machine.
    testTimeout: 180_000,
    include: ['src/**/*.test.ts', 'tools/*.test.ts', 'server/**/*.test.ts'],
  },
})

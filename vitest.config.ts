import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

// As in most containers: the platform keeps the province's time by itself.
process.env.TZ = 'UTC'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  test: {
    // Some rules go through a year of trips, also on a busy machine.
    testTimeout: 180_000,
    include: ['src/**/*.test.ts', 'tools/*.test.ts', 'server/**/*.test.ts'],
  },
})

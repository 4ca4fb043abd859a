import { defineConfig } from '@playwright/test'
import { launchOptions } from './tests/chromium.js'

// As in most containers: the platform keeps the time of the phones by itself.
process.env.TZ = 'UTC'

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 6 : undefined,
  // A road that stumbles runs once more, with a trace; if it passes then, the report names it as flaky.
  retries: 1,
  timeout: 60_000,
  reporter: 'list',
  use: {
    viewport: { width: 360, height: 780 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    // Each road would wait for its sheets and dialogs to slide in.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: launchOptions(),
    actionTimeout: 15_000,
    trace: 'on-first-retry',
  },
})

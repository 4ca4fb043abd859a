import { defineConfig } from '@playwright/test'
import { launchOptions } from './tests/chromium.js'

// Uses UTC, as most containers do, to check that the platform sets the province's time zone by itself.
process.env.TZ = 'UTC'

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 6 : undefined,
  // A failed test runs once more, with a trace. If it passes then, it is reported as flaky.
  retries: 1,
  timeout: 60_000,
  reporter: 'list',
  use: {
    viewport: { width: 360, height: 780 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    // Turns off the animations of sheets and dialogs, which would slow down each test.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: launchOptions(),
    actionTimeout: 15_000,
    trace: 'on-first-retry',
  },
})

import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './scripts/setup.mjs'
import { backendOfTab } from './test/support/backend_command.node.js'

// Half of all date faults cannot show in UTC.
process.env.TZ = 'Asia/Jakarta'

const chromium = findChromium()

export default defineConfig({
  test: {
    // Room for a busy machine: slow is not wrong.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    browser: { connectTimeout: 300_000 },
    restoreMocks: true,
    setupFiles: ['test/setup_midnight.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts'],
          exclude: ['src/**/*.browser.test.ts'],
          setupFiles: ['test/setup_node.ts'],
        },
      },
      {
        extends: true,
        // Found only while tests run, the library would make every tab reload.
        optimizeDeps: {
          include: [
            '@supabase/realtime-js',
            '@e965/xlsx',
            '@zxing/library',
            'uqr',
            'chart.js',
            '@noble/hashes/sha2.js',
            '@noble/hashes/utils.js',
          ],
        },
        test: {
          name: 'browser',
          include: ['{src,test}/**/*.browser.test.ts'],
          setupFiles: ['test/support/backend_setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            commands: { backendOfTab },
            testerHtmlPath: 'test/tester.html',
            provider: playwright({
              launchOptions: { ...(chromium && { executablePath: chromium }) },
              contextOptions: { timezoneId: 'Asia/Jakarta', locale: 'id-ID' },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      // A database that starts beside a busy browser takes its time, so these two wait for the others.
      { extends: true, test: { name: 'backend', include: ['backend/**/*.test.ts'], sequence: { groupOrder: 1 } } },
      {
        extends: true,
        test: {
          name: 'journeys',
          sequence: { groupOrder: 2 },
          // Each has a browser and a database. More at once starve the backend, and the tills then fail over.
          maxWorkers: '50%',
          include: ['test/journeys/**/*.test.ts'],
          globalSetup: ['test/journeys/support/build_pages.ts'],
          setupFiles: ['test/setup_node.ts'],
        },
      },
    ],
  },
})

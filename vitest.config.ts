import path from 'node:path'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        resolve: { alias: { '#renderer': path.join(import.meta.dirname, 'packages/renderer') } },
        test: {
          name: 'unit',
          include: ['{main,bridge,host,helpers,backend,packages}/**/*.test.{ts,tsx}'],
          environment: 'node',
          // A busy machine is no fault of the code.
          testTimeout: 30_000,
        },
      },
      {
        // Whole programs in real windows: few at a time, and each with a little patience.
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          maxWorkers: 3,
          // A window manager, a sound server and a browser take part: what fails by their haste passes the second time.
          retry: 1,
          sequence: { groupOrder: 1 },
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})

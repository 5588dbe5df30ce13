import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{main,bridge,host,helpers,backend,packages}/**/*.test.{ts,tsx}'],
    environment: 'node',
  },
})

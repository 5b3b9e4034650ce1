import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../../src', import.meta.url)) } },
  root: fileURLToPath(new URL('.', import.meta.url)),
  test: {
    include: ['**/*.road.ts'],
    globalSetup: ['../setup.ts', './setup.ts'],
    isolate: false,
    maxWorkers: 6, // each brings a browser's page and a service
    testTimeout: 600_000, // for what hangs, not for what is slow
    hookTimeout: 600_000,
  },
})

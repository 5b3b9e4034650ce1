import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../../src', import.meta.url)) } },
  root: fileURLToPath(new URL('.', import.meta.url)),
  test: {
    include: ['**/*.road.ts'],
    globalSetup: './setup.ts',
    isolate: false,
    testTimeout: 30_000,
  },
})

/*
 * Sets up Vitest for the road tests, with shared limits, global setup for the samples folder's
 * neighbours and at most six workers.
 */
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { limits } from '../limits.ts'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../../src', import.meta.url)) } },
  root: fileURLToPath(new URL('.', import.meta.url)),
  test: {
    ...limits,
    include: ['**/*.road.ts'],
    globalSetup: ['../setup.ts', './setup.ts'],
    isolate: false,
    maxWorkers: 6, // each brings a browser's page and a service
  },
})

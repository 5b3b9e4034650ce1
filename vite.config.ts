/// <reference types="vitest/config" />
import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { cardButtons } from './bin/cardButtons.ts'
import { localService } from './bin/localService.ts'
import { unnamed } from './bin/pack.ts'
import { limits } from './tests/limits.ts'

const vant = fileURLToPath(new URL('node_modules/vant/es', import.meta.url))
const vantStyles = readdirSync(vant)
  .filter((name) => existsSync(`${vant}/${name}/style/index.mjs`))
  .map((name) => `vant/es/${name}/style/index`)

/** Imports each icon from its own file: all together are 12 MB for every page that is opened in development. */
const oneIconEach: Plugin = {
  name: 'one-icon-each',
  transform: (code) =>
    code.replace(/import \{([^}]+)\} from ['"]@icon-park\/vue-next['"]/g, (_, names: string) =>
      names
        .split(',')
        .map((name) => name.trim().split(' as '))
        .filter(([icon]) => icon)
        .map(([icon, name = icon]) => `import ${name} from '@icon-park/vue-next/es/icons/${icon}'`)
        .join(';'),
    ),
}

/**
 * Removes a font's address on a foreign server, which would learn who uses the app, and when. The font comes with the
 * app.
 */
const ownFonts: Plugin = {
  name: 'own-fonts',
  enforce: 'pre',
  transform: (code, id) => (/\.css$/.test(id) ? code.replace(/,\s*url\(\/\/[^)]+\) format\("woff"\)/g, '') : undefined),
}

/**
 * Replaces the unit `lh`, which phones from before 2023 don't know. There a line is one and a half times as high as its
 * letters, which is true nearly everywhere.
 */
const lineHeights: Plugin = {
  name: 'line-heights',
  enforce: 'pre',
  transform(code, id) {
    if (!/\.css$/.test(id)) return
    const own = code.replace(/([^\w.-])([\d.]+)lh\b/g, '$1calc($2 * var(--lh))')
    return id.endsWith('/theme.css')
      ? `${own}:root { --lh: 1.5em } @supports (height: 1lh) { :root { --lh: 1lh } }`
      : own
  },
}

const pages = readdirSync(new URL('src', import.meta.url), { recursive: true, encoding: 'utf8' }).filter((file) =>
  /^pages.*\.vue$/.test(file),
).length

/**
 * Groups files, since on a phone network each costs more than its bytes. A group includes all that its files need: the
 * login page comes with six files, and what every sixteenth page uses comes with the first of them. All other styles
 * are one file of 20 kB, in place of one for every second page.
 */
const groups = [
  { name: 'app', test: /src[\\/](start\.ts|App\.vue)/, priority: 3 },
  { name: 'login', test: /src[\\/]pagesA[\\/]login[\\/]appLogin\.vue/, priority: 2 },
  { name: 'shared', test: /src|node_modules/, priority: 1, minShareCount: Math.ceil(pages / 16) },
  { name: 'styles', test: /type=style|\.css|[\\/]style[\\/]/, priority: 0 },
].map((group) => ({ ...group, minSize: 0 }))

/** Turns off the `localStorage` that newer versions of Node have, since it hides the one of the page tests. */
const webStorage = ['--no-experimental-webstorage'].filter((flag) => process.allowedNodeEnvironmentFlags.has(flag))

export default defineConfig({
  plugins: [
    vue({ template: { compilerOptions: { nodeTransforms: [cardButtons] } } }),
    oneIconEach,
    ownFonts,
    lineHeights,
    localService(),
    components({
      dirs: ['src/components', 'src/blocks', 'src/features'],
      resolvers: [VantResolver({ importStyle: !process.env.VITEST })],
      dts: 'src/components.d.ts',
      syncMode: 'append', // a build sees only the components of the app's own pages
    }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  // packages that are found only when a page is opened make the dev server reload the app
  optimizeDeps: { include: ['vant/es', ...vantStyles], exclude: ['@icon-park/vue-next'] },
  // files without the name of their folder or the hash of others stay the same in a new version: see `bin/pack.ts`
  experimental: { renderBuiltUrl: (_, { hostType }) => (hostType === 'html' ? undefined : { relative: true }) },
  build: {
    target: ['chrome97', 'safari15.4'], // older ones read in `index.html` that the app needs a newer one
    chunkSizeWarningLimit: 700,
    license: { fileName: 'licenses.md' }, // packages demand their licence texts with each copy
    rolldownOptions: {
      output: {
        codeSplitting: { groups },
        minifyInternalExports: false,
        entryFileNames: `${unnamed}[name].js`,
        chunkFileNames: `${unnamed}[name].js`,
        assetFileNames: `${unnamed}[name][extname]`,
      },
    },
  },
  test: {
    ...limits,
    environment: 'happy-dom',
    globalSetup: 'tests/setup.ts',
    setupFiles: 'tests/each.ts',
    include: ['src/**/*.test.ts', 'service/**/*.test.ts'],
    isolate: false, // files share what they import: twice as quick, but `vi.mock` would reach the neighbours
    execArgv: webStorage,
    restoreMocks: true,
    unstubGlobals: true,
  },
})

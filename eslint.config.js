/*
 * Builds the lint rules that keep the folders layered, together with bans on some syntax and
 * globals. `closed` makes a block that rejects imports, `closedTemplates` one that rejects tags in
 * templates, and the list at the end calls both for the folders concerned. Where several blocks
 * match a file and set the same rule, the last one replaces the options of the others, so their
 * order matters. Folders are read from disk while the config loads, relative to the working
 * directory: ESLint has to start in the root, and a missing folder stops it.
 */
import { readdirSync } from 'node:fs'
import { parse } from 'node:path'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/** The layers of `src`, from top to bottom. Each uses only those below it. */
const rooms = ['pages\\w?', 'features', 'blocks', 'components']

/** Forbids imports from `others` in a folder. */
const closed = (folder, ...others) => ({
  files: [`${folder}/**/*.{ts,vue}`],
  ignores: ['**/*.test.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            regex: `^(@|\\.\\.?(/\\.\\.)*)/(src/)?(${others.join('|')})/`,
            message: 'Arrows point downwards only: see the map of the folders in README.md.',
            allowTypeImports: true,
          },
        ],
      },
    ],
  },
})

/** Like `closed`, but for components in templates, which need no import. */
const closedTemplates = (room, ...above) => {
  // Lists subfolders too, and `parse` then drops the path: `a/B.vue` counts as `B`.
  const files = above.flatMap((one) => readdirSync(`src/${one}`, { recursive: true })).map((file) => parse(file))
  const names = files.filter(({ ext }) => ext === '.vue').map(({ name }) => name)
  // These options replace those of the general block for the same rule, so `lookbehind` has to be
  // repeated or the room would lose that check. It is declared further down, which works because
  // the first call comes after it.
  return {
    files: [`src/${room}/**/*.vue`],
    rules: {
      'vue/no-restricted-syntax': [
        'error',
        { selector: `VElement[rawName=/^(${names.join('|')})$/]`, message: `This lies higher than src/${room}.` },
        lookbehind,
      ],
    },
  }
}

/** Phones from before 2023 can't load a file with such an expression. */
const lookbehind = {
  selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]',
  message: 'Older phones know no (?<=…) and (?<!…): match what stands before as well.',
}

/**
 * Banned twice outside `src/platform`, as a bare global and as a property of `window`, since the
 * rule for globals doesn't notice `window.localStorage`.
 */
const phone = ['navigator', 'localStorage', 'sessionStorage']

/**
 * For the rooms, `at` counts from the second one, so the slice holds the layers above: `blocks`
 * has `at` 1 and is closed to pages and features. The block for areas uses the core rule
 * `no-restricted-imports`, which has another name than the one in `closed`, so that both apply
 * within `service`.
 */
export default ts.config(
  { ignores: ['node_modules*', 'dist*', 'var', 'src/components.d.ts'] },
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  prettier,
  {
    rules: {
      '@typescript-eslint/no-explicit-any': 'off', // records of the service are typed where it helps
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ObjectExpression > SpreadElement > ObjectExpression',
          message: 'Write its fields where it stands.',
        },
        lookbehind,
      ],
      'vue/no-restricted-syntax': ['error', lookbehind],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-console': ['error', { allow: ['debug', 'error'] }] },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', '**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', ...phone],
      'no-restricted-properties': ['error', ...phone.map((property) => ({ object: 'window', property }))],
    },
  },
  {
    files: ['**/*.test.ts'],
    rules: {
      'no-restricted-properties': [
        'error',
        { object: 'vi', property: 'mock', message: 'Test files share their modules: use vi.spyOn(module, name).' },
      ],
    },
  },
  ...rooms.slice(1).map((room, at) => closed(`src/${room}`, ...rooms.slice(0, at + 1))),
  closedTemplates('blocks', 'features'),
  closedTemplates('components', 'blocks', 'features'),
  closed('src/shell', ...rooms, 'api', 'utils', 'records'),
  closed('src/platform', ...rooms, 'api', 'utils', 'shell'),
  closed('src/utils', ...rooms),
  closed('src/records', ...rooms, 'api', 'shell', 'platform'),
  closed('src/api', ...rooms, 'shell', 'platform'),
  closed('service', ...rooms, 'shell', 'platform'),
  {
    files: ['service/{areas,kernel,model}/**/*.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: `^(\\.\\./)+(areas/)?(${readdirSync('service/areas').join('|')})/`,
              message: 'An area is used by no other one: what several need belongs into service/model.',
            },
          ],
        },
      ],
    },
  },
)

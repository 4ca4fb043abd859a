/*
 * Builds the lint configuration from general presets and the project's own import rules. The
 * client's layers may import only downwards, and the server may import only types from the client,
 * except for a few shared modules. The `takesAddress` names go into a selector that matches named
 * imports in Vue files. `findCircles` works outside the rules: it searches the source trees while
 * the configuration loads, and its results reach `imports/circles` as options.
 */
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'
import { findCircles, importRules, readSources } from './tools/imports.js'

/** Imports point one way: features → kit → shell → outside. */
const layers = ['outside', 'shell', 'kit', 'features']
/**
 * Makes one entry for each layer except the last, which has nothing above it. `outside` (depth 0)
 * may not import from `shell`, `kit` or `features`; `shell` (depth 1) not from `kit` or
 * `features`; `kit` (depth 2) not from `features`. The order of `layers` is therefore the rule
 * itself, and a new layer must go in at its right place.
 */
const oneWay = layers.slice(0, -1).map((layer, depth) => ({
  files: [`src/${layer}/**`],
  rules: {
    'no-restricted-imports': [
      'error',
      { patterns: layers.slice(depth + 1).map((above) => ({ group: [`**/${above}/*`] })) },
    ],
  },
}))

/** The local platform may import values only from these client modules, but types from all of them. */
const sharedWithPlatform = '(kit/(money|coordinates)|shell/functionTable)\\.ts$'

/** Functions that take a request path. Vue files must not import them, because paths belong in `api.ts`. */
const takesAddress = [
  ...['get', 'remove', 'post', 'put', 'removeWithBody', 'uploadTo', 'pel', 'postForm'],
  ...['prepare', 'sendPrepared', 'storedImageAt'],
]

export default ts.config(
  { ignores: ['dist', '.local', 'test-results', 'src/components.d.ts'] },
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    rules: {
      'no-undef': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/attributes-order': 'off',
      'vue/v-bind-style': ['error', 'shorthand', { sameNameShorthand: 'never' }],
    },
  },
  ...oneWay,
  {
    files: ['src/**/*.vue'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: `ImportDeclaration[source.value=/outside.backend$/] > ImportSpecifier[imported.name=/^(${takesAddress.join('|')})$/]`,
          message: 'Addresses stand in api.ts: put the request there and import it.',
        },
      ],
    },
  },
  {
    files: ['src/**'],
    plugins: { imports: { rules: importRules } },
    rules: { 'imports/screens': 'error', 'imports/circles': ['error', ...findCircles(readSources('src'))] },
  },
  {
    files: ['server/**'],
    plugins: { imports: { rules: importRules } },
    rules: { 'imports/circles': ['error', ...findCircles(readSources('server'))] },
  },
  {
    files: ['src/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      // The compiler refuses JavaScript features newer than Chrome 80, but not newer browser APIs.
      'no-restricted-properties': [
        'error',
        { property: 'replaceChildren' },
        { object: 'crypto', property: 'randomUUID' },
      ],
      'no-restricted-globals': ['error', 'structuredClone'],
    },
  },
  {
    files: ['server/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      '@typescript-eslint/no-import-type-side-effects': 'error',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: `/src/(?!${sharedWithPlatform})`,
              allowTypeImports: true,
              message: 'The local platform takes types from the client, never values.',
            },
          ],
        },
      ],
    },
  },
  { files: ['server/core/**'], rules: { 'no-restricted-imports': ['error', { patterns: ['**/areas/**'] }] } },
)

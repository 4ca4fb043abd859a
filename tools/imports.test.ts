/*
 * Runs the import rules through ESLint on source texts in memory, without reading files of the
 * project. Each case adds one file to `world`, finds the circles, passes them to the rule as
 * options, and compares the joined messages with a pattern.
 */
import { Linter } from 'eslint'
import ts from 'typescript-eslint'
import { expect, test } from 'vitest'
import { findCircles, importRules } from './imports.js'

/**
 * Here `trip` imports `api`, which imports `cars/car`. A case closes the circle by importing
 * `trip` from `cars`.
 */
const world = {
  'src/features/trips/api.ts': "import { car } from '@/features/cars/car'",
  'src/features/trips/trip.ts': "import {\n  type Row,\n  read,\n} from './api'",
}

// The pattern `/^$/` expects no message. `cars/other` is in no circle of files, but its feature is
// in one.
test.each([
  ['cars/screens/list.ts', "import a from '@/features/trips/screens/detail.vue'", /route's name/],
  ['cars/screens/list.ts', "import('../../trips/screens/detail.vue')", /route's name/],
  ['cars/car.ts', "import a from './screens/list.vue'", /Only routes/],
  ['cars/routes.ts', "import('./screens/list.vue')", /^$/],
  [
    'cars/car.ts',
    "import { a } from '../trips/trip'",
    /cars\/car → .*trips\/trip → .*trips\/api → .*cars\/car/,
  ],
  ['cars/car.ts', "import { a } from '../trips/trip.ts'", /cars\/car → .*trips\/trip → /],
  ['cars/other.ts', "import { a } from '@/features/trips/trip'", /cars → trips → cars/],
  ['cars/car.ts', "import type { A } from '@/features/trips/trip'", /^$/],
  ['cars/screens/list.ts', "import { a } from '@/features/trips/trip'", /^$/],
])('in %s, the lint errors for "%s" match %s', (name, text, fault) => {
  const file = `src/features/${name}`
  const circles = findCircles({ ...world, [file]: text })
  const config = {
    files: ['**/*.ts'],
    languageOptions: { parser: ts.parser },
    plugins: { own: { rules: importRules } },
    rules: { 'own/screens': 'error', 'own/circles': ['error', ...circles] },
  } as Linter.Config
  // The rules make the path relative to the working directory, so it has to start there.
  const faults = new Linter().verify(text, config, `${process.cwd()}/${file}`)
  expect(faults.map(({ message }) => message).join()).toMatch(fault)
})

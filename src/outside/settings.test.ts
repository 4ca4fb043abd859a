/*
 * Runs the sample settings script against an empty `window` object and compares its keys, order
 * included, with those of `settings`.
 */
import { readFileSync } from 'node:fs'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { type Settings, settings } from './settings'

test('the sample settings file contains every setting', () => {
  const window: { settings?: Settings } = {}
  runInNewContext(readFileSync('public/settings.sample.js', 'utf8'), { window })
  expect(Object.keys(window.settings!)).toEqual(Object.keys(settings))
})

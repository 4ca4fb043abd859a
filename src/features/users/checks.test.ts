import { expect, test } from 'vitest'
import { passwordFault, usernameFault } from './checks'

test.each([
  ['a234567890123456', true],
  ['a2345678901234567', false],
  ['1abc', false],
  ['王芳', false],
])('the user name %s is valid: %s', (name, isTaken) => expect(!usernameFault(name)).toBe(isTaken))

test.each([
  ['abcd123!', true],
  ['a!bcd123', true],
  ['!abcd123', false],
  ['abcd1234', false],
  ['abc12!', false],
  ['abcdefghij1234567890!', false],
  ['密abc123!', false],
])('the password %s is valid: %s', (password, isTaken) => expect(!passwordFault(password)).toBe(isTaken))

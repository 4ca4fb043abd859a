/*
 * Checks which buttons `passOffers` returns for combinations of user type, stage and unit. The
 * helper keeps the names whose value is true, in the order of the returned object, so that each
 * case is a single string.
 */
import { expect, test } from 'vitest'
import { passOffers } from './passes'
import type { OlderPassRow } from './records'

test('the buttons for a vehicle pass depend on the type of user and the stage of the application', () => {
  const offered = (user: string | undefined, flowStatus: number, operationStatus: number, unit = '7') =>
    Object.entries(passOffers(user, unit, { groupId: 7, flowStatus, operationStatus } as OlderPassRow))
      .filter(([, isOffered]) => isOffered)
      .map(([name]) => name)
      .join(' ')
  // The approvers get an empty unit here, so that `remove` doesn't appear beside their own
  // buttons.
  expect([
    offered('0', 0, 0),
    offered('0', 0, 2),
    offered('0', 0, 0, '8'),
    offered('1', 0, 0, ''),
    offered('1', 1, 0, ''),
    offered('1', 1, 1, ''),
    offered('1', 3, 0, ''),
    offered('2', 1, 0, ''),
    offered('3', 3, 0, ''),
    offered(undefined, 0, 0, ''),
  ]).toEqual([
    'correct remove',
    'remove',
    '',
    'decide',
    'revoke',
    'decide',
    'confirm',
    'decide',
    'revoke',
    '',
  ])
})

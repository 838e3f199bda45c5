import { expect, it } from 'vitest'
import { commandsToEntries } from '../../../services/sync/desktopCanonical'
import { replaceVoiceCommands } from '../../../services/textProcessor/voiceCommandMatcher'
import { findOwner } from './commandChanges'

it.each([
  ['my address', 'my address', true],
  ['my address', ' My  Address ', true],
  ['my  address', 'my\u00a0address', true],
  ['my address', 'my-address', true],
  ['café', 'CAFE\u0301', true],
  ['İş adresim', 'iş adresim', true],
  ['my address', 'myaddress', false],
  ['café', 'cafe', false],
  ['my address', 'my address is', false],
])('the form, a dictation and sync agree whether %j and %j are two commands', (one, other, isSame) => {
  expect(findOwner(other, [{ command: one, replacement: '1', aliases: [] }]) !== undefined).toBe(isSame)
  expect(replaceVoiceCommands(other.trim(), { [one]: '1' }).text === '1').toBe(isSame)
  // Sync may keep two where a dictation knows one, but must not merge two that the form takes for different ones.
  if (!isSame) expect(commandsToEntries({ [one]: '1', [other]: '2' }, {}).size).toBe(2)
})

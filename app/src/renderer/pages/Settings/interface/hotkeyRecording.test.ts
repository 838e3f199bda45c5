/*
 * Checks which accelerator or problem comes out of a series of key presses, with separate cases
 * for macOS. The helper passes each press to pressKey together with the recording so far, then
 * converts the final recording to text.
 */
import { expect, it } from 'vitest'
import { pressKey, type Recording, toAccelerator } from './hotkeyRecording'

/** Presses "key", "key:code" or "key:code:name of the key alone" in turn and holds them all. */
function record(keys: string[], onMac = false): string | undefined {
  let recording: Recording = { modifiers: [] }
  for (const [index, pressed] of keys.entries()) {
    const [key = '', code = '', name = ''] = pressed.split(':')
    // Nothing is released, so a modifier counts as held from its own press onwards.
    const isHeld = (modifier: string) => keys.slice(0, index + 1).includes(modifier)
    const held = {
      ctrlKey: isHeld('Control'),
      altKey: isHeld('Alt'),
      shiftKey: isHeld('Shift'),
      metaKey: isHeld('Meta'),
      getModifierState: isHeld,
    }
    // For A to Z and 0 to 9 the character code equals the keyCode, so 'ć:KeyC:C' sends 67. Without
    // a name it is NaN, which matches no letter or digit later.
    recording = pressKey(recording, { key, code, keyCode: name.charCodeAt(0), ...held }, onMac)
  }
  return recording.problem ?? toAccelerator(recording)
}

// 'z:KeyY' gives Z because a Latin letter counts as typed, while 'л:KeyK' falls back to the key's
// place and gives K.
it.each([
  [['Shift', 'Control', 'k'], 'Control+Shift+K'],
  [['Alt', 'Meta', 'ArrowUp'], 'Super+Alt+Up'],
  [['Control', 'F13'], 'Control+F13'],
  [['Control', 'Shift', '!:Digit1'], 'Control+Shift+1'],
  [['Control', 'z:KeyY'], 'Control+Z'],
  [['Control', 'л:KeyK'], 'Control+K'],
  [['Control', ',:KeyM'], 'Control+,'],
  [['Control', 'F25'], 'unsupported'],
  [['Control', 'a', 'b'], 'twoKeys'],
  [['AltGraph', 'ć:KeyC:C'], 'Control+Alt+C'],
  [['Control', 'AltGraph', 'Shift', '>:KeyZ:Y'], 'Control+Alt+Shift+Y'],
  [['AltGraph', 'Dead:Digit2:2'], 'Control+Alt+2'],
  [['k'], undefined],
  [['Control', 'Shift'], undefined],
])('records %j as %s', (keys, expected) => {
  expect(record(keys)).toBe(expected)
})

// Here Meta is Command, and Option with K types '˚', so the code has to supply the K.
it.each([
  [['Control', 'Shift', 'k'], 'Control+Shift+K'],
  [['Shift', 'Meta', 'v'], 'Command+Shift+V'],
  [['Alt', '˚:KeyK'], 'Alt+K'],
  [['Alt', '\u00a0:Space'], 'Alt+Space'],
])('records %j on macOS as %s', (keys, expected) => {
  expect(record(keys, true)).toBe(expected)
})

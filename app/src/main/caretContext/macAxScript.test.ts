/*
 * Runs the generated macOS script in a Node `vm` context with fakes for the Objective-C bridge, so
 * that its own parsing, clamping and error handling can be tested without the real API. `ask`
 * feeds it standard input in chunks and collects the lines it writes: the ready line, then one
 * answer.
 */
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { buildMacAxScript } from './macAxScript'

/**
 * Serves as both string and data, so encoding and decoding leave the text as it is.
 */
const nsString = (text: string): Record<string, unknown> => ({
  text,
  length: text.length,
  characterAtIndex: (i: number) => text.charCodeAt(i),
  isKindOfClass: () => true,
  dataUsingEncoding: () => text,
})

/** Runs one query through the script with this element focused, and returns its output. */
function ask(focused?: { pid?: number; selection?: string; value?: unknown }): unknown[] {
  const written: string[] = []
  // The query is split across two reads to exercise the line buffer, "other" must get no answer,
  // and the empty chunk ends the script's loop.
  const input = ['q', '\nother\n', '']
  const attributes: Record<string, unknown> = {
    AXFocusedUIElement: focused,
    AXSelectedTextRange: focused?.selection && { description: nsString(focused.selection) },
    AXValue: focused?.value,
  }
  const objectiveC = Object.assign(nsString, {
    AXUIElementCreateSystemWide: () => ({}),
    AXUIElementCopyAttributeValue(_element: unknown, name: { text: string }, answer: unknown[]) {
      answer.push(attributes[name.text])
      return answer[0] === undefined ? -25212 : 0
    },
    AXUIElementGetPid: (element: { pid?: number }, answer: unknown[]) => answer.push(element.pid),
    NSFileHandle: {
      fileHandleWithStandardOutput: { writeData: (line: string) => written.push(line) },
      fileHandleWithStandardInput: {
        get availableData() {
          return nsString(input.shift() ?? '')
        },
      },
    },
    NSString: { alloc: { initWithDataEncoding: (data: unknown) => data } },
  })
  runInNewContext(buildMacAxScript(42), {
    $: objectiveC,
    ObjC: { import() {}, bindFunction() {}, unwrap: ({ text }: { text: string }) => text },
    Ref: () => [],
  })
  return written.map((line) => JSON.parse(line))
}

const at = (location: number, length = 0) => `<AXValue {value = location:${location} length:${length} type = CFRange}>`

// With `at(3, 99)` the end is clamped to 5, so nothing follows. In the last case the caret sits
// between the two halves of the emoji, and each side gets a lone surrogate.
test.each([
  ['Hello', at(0), '', 'H'],
  ['Hello', at(5), 'lo', ''],
  ['Hello', at(1, 2), 'H', 'l'],
  ['Hello', at(3, 99), 'el', ''],
  ['a😀b', at(2), 'a\ud83d', '\ude00'],
])('%j with the selection %s', (text, selection, before, after) => {
  const answer = { s: 'ax', b: before, a: after, ms: expect.any(Number) }
  expect(ask({ selection, value: nsString(text) })).toEqual([{ ready: true }, answer])
})

// Up to "range-out-of-bounds" the cases follow the order of the script's checks, each passing the
// earlier ones. In the last, calling the absent `isKindOfClass` throws.
test.each([
  ['no-focus', undefined],
  ['own-window', { pid: 42 }],
  ['no-range', {}],
  ['bad-range', { selection: 'nothing' }],
  ['no-value', { selection: at(0) }],
  ['value-not-text', { selection: at(0), value: { isKindOfClass: () => false } }],
  ['range-out-of-bounds', { selection: at(6), value: nsString('Hello') }],
  ['error', { selection: at(0), value: {} }],
])('reports why there is no context: %s', (reason, focused) => {
  expect(ask(focused)).toEqual([{ ready: true }, { s: 'none', r: reason }])
})

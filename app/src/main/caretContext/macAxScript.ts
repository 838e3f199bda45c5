/**
 * Reads the characters around the caret on macOS through the Accessibility API. Each input line "q" produces one line
 * of JSON, with at most two characters before the caret and one after it.
 */
export const buildMacAxScript = (ownPid: number) => String.raw`
ObjC.import('Foundation')
ObjC.import('ApplicationServices')
ObjC.bindFunction('AXUIElementCreateSystemWide', ['id', []])
ObjC.bindFunction('AXUIElementCopyAttributeValue', ['int', ['id', 'id', 'id*']])
ObjC.bindFunction('AXUIElementGetPid', ['int', ['id', 'int*']])

function attributeOf(element, name) {
  const value = Ref()
  return $.AXUIElementCopyAttributeValue(element, $(name), value) === 0 ? value[0] : undefined
}

function readCaret() {
  const none = (reason) => ({ s: 'none', r: reason })
  const element = attributeOf($.AXUIElementCreateSystemWide(), 'AXFocusedUIElement')
  if (!element) return none('no-focus')
  const pid = Ref()
  $.AXUIElementGetPid(element, pid)
  if (Number(pid[0]) === ${ownPid}) return none('own-window')

  const range = attributeOf(element, 'AXSelectedTextRange')
  if (!range) return none('no-range')
  const found = /location:\s*(\d+)[^]*length:\s*(\d+)/.exec(ObjC.unwrap(range.description))
  if (!found) return none('bad-range')
  const text = attributeOf(element, 'AXValue')
  if (!text) return none('no-value')
  if (!text.isKindOfClass($.NSString)) return none('value-not-text')
  const textLength = Number(text.length)
  const start = Number(found[1])
  if (start > textLength) return none('range-out-of-bounds')
  const end = Math.min(textLength, start + Number(found[2]))

  // Read single UTF-16 units: the text can be long, and a substring could split an emoji.
  const units = (from, to) => {
    let characters = ''
    for (let i = from; i < to; i++) characters += String.fromCharCode(text.characterAtIndex(i))
    return characters
  }
  return { s: 'ax', b: units(Math.max(0, start - 2), start), a: units(end, Math.min(textLength, end + 1)) }
}

function answer() {
  const startedAt = Date.now()
  try {
    const caret = readCaret()
    return caret.s === 'ax' ? { ...caret, ms: Date.now() - startedAt } : caret
  } catch {
    return { s: 'none', r: 'error' }
  }
}

function say(message) {
  const escape = (unit) => '\\u' + unit.charCodeAt(0).toString(16).padStart(4, '0')
  const line = JSON.stringify(message).replace(/[^\0-~]/g, escape) + '\n'
  $.NSFileHandle.fileHandleWithStandardOutput.writeData($(line).dataUsingEncoding($.NSUTF8StringEncoding))
}

// Warm up: the first query is much slower than later ones.
answer()
say({ ready: true })
let rest = ''
for (;;) {
  const data = $.NSFileHandle.fileHandleWithStandardInput.availableData
  if (Number(data.length) === 0) break
  const lines = (rest + ObjC.unwrap($.NSString.alloc.initWithDataEncoding(data, $.NSUTF8StringEncoding))).split('\n')
  rest = lines.pop()
  for (const line of lines) if (line.trim() === 'q') say(answer())
}
`

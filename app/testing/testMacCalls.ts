/** Stands in for `macCalls`: the keyboard's layout, the events that arrive, and what the application still has to release. */
interface KeyEvent {
  code: number
  isDown: boolean
  flags: number
}

/** The letters of Copy and Paste by key code. */
type Letters = Record<number, string>

const AMERICAN: Letters = { 8: 'c', 9: 'v' }
const START = {
  /** Undefined for a layout without data. */
  layout: { plain: AMERICAN, withCommand: AMERICAN } as Record<'plain' | 'withCommand', Letters> | undefined,
  /** Key codes for which no event can be created. */
  refusedCodes: [] as number[],
  isTapRefused: false,
  isSecureInput: false,
  sent: [] as KeyEvent[],
  references: new Set<object>(),
}
export const mac = { ...START }
export const resetMac = () => Object.assign(mac, { ...START, sent: [], references: new Set() })

function create<Reference extends object>(reference: Reference): Reference {
  mac.references.add(reference)
  return reference
}

export const macCalls = () => ({
  release(reference: object) {
    if (!mac.references.delete(reference)) throw new Error('The application released what it had no reference to.')
  },
  getBytes: (data: object) => data,
  invalidatePort: () => {},
  createKeyEvent: (_source: null, code: number, isDown: boolean) =>
    mac.refusedCodes.includes(code) ? null : create({ code, isDown, flags: 0 }),
  setEventFlags: (event: KeyEvent, flags: number) => Object.assign(event, { flags }),
  postEvent: (_location: number, event: KeyEvent) => mac.sent.push(event),
  createEventTap: () => (mac.isTapRefused ? null : create({})),
  copyKeyboardLayout: () => create({}),
  getInputSourceProperty: () => mac.layout ?? null,
  layoutDataName: {},
  getKeyboardType: () => 40,
  translateKey(
    layout: NonNullable<typeof mac.layout>,
    code: number,
    _action: number,
    modifiers: number,
    ...rest: Rest
  ) {
    const [, , , , length, text] = rest
    length[0] = text.write(layout[modifiers === 1 ? 'withCommand' : 'plain'][code] ?? '', 'utf16le') / 2
    return 0
  },
  isSecureInput: () => Number(mac.isSecureInput),
})
type Rest = [keyboard: number, options: number, deadKeys: number[], capacity: number, length: number[], text: Buffer]

/** Stands in for `windowsCalls`: the program in front, and a keyboard on which only the named keys are held. */
interface KeyEvent {
  code: number
  scanCode: number
  flags: number
}

/**
 * The spreads below copy only the top level, so `desktop` starts out with these very arrays.
 * `failure` is listed although it is undefined, since a reset clears only the keys named here.
 */
const START = {
  windowClass: 'Notepad',
  program: 'C:\\Windows\\notepad.exe',
  isAdministrator: false,
  isMenuOpen: false,
  isTaskbarLight: false,
  held: [] as number[],
  /** One list for each call. */
  sent: [] as KeyEvent[][],
  failure: undefined as Error | undefined,
}
export const desktop = { ...START }
/**
 * Assigns into the same object, because `windowsCalls` and the importing tests hold on to it. The
 * fresh arrays keep one test's keys and events out of the next.
 */
export const resetDesktop = () => Object.assign(desktop, { ...START, held: [], sent: [] })

const ACCESS_DENIED = 5

export const windowsCalls = () => ({
  getForegroundWindow: () => 1234,
  getWindowThreadProcessId(_window: number, owner: number[]) {
    owner[0] = 5678
    return 9
  },
  // UTF-16 takes two bytes a character here, so 'Notepad' writes 14 bytes and returns 7.
  getClassName: (_window: number, name: Buffer) => name.write(desktop.windowClass, 'utf16le') / 2,
  getGuiThreadInfo: (_thread: number, info: Buffer) => info.writeUInt32LE(desktop.isMenuOpen ? 4 : 0, 4),
  registerWindowMessage: () => 0xc123,
  postMessage: () => (desktop.isAdministrator ? 0 : 1),
  getLastError: () => ACCESS_DENIED,
  // -32,768 is a 16-bit value with only its top bit set, which is how Windows reports a key that
  // is down.
  getAsyncKeyState: (code: number) => (desktop.held.includes(code) ? -32_768 : 0),
  getKeyboardLayout: (thread: number) => thread,
  // Without a layout the scan code is 0. With one, code 65 becomes 165.
  mapVirtualKey: (code: number, _conversion: number, layout: number) => layout && code + 100,
  sendInput(count: number, inputs: Buffer, size: number) {
    if (desktop.failure) throw desktop.failure
    // These are views into the caller's buffer, so the fields are copied out at once.
    const events = Array.from({ length: count }, (_, i) => inputs.subarray(i * size, (i + 1) * size))
    desktop.sent.push(
      events.map((event) => ({
        code: event.readUInt16LE(8),
        scanCode: event.readUInt16LE(10),
        flags: event.readUInt32LE(12),
      })),
    )
    return count
  },
  getKeyboardLayoutList: () => 1,
  getRegistryValue(_root: number, key: string, name: string, _types: number, _type: null, value: Buffer) {
    const themes = 'Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize'
    if (`${key} ${name}` === `${themes} SystemUsesLightTheme`) value.writeUInt32LE(Number(desktop.isTaskbarLight))
  },
  openProcess: () => 1,
  closeHandle: () => 1,
  queryFullProcessImageName(_process: number, _format: number, path: Buffer, length: number[]) {
    length[0] = path.write(desktop.program, 'utf16le') / 2
    return 1
  },
})

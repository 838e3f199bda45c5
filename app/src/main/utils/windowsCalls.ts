/** Windows' own functions, called within this process: starting PowerShell for them would take seconds. */
import { createRequire } from 'node:module'

let calls: ReturnType<typeof load> | undefined

/** The first call takes about 10 ms. Windows, threads and keyboard layouts are handles; 0 means none. */
export const windowsCalls = () => {
  calls ??= load()
  return calls
}

function load() {
  const koffi: typeof import('koffi') = createRequire(import.meta.url)('koffi')
  const user32 = koffi.load('user32.dll')
  const kernel32 = koffi.load('kernel32.dll')
  const advapi32 = koffi.load('advapi32.dll')
  return {
    getForegroundWindow: user32.func('intptr_t GetForegroundWindow()'),
    setForegroundWindow: user32.func('int32 SetForegroundWindow(intptr_t window)'),
    /** Returns the window's thread. */
    getWindowThreadProcessId: user32.func('uint32 GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *processId)'),
    getClassName: user32.func('int32 GetClassNameW(intptr_t window, void *name, int32 capacity)'),
    getGuiThreadInfo: user32.func('int32 GetGUIThreadInfo(uint32 thread, void *info)'),
    registerWindowMessage: user32.func('uint32 RegisterWindowMessageW(str16 name)'),
    postMessage: user32.func('int32 PostMessageW(intptr_t window, uint32 message, intptr_t first, intptr_t second)'),

    sendInput: user32.func('uint32 SendInput(uint32 count, void *inputs, int32 inputSize)'),
    /** Negative while the key is down. */
    getAsyncKeyState: user32.func('int16 GetAsyncKeyState(int32 keyCode)'),
    getKeyboardLayout: user32.func('intptr_t GetKeyboardLayout(uint32 thread)'),
    mapVirtualKey: user32.func('uint32 MapVirtualKeyExW(uint32 code, uint32 conversion, intptr_t layout)'),
    /** With no layouts to fill in, returns how many there are. */
    getKeyboardLayoutList: user32.func('int32 GetKeyboardLayoutList(int32 capacity, void *layouts)'),
    /** Negative if the text is a dead key's. */
    toUnicode: user32.func(
      'int32 ToUnicodeEx(uint32 key, uint32 scanCode, void *keyStates, void *text, int32 capacity, uint32 flags, intptr_t layout)',
    ),

    openProcess: kernel32.func('intptr_t OpenProcess(uint32 access, int32 inherit, uint32 processId)'),
    closeHandle: kernel32.func('int32 CloseHandle(intptr_t handle)'),
    queryFullProcessImageName: kernel32.func(
      'int32 QueryFullProcessImageNameW(intptr_t process, uint32 format, void *path, _Inout_ uint32 *length)',
    ),
    getLastError: kernel32.func('uint32 GetLastError()'),

    getRegistryValue: advapi32.func(
      'int32 RegGetValueW(intptr_t root, str16 key, str16 name, uint32 types, void *type, void *value, _Inout_ uint32 *size)',
    ),
  }
}

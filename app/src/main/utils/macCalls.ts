/**
 * macOS' own functions, called within this process. What a function creates or copies must be released, unless it is null:
 * releasing null ends the process.
 */
import { createRequire } from 'node:module'

let calls: ReturnType<typeof load> | undefined

/** Only for the main thread: macOS answers questions about the keyboard layout nowhere else. */
export const macCalls = () => {
  calls ??= load()
  return calls
}

function load() {
  const koffi: typeof import('koffi') = createRequire(import.meta.url)('koffi')
  const loadFramework = (name: string) => koffi.load(`/System/Library/Frameworks/${name}.framework/${name}`)
  const [coreFoundation, coreGraphics] = [loadFramework('CoreFoundation'), loadFramework('CoreGraphics')]
  const [coreServices, carbon] = [loadFramework('CoreServices'), loadFramework('Carbon')]
  const tapCallback = koffi.pointer(koffi.proto('void *', ['void *', 'uint32', 'void *', 'void *']))
  return {
    release: coreFoundation.func('void CFRelease(void *object)'),
    getBytes: coreFoundation.func('void *CFDataGetBytePtr(void *data)'),
    invalidatePort: coreFoundation.func('void CFMachPortInvalidate(void *port)'),

    createKeyEvent: coreGraphics.func('void *CGEventCreateKeyboardEvent(void *source, uint16 keyCode, bool isDown)'),
    setEventFlags: coreGraphics.func('void CGEventSetFlags(void *event, uint64 flags)'),
    postEvent: coreGraphics.func('void CGEventPost(uint32 location, void *event)'),
    /** Takes a location, the place among the taps there, options, a mask of events, a callback and its data. Returns a port. */
    createEventTap: coreGraphics.func('CGEventTapCreate', 'void *', [
      'uint32',
      'uint32',
      'uint32',
      'uint64',
      tapCallback,
      'void *',
    ]),

    /** Returns the layout in use, also while an input method is. */
    copyKeyboardLayout: carbon.func('void *TISCopyCurrentKeyboardLayoutInputSource()'),
    /** The answer belongs to the input source: it must not be released, and is gone once the source is. */
    getInputSourceProperty: carbon.func('void *TISGetInputSourceProperty(void *source, void *name)'),
    layoutDataName: koffi.decode(carbon.symbol('kTISPropertyUnicodeKeyLayoutData'), 'void *'),
    getKeyboardType: carbon.func('uint8 LMGetKbdType()'),
    translateKey: coreServices.func(
      'int32 UCKeyTranslate(void *layout, uint16 keyCode, uint16 action, uint32 modifiers, uint32 keyboardType, uint32 options, ' +
        '_Inout_ uint32 *deadKeys, size_t capacity, _Out_ size_t *length, void *text)',
    ),
    /** Whether typed letters are hidden from other programs. */
    isSecureInput: carbon.func('uint8 IsSecureEventInputEnabled()'),
  }
}

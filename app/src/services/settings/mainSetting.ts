interface MainSettingDeclaration<Value> {
  key: string
  /** The meaning of what is stored, which may be nothing. */
  read: (stored: unknown) => Value
  keep?: (given: Value) => Value
}

/** Declares a choice that the main process keeps, since it acts on it itself. Outside the application nothing is stored. */
export function mainSetting<Value>({ key, read, keep = (given) => given }: MainSettingDeclaration<Value>) {
  const bridge = () => globalThis.window?.desktopAPI
  return {
    get: async (): Promise<Value> => read(await bridge()?.getHotkey?.(key)),
    async save(given: Value): Promise<void> {
      await bridge()?.saveHotkey?.(key, keep(given))
    },
  }
}

export const mainSwitch = (key: string, fallback: boolean) =>
  mainSetting({ key, read: (stored) => (typeof stored === 'boolean' ? stored : fallback), keep: Boolean })

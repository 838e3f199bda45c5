/*
 * Parses switches into a map that the application can change through `commandLine`, and `list`
 * turns the current state back into arguments. A name given twice keeps its last value.
 */
import { refuseUnknown } from '../missing'

/** Browser switches from the command line, plus those the application adds before its first window opens. */
export function createCommandLine(given: readonly string[]) {
  const switches = new Map<string, string | undefined>()
  for (const text of given) {
    // Splits at the first equals sign only: `--a=b=c` gives `a` and `b=c`, and `--a` gives no
    // value.
    const [name = '', value] = text.replace(/^--?/, '').split(/=(.*)/s, 2)
    switches.set(name, value)
  }
  const own = {
    appendSwitch: (name: string, value?: string) => void switches.set(name, value),
    hasSwitch: (name: string) => switches.has(name),
    getSwitchValue: (name: string) => switches.get(name) ?? '',
    removeSwitch: (name: string) => void switches.delete(name),
  } satisfies Partial<Electron.CommandLine>
  const list = () => [...switches].map(([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`))
  return { commandLine: refuseUnknown(own, 'electron.app.commandLine') as Electron.CommandLine, list }
}

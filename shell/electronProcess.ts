/*
 * Changes Node's global state so that application code finds an Electron main process: the
 * `process` object, `child_process.fork` and the module loader are altered in place. Both
 * functions must run before the application is loaded.
 */
import childProcess from 'node:child_process'
import { Module, syncBuiltinESMExports } from 'node:module'
import { dirname } from 'node:path'

type Options = childProcess.ForkOptions
type Fork = (path: string, args?: readonly string[] | Options, options?: Options) => childProcess.ChildProcess

/** Sets up `process` the way the application and its libraries expect it under Electron. */
export function imitateElectronProcess(program: string): void {
  // Two entries give way to one: [node, script, app, x] becomes [program, app, x].
  process.argv.splice(0, 2, program)
  process.execPath = program
  // The variable's presence counts, even with an empty value.
  const isPackaged = 'ELECTRON_FORCE_IS_PACKAGED' in process.env
  Object.assign(process, { type: 'browser', defaultApp: !isPackaged, resourcesPath: dirname(program) })
  Object.defineProperty(process, 'versions', { value: { ...process.versions, electron: __ELECTRON_VERSION__ } })

  // A forked script starts through the same executable, which must then behave as Node.
  const fork = childProcess.fork as Fork
  const forkAsNode: Fork = (path, args, options) => {
    // The arguments may be left out: in `fork(path, { cwd })` the second value is the options, and
    // the script gets an empty list.
    const given = Array.isArray(args) ? options : ((args as Options | undefined) ?? options)
    return fork(path, Array.isArray(args) ? args : [], {
      ...given,
      env: { ...(given?.env ?? process.env), ELECTRON_RUN_AS_NODE: '1' },
    })
  }
  childProcess.fork = forkAsNode as typeof childProcess.fork
  // Without this, ES modules importing `fork` by name would still get the original.
  syncBuiltinESMExports()
}

export function answerRequire(electron: object): void {
  const loader = Module as unknown as { _load: (request: string, ...rest: unknown[]) => unknown }
  const load = loader._load
  // Other requests go to the original loader, with `this` preserved.
  loader._load = (request, ...rest) =>
    request === 'electron' || request === 'electron/main' ? electron : load.call(loader, request, ...rest)
}

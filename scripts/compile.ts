import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { BuildSettings } from './buildSettings'
import { endAtExit } from './endAtExit'
import { repository } from './install.mjs'

/** Builds main process, workers, bridge and pages into the folder, with these settings and no others. */
export function compileApplication({ mode, addresses, modelCatalog }: BuildSettings, folder: string) {
  const inherited = Object.entries(process.env).filter(([name]) => !/^([A-Z]+_)?VITE_/.test(name))
  return runNode(['node_modules/electron-vite/bin/electron-vite.js', 'build', '--mode', mode], {
    ...Object.fromEntries(inherited),
    ...addresses,
    ...(modelCatalog && { MAIN_VITE_MODEL_CATALOG: JSON.stringify(modelCatalog) }),
    BUILD_FOLDER: folder,
  })
}

export const compileShell = () => runNode([join('shell', 'build.mjs')], process.env)

async function runNode(args: string[], env: NodeJS.ProcessEnv): Promise<void> {
  const running = promisify(execFile)(process.execPath, args, { cwd: repository, env })
  // Otherwise it would write into the folder while the next run builds there.
  endAtExit(running.child)
  await running.catch(({ stdout, stderr }) => {
    throw new Error(`${stdout}${stderr}\nThe build failed.`)
  })
}

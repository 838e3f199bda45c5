import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PageSettings } from '../page/messages'

/** The script that runs before a page's own: the shell's side of the bridge, wrapping the application's preload. */
export function pageScript(preloadPath: string | undefined, isTransparent: boolean): string {
  const shellPart = readFileSync(join(__dirname, 'page.js'), 'utf8')
  const preload = preloadPath ? readFileSync(preloadPath, 'utf8') : ''
  const { platform, arch, versions, env, argv, execPath } = process
  const settings: PageSettings = {
    preloadPath: preloadPath ?? '',
    isTransparent,
    process: { platform, arch, versions, env, argv, execPath },
  }
  return `{
${shellPart}
shellPage.startPage(${JSON.stringify(settings)}, function (require, module, exports, process, console) {
${preload}
})
}`
}

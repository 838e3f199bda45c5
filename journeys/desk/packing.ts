/*
 * Runs the real packaging code on placeholder Electron files, so a test can inspect the resulting
 * folder without having an Electron download. A map from relative path to content describes the
 * fake distribution for the requested platform; it is written to one subfolder of a temporary
 * folder, and the packager reads it there and writes its result to a sibling subfolder.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import plist from 'plist'
import { NtExecutable, NtExecutableResource, Resource } from 'resedit'
import { onTestFinished } from 'vitest'
import { packageApplication } from '../../scripts/packaging/packageApplication'
import type { PackageOptions } from '../../scripts/packaging/packageOptions'

/** The marker that the fuse tool looks for, the format's version, the number of fuses, and their states as Electron ships them. */
const FUSES = Buffer.from('dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x09101100011')

/** Packages the application with a fake Electron. Returns the output folder, which is removed when the test ends. */
export async function packFolder(options: Pick<PackageOptions, 'platform' | 'arch' | 'environment' | 'modelCatalog'>) {
  const folder = mkdtempSync(join(tmpdir(), 'packed-'))
  // Registered before anything is written, so a failed packaging run is cleaned up too. Vitest
  // accepts this only while a test is running.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  const [electronDist, output] = [join(folder, 'electron'), join(folder, 'release')]
  for (const [name, content] of Object.entries(madeUpElectron(options.platform))) {
    mkdirSync(dirname(join(electronDist, name)), { recursive: true })
    writeFileSync(join(electronDist, name), content, { mode: 0o755 })
  }
  // The fixed options come after the spread, so the caller's cannot replace them.
  await packageApplication({ ...options, targets: ['dir'], electronDist, output })
  return output
}

/** Just enough files to satisfy the packager. None of them can run. */
function madeUpElectron(platform: NodeJS.Platform): Record<string, Buffer | string> {
  if (platform === 'win32') return { 'electron.exe': windowsProgram(), 'resources/placeholder': '' }
  if (platform !== 'darwin') return { electron: FUSES, 'resources/placeholder': '' }
  const bundle = (contents: string, name: string) => ({
    [`${contents}/Info.plist`]: plist.build({ CFBundleExecutable: name }),
    [`${contents}/MacOS/${name}`]: '',
  })
  const contents = 'Electron.app/Contents'
  // The empty first kind gives plain "Electron Helper", the third "Electron Helper (GPU)". Each
  // name serves as both the bundle's folder and its executable.
  const helpers = ['', ' (Renderer)', ' (GPU)', ' (Plugin)'].map((kind) => `Electron Helper${kind}`)
  return Object.assign(
    bundle(contents, 'Electron'),
    { [`${contents}/Resources/placeholder`]: '' },
    { [`${contents}/Frameworks/Electron Framework.framework/Electron Framework`]: FUSES },
    ...helpers.map((name) => bundle(`${contents}/Frameworks/${name}.app/Contents`, name)),
  )
}

function windowsProgram(): Buffer {
  const program = NtExecutable.createEmpty(false, false)
  const resources = NtExecutableResource.from(program)
  const language = { lang: 1033, codepage: 1200 }
  const version = Resource.VersionInfo.createEmpty()
  version.lang = language.lang
  version.setStringValues(language, { ProductName: 'Electron' })
  version.outputToResourceEntries(resources.entries)
  // The copy matters: a small Buffer can share a larger pooled ArrayBuffer, and `FUSES.buffer`
  // would then include unrelated bytes.
  resources.entries.push({ type: 10, id: 1, ...language, bin: new Uint8Array(FUSES).buffer })
  // Entries reach the program only here, so this must follow the last change to them and precede
  // `generate`.
  resources.outputResource(program)
  return Buffer.from(program.generate())
}

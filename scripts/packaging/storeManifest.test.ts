/*
 * Checks the Windows store manifest without building a package. A configuration made from invented
 * store identities goes through the packager's validation, then the appx target writes its
 * manifest to a temporary folder. The assertions read that file as text and compare it with the
 * start-up task constant and the logo files in the repository.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { Arch, Packager, WinPackager } from 'electron-builder'
import { expect, it } from 'vitest'
import { STARTUP_TASK_ID } from '../../app/src/main/autoLaunchManager'
import { temporaryFolder } from '../../app/testing/localModels'
import { runOn } from '../../app/testing/platform'
import { repository } from '../install.mjs'
import { builderConfig } from './builderConfig'

// Building the package needs Windows, so this calls the packager's internal step that writes the manifest.
const { default: AppxTarget } = createRequire(import.meta.url)('app-builder-lib/out/targets/AppxTarget')

it('declares the start-up task, the sign-in scheme, the microphone and logos that exist', async () => {
  const output = temporaryFolder()
  const environment = {
    VUDEDIR_STORE_IDENTITY_NAME: '1234Maker.Vudedir',
    VUDEDIR_STORE_PUBLISHER: 'CN=Maker',
    VUDEDIR_STORE_PUBLISHER_NAME: 'Maker',
  }
  const config = builderConfig({ platform: 'win32', arch: 'x64', targets: ['appx'], environment, output })
  const packager = new Packager({ projectDir: join(repository, 'app'), config })
  await packager.validateConfig()
  const logos = readdirSync(join(repository, 'app/assets/appx'))
  runOn('darwin')
  const target = new AppxTarget(new WinPackager(packager), output)
  await target.writeManifest(join(output, 'manifest'), Arch.x64, config.appx?.publisher, logos)

  const manifest = readFileSync(join(output, 'manifest'), 'utf8')
  // With the g flag, match returns each full match, so this also fails on a second task.
  expect(manifest.match(/TaskId="\w+"/g)).toEqual([`TaskId="${STARTUP_TASK_ID}"`])
  expect(manifest.match(/Executable="[^"]+"/g)).toEqual(Array(2).fill('Executable="app\\Vudedir.exe"'))
  expect(manifest).toContain('Name="1234Maker.Vudedir"')
  expect(manifest).toContain('<uap:Protocol Name="vudedir">')
  expect(manifest).toContain('<DeviceCapability Name="microphone"')
  // The lookbehind leaves the folder out of the match: assets\Logo.png yields Logo.png, comparable
  // with the directory listing. Without a match, the empty array fails the length check below.
  const named = manifest.match(/(?<=assets\\)\w+\.png/g) ?? []
  expect(named).toHaveLength(4)
  // Every logo named must exist, while the folder may hold further files.
  expect(logos).toEqual(expect.arrayContaining(named))
})

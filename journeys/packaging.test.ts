/*
 * Packs the application for Windows, macOS and Linux and inspects or runs the result. The Windows
 * and macOS tests cannot start their programs here, so they read the archive, the native binaries,
 * the fuses and the bundle's declarations. The archive check returns the list of native addons,
 * which each platform compares with its exact expectation. The Linux journey goes further: it
 * packs with the addresses of running test servers, unpacks the archive outside the repository and
 * dictates with it, first in the cloud and then locally.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { extractAll, extractFile, listPackage } from '@electron/asar'
import { FuseV1Options, getCurrentFuseWire } from '@electron/fuses'
import plist from 'plist'
import { expect, inject, test } from 'vitest'
import { DEFAULT_LOCAL_MODEL_ID } from '../app/src/main/localAsr/localModelCatalog'
import { DEFAULT_LOCAL_LLM_ID } from '../app/src/main/localLlm/localLlmCatalog'
import { temporaryFolder } from '../app/testing/localModels'
import { builderConfig } from '../scripts/packaging/builderConfig'
import { addVisualCppRuntime } from '../scripts/packaging/visualCpp'
import { publishTinyModels, USUAL_ANSWER } from '../servers/models/mirror'
import { switchMode, turnOnRewriting, writeTones } from './desk/localMode'
import { packFolder } from './desk/packing'
import { resembles, SPEECH } from './desk/speech'
import { serveOverTls } from './desk/tlsFront'
import { startWriting } from './desk/writer'
import { journey } from './journey'

/** Each test installs the packages and builds the application again. */
const PACKING_MS = 600_000

/**
 * Each address is unique enough to be searched for in the packed scripts. The last entry must not
 * turn up there.
 */
const environment = {
  VUDEDIR_SUPABASE_URL: 'https://backend.example',
  VUDEDIR_SUPABASE_ANON_KEY: 'public-key',
  VITE_EU_CLOUD_RUN_URL: 'https://eu.cloud.example',
  VITE_US_CLOUD_RUN_URL: 'https://us.cloud.example',
  ASSEMBLYAI_API_KEY: 'a secret of the packaging machine',
}
const testCatalog = () => publishTinyModels(temporaryFolder(), environment.VUDEDIR_SUPABASE_URL).catalog

/**
 * Paths are relative to the folder and include subfolders as entries of their own.
 */
const filesIn = (folder: string) => readdirSync(folder, { recursive: true, encoding: 'utf8' }).sort()

/**
 * Checks what must and must not be in the archive on every platform, and returns the native
 * addons, sorted and without their node_modules prefix, because those differ by platform.
 */
function checkArchive(resources: string) {
  const archive = join(resources, 'app.asar')
  // Listed paths start with a slash, but extraction expects them without it: /build/main.js is
  // read as build/main.js.
  const read = (file: string) => extractFile(archive, file.slice(1)).toString()
  const all = listPackage(archive, { isPack: false })
  const own = all.filter((file) => !file.startsWith('/node_modules'))
  expect(own.filter((file) => !/^\/(build|assets|package\.json)/.test(file))).toEqual([])
  // This covers the dependencies too, so packing has to strip sources, source maps and tests from
  // node_modules as well.
  expect(all.filter((file) => /\.(tsx?|map|cpp|test\.js)$/.test(file))).toEqual([])
  expect(own).toEqual(
    expect.arrayContaining([
      ...['main', 'preload', 'localAsrWorker', 'localLlmWorker', 'unpackWorker', 'startupTaskWorker'].map(
        (name) => `/build/${name}.js`,
      ),
      '/build/pages/index.html',
      ...filesIn(join(inject('built'), 'app/assets')).map((file) => `/assets/${file}`),
    ]),
  )
  expect(all).toEqual(
    expect.arrayContaining([
      '/node_modules/electron-updater/package.json',
      '/node_modules/7z-wasm/7zz.wasm',
      ...['/assets/licenses/LGPL-2.1.txt', '/node_modules/7z-wasm/License.txt', '/node_modules/tar/LICENSE.md'],
    ]),
  )
  // The end anchor limits this to the package folders themselves; a package whose name merely
  // begins with react is not caught.
  expect(all.filter((file) => /^\/node_modules\/(electron|react|typescript|vite)$/.test(file))).toEqual([])

  expect(read('/build/pages/index.html')).toContain('http-equiv="Content-Security-Policy"')
  // Equality is exact, so any further variable that slips into this public file fails the test.
  expect(JSON.parse(read('/build/public-runtime-config.json'))).toEqual({
    VUDEDIR_SUPABASE_URL: 'https://backend.example',
    VUDEDIR_SUPABASE_ANON_KEY: 'public-key',
    VUDEDIR_APPLE_SIGN_IN_ENABLED: '',
  })
  const code = own.filter((file) => file.endsWith('.js')).map(read)
  const mentions = (text: string) => code.some((script) => script.includes(text))
  const texts = ['https://eu.cloud.example', ':3000/cloud', ':3000/automation', environment.ASSEMBLYAI_API_KEY]
  // Filtering keeps the texts that were found. The cloud address must be among them, which also
  // shows that the search works, while the local development addresses and the key must not.
  expect(texts.filter(mentions)).toEqual(['https://eu.cloud.example'])

  const machineCode = all.filter((file) => /\.(node|dll|dylib|so|exe)$/.test(file))
  // The operating system loads native code from real files, not from inside an archive, so each
  // such file needs a copy in the unpacked folder.
  expect(machineCode.filter((file) => !existsSync(join(resources, 'app.asar.unpacked', file)))).toEqual([])
  return {
    addons: all
      .filter((file) => file.endsWith('.node'))
      .map((file) => file.replace('/node_modules/', ''))
      .sort(),
  }
}

async function checkFuses(program: string) {
  const wire = await getCurrentFuseWire(program)
  // The wire holds character codes: 49 is the character 1 and means on. Any other code, such as 48
  // for 0, counts as off.
  const isOn = (name: keyof typeof FuseV1Options) => String.fromCharCode(Number(wire[FuseV1Options[name]])) === '1'
  const off = ['RunAsNode', 'EnableNodeOptionsEnvironmentVariable', 'EnableNodeCliInspectArguments'] as const
  const on = [
    'EnableEmbeddedAsarIntegrityValidation',
    'OnlyLoadAppFromAsar',
    'GrantFileProtocolExtraPrivileges',
  ] as const
  // One comparison covers both lists. A fuse that should be off but is on appears as an extra
  // entry, and one that should be on but is off is missing.
  expect([...off, ...on].filter(isOn)).toEqual(on)
}

test(
  'the Windows folder contains the application, its native binaries and the jump list icon',
  async () => {
    const output = await packFolder({ platform: 'win32', arch: 'x64', environment, modelCatalog: testCatalog() })
    const resources = join(output, 'win-unpacked/resources')
    // The exact list also fails when a binary for another platform or processor is packed.
    expect(checkArchive(resources).addons).toEqual([
      '@koromix/koffi-win32-x64/win32_x64/koffi.node',
      '@napi-rs/keyring-win32-x64-msvc/keyring.win32-x64-msvc.node',
      '@node-llama-cpp/win-x64/bins/win-x64/llama-addon.node',
      '@reflink/reflink-win32-x64-msvc/reflink.win32-x64-msvc.node',
      'sherpa-onnx-win-x64/sherpa-onnx.node',
      'uiohook-napi/prebuilds/win32-x64/uiohook-napi.node',
    ])
    // This icon must lie beside the archive as an ordinary file, in addition to the assets inside
    // it.
    expect(filesIn(join(resources, 'assets'))).toContain('system_tray_logo-256-NEWSCALE.ico')
    await checkFuses(join(output, 'win-unpacked/Vudedir.exe'))

    // Microsoft's files are not available here. Labelled placeholders show where each would be copied.
    const redistributable = temporaryFolder()
    // Every placeholder contains its own name, so the content of a copy tells which source it came
    // from.
    for (const name of ['x86/CRT/vcruntime140', 'x64/CRT/vcruntime140', 'x64/CRT/vcruntime140_1', 'x64/CRT/msvcp140']) {
      mkdirSync(join(redistributable, dirname(name)), { recursive: true })
      writeFileSync(join(redistributable, `${name}.dll`), name)
    }
    addVisualCppRuntime(resources, redistributable)
    const copied = (file: string) => readFileSync(join(resources, 'app.asar.unpacked/node_modules', file), 'utf8')
    expect(copied('@napi-rs/keyring-win32-x64-msvc/vcruntime140.dll')).toBe('x64/CRT/vcruntime140')
    // A library must match the bitness of the program that loads it. Here the 32-bit file is
    // expected, unlike in the two other folders.
    expect(copied('loudness/impl/windows/vcruntime140.dll')).toBe('x86/CRT/vcruntime140')
    expect(copied('@node-llama-cpp/win-x64/bins/win-x64/msvcp140.dll')).toBe('x64/CRT/msvcp140')
  },
  PACKING_MS,
)

// Output folder and llama package do not follow the processor name uniformly: x64 is packed into
// plain mac, and only the arm64 package ends in metal.
test.each([
  { arch: 'arm64', folder: 'mac-arm64', llama: 'mac-arm64-metal' },
  { arch: 'x64', folder: 'mac', llama: 'mac-x64' },
] as const)(
  'the macOS bundle for $arch contains the application and declares its scheme and permissions',
  async ({ arch, folder, llama }) => {
    const options = { platform: 'darwin', arch, environment, modelCatalog: testCatalog() } as const
    const output = await packFolder(options)
    const bundle = join(output, folder, 'Vudedir.app')
    expect(checkArchive(join(bundle, 'Contents/Resources')).addons).toEqual([
      `@koromix/koffi-darwin-${arch}/darwin_${arch}/koffi.node`,
      `@napi-rs/keyring-darwin-${arch}/keyring.darwin-${arch}.node`,
      `@node-llama-cpp/${llama}/bins/${llama}/llama-addon.node`,
      `@reflink/reflink-darwin-${arch}/reflink.darwin-${arch}.node`,
      `sherpa-onnx-darwin-${arch}/sherpa-onnx.node`,
      `uiohook-napi/prebuilds/darwin-${arch}/uiohook-napi.node`,
    ])
    await checkFuses(bundle)

    const readPlist = (file?: string | null) => plist.parse(readFileSync(file ?? '', 'utf8'))
    expect(readPlist(join(bundle, 'Contents/Info.plist'))).toMatchObject({
      CFBundleIdentifier: 'com.vudedir.app.v2',
      CFBundleURLTypes: [{ CFBundleURLSchemes: ['vudedir'] }],
      NSMicrophoneUsageDescription: expect.stringContaining('Vudedir'),
      NSAppleEventsUsageDescription: expect.stringContaining('Vudedir'),
      NSDocumentsFolderUsageDescription: expect.stringContaining('Vudedir'),
      ElectronAsarIntegrity: { 'Resources/app.asar': { algorithm: 'SHA256' } },
    })
    // Entitlements are only added to the bundle when it is signed.
    const { mac } = builderConfig({ ...options, targets: [], output })
    for (const file of [mac?.entitlements, mac?.entitlementsInherit]) {
      expect(readPlist(file)).toMatchObject({
        'com.apple.security.device.audio-input': true,
        'com.apple.security.automation.apple-events': true,
      })
    }
  },
  PACKING_MS,
)

journey(
  'the packed application signs in and dictates, in the cloud and on the device',
  async ({ desk, servers }) => {
    // The servers must run before packing, because their addresses are built into the application.
    const addresses = await serveOverTls(desk, servers)
    // The same models serve twice: their catalog is packed into the application, and their files
    // are installed into the user's folder further down.
    const models = publishTinyModels(servers.backend.filesFolder, addresses.backend)
    const output = await packFolder({
      platform: 'linux',
      arch: process.arch === 'arm64' ? 'arm64' : 'x64',
      modelCatalog: models.catalog,
      environment: {
        VUDEDIR_SUPABASE_URL: addresses.backend,
        VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey,
        VITE_EU_CLOUD_RUN_URL: addresses.cloud,
        VITE_US_CLOUD_RUN_URL: addresses.cloud,
        VITE_SONIOX_LIVE_URL: addresses.speech,
        VITE_AUTOMATION_URL: addresses.automation,
      },
    })
    // The shell cannot read an asar archive. Outside the repository, the application can only find its own packages.
    const installed = join(desk.home, 'installed')
    // Searching for the archive avoids relying on the name of the unpacked folder, whichever
    // architecture was built.
    const archive = filesIn(output).find((file) => file.endsWith('resources/app.asar')) ?? ''
    extractAll(join(output, archive), join(installed, 'app'))
    symlinkSync(join(inject('built'), 'shell'), join(installed, 'shell'))
    // With these variables removed, the application has to use the addresses that were packed into
    // it. The environment must be changed before the application starts below.
    const unset = { NODE_ENV: undefined, VUDEDIR_SUPABASE_URL: undefined, VUDEDIR_SUPABASE_ANON_KEY: undefined }
    Object.assign(desk.environment, unset, { ELECTRON_FORCE_IS_PACKAGED: '1' })
    // Both models are in place before the start, so the local part needs no download.
    for (const id of [DEFAULT_LOCAL_MODEL_ID, DEFAULT_LOCAL_LLM_ID])
      models.install(join(desk.home, '.config/Vudedir'), id)
    // Set before the start, so that the application learns of a newer version and shows the notice
    // awaited below.
    servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })

    const writer = await startWriting(desk, servers, installed)
    const { page, letter } = writer
    expect(page.url()).toContain(`file://${installed}/app/build/pages/index.html`)
    await page.getByText('Version 9.0.0 is available.').waitFor()
    // Playwright sends the source of this function to the page, so it cannot use variables from
    // this test.
    const reachesLocalServers = () =>
      fetch('http://localhost:3000/cloud/health').then(
        () => true,
        () => false,
      )
    expect(await page.evaluate(reachesLocalServers)).toBe(false)

    // The text can only come from the live socket.
    servers.steering.tell({ path: '/cloud/transcribe', refuse: true })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))

    // The same running application changes mode here, so the packed workers and models are
    // exercised without a restart.
    await switchMode(page, 'local')
    await turnOnRewriting(page)
    await writer.startDictation()
    await desk.microphone.hear(writeTones(desk, 'Hello world.'))
    await writer.pressDictationKey()
    await expect.poll(letter.text, { timeout: 60_000 }).toContain(USUAL_ANSWER)
  },
  PACKING_MS,
)

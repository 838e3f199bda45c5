import { join } from 'node:path'
import type { Configuration } from 'electron-builder'
import { defaultDownloadBase } from '../../app/src/shared/downloads'
import { version as electronVersion } from '../../node_modules/electron/package.json'
import type { Environment } from '../buildSettings'
import { repository } from '../install.mjs'
import type { PackageOptions } from './packageOptions'
import { addVisualCppRuntime } from './visualCpp'

const resource = (name: string) => join(repository, 'scripts/packaging/resources', name)

/** As Partner Center shows it under "Product identity". */
export function readStoreIdentity(environment: Environment) {
  const identity = {
    identityName: environment.VUDEDIR_STORE_IDENTITY_NAME,
    publisher: environment.VUDEDIR_STORE_PUBLISHER,
    publisherDisplayName: environment.VUDEDIR_STORE_PUBLISHER_NAME,
  }
  return Object.values(identity).every(Boolean) ? identity : undefined
}

/** For electron-builder. Relative paths are in the staged folder. */
export function builderConfig(options: PackageOptions): Configuration {
  const { platform, arch, environment, output, electronDist, visualCppFolder } = options
  return {
    // The application user model id. Windows only shows notifications if the installer's shortcut has the same id.
    appId: 'com.vudedir.app.v2',
    electronVersion,
    electronDist,
    directories: { output, buildResources: 'assets' },
    // biome-ignore lint/suspicious/noTemplateCurlyInString: electron-builder fills them in.
    artifactName: '${productName}-${version}-${arch}.${ext}',
    // The native packages ship prebuilt binaries.
    npmRebuild: false,
    files: [
      'build/**',
      'assets/**',
      // Binaries for other platforms and architectures.
      `!**/node_modules/**/prebuilds/!(${platform}-*${arch}*){,/**}`,
      `!**/node_modules/@node-llama-cpp/!(*-${arch}*){,/**}`,
      // Files that are only needed for compiling.
      '!**/node_modules/**/*.{c,cpp,h,hh,hpp,inc,m,S,asm,ts,cts,mts,map}',
      '!**/node_modules/node-llama-cpp/{llama/gitRelease.bundle,templates/**}',
      // 7-Zip's command line.
      '!**/node_modules/{readline-sync,7z-wasm/bin}{,/**}',
      '!**/node_modules/7z-wasm/{cli,7zz.es6}.js',
      '!**/node_modules/**/{test,tests,doc,*.test.js,*.spec.js}{,/**}',
    ],
    // Native binaries cannot be loaded from inside the archive.
    asarUnpack: ['**/*.{node,exe,dll,dylib,so,so.*}', '**/node_modules/@node-llama-cpp/*/bins/**'],
    protocols: [{ name: 'Vudedir sign-in', schemes: ['vudedir'] }],
    electronFuses: {
      runAsNode: false,
      enableNodeOptionsEnvironmentVariable: false,
      enableNodeCliInspectArguments: false,
      enableEmbeddedAsarIntegrityValidation: true,
      onlyLoadAppFromAsar: true,
      // The pages are files, and load their scripts as modules.
      grantFileProtocolExtraPrivileges: true,
      // Setting fuses invalidates Electron's signature, and Apple silicon does not run unsigned code.
      resetAdHocDarwinSignature: process.platform === 'darwin',
    },
    afterPack({ appOutDir }) {
      if (platform === 'win32' && visualCppFolder) addVisualCppRuntime(join(appOutDir, 'resources'), visualCppFolder)
    },

    win: {
      icon: 'assets/system_tray_logo-256-NEWSCALE.ico',
      // For the jump list. Not the staged copies, which the packager would then omit from the archive.
      extraResources: [{ from: join(repository, 'app/assets'), to: 'assets', filter: '*.ico' }],
    },
    nsis: { differentialPackage: false },
    appx: {
      ...readStoreIdentity(environment),
      applicationId: 'Vudedir',
      backgroundColor: 'transparent',
      languages: ['en-US', 'fr-FR', 'de-DE'],
      minVersion: '10.0.17763.0',
      capabilities: ['internetClient', 'microphone'],
      // The packager's built-in start-up task has a fixed id that differs from ours.
      customExtensionsPath: resource('startup-task.xml'),
    },
    mac: {
      icon: 'assets/Vudedir_logo.icns',
      category: 'public.app-category.productivity',
      entitlements: resource('entitlements.plist'),
      // The microphone is opened by a helper process.
      entitlementsInherit: resource('entitlements.plist'),
      extendInfo: {
        NSDocumentsFolderUsageDescription:
          'Vudedir keeps an encrypted copy of your settings and history in your Documents folder.',
        NSMicrophoneUsageDescription: 'Vudedir listens to your microphone while you dictate.',
        NSAppleEventsUsageDescription: 'Vudedir pastes your dictation into the app that you are using.',
      },
      // Makes the packager write the feed's latest-mac.yml, and the update client's settings into the bundle.
      publish: { provider: 'generic', url: defaultDownloadBase(environment.VUDEDIR_SUPABASE_URL) },
    },
  }
}

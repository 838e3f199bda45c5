import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'electron-vite'
import type { Plugin } from 'vite'
import { providerAddressesAt } from './servers/speech/providerAddresses'

/** Packages with machine code or programs of their own cannot be bundled. */
const nativePackages = [
  '@jitsi/robotjs',
  '@napi-rs/keyring',
  'loudness',
  'node-llama-cpp',
  'sherpa-onnx-node',
  'uiohook-napi',
]

// Pages speak to this repository's own servers, unless the environment names a deployment.
if (!process.env.VITE_EU_CLOUD_RUN_URL) process.env.VITE_AUTOMATION_URL ??= 'http://localhost:3000/automation'
process.env.VITE_EU_CLOUD_RUN_URL ??= 'http://localhost:3000/cloud'
process.env.VITE_US_CLOUD_RUN_URL ??= 'http://localhost:3000/cloud'

/** Only a development build can choose another live provider than Soniox, and finds them all on the local servers. */
const localLiveProviders: Plugin = {
  name: 'local-live-providers',
  config(_config, { mode }) {
    if (mode !== 'development') return
    for (const [name, address] of Object.entries(providerAddressesAt('localhost:3000'))) process.env[name] ??= address
  },
}

// Everything is built into app/build, so that `electron app` runs the folder as it is packaged.
export default defineConfig({
  main: {
    build: {
      outDir: 'app/build',
      emptyOutDir: false,
      externalizeDeps: { include: nativePackages },
      rollupOptions: {
        input: {
          main: 'app/main.ts',
          localAsrWorker: 'app/src/main/localAsr/localAsrWorker.ts',
          localLlmWorker: 'app/src/main/localLlm/localLlmWorker.ts',
        },
        output: { format: 'cjs', entryFileNames: '[name].js', chunkFileNames: 'main/[name].js' },
      },
    },
  },
  preload: {
    build: {
      outDir: 'app/build',
      emptyOutDir: false,
      // A sandboxed window loads its bridge as one script without modules of its own.
      externalizeDeps: false,
      rollupOptions: {
        input: { preload: 'app/preload.ts' },
        output: { format: 'cjs', entryFileNames: '[name].js' },
      },
    },
  },
  renderer: {
    root: 'app/src/renderer',
    plugins: [localLiveProviders, react(), tailwindcss()],
    build: {
      outDir: 'app/build/pages',
      emptyOutDir: true,
      rollupOptions: {
        input: {
          main: 'app/src/renderer/index.html',
          microphone: 'app/src/renderer/microphone.html',
          promptDropdown: 'app/src/renderer/prompt-dropdown.html',
          tooltip: 'app/src/renderer/tooltip.html',
          ask: 'app/src/renderer/ask.html',
        },
      },
    },
  },
})

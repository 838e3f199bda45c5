import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'electron-vite'

// Started by scripts/compile.ts, which puts the build's settings into the environment.
const folder = process.env.BUILD_FOLDER ?? 'app/build'
/** A folder without .env files, because Vite would merge their values into the given settings. */
const envDir = 'app/src'

// Everything is built into one folder, so that `electron app` runs it as it is packaged.
export default defineConfig({
  main: {
    envDir,
    build: {
      outDir: folder,
      emptyOutDir: false,
      // The `dependencies` in package.json are installed next to the build. All other packages are bundled.
      externalizeDeps: true,
      rollupOptions: {
        input: {
          main: 'app/main.ts',
          localAsrWorker: 'app/src/main/localAsr/localAsrWorker.ts',
          localLlmWorker: 'app/src/main/localLlm/localLlmWorker.ts',
          unpackWorker: 'app/src/main/localAsr/unpackWorker.ts',
          startupTaskWorker: 'app/src/main/autoLaunch/startupTaskWorker.ts',
        },
        output: { format: 'cjs', entryFileNames: '[name].js', chunkFileNames: 'main/[name].js' },
      },
    },
  },
  preload: {
    envDir,
    build: {
      outDir: folder,
      emptyOutDir: false,
      // A sandboxed window can only load its preload as a single script without imports.
      externalizeDeps: false,
      rollupOptions: {
        input: { preload: 'app/preload.ts' },
        output: { format: 'cjs', entryFileNames: '[name].js' },
      },
    },
  },
  renderer: {
    envDir,
    root: 'app/src/renderer',
    plugins: [react(), tailwindcss()],
    build: {
      outDir: `${folder}/pages`,
      emptyOutDir: true,
      // Halves what each window has to read and parse at its start.
      minify: true,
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

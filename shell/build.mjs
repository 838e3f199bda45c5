/**
 * Builds the main thread, the display thread and the page script into shell/build, where `shell/electron` loads them.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { build } from 'vite'

const electron = JSON.parse(readFileSync(createRequire(import.meta.url).resolve('electron/package.json'), 'utf8'))
const folder = import.meta.dirname

async function bundle(entry, format) {
  await build({
    configFile: false,
    root: folder,
    logLevel: 'warn',
    define: { __ELECTRON_VERSION__: JSON.stringify(electron.version) },
    // Node 20 cannot `require` every ESM-only package.
    ssr: { noExternal: ['devalue'] },
    build: {
      outDir: 'build',
      emptyOutDir: false,
      minify: false,
      target: format === 'cjs' ? 'node20' : 'esnext',
      ssr: format === 'cjs',
      lib: { entry, formats: [format], name: 'shellPage', fileName: () => 'page.js' },
    },
  })
}

await bundle('main.ts', 'cjs')
await bundle('x11/worker.ts', 'cjs')
await bundle('page/page.ts', 'iife')

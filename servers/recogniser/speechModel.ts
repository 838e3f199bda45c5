import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import tokenizer from 'llama-tokenizer-js'

// A small English model (MIT) shipped in an npm package, so that no other host is needed. The package's second model
// forbids commercial use and is not extracted.
const carrier = '@usefulsensors/moonshine-js@0.1.21'
const carrierIntegrity =
  'sha512-r9+hkcHiyrbwt58cE/uHKkRuySrHNY5GKS3xQxXiVJrFGXjils4oKOWd8bH/9NONEuEYNx8gRC4DQHPkUYim5w=='
const insideCarrier = 'package/dist/model/tiny/quantized'

const cache = fileURLToPath(new URL('../../node_modules/.cache/vudedir/', import.meta.url))
const folder = join(cache, 'speech-model')

export const speechModel = {
  encoder: join(folder, 'encoder_model.onnx'),
  decoder: join(folder, 'decoder_model_merged.onnx'),
  tokens: join(folder, 'tokens.txt'),
}

export const speechModelIsInstalled = () => existsSync(folder)

/** Fetches the model once. Safe to call from several processes at a time. */
export async function installSpeechModel() {
  if (speechModelIsInstalled()) return
  console.log('Installing the speech model …')
  await mkdir(cache, { recursive: true })
  const work = await mkdtemp(join(cache, 'download-'))
  try {
    // npm's output about the archive differs between versions, so the file itself is read.
    await run('npm', ['pack', carrier], work)
    const filename = (await readdir(work)).find((name) => name.endsWith('.tgz'))
    if (!filename) throw new Error(`npm did not fetch ${carrier}.`)
    const archive = await readFile(join(work, filename))
    const integrity = `sha512-${createHash('sha512').update(archive).digest('base64')}`
    if (integrity !== carrierIntegrity) throw new Error(`${carrier} failed its integrity check.`)
    await run('tar', ['-xzf', filename, insideCarrier], work)
    await writeFile(join(work, insideCarrier, 'tokens.txt'), tokenTable())
    await rename(join(work, insideCarrier), folder).catch((error) => {
      if (!speechModelIsInstalled()) throw error
    })
  } finally {
    await rm(work, { recursive: true, force: true })
  }
}

/** The model's vocabulary in the recogniser's format: each token's bytes in base64, and its id. */
function tokenTable() {
  return tokenizer.vocabById.map((token, id) => `${tokenBytes(token).toString('base64')} ${id}\n`).join('')
}

function tokenBytes(token: string) {
  const single = /^<0x([0-9A-F]{2})>$/.exec(token)?.[1]
  return single ? Buffer.from(single, 'hex') : Buffer.from(token.replaceAll('▁', ' '))
}

async function run(program: string, args: string[], cwd: string) {
  // npm is a script on Windows, which only a shell can start.
  const options = { cwd, shell: process.platform === 'win32', maxBuffer: 2 ** 24 }
  await promisify(execFile)(program, args, options)
}

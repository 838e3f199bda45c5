/**
 * Some native packages need the Visual C++ runtime, which ships with neither Windows nor Electron. Windows looks for an
 * addon's libraries next to the addon, so each folder gets its own copies for its architecture.
 */
import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

const RUNTIME_LIBRARY = /\b(vcruntime|msvcp|vcomp|concrt)140\w*\.dll/gi
const ARCH_BY_MACHINE = new Map([
  [0x14c, 'x86'],
  [0x8664, 'x64'],
])

/** `redistributable` is laid out as in Visual Studio, such as x64/Microsoft.VC143.CRT/vcruntime140.dll. */
export function addVisualCppRuntime(folder: string, redistributable: string): void {
  for (const file of filesIn(folder)) if (/\.(node|dll|exe)$/i.test(file)) addLibrariesOf(file, redistributable)
}

function addLibrariesOf(file: string, redistributable: string): void {
  const content = readFileSync(file)
  for (const [name] of content.toString('latin1').matchAll(RUNTIME_LIBRARY)) {
    const copy = join(dirname(file), name.toLowerCase())
    if (existsSync(copy)) continue
    copyFileSync(findLibrary(join(redistributable, archOf(content)), name.toLowerCase()), copy)
    addLibrariesOf(copy, redistributable)
  }
}

function findLibrary(folder: string, name: string): string {
  const found = readdirSync(folder)
    .map((part) => join(folder, part, name))
    .find((file) => existsSync(file))
  if (!found) throw new Error(`The Visual C++ runtime in ${folder} has no ${name}.`)
  return found
}

/** The file header follows a four-byte signature, whose offset is stored at 0x3c. */
const archOf = (program: Buffer) =>
  ARCH_BY_MACHINE.get(program.readUInt16LE(program.readUInt32LE(0x3c) + 4)) ?? 'unknown'

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name))

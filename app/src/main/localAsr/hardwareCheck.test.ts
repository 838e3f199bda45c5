/*
 * Checks the limits of the hardware check, the benchmark verdict and the choice of a recognition
 * language. Memory and processors are faked through spies on the os module, while the disk is
 * really measured, so the model's size is varied instead.
 */
import os from 'node:os'
import { afterEach, expect, it, vi } from 'vitest'
import { interpretBenchmark, runStaticHardwareCheck } from './hardwareCheck'
import { requireModel, resolveModelLanguage } from './localModelCatalog'

afterEach(() => void vi.restoreAllMocks())

// The default model's memory limits apply: 7 GiB only warns, and 5 GiB blocks without the milder
// warning. Four processors are just enough. The huge size exceeds the space of any real disk.
it.each([
  [16, 8, 0, [], []],
  [7, 2, 0, [], ['low-ram', 'few-cpu-cores']],
  [5, 4, Number.MAX_SAFE_INTEGER, ['insufficient-ram', 'insufficient-disk'], []],
])(
  '%i GiB, %i processors and a model of %i bytes: %j, %j',
  (gibibytes, cpus, installedSizeBytes, blockers, warnings) => {
    vi.spyOn(os, 'totalmem').mockReturnValue(gibibytes * 1024 ** 3)
    vi.spyOn(os, 'cpus').mockReturnValue(Array(cpus).fill({ model: ' Chip ' }))
    const model = { ...requireModel(), archiveSizeBytes: 1, installedSizeBytes }
    // The folder does not exist before the first download, and the disk is measured anyway.
    expect(runStaticHardwareCheck(model, '/no/models/yet')).toMatchObject({
      ...{ supported: blockers.length === 0, blockers, warnings },
      ...{ cpuModel: 'Chip', freeDiskBytes: expect.any(Number) },
    })
  },
)

// The limit itself still passes, and a figure that is no number gives no verdict.
it.each([
  [0.5, 'fast-enough'],
  [0.51, 'too-slow'],
  [null, 'unknown'],
  [Number.NaN, 'unknown'],
])('a benchmark of %s is %s', (computeRtf, verdict) => {
  expect(interpretBenchmark({ computeRtf }).verdict).toBe(verdict)
})

// Case, spaces and region are ignored, and a language that the model does not offer falls back to
// automatic detection.
it.each([
  ['pt-BR', 'pt'],
  [' PT ', 'pt'],
  ['pt_br', 'pt'],
  ['no', 'nb'],
  ['el', 'auto'],
  [undefined, 'auto'],
])('the recogniser is told %j as %j', (code, expected) => {
  expect(resolveModelLanguage(requireModel(), code)).toBe(expected)
})

/** Rules out computers that clearly cannot run a speech model. Only the benchmark can tell whether one is fast enough. */
import { existsSync } from 'node:fs'
import os from 'node:os'
import type { LocalAsrBenchmark, StaticHardwareCheck } from '../../shared/localAsr'
import { threadsUpTo } from '../modelDownload/catalogOverride'
import { freeDiskBytes } from '../modelDownload/disk'
import type { LocalModel } from './localModelCatalog'

/** Leaves streaming a twofold margin over real time. */
const STREAMING_MAX_COMPUTE_RTF = 0.5
/**
 * Both the upper limit for the recogniser's threads and the number of processors below which a
 * warning appears.
 */
const WANTED_CPUS = 4

export const getAsrThreadCount = (): number => threadsUpTo(WANTED_CPUS)

/**
 * Only blockers make the computer unsupported; warnings leave it supported. The measured facts are
 * returned too, so that a caller can show the figures behind the result.
 */
export function runStaticHardwareCheck(model: LocalModel, modelsRoot: string): StaticHardwareCheck {
  const cpus = os.cpus()
  // The models folder may not exist before the first download, so the disk of the home folder is
  // measured then. The required space counts the archive and the installed files together. An
  // empty processor list gives a null model name.
  const facts = {
    arch: process.arch,
    platform: process.platform,
    cpuModel: cpus[0]?.model.trim() || null,
    logicalCpus: cpus.length,
    totalRamBytes: os.totalmem(),
    freeRamBytes: os.freemem(),
    freeDiskBytes: freeDiskBytes(existsSync(modelsRoot) ? modelsRoot : os.homedir()),
    requiredDiskBytes: model.archiveSizeBytes + model.installedSizeBytes,
  }
  const blockers: StaticHardwareCheck['blockers'] = []
  const warnings: StaticHardwareCheck['warnings'] = []
  if (facts.arch !== 'x64' && facts.arch !== 'arm64') blockers.push('unsupported-arch')
  // A computer below the minimum gets the blocker alone, not the warning as well.
  if (facts.totalRamBytes < model.minTotalRamBytes) blockers.push('insufficient-ram')
  else if (facts.totalRamBytes < model.recommendedTotalRamBytes) warnings.push('low-ram')
  // Null means that the free space could not be determined, which must not rule the computer out.
  if (facts.freeDiskBytes !== null && facts.freeDiskBytes < facts.requiredDiskBytes) blockers.push('insufficient-disk')
  if (facts.logicalCpus < WANTED_CPUS) warnings.push('few-cpu-cores')
  return { modelId: model.id, supported: blockers.length === 0, blockers, warnings, ...facts }
}

export function interpretBenchmark({ computeRtf }: { computeRtf: number | null }): Pick<LocalAsrBenchmark, 'verdict'> {
  // Without this check, NaN would fail the comparison below and be reported as too slow.
  if (computeRtf === null || !Number.isFinite(computeRtf)) return { verdict: 'unknown' }
  return { verdict: computeRtf <= STREAMING_MAX_COMPUTE_RTF ? 'fast-enough' : 'too-slow' }
}

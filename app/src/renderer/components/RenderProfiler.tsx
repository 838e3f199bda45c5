import { Profiler, type ProfilerOnRenderCallback, type ReactNode } from 'react'
import { isStallMonitorEnabled } from '../runtime/stallMonitor'

const reporters = new Map<number, ProfilerOnRenderCallback>()

/** One cached callback per threshold, so that the profiler's props stay stable across renders. */
function reporterFor(minMs: number): ProfilerOnRenderCallback {
  const report: ProfilerOnRenderCallback = (id, phase, durationMs) => {
    if (durationMs < minMs) return
    const timing = { window: id, reason: phase, durationMs: Math.round(durationMs) }
    window.desktopAPI.logLiveTiming('RENDER_SLOW_COMMIT', timing)
  }
  const reporter = reporters.get(minMs) ?? report
  reporters.set(minMs, reporter)
  return reporter
}

/** Reports slow renders while the stall monitor is on. */
export const RenderProfiler = ({ id, minMs = 150, children }: { id: string; minMs?: number; children: ReactNode }) =>
  isStallMonitorEnabled() ? (
    <Profiler id={id} onRender={reporterFor(minMs)}>
      {children}
    </Profiler>
  ) : (
    children
  )

import { memo, useEffect, useRef, useState } from 'react'
import { subscribeFrequencyLevel } from './frequencyLevel'
import { type Bar, createVoice, processingBars, waitingBars } from './levelAnimation'
import { BUTTON_METER, type MeterProfile, ONBOARDING_METER } from './meterProfiles'

interface AudioVisualizerProps {
  isRecording?: boolean
  isProcessing?: boolean
  /** Before there is anything to hear. */
  isIdleWaiting?: boolean
  /** The large size. */
  isOnboarding?: boolean
  /** The level that this window measures itself. Without it the meter shows what the main window sends. */
  frequencyData?: number
  /** Hears the level that is shown, from 0 to 1. */
  onLevel?: (level: number) => void
  maxHeightMultiplier?: number
  /** Any CSS colour. */
  barColor?: string
}

/** Five bars that show a voice, or that something goes on. */
export const AudioVisualizer = memo(function AudioVisualizer({
  isRecording,
  isProcessing,
  isIdleWaiting,
  isOnboarding,
  ...props
}: AudioVisualizerProps) {
  const animation = isRecording ? 'recording' : isProcessing ? 'processing' : isIdleWaiting ? 'waiting' : undefined
  const profile = isOnboarding ? ONBOARDING_METER : BUTTON_METER
  return animation && <Bars {...props} animation={animation} profile={profile} />
})

interface BarsProps
  extends Pick<AudioVisualizerProps, 'frequencyData' | 'onLevel' | 'maxHeightMultiplier' | 'barColor'> {
  animation: 'recording' | 'processing' | 'waiting'
  profile: MeterProfile
}

function Bars({ animation, profile, frequencyData, onLevel, maxHeightMultiplier = 1, barColor }: BarsProps) {
  const row = useRef<HTMLDivElement>(null)
  const [voice] = useState(() => createVoice(profile))

  useEffect(() => {
    if (frequencyData === undefined) return subscribeFrequencyLevel(voice.hear)
    voice.hear(frequencyData)
  }, [voice, frequencyData])

  // Only the bars change with each frame, not the page.
  useEffect(() => {
    const draw = barWriter(row.current)
    return onFrames(animation === 'waiting' ? 33 : 16, (now) => {
      if (animation === 'processing') draw(processingBars(profile, now))
      else if (animation === 'waiting') draw(waitingBars(now, maxHeightMultiplier))
      else {
        onLevel?.(voice.step(now))
        draw(voice.bars(maxHeightMultiplier))
      }
    })
  }, [animation, profile, voice, onLevel, maxHeightMultiplier])

  useEffect(() => () => onLevel?.(0), [onLevel])

  const { barWidth, barGap, barRadius, minHeight, maxHeights } = profile
  const motion =
    animation === 'waiting' ? 'transition-[opacity] duration-200' : 'transition-[height,opacity] duration-80'
  return (
    <div ref={row} className="flex h-full items-center justify-center" style={{ gap: barGap }}>
      {maxHeights.map((_, index) => (
        <span
          key={index}
          className={`shrink-0 bg-white/85 ease-out ${motion}`}
          style={{
            width: barWidth,
            height: minHeight,
            borderRadius: barRadius,
            opacity: 0.25,
            backgroundColor: barColor,
          }}
        />
      ))}
    </div>
  )
}

/** Answers how to stop. */
function onFrames(everyMs: number, draw: (now: number) => void): () => void {
  let drawnAt = Number.NEGATIVE_INFINITY
  let frame = requestAnimationFrame(function next(now) {
    frame = requestAnimationFrame(next)
    if (now - drawnAt < everyMs) return
    drawnAt = now
    draw(now)
  })
  return () => cancelAnimationFrame(frame)
}

/** Writes only what can be seen to change. */
function barWriter(row: HTMLElement | null) {
  const elements = [...(row?.children ?? [])] as HTMLElement[]
  let shown: Bar[] = []
  const differs = (bars: Bar[], side: keyof Bar, tolerance: number) =>
    bars.some((bar, index) => Math.abs(bar[side] - (shown[index]?.[side] ?? -1)) > tolerance)

  return (bars: Bar[]) => {
    if (!differs(bars, 'height', 0.3) && !differs(bars, 'opacity', 0.01)) return
    shown = bars
    elements.forEach((element, index) => {
      element.style.height = `${bars[index]?.height}px`
      element.style.opacity = `${bars[index]?.opacity}`
    })
  }
}

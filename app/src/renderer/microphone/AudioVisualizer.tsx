/*
 * Draws a small level meter outside React's render cycle. The outer component picks one animation
 * and a size, and the inner one feeds levels into a voice object that each animation frame steps
 * and reads. The resulting heights and opacities go straight to the elements, so React renders
 * only when props change.
 */
import { memo, useEffect, useRef, useState } from 'react'
import { subscribeFrequencyLevel } from './frequencyLevel'
import { type Bar, createVoice, processingBars, waitingBars } from './levelAnimation'
import { BUTTON_METER, type MeterProfile, ONBOARDING_METER } from './meterProfiles'

interface AudioVisualizerProps {
  isRecording?: boolean
  isProcessing?: boolean
  /** Waiting for input. */
  isIdleWaiting?: boolean
  /** Uses the large size. */
  isOnboarding?: boolean
  /** A level measured in this window. Without it the meter shows the level sent by the main window. */
  frequencyData?: number
  /** Receives the displayed level, from 0 to 1. */
  onLevel?: (level: number) => void
  /**
   * Defaults to 1 and has no effect on the processing animation.
   */
  maxHeightMultiplier?: number
  /** Any CSS colour. */
  barColor?: string
}

/** Five bars that show the input level or a progress animation. */
export const AudioVisualizer = memo(function AudioVisualizer({
  isRecording,
  isProcessing,
  isIdleWaiting,
  isOnboarding,
  ...props
}: AudioVisualizerProps) {
  // Recording wins over processing, and processing over waiting. With none of them nothing is
  // rendered, so the bars unmount and the next start gets a new voice.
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
    // Compared with undefined because 0 is a valid measured level and must not start the
    // subscription.
    if (frequencyData === undefined) return subscribeFrequencyLevel(voice.hear)
    voice.hear(frequencyData)
  }, [voice, frequencyData])

  // Frames are written straight to the bars, without re-rendering.
  useEffect(() => {
    const draw = barWriter(row.current)
    // Waiting is drawn about 30 times a second, the other animations about 60.
    return onFrames(animation === 'waiting' ? 33 : 16, (now) => {
      if (animation === 'processing') draw(processingBars(profile, now))
      else if (animation === 'waiting') draw(waitingBars(now, maxHeightMultiplier))
      else {
        const level = voice.step(now)
        onLevel?.(level)
        draw(voice.bars(maxHeightMultiplier))
      }
    })
  }, [animation, profile, voice, onLevel, maxHeightMultiplier])

  // Resets the listener to silence when the bars unmount or the listener is replaced; otherwise it
  // would keep the last level.
  useEffect(() => () => onLevel?.(0), [onLevel])

  const { barWidth, barGap, barRadius, minHeight, maxHeights } = profile
  const motion =
    animation === 'waiting' ? 'transition-[opacity] duration-200' : 'transition-[height,opacity] duration-80'
  // The height and opacity below are starting values. Later renders pass the same ones, so React
  // leaves what the frames have written.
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

/** Returns a function that stops the animation. */
function onFrames(everyMs: number, draw: (now: number) => void): () => void {
  // Makes the first frame draw at once.
  let drawnAt = Number.NEGATIVE_INFINITY
  let frame = requestAnimationFrame(function next(now) {
    // Requested before the time check, so a skipped frame does not end the loop. Storing the
    // newest id lets the returned function cancel the pending frame.
    frame = requestAnimationFrame(next)
    if (now - drawnAt < everyMs) return
    drawnAt = now
    draw(now)
  })
  return () => cancelAnimationFrame(frame)
}

/** Skips changes that are too small to see. */
function barWriter(row: HTMLElement | null) {
  const elements = [...(row?.children ?? [])] as HTMLElement[]
  let shown: Bar[] = []
  // Compares with the bars last written, not last computed, so slow changes add up: from 10, a
  // height of 10.2 is skipped but 10.4 is written. Before the first write the -1 makes every bar
  // differ.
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

import { useCallback, useEffect, useRef } from 'react'

const SLOWEST_PASS_MS = 9600
const mix = (share: number, other: string) => `color-mix(in oklab, var(--color-accent) ${share}%, ${other})`
const [deep, bright, light] = [mix(50, 'black'), mix(90, 'black'), mix(75, 'white')]

/** A blue shimmer that runs through the pill during a prompt recording. It moves faster at higher levels. */
export const SHIMMER = {
  backgroundImage: [
    `radial-gradient(ellipse 33% 48% at center, rgb(200 220 255 / var(--glow, 0.1)), transparent 72%)`,
    `linear-gradient(90deg, ${deep}, ${bright}, ${light}, ${bright}, ${deep})`,
  ].join(),
  backgroundSize: '100% 100%, 200% 100%',
}

/** Returns a ref for the element to animate and a callback for the input level. */
export function usePromptShimmer(isOn: boolean) {
  const element = useRef<HTMLButtonElement>(null)
  const level = useRef(0)
  const onLevel = useCallback((next: number) => {
    level.current = next
  }, [])
  useEffect(() => {
    if (isOn && element.current) return shimmer(element.current.style, () => level.current)
  }, [isOn])
  return { element, onLevel }
}

/** Returns a function that stops the animation. */
function shimmer(style: CSSStyleDeclaration, getLevel: () => number): () => void {
  const isStill = window.matchMedia('(prefers-reduced-motion: reduce)').matches
  let before = performance.now()
  let level = 0
  let phase = 0
  let frame = requestAnimationFrame(function next(now) {
    frame = requestAnimationFrame(next)
    const elapsed = Math.min(now - before, 100)
    before = now
    const target = getLevel()
    level += (target - level) * (target > level ? 0.35 : 0.08)
    if (!isStill) phase = (phase + (elapsed / SLOWEST_PASS_MS) * (1 + 7 * level)) % 1
    style.backgroundPosition = `center, ${(-200 * phase).toFixed(2)}% 0`
    style.setProperty('--glow', (0.1 + 0.5 * level).toFixed(3))
  })
  return () => {
    cancelAnimationFrame(frame)
    style.removeProperty('background-position')
    style.removeProperty('--glow')
  }
}

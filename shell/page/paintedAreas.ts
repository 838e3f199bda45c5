/**
 * Chromium's windows are opaque, so a transparent window is clipped to the areas its page paints. These are computed
 * whenever the layout may have changed, so an idle page costs nothing. Shadows and generated content outside a box are
 * clipped.
 */
import type { Rectangle } from 'x11'

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>

/** Anything fainter looks better omitted than drawn opaque. */
const LEAST_OPACITY = 0.1
const SELF_DRAWN = 'img, svg, canvas, video, input, textarea, select'
/** Events that change a page's appearance without changing its DOM. */
const CHANGES = [
  'load',
  'scroll',
  'transitionrun',
  'animationstart',
  'pointerover',
  'pointerout',
  'focusin',
  'focusout',
]

export function followPaintedAreas(report: (areas: Rectangle[]) => void): void {
  let reported = ''
  let isScheduled = false

  function schedule(): void {
    if (isScheduled) return
    isScheduled = true
    requestAnimationFrame(() => {
      isScheduled = false
      const areas = pageAreas()
      if (JSON.stringify(areas) !== reported) report(areas)
      reported = JSON.stringify(areas)
      if (document.getAnimations().some(isUnderWay)) schedule()
    })
  }

  const everything = { subtree: true, childList: true, attributes: true, characterData: true }
  new MutationObserver(schedule).observe(document, everything)
  for (const change of CHANGES) document.addEventListener(change, schedule, true)
  document.fonts.addEventListener('loadingdone', schedule)
  window.addEventListener('resize', schedule)
}

/** Infinite animations are ignored: a spinner stays in place, and scrolling has its own event. */
const isUnderWay = ({ playState, timeline, effect }: Animation) =>
  playState === 'running' &&
  timeline === document.timeline &&
  effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY

function pageAreas(): Rectangle[] {
  const viewport = { left: 0, top: 0, right: innerWidth, bottom: innerHeight }
  if (!document.body) return []
  // The background of these two fills the window, whatever their size.
  if ([document.documentElement, document.body].some((root) => hasBackground(getComputedStyle(root), 1))) {
    return rectanglesOf(viewport, 0, viewport)
  }

  const areas: Rectangle[] = []
  const boxes: Edges[] = []
  function add(box: Edges, radius: number, clip: Edges): void {
    const visible = intersection(box, clip)
    if (boxes.some((other) => contains(other, visible))) return
    boxes.push(visible)
    areas.push(...rectanglesOf(box, radius, clip))
  }

  function visit(element: Element, outerOpacity: number, outerClip: Edges): void {
    const style = getComputedStyle(element)
    const opacity = outerOpacity * Number(style.opacity)
    if (style.display === 'none' || opacity < LEAST_OPACITY) return
    const clip = style.position === 'fixed' ? viewport : outerClip
    const box = element.getBoundingClientRect()
    const isVisible = style.visibility === 'visible'
    if (isVisible && (hasBackground(style, opacity) || element.matches(SELF_DRAWN)))
      add(box, radiusOf(style, box), clip)

    const innerClip = style.overflow === 'visible' || element === document.body ? clip : intersection(box, clip)
    for (const child of element.childNodes) {
      if (child instanceof Element) visit(child, opacity, innerClip)
      else if (child instanceof Text && isVisible) for (const line of linesOf(child)) add(line, 0, innerClip)
    }
  }

  visit(document.body, 1, viewport)
  return areas
}

const hasBackground = (style: CSSStyleDeclaration, opacity: number) =>
  style.backgroundImage !== 'none' || alphaOf(style.backgroundColor) * opacity >= LEAST_OPACITY

/** The alpha of a computed colour such as "rgba(0, 0, 0, 0.5)" or "oklab(0 0 0 / 0.5)". */
const alphaOf = (colour: string) => Number(/(?:^rgba\(.*,|\/) ([\d.]+)\)$/.exec(colour)?.[1] ?? 1)

/** Uses the smallest radius for all corners, so that nothing is clipped. */
function radiusOf(style: CSSStyleDeclaration, { width, height }: DOMRect): number {
  const side = Math.min(width, height)
  const { borderTopLeftRadius, borderTopRightRadius, borderBottomLeftRadius, borderBottomRightRadius } = style
  const radii = [borderTopLeftRadius, borderTopRightRadius, borderBottomLeftRadius, borderBottomRightRadius]
  return Math.min(side / 2, ...radii.map((text) => Number.parseFloat(text) * (text.endsWith('%') ? side / 100 : 1)))
}

function linesOf(text: Text): DOMRectList {
  const range = new Range()
  range.selectNode(text)
  return range.getClientRects()
}

/** A rounded box as rectangles of whole pixels: one for each row of its corners, and one for the rest. */
function rectanglesOf(box: Edges, radius: number, clip: Edges): Rectangle[] {
  const [top, bottom] = [Math.round(box.top), Math.round(box.bottom)]
  const cornerRows = Math.floor(radius)
  const parts = [{ left: box.left, right: box.right, top: top + cornerRows, bottom: bottom - cornerRows }]
  for (let row = 0; row < cornerRows; row++) {
    const inset = radius - Math.sqrt(radius ** 2 - (radius - row - 0.5) ** 2)
    for (const y of [top + row, bottom - row - 1]) {
      parts.push({ left: box.left + inset, right: box.right - inset, top: y, bottom: y + 1 })
    }
  }
  return parts
    .map((part): Rectangle => {
      const { left, top, right, bottom } = intersection(part, clip)
      const [x, y] = [Math.round(left), Math.round(top)]
      return [x, y, Math.round(right) - x, Math.round(bottom) - y]
    })
    .filter(([, , width, height]) => width > 0 && height > 0)
}

const intersection = (one: Edges, other: Edges): Edges => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
})

const contains = (outer: Edges, inner: Edges) =>
  outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right && outer.bottom >= inner.bottom

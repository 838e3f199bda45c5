/*
 * Finds the size of a notice by laying it out in a hidden element, which is created on first use
 * and kept for later calls. The typeface is loaded first, because the size depends on it. Nothing
 * is awaited after that, so two overlapping calls cannot mix up their widths in the shared
 * element.
 */
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import type { Size } from '../../shared/screen'
import type { ToastPayload } from '../../shared/toastPayload'
import { loadTypeface } from '../tooltip/loadTypeface'
import { TooltipToast } from '../tooltip/TooltipToast'

let measured: { place: HTMLElement; root: Root } | undefined

/** Measures a notice by rendering it invisibly, so that the tooltip window can be sized before it draws. */
export async function measureToast(notice: ToastPayload, maxWidth: number): Promise<Size> {
  await loadTypeface()
  measured ??= createPlace()
  const { place, root } = measured
  place.style.width = `${maxWidth}px`
  // An ordinary render may finish later, and the lines below would then measure the previous
  // notice or find none.
  flushSync(() => root.render(<TooltipToast notice={notice} />))
  const toast = place.firstElementChild as HTMLElement
  // Wrapped lines can be narrower than their container.
  const width = Math.ceil(toast.getBoundingClientRect().width - unusedWidth(toast)) + 1
  // Set before the height is read, so that both values belong to the same line breaks.
  place.style.width = `${width}px`
  return { width, height: Math.ceil(toast.getBoundingClientRect().height) }
}

function unusedWidth(toast: HTMLElement): number {
  const text = toast.querySelector('p') as HTMLElement
  const lines = document.createRange()
  lines.selectNodeContents(text)
  return text.getBoundingClientRect().width - lines.getBoundingClientRect().width
}

function createPlace() {
  const place = document.createElement('div')
  place.inert = true
  // With visibility the element still gets a layout; with display: none its size would be 0.
  place.style.cssText = 'position: fixed; visibility: hidden'
  document.body.append(place)
  return { place, root: createRoot(place) }
}

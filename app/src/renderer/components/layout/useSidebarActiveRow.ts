import { type CSSProperties, useRef } from 'react'

/**
 * The row of a group's highlight. The last row is remembered, so that the highlight fades in place when the route leaves the
 * group.
 */
export function useSidebarActiveRow(rows: readonly { url: string }[], path: string) {
  const index = rows.findIndex(({ url }) => url === path)
  const last = useRef(index)
  if (index >= 0) last.current = index
  return {
    'data-route-active': index >= 0 ? '' : undefined,
    style: { '--sidebar-active-row': Math.max(last.current, 0) } as CSSProperties,
  }
}

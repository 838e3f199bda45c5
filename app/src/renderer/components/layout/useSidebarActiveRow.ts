import { type CSSProperties, useRef } from 'react'

/** Where a group's highlight lies. It fades out in place when the path leaves the group, so the last row is remembered. */
export function useSidebarActiveRow(rows: readonly { url: string }[], path: string) {
  const index = rows.findIndex(({ url }) => url === path)
  const last = useRef(index)
  if (index >= 0) last.current = index
  return {
    'data-route-active': index >= 0 ? '' : undefined,
    style: { '--sidebar-active-row': Math.max(last.current, 0) } as CSSProperties,
  }
}

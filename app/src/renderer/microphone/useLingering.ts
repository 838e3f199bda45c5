import { useEffect, useState } from 'react'
import type { ButtonLook } from './buttonLook'

const LINGERS_MS = 350

/** Growing starts at once. To shrink the button waits a moment: a pointer that slips off comes back, and a text is done soon. */
export function useLingering(look: ButtonLook): ButtonLook {
  const [shown, setShown] = useState(look)
  const isSame = look.left === shown.left && look.pill === shown.pill && look.right === shown.right
  const lingers = look.pill === 'dot' && shown.pill !== 'dot'
  if (!isSame && !lingers) setShown(look)

  useEffect(() => {
    if (!lingers) return
    const timer = setTimeout(() => setShown(look), LINGERS_MS)
    return () => clearTimeout(timer)
  })
  return lingers ? shown : look
}

import { useEffect, useState } from 'react'
import type { ButtonLook } from './buttonLook'

const LINGERS_MS = 350

/** The button expands at once but shrinks after a delay, so that it does not flicker when the pointer slips off briefly. */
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

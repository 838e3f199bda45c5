/*
 * Starts from a default layout, asks once for the current one and then follows its changes until
 * the component unmounts.
 */
import { useEffect, useState } from 'react'
import type { AskWindowLayout } from '../../../shared/ask'

export function useAskWindowLayout(): AskWindowLayout {
  const [layout, setLayout] = useState<AskWindowLayout>({ userSized: false, minimized: false })
  useEffect(() => {
    const { askWindow } = window.desktopAPI
    // If the request fails, the default stays until the next change.
    askWindow.getLayout().then(setLayout, () => {})
    return askWindow.onLayout(setLayout)
  }, [])
  return layout
}

import { useState } from 'react'

/**
 * State for a dialog with a target, such as the row to edit. The target is kept while the dialog fades out, so its text does
 * not flicker. `key` changes at every opening; use it as the dialog's React key to reset the form.
 */
export function useDialog<Target>() {
  const [state, setState] = useState<{ isOpen: boolean; key: number; target?: Target }>({ isOpen: false, key: 0 })
  return {
    ...state,
    open: (target?: Target) => setState(({ key }) => ({ isOpen: true, key: key + 1, target })),
    close: () => setState((before) => ({ ...before, isOpen: false })),
  }
}

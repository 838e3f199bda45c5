import { useState } from 'react'

/**
 * The state of a dialog that works on something, such as the row to edit. The target stays while the dialog fades out, so its
 * texts do not flicker. `key` changes with every opening: as the dialog's React key it resets the form.
 */
export function useDialog<Target>() {
  const [state, setState] = useState<{ isOpen: boolean; key: number; target?: Target }>({ isOpen: false, key: 0 })
  return {
    ...state,
    open: (target?: Target) => setState(({ key }) => ({ isOpen: true, key: key + 1, target })),
    close: () => setState((before) => ({ ...before, isOpen: false })),
  }
}

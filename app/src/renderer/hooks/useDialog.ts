import { useState } from 'react'

export interface ClosingOptions {
  /** The next opening for the same target finds the form as it was. */
  keepsForm?: boolean
}

/**
 * State for a dialog with a target, such as the row to edit. The target is kept while the dialog fades out, so its text does
 * not flicker. `key` changes at every opening that needs a new form; use it as the dialog's React key.
 */
export function useDialog<Target>() {
  const [state, setState] = useState<{ isOpen: boolean; key: number; target?: Target; keepsForm?: boolean }>({
    isOpen: false,
    key: 0,
  })
  return {
    ...state,
    open: (target?: Target) =>
      setState((before) => {
        const continues = before.keepsForm && JSON.stringify(before.target) === JSON.stringify(target)
        return { isOpen: true, key: continues ? before.key : before.key + 1, target }
      }),
    close: ({ keepsForm = false }: ClosingOptions = {}) =>
      setState((before) => ({ ...before, isOpen: false, keepsForm })),
  }
}

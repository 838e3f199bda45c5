/*
 * Keeps whether the feedback dialog is open and for which category, and shares that through a
 * context. Components below open it through the context, the desktop side through an event; both
 * end in the same state.
 */
import { createContext, type ReactNode, useEffect, useState } from 'react'
import { FEEDBACK_CATEGORIES, type FeedbackCategory, FeedbackDialog } from './FeedbackDialog'

interface FeedbackDialogState {
  open: boolean
  category: FeedbackCategory
  openFeedbackDialog: (options: { category?: FeedbackCategory }) => void
  closeFeedbackDialog: () => void
  /** The signed-in account's email address. */
  email: string
}

export const FeedbackDialogContext = createContext<FeedbackDialogState>({
  open: false,
  category: 'general',
  // These do nothing, so a component outside the provider can call them without an error, but no
  // dialog appears.
  openFeedbackDialog: () => {},
  closeFeedbackDialog: () => {},
  email: '',
})

/** Owns the feedback dialog, which pages and the tray menu open. */
export function FeedbackDialogProvider({ email, children }: { email: string; children: ReactNode }) {
  const [{ open, category }, setState] = useState({ open: false, category: 'general' as FeedbackCategory })
  const openFeedbackDialog: FeedbackDialogState['openFeedbackDialog'] = ({ category = 'general' }) =>
    setState({ open: true, category })
  // Keeps the category, so the closing dialog does not switch topic: { open: true, 'bug' } becomes
  // { open: false, 'bug' }.
  const closeFeedbackDialog = () => setState({ open: false, category })

  useEffect(
    () =>
      window.desktopAPI.onOpenFeedback((feedback) => {
        // The value comes from outside the renderer, so it is matched against the known
        // categories. An unknown one, or no payload at all, gives 'general'.
        const category = FEEDBACK_CATEGORIES.find((each) => each === feedback?.category) ?? 'general'
        setState({ open: true, category })
      }),
    [],
  )

  return (
    <FeedbackDialogContext value={{ open, category, openFeedbackDialog, closeFeedbackDialog, email }}>
      {children}
      <FeedbackDialog
        // Another user must not find the last one's message.
        key={email}
        open={open}
        initialCategory={category}
        defaultEmail={email}
        onOpenChange={(isOpen) => (isOpen ? openFeedbackDialog({ category }) : closeFeedbackDialog())}
      />
    </FeedbackDialogContext>
  )
}

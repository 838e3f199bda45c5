import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react'
import { fetchChangelog, getCachedChangelog } from '../../../services/releases/changelog'
import { useStableHandlers } from '../../hooks/useStableHandlers'
import { useAudio } from '../../providers/AudioProvider'
import { FeedbackDialogContext } from '../FeedbackDialogContext'
import { useAnnouncement } from './useAnnouncement'
import { useQuietMoment } from './useQuietMoment'
import { useWindowFocus } from './useWindowFocus'
import { type ReleaseNotes, WhatsNewDialog } from './WhatsNewDialog'

/** `open` shows the release history. It is available once the installed version is known. */
export const WhatsNewContext = createContext({ available: false, open: () => {} })

interface WhatsNewProviderProps {
  /** Whether the notes may open by themselves. */
  enabled: boolean
  children: ReactNode
}

/** Shows the notes of an update once, at a quiet moment, and the release history on request. */
export function WhatsNewProvider({ enabled, children }: WhatsNewProviderProps) {
  const { version, entries, markSeen } = useAnnouncement()
  const { isRecording, isTranscribing } = useAudio()
  const feedback = useContext(FeedbackDialogContext)
  const isFocused = useWindowFocus()
  const [isOpen, setOpen] = useState(false)
  // Kept after a dismissal, so that the dialog does not change while it fades out.
  const [notes, setNotes] = useState<ReleaseNotes>({ mode: 'auto', status: 'ready', entries: [] })
  const historyRequest = useRef(0)

  const mayAnnounce = enabled && !feedback.open && !isRecording && !isTranscribing
  useQuietMoment(mayAnnounce && isFocused && !isOpen && entries.length > 0, () => {
    setNotes({ mode: 'auto', status: 'ready', entries })
    setOpen(true)
  })

  const { loadHistory, dismiss } = useStableHandlers({
    async loadHistory() {
      if (!version) return
      const request = ++historyRequest.current
      const cached = getCachedChangelog(version)
      setNotes({ mode: 'manual', status: cached ? 'ready' : 'loading', entries: cached ?? [] })
      setOpen(true)
      const loaded = await fetchChangelog(version).catch(() => undefined)
      if (request !== historyRequest.current) return
      setNotes({ mode: 'manual', status: loaded ? 'ready' : 'error', entries: loaded ?? [] })
    },
    dismiss() {
      historyRequest.current++
      markSeen()
      setOpen(false)
    },
  })

  const context = useMemo(() => ({ available: version !== null, open: loadHistory }), [version, loadHistory])
  return (
    <WhatsNewContext value={context}>
      {children}
      <WhatsNewDialog
        open={isOpen && isFocused && (notes.mode === 'manual' || mayAnnounce)}
        notes={notes}
        version={version}
        onDismiss={dismiss}
        onLoadHistory={loadHistory}
      />
    </WhatsNewContext>
  )
}

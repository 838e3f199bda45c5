import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from 'react'
import { useAudioRecorder } from '../../hooks/useAudioRecorder'
import { ApiKeyRequiredDialog } from './ApiKeyRequiredDialog'
import { createDictation } from './dictation'
import type { DictationState } from './dictationState'

interface Audio extends DictationState {
  /** Whether audio or text would be lost if the service mode changed now. */
  isDictationBusy: () => boolean
}

const DictationContext = createContext<Audio | undefined>(undefined)

/** Records and transcribes for the whole application, whichever page the main window shows. */
export function AudioProvider({ children }: { children: ReactNode }) {
  const recorder = useAudioRecorder()
  const [{ state, isDictationBusy, listen }] = useState(() => createDictation(recorder))
  const audio = useSyncExternalStore(state.subscribe, state.get)
  useEffect(listen, [listen])

  return (
    <DictationContext value={{ ...audio, isDictationBusy }}>
      {children}
      <ApiKeyRequiredDialog open={audio.isApiKeyDialogOpen} onClose={() => state.set({ isApiKeyDialogOpen: false })} />
    </DictationContext>
  )
}

export function useAudio(): Audio {
  const audio = useContext(DictationContext)
  if (!audio) throw new Error('useAudio must be used inside an AudioProvider.')
  return audio
}

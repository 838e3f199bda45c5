import { useEffect, useState } from 'react'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import type { FileRoute } from '../../../services/fileTranscription/queueItem'
import { getFileVerbatim, saveFileVerbatim } from '../../../services/settings/fileTranscriptionSettings'

/** The page's two choices, passed on to the queue. Only an own key can translate, and only the other routes know Verbatim. */
export function useFileChoices(route: FileRoute) {
  const [language, setLanguage] = useState('original')
  const [verbatim, setVerbatim] = useState(getFileVerbatim)
  const isOwnKey = route === 'byok'

  useEffect(() => fileQueue.setTargetLanguage(isOwnKey ? language : 'original'), [isOwnKey, language])
  useEffect(() => fileQueue.setVerbatim(verbatim && !isOwnKey), [isOwnKey, verbatim])

  return {
    language: { value: language, onChange: setLanguage },
    verbatim: {
      value: verbatim,
      onChange(isOn: boolean) {
        setVerbatim(isOn)
        saveFileVerbatim(isOn)
      },
    },
  }
}

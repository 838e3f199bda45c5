import { useEffect, useState } from 'react'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import type { FileRoute } from '../../../services/fileTranscription/queueItem'
import { getFileVerbatim, saveFileVerbatim } from '../../../services/settings/fileTranscriptionSettings'

/** Files that were started on an earlier visit and have not finished must keep the language chosen for them. */
function initialLanguage(): string {
  const hasUnfinishedRun = fileQueue.getItems().some(({ status }) => status !== 'ready' && status !== 'done')
  return hasUnfinishedRun ? fileQueue.getTargetLanguage() : 'original'
}

/** The page's two choices, passed on to the queue. Only an own key can translate, and only the other routes offer Verbatim. */
export function useFileChoices(route: FileRoute) {
  const [language, setLanguage] = useState(initialLanguage)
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

import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  getAskMemories,
  MAX_ASK_MEMORY_ITEMS,
  normalizeAskMemories,
  saveAskMemories,
} from '../../../services/settings/askMemorySettings'
import { Page } from '../../components/layout/Page'
import { Textarea } from '../../components/ui/Textarea'
import { useSetting } from '../../hooks/useSetting'
import { AskMemoryExamples } from './AskMemoryExamples'

const factsOf = (text: string) => normalizeAskMemories(text.split('\n'))

/** Facts about the user that go with every Ask request, one on each line. Every keystroke is saved. */
export function AskMemoryEditor() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic' })
  const hintId = useId()
  const stored = useSetting(getAskMemories).join('\n')
  const [draft, setDraft] = useState(stored)
  // Facts from sync or a backup replace the draft. The user's own saves leave its blank lines and the caret alone.
  useEffect(() => {
    setDraft((text) => (factsOf(text).join('\n') === stored ? text : stored))
  }, [stored])

  function edit(text: string) {
    setDraft(text)
    saveAskMemories(factsOf(text))
  }

  const count = factsOf(draft).length
  const isFull = count >= MAX_ASK_MEMORY_ITEMS
  return (
    <Page title={t('sections.askMemory')} description={t('askMemory.desc')}>
      <div className="grid gap-2">
        <Textarea
          aria-label={t('sections.askMemory')}
          aria-describedby={hintId}
          dir="auto"
          placeholder={t('askMemory.placeholder')}
          className="field-sizing-content max-h-[50vh] min-h-44 rounded-xl px-4 py-3 leading-relaxed"
          value={draft}
          onChange={(event) => edit(event.target.value)}
        />
        <p id={hintId} className={`text-[0.8125rem] tabular-nums ${isFull ? 'text-warning-text' : 'text-muted'}`}>
          {t(isFull ? 'askMemory.hintFull' : 'askMemory.hint', { count, max: MAX_ASK_MEMORY_ITEMS })}
        </p>
      </div>
      <AskMemoryExamples />
    </Page>
  )
}

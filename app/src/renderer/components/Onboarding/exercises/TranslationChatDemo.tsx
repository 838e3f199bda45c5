import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import host from '../../../assets/rental-host.svg'
import { StageCard } from '../StepLayout'
import { ChatHeader, ChatLog, ChatTip, TheirMessage } from './Chat'
import { Composer, useDictationStart } from './PracticeField'
import { TranslationTutorial } from './TranslationTutorial'

/** A chat with a Spanish host. Sending a message ends the exercise, so the message itself is never drawn. */
export function TranslationChatDemo({ onComplete }: { onComplete: () => void }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.translation' })
  const [hasStarted, setStarted] = useState(false)
  // While the tutorial covers the field, nothing can be written into it.
  useDictationStart(() => setStarted(true))
  return (
    <div className="grid grid-cols-1 items-center *:col-start-1 *:row-start-1">
      <StageCard
        inert={!hasStarted}
        className="flex h-130 flex-col transition-[opacity,scale] duration-300 inert:scale-95 inert:opacity-30"
      >
        <ChatHeader picture={host} title={t('hostTitle')} subtitle={t('hostSubtitle')} />
        <ChatLog>
          <TheirMessage>{t('hostGreeting')}</TheirMessage>
          {hasStarted && <ChatTip title={t('trySayingLabel')}>{t('trySayingExample')}</ChatTip>}
        </ChatLog>
        <Composer placeholder={t('inputPlaceholder')} readOnly={!hasStarted} onSend={onComplete} />
      </StageCard>
      {!hasStarted && <TranslationTutorial onStart={() => setStarted(true)} />}
    </div>
  )
}

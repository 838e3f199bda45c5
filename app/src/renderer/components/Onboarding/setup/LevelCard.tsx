/*
 * Shows the state of the microphone as a picture: moving bars, or a crossed-out microphone after a
 * failure. The status arrives through props, whereas the level comes from the meter's store, so a
 * new level redraws this card and not the whole step.
 */
import { Check, MicOff } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import { AudioVisualizer } from '../../../microphone/AudioVisualizer'
import { Badge } from '../../ui/Badge'
import { StageCard } from '../StepLayout'
import type { MicrophoneCheck } from './useMicrophoneCheck'

export function LevelCard({ microphone, showsConnected }: { microphone: MicrophoneCheck; showsConnected: boolean }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup' })
  const { level } = useSyncExternalStore(microphone.meter.subscribe, microphone.meter.get)
  // `idle` and `loading` count as neither live nor failed, so they show the visualizer in a paler
  // colour and not recording.
  const isLive = microphone.status === 'granted'
  const hasFailed = microphone.status === 'denied' || microphone.status === 'error'
  // The row under the card keeps its height without the badge, so nothing moves when
  // `showsConnected` turns true.
  return (
    <div className="grid justify-items-center gap-5 pt-8">
      <StageCard className="grid h-52 w-80 max-w-full place-content-center rounded-3xl *:scale-125">
        {hasFailed ? (
          <MicOff strokeWidth={1.5} className="size-12 text-muted/60" />
        ) : (
          <AudioVisualizer
            isOnboarding
            isRecording={isLive}
            isIdleWaiting
            frequencyData={level}
            maxHeightMultiplier={2.2}
            barColor={isLive ? 'var(--color-accent)' : 'color-mix(in oklab, var(--color-accent) 45%, transparent)'}
          />
        )}
      </StageCard>
      <div className="h-7">
        {showsConnected && (
          <Badge variant="success" className="h-full animate-grow rounded-full bg-surface px-3 text-[0.8125rem]">
            <Check strokeWidth={3} />
            {t('connected')}
          </Badge>
        )}
      </div>
    </div>
  )
}

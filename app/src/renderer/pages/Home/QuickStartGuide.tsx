/*
 * Picks what Home shows to get a user dictating: the local setup card, the setup checklist, a
 * banner with the keys to press, or nothing. QuickStartGuide makes the choice, testing for
 * unfinished setup first and for today's dictation last. The other components only draw what they
 * are given, with the same shortcut text and double-tap flag going to both the checklist and the
 * banner.
 */
import { Download, KeyRound, Mic } from 'lucide-react'
import { Trans, useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { isMac } from '../../../shared/operatingSystem'
import type { ProviderMode } from '../../../shared/providerMode'
import { MODELS_TAB } from '../../components/LocalModels/modelsTab'
import { useLocalModel } from '../../components/LocalModels/useLocalModel'
import { buttonClasses } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { linkClasses } from '../../components/ui/ExternalLink'
import { Keycap } from '../../components/ui/Keycap'
import { useDoubleTapDictation } from '../../hooks/useDoubleTap'
import { useHotkeyText } from '../../hooks/useHotkeyText'
import { useStoredApiKey } from '../../hooks/useStoredApiKey'
import { formatByteSize } from '../../i18n/formatByteSize'
import { GuideCard } from './GuideCard'
import { SetupChecklist, type SetupStep } from './SetupChecklist'

const KEY_SETTINGS = '/settings?tab=advanced'
const SHORTCUT_SETTINGS = '/settings?tab=interface'
/**
 * The glyph goes on keycaps and into the checklist's texts, the name into the banner's heading.
 */
const DOUBLE_TAP_KEY = isMac ? { name: 'Option', glyph: '⌥' } : { name: 'Alt', glyph: 'Alt' }

interface QuickStartGuideProps {
  /**
   * Only 'local' and 'bring-your-key' have a setup stage here; with another mode the banner is the
   * first thing considered.
   */
  mode: ProviderMode
  hasDictated: boolean
  hasDictatedToday: boolean
}

/** What is still to be set up; after that, the keys to press until the day's first dictation. */
export function QuickStartGuide({ mode, hasDictated, hasDictatedToday }: QuickStartGuideProps) {
  const { t } = useTranslation('homeQuickStart')
  const hasApiKey = useStoredApiKey() !== ''
  const usesDoubleTap = useDoubleTapDictation()
  const hotkey = useHotkeyText('recordHotkey')
  // Hooks must run on every render, so the mode is passed as a flag instead of wrapping this call
  // in a condition.
  const speech = useLocalModel({ enabled: mode === 'local' })

  // Comes before the other checks, so local mode shows no shortcut until the model is installed.
  // Without a model there is no size to state, and nothing is drawn.
  if (mode === 'local' && !speech.isInstalled) {
    return speech.model ? <LocalSetupCard sizeBytes={speech.model.archiveSizeBytes} /> : null
  }
  const steps: SetupStep[] = [
    { id: 'addApiKey', icon: KeyRound, completed: hasApiKey, action: KEY_SETTINGS },
    { id: 'dictate', icon: Mic, completed: hasDictated, action: SHORTCUT_SETTINGS },
  ]
  // One open step keeps the whole list, finished steps included. With a key stored but no
  // dictation yet, both steps appear, the first one ticked.
  if (mode === 'bring-your-key' && steps.some(({ completed }) => !completed)) {
    const keys = { key: DOUBLE_TAP_KEY.glyph, hotkey: hotkey || t('hotkeyPlaceholder') }
    return <SetupChecklist steps={steps} keys={keys} usesDoubleTap={usesDoubleTap} />
  }
  // Reached once setup is complete for the mode. The banner depends on today's dictation alone, so
  // having dictated on an earlier day does not hide it.
  return hasDictatedToday ? null : <ReadyBanner hotkey={hotkey} usesDoubleTap={usesDoubleTap} />
}

function LocalSetupCard({ sizeBytes }: { sizeBytes: number }) {
  const { t } = useTranslation('homeQuickStart', { keyPrefix: 'local' })
  return (
    <GuideCard
      icon={Download}
      title={t('setupTitle')}
      description={t('setupDescription', { size: formatByteSize(sizeBytes) })}
    >
      <Link to={MODELS_TAB} className={buttonClasses({ size: 'sm' })}>
        {t('setupAction')}
      </Link>
    </GuideCard>
  )
}

/**
 * Double tap takes precedence: two equal keycaps, with the shortcut named only as the alternative
 * in the small line. Otherwise the shortcut gets the single keycap. With neither, the keycaps are
 * left out and the heading falls back to the placeholder. The keycaps are aria-hidden because the
 * heading says the same in words.
 */
function ReadyBanner({ hotkey, usesDoubleTap }: { hotkey: string; usesDoubleTap: boolean }) {
  const { t } = useTranslation('homeQuickStart')
  return (
    <Card className="flex flex-wrap items-center gap-4 px-5 py-4">
      {(usesDoubleTap || hotkey) && (
        <div aria-hidden className="flex gap-1.5">
          <Keycap isLarge hotkey={usesDoubleTap ? DOUBLE_TAP_KEY.glyph : hotkey} />
          {usesDoubleTap && <Keycap isLarge hotkey={DOUBLE_TAP_KEY.glyph} />}
        </div>
      )}
      <div className="grid gap-0.5">
        <h2 className="text-base font-semibold tracking-tight">
          {usesDoubleTap
            ? t('readyDoubleTap', { key: DOUBLE_TAP_KEY.name })
            : t('readyShortcut', { hotkey: hotkey || t('hotkeyPlaceholder') })}
        </h2>
        <p className="text-[0.8125rem] text-muted">
          {usesDoubleTap && hotkey && (
            <>
              <Trans t={t} i18nKey="readyAlt" values={{ hotkey }} components={{ keycap: <Keycap hotkey={hotkey} /> }} />
              {' · '}
            </>
          )}
          <Link to={SHORTCUT_SETTINGS} className={linkClasses}>
            {t('manageHotkeys')}
          </Link>
        </p>
      </div>
    </Card>
  )
}

/*
 * Draws the closing list of shortcuts, one row per action, with the keys or the gesture that
 * trigger it. The rows are built from the hotkeys passed in, and a row's `id` is also the prefix
 * of its translation keys, so a new row needs matching `label` and `description` texts.
 */
import { useTranslation } from 'react-i18next'
import { hotkeyText } from '../../../i18n/hotkeyText'
import { Keycap } from '../../ui/Keycap'
import { StageCard } from '../StepLayout'
import type { TutorialHotkeys } from '../useTutorialHotkeys'

export function ShortcutCheatSheet({ hotkeys }: { hotkeys: TutorialHotkeys }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.finish.cheatsheet' })
  const doubleTap = t('doubleTap')
  // `gesture` is a text or false, and React renders nothing for false, so such a row shows only
  // its keycap. With `contextDoubleTap` on, the ask row reads as the double-tap text plus the
  // Control key; otherwise it shows `hotkeys.prompt` alone. The moveMic row is a gesture without a
  // key.
  const rows = [
    { id: 'dictate', gesture: hotkeys.recordDoubleTap && doubleTap, keys: hotkeys.record },
    { id: 'cancel', gesture: false, keys: hotkeys.cancel },
    { id: 'recover', gesture: false, keys: hotkeys.regenerate },
    { id: 'pasteLast', gesture: false, keys: hotkeys.pasteLatest },
    {
      id: 'ask',
      gesture: hotkeys.contextDoubleTap && doubleTap,
      keys: hotkeys.contextDoubleTap ? hotkeyText('Control') : hotkeys.prompt,
    },
    { id: 'moveMic', gesture: t('moveMic.gesture'), keys: undefined },
  ] as const
  return (
    <StageCard>
      <h2 className="px-6 pt-5 pb-2 text-base font-semibold tracking-tight">{t('title')}</h2>
      <dl className="divide-y px-6">
        {rows.map(({ id, gesture, keys }) => (
          <div key={id} className="flex items-center justify-between gap-5 py-3">
            <dt className="grid gap-0.5">
              <span className="font-medium">{t(`${id}.label`)}</span>
              <span className="text-[0.8125rem] text-pretty text-muted">{t(`${id}.description`)}</span>
            </dt>
            <dd className="flex shrink-0 items-center gap-2 text-[0.8125rem] text-muted">
              {gesture}
              {keys !== undefined && <Keycap hotkey={keys} />}
            </dd>
          </div>
        ))}
      </dl>
      <p className="border-t bg-canvas px-6 py-3 text-xs text-muted">{t('footer')}</p>
    </StageCard>
  )
}

/*
 * Shows the volume as a slider with a mute button and a percentage. The volume, from 0 to 1,
 * belongs to the caller; muted simply means 0.
 */
import { Volume2, VolumeX } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../../components/ui/IconButton'
import { Slider } from '../../../components/ui/Slider'
import { uiLocale } from '../../../i18n/uiLocale'

const UNMUTED_VOLUME = 0.5

export function VolumeControl({ volume, onChange }: { volume: number; onChange: (volume: number) => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'audio.sound' })
  // Zero means that no audible volume is known yet. A control that starts out muted then unmutes
  // to `UNMUTED_VOLUME`.
  const lastAudible = useRef(0)
  const isMuted = volume === 0

  function changeVolume(next: number) {
    // Muting from 0.8 passes 0, so the current 0.8 is remembered and comes back on unmuting. Any
    // other value is remembered itself.
    lastAudible.current = next || volume
    onChange(next)
  }

  return (
    <div className="flex items-center gap-4">
      <IconButton
        variant="outline"
        label={t(isMuted ? 'unmute' : 'mute')}
        onClick={() => changeVolume(isMuted ? lastAudible.current || UNMUTED_VOLUME : 0)}
      >
        {isMuted ? <VolumeX className="text-muted" /> : <Volume2 />}
      </IconButton>
      <Slider
        aria-label={t('title')}
        max={1}
        step={0.01}
        value={[volume]}
        onValueChange={([next = 0]) => changeVolume(next)}
      />
      <span className="w-10 shrink-0 text-right text-muted tabular-nums">
        {volume.toLocaleString(uiLocale(), { style: 'percent' })}
      </span>
    </div>
  )
}

/*
 * Lays out the pill between two slots in a grid whose outer columns share the remaining width
 * equally. The props, with two flags derived here, go through `buttonLook` and `useLingering`, and
 * the resulting look selects the classes, names, click handlers and content of the three parts.
 * While the pill is a meter, the visualizer passes its levels to the prompt shimmer through
 * `onLevel`.
 */
import type { MouseEventHandler, PointerEventHandler, Ref } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { AudioVisualizer } from './AudioVisualizer'
import { ButtonPiece, dotClasses } from './ButtonPiece'
import { ButtonSlot } from './ButtonSlot'
import { type ButtonCondition, type ButtonLook, buttonLook } from './buttonLook'
import { useLingering } from './useLingering'
import { SHIMMER, usePromptShimmer } from './usePromptShimmer'

/**
 * The two omitted flags follow from `language` and `onAskChipClick`, so a caller cannot pass
 * values that contradict them.
 */
interface MicrophoneFloatingButtonProps extends Omit<ButtonCondition, 'hasLanguage' | 'hasAsk'> {
  ref?: Ref<HTMLDivElement>
  /** The recording is a spoken prompt, or a prompt will rewrite it. */
  isPrompt?: boolean
  /** The code of the chosen language. */
  language?: string
  /** Starts a dictation, or stops the recording. */
  onToggle?: () => void
  onCancel?: () => void
  onLanguageChipClick?: () => void
  /** Without it there is no Ask chip. */
  onAskChipClick?: () => void
  onContextMenu?: MouseEventHandler
  onPointerDown?: PointerEventHandler
  onPointerMove?: PointerEventHandler
}

/** The button in all its states. The pill stays centred whatever is shown beside it. */
export function MicrophoneFloatingButton(props: MicrophoneFloatingButtonProps) {
  const { ref, isPrompt, language, onToggle, onCancel, onLanguageChipClick, onAskChipClick } = props
  const { isRecording = false, onContextMenu, onPointerDown, onPointerMove } = props
  const { t } = useTranslation('promptDropdown')
  // The derived flags come after the spread so that they take precedence. With `language` set to
  // "fr" and no hover or recording, the left slot becomes the language chip; without a language it
  // is a dot.
  const look = useLingering(buttonLook({ ...props, hasLanguage: Boolean(language), hasAsk: Boolean(onAskChipClick) }))
  // A prompt alone is not enough: the shimmer ends with the recording and does not run during
  // processing.
  const isShimmering = isRecording && Boolean(isPrompt)
  const { element, onLevel } = usePromptShimmer(isShimmering)

  // Any look except `cancel` gets the language chip's values, including `dot` and `none`, for
  // which `ButtonSlot` disables the button and draws no text. A code such as "fr" is shown as
  // "FR"; if it is undefined, the slot falls back to its icon.
  const left =
    look.left === 'cancel'
      ? { name: t('floatingButton.cancel'), onClick: onCancel }
      : { name: t('languageSelection.title'), text: language?.slice(0, 2).toUpperCase(), onClick: onLanguageChipClick }
  // `confirm` appears only while recording, when toggling means stopping, so it can share the
  // pill's handler.
  const right =
    look.right === 'confirm'
      ? { name: t('floatingButton.stopAndPaste'), onClick: onToggle }
      : { name: 'Ask Vudedir', onClick: onAskChipClick }
  return (
    <div
      ref={ref}
      className="grid h-9 touch-none grid-cols-[1fr_auto_1fr] items-center text-text"
      {...{ onContextMenu, onPointerDown, onPointerMove }}
    >
      <ButtonSlot
        look={look.left}
        className={`justify-self-end ${look.left === 'dot' ? 'mr-1.5' : 'mr-2'}`}
        {...left}
      />
      <ButtonPiece
        ref={element}
        type="button"
        aria-label={isRecording ? t('floatingButton.stopAndPaste') : t('floatingButton.dictate')}
        onClick={onToggle}
        className={twMerge('relative', pillClasses[look.pill], isRecording && 'border-white/40')}
        style={isShimmering ? SHIMMER : undefined}
      >
        <Dashes pill={look.pill} />
        {look.pill === 'meter' && (
          <AudioVisualizer isRecording={isRecording} isProcessing={!isRecording} onLevel={onLevel} />
        )}
        {look.pill === 'drag' && <span className="px-3 text-xs font-medium">{t('floatingButton.dragMe')}</span>}
      </ButtonPiece>
      <ButtonSlot
        look={look.right}
        className={`justify-self-start ${look.right === 'dot' ? 'ml-1.5' : 'ml-2'}`}
        {...right}
      />
    </div>
  )
}

const expanded = 'h-9 w-20 rounded-[10px] hover:border-white/25'
/**
 * These strings pass through `twMerge` in the pill, which lets the later `w-auto` in `drag`
 * replace the `w-20` from `expanded`.
 */
const pillClasses: Record<ButtonLook['pill'], string> = {
  dot: dotClasses,
  ready: expanded,
  meter: expanded,
  drag: `${expanded} w-auto min-w-20 border-accent-text hover:border-accent-text`,
}

/** Placeholders for the meter's bars. They fade out last when the pill shrinks. */
function Dashes({ pill }: { pill: ButtonLook['pill'] }) {
  // The dashes stay mounted in each state so that their opacity can animate. In `meter` they are
  // invisible but keep 35% opacity: when the pill shrinks to `dot` they reappear at once and fade
  // from 35 to 0.
  const visibility = { dot: 'opacity-0', ready: 'opacity-35', meter: 'invisible opacity-35', drag: 'invisible' }[pill]
  return (
    <span className={`absolute flex gap-[3px] transition-opacity duration-200 ${visibility}`}>
      {['a', 'b', 'c', 'd', 'e'].map((dash) => (
        <span key={dash} className="h-0.5 w-[9px] rounded-full bg-white" />
      ))}
    </span>
  )
}

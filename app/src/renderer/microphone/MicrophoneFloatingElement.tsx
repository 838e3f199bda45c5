/*
 * Connects the store to the floating button. It subscribes to the whole state, derives the
 * button's props from it and passes on the click and drag handlers, so the button itself needs no
 * knowledge of the store.
 */
import { type MouseEventHandler, type RefObject, useSyncExternalStore } from 'react'
import { twMerge } from 'tailwind-merge'
import type { ButtonActions } from './buttonActions'
import type { LongPressDrag } from './longPressDrag'
import { MicrophoneFloatingButton } from './MicrophoneFloatingButton'
import { isBusy, isSlow, type MicrophoneStore } from './microphoneState'

interface MicrophoneFloatingElementProps {
  store: MicrophoneStore
  /**
   * Filled with the button's root element on rendering, which lets code outside React measure it.
   */
  buttonRef: RefObject<HTMLDivElement | null>
  actions: ButtonActions
  drag: LongPressDrag
  openPromptMenu: MouseEventHandler
}

/** The button, centred in its window. */
export function MicrophoneFloatingElement(props: MicrophoneFloatingElementProps) {
  const { store, buttonRef, actions, drag, openPromptMenu } = props
  // React compares snapshots by identity, so `get` must return the same object until the state
  // changes.
  const state = useSyncExternalStore(store.subscribe, store.get)
  // `isHidden` is undefined until the setting is known. Comparing it with false keeps the button
  // invisible until then. Dragging counts as hovering below, so the button stays expanded even if
  // the pointer slips off it.
  const { isRecording, recordingMode, isAiPromptEnabled, isHovered, isDragging, isDragModeOn, isHidden } = state
  return (
    <div
      className={twMerge(
        'flex h-dvh items-center justify-center',
        isDragging && 'cursor-move',
        state.isCrossingDisplays && 'opacity-0',
        isHidden !== false && 'invisible',
      )}
    >
      <MicrophoneFloatingButton
        ref={buttonRef}
        isRecording={isRecording}
        isBusy={isBusy(state)}
        isSlow={isSlow(state)}
        isPrompt={recordingMode === 'prompt' || isAiPromptEnabled}
        isHovered={isHovered || isDragging}
        isDragModeOn={isDragModeOn}
        language={state.language?.code}
        onToggle={actions.toggle}
        onCancel={actions.cancel}
        onLanguageChipClick={actions.openLanguageMenu}
        onAskChipClick={actions.openAskRecents}
        onContextMenu={openPromptMenu}
        {...drag.handlers}
      />
    </div>
  )
}

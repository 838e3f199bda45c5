/** What the floating button shows: the pill in the middle, and what stands left and right of it. */
export interface ButtonLook {
  left: 'dot' | 'language' | 'cancel' | 'none'
  pill: 'dot' | 'ready' | 'meter' | 'drag'
  right: 'dot' | 'ask' | 'confirm' | 'none'
}

export interface ButtonCondition {
  isRecording?: boolean
  /** Something becomes of a recording that has ended. */
  isBusy?: boolean
  /** It takes so long that the user may want to cancel it. */
  isSlow?: boolean
  isHovered?: boolean
  isDragModeOn?: boolean
  hasLanguage?: boolean
  hasAsk?: boolean
}

export function buttonLook(condition: ButtonCondition): ButtonLook {
  const { isRecording, isBusy, isSlow, isHovered, isDragModeOn, hasLanguage, hasAsk } = condition
  if (isRecording || isBusy) {
    return {
      left: isHovered || isSlow ? 'cancel' : 'none',
      pill: isDragModeOn ? 'drag' : 'meter',
      right: isHovered && isRecording ? 'confirm' : 'none',
    }
  }
  if (isDragModeOn) return { left: 'none', pill: 'drag', right: 'none' }
  if (isHovered) return { left: 'language', pill: 'ready', right: hasAsk ? 'ask' : 'none' }
  return { left: hasLanguage ? 'language' : 'dot', pill: 'dot', right: 'dot' }
}

/** What the floating button shows: the pill in the middle, and the slots to its left and right. */
export interface ButtonLook {
  left: 'dot' | 'language' | 'cancel' | 'none'
  pill: 'dot' | 'ready' | 'meter' | 'drag'
  right: 'dot' | 'ask' | 'confirm' | 'none'
}

export interface ButtonCondition {
  isRecording?: boolean
  /** A stopped recording is being processed. */
  isBusy?: boolean
  /** Processing is slow enough that the user may want to cancel it. */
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

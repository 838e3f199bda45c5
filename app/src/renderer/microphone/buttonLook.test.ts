/*
 * Checks `buttonLook` against a table of conditions, each with the expected looks joined into one
 * string from left to right.
 */
import { expect, it } from 'vitest'
import { type ButtonCondition, buttonLook } from './buttonLook'

it.each<[ButtonCondition, look: string]>([
  [{}, 'dot dot dot'],
  [{ hasLanguage: true, hasAsk: true }, 'language dot dot'],
  [{ isHovered: true }, 'language ready none'],
  [{ isHovered: true, hasAsk: true }, 'language ready ask'],
  [{ isHovered: true, hasAsk: true, isDragModeOn: true }, 'none drag none'],
  [{ isRecording: true, hasLanguage: true }, 'none meter none'],
  [{ isRecording: true, isHovered: true }, 'cancel meter confirm'],
  [{ isRecording: true, isHovered: true, isDragModeOn: true }, 'cancel drag confirm'],
  [{ isBusy: true }, 'none meter none'],
  [{ isBusy: true, isHovered: true }, 'cancel meter none'],
  [{ isBusy: true, isSlow: true }, 'cancel meter none'],
])('in %j it shows %s', (condition, look) => {
  // `Object.values` follows the order in which the properties are written, so each object returned
  // by `buttonLook` must list left, pill, right.
  expect(Object.values(buttonLook(condition)).join(' ')).toBe(look)
})

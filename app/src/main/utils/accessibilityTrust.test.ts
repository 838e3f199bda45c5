import { expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { mac } from '../../../testing/testMacCalls'
import { isAccessibilityTrusted } from './accessibilityTrust'

vi.mock('./macCalls', () => import('../../../testing/testMacCalls'))

it('believes macOS until an event tap could be created, and afterwards only while one can be', () => {
  runOn('darwin')
  const answers = [true, false, true, false].map((isTapRefused) => {
    Object.assign(mac, { isTapRefused })
    return isAccessibilityTrusted()
  })
  expect(answers).toEqual([true, true, false, true])
})

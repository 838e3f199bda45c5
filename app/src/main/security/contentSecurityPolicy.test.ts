/*
 * Captures the listener that the setup registers on a fake session and calls it with one response.
 * The old policy has a lower-case name, so a comparison that minds case would leave two policies.
 */
import type { Session } from 'electron'
import { expect, it, vi } from 'vitest'
import { buildCsp } from '../../shared/contentSecurityPolicy'
import { setupContentSecurityPolicy } from './contentSecurityPolicy'

it('replaces the policy of a response, and leaves other headers unchanged', () => {
  const onHeadersReceived = vi.fn()
  setupContentSecurityPolicy({ webRequest: { onHeadersReceived } } as unknown as Session)
  const respond = vi.fn()
  onHeadersReceived.mock.lastCall?.[0](
    { responseHeaders: { 'content-security-policy': ["default-src 'none'"], 'Content-Type': ['text/html'] } },
    respond,
  )
  // The argument must match in full, so a leftover lower-case header would fail here.
  expect(respond).toHaveBeenCalledWith({
    responseHeaders: { 'Content-Security-Policy': [buildCsp(false)], 'Content-Type': ['text/html'] },
  })
})

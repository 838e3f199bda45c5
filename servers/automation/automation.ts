import { Hono } from 'hono'
import type { VersionPolicy } from '../../app/src/services/releases/versionControl'

interface Feedback {
  category: string
  message: string
  email: string
  allowFollowUp: boolean
}

export interface AutomationOptions {
  /** Receives feedback instead of a support inbox. */
  onFeedback?: (feedback: Feedback) => void
}

/** The webhooks of the product's automation server. */
export function createAutomation({ onFeedback }: AutomationOptions) {
  const feedback: Feedback[] = []
  let versionPolicy: Partial<VersionPolicy> = {}

  const routes = new Hono().post('/webhook/vudedir-feedback', async (c) => {
    const { category, message, email = '', allowFollowUp } = (await c.req.json().catch(() => null)) ?? {}
    if (![category, message, email].every((field) => typeof field === 'string') || !message.trim()) {
      return c.json({ error: 'Feedback needs a category and a message' }, 400)
    }
    const received = { category, message, email, allowFollowUp: allowFollowUp === true }
    feedback.push(received)
    onFeedback?.(received)
    return c.json({ ok: true })
  })

  routes.get('/webhook/divediruz-version-control', (c) => c.json({ status: 'ok', ...versionPolicy }))

  return {
    routes,
    /** The initial, empty policy allows every version. */
    setVersionPolicy(policy: Partial<VersionPolicy>) {
      versionPolicy = policy
    },
    /** Everything received since the start, oldest first. */
    feedback,
  }
}

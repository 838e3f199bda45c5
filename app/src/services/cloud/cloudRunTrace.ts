/** Console traces of managed cloud requests: names, flags, lengths and counts, never the user's text. */
const CLOUD_TRACE_HEADER_STYLE = 'background:#1d4ed8;color:#fff;font-weight:bold;padding:1px 4px;border-radius:3px'
const CLOUD_TRACE_LABEL_STYLE = 'color:#1d4ed8;font-weight:bold'

/** Present only on deployments with tracing enabled. */
export interface CloudRunDebug {
  modelUsed?: string
  vertexLocation?: string
  cloudRunLocation?: string
  styleKey?: string
  isAgent?: boolean
  appliedPrompt?: string
  promptPresent?: boolean
  promptLength?: number
  clientPromptPresent?: boolean
  clientPromptLength?: number
  clientRequestId?: string
  requestId?: string
  explicitLanguage?: string
  targetLanguage?: string
  systemInstruction?: string
}

/**
 * The parts of an answer that the loggers read. Every field is optional, so readers need a
 * fallback for each.
 */
export interface CloudRunModelAnswer {
  text?: string
  modelUsed?: string
  location?: string
  cloudRunLocation?: string
  usage?: { input_tokens?: number; output_tokens?: number; thinking_tokens?: number }
  debug?: CloudRunDebug
}

interface PromptTrace {
  phase: 'REQUEST' | 'RESPONSE'
  reqId?: string
  styleMode?: string
  agentMode?: boolean
  language?: string
  hasPrompt?: boolean
  clientPromptPresent?: boolean
  clientPromptLen?: number
  serverPromptPresent?: boolean
  serverPromptLen?: number
  mismatch?: boolean
}

/**
 * Sets the order in which fields are printed. `phase` and `reqId` are absent because they form the
 * heading, and `mismatch` because it becomes a warning.
 */
const PROMPT_FIELDS = [
  'styleMode',
  'agentMode',
  'language',
  'hasPrompt',
  'clientPromptPresent',
  'clientPromptLen',
  'serverPromptPresent',
  'serverPromptLen',
] as const

/**
 * Returns the arguments for a console call. Each %c consumes one style in order: the first colours
 * the title, the second the details.
 */
const heading = (title: string, details: string) =>
  [`%c${title}%c${details}`, CLOUD_TRACE_HEADER_STYLE, CLOUD_TRACE_LABEL_STYLE] as const

export function logCloudPromptTrace(trace: PromptTrace): void {
  console.groupCollapsed(...heading('🧭 CLOUD PROMPT TRACE', ` ${trace.phase} · reqId=${trace.reqId ?? 'n/a'}`))
  // Tests for undefined rather than falsiness, so that `false` and 0 are still printed.
  for (const field of PROMPT_FIELDS) if (trace[field] !== undefined) console.log(`${field}:`, trace[field])
  if (trace.mismatch) console.warn('⚠️ Prompt payload mismatch detected')
  // Without this, later console output would stay nested in the collapsed group.
  console.groupEnd()
}

/**
 * The answer's own fields win over those in `debug`, and an empty string falls through like a
 * missing one. `more` is appended directly, so it should begin with a space.
 */
export function logCloudModelTrace(answer: CloudRunModelAnswer, more = ''): void {
  const { debug } = answer
  const model = answer.modelUsed || debug?.modelUsed || 'unknown'
  const vertex = answer.location || debug?.vertexLocation || 'unknown'
  const cloudRun = answer.cloudRunLocation || debug?.cloudRunLocation || 'unknown'
  console.log(...heading('🛰️ CLOUD MODEL TRACE', ` model=${model} vertex=${vertex} cloudRun=${cloudRun}${more}`))
}

export function logCloudUsage(usage: CloudRunModelAnswer['usage']): void {
  if (!usage) return
  console.log('📊 [CloudRun Usage Details]:', usage)
  const { input_tokens, output_tokens, thinking_tokens = 0 } = usage
  // With 12 thinking tokens only the warning appears; the input and output counts are then visible
  // just in the raw object logged above.
  if (thinking_tokens > 0) console.warn(`🚨 Cloud Mode: the model spent ${thinking_tokens} thinking tokens`)
  else console.log(`✅ Cloud Mode: Thinking is Disabled (Safe) | In: ${input_tokens} | Out: ${output_tokens}`)
}

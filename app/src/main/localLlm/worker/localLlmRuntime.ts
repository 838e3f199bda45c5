/** Drives the GGUF runtime with one model. It never downloads or builds anything, and measures without keeping any text. */
import type { ChatHistoryItem, Llama, LlamaChatSession, LlamaContext, LlamaModel } from 'node-llama-cpp'
import type { LocalLlmRequest, LocalLlmResult, LocalLlmRunTiming } from '../../../shared/localLlm'
import type { LoadPhases, ModelSetup } from '../localLlmProtocol'
import { CONTEXT_TOKENS, fitRequest } from './fitRequest'

/**
 * Both are optional. Without `signal` a run cannot be cancelled, and without `onText` the text
 * arrives only with the finished result.
 */
interface RunOptions {
  signal?: AbortSignal
  onText?: (text: string) => void
}

/**
 * Asked twice, for the backend in `startRuntime` and for the layers in `load`, so the two agree:
 * Metal with as many layers as fit, or no GPU and 0 layers.
 */
const usesMetal = () => process.platform === 'darwin' && process.arch === 'arm64'

const msSince = (start: number) => Math.round(performance.now() - start)
/**
 * Rounds to whole mebibytes: 1,572,864 bytes are 1.5 MiB and give 2.
 */
const toMiB = (bytes: number) => Math.round(bytes / 1_048_576)

export async function startRuntime(): Promise<Llama> {
  const { getLlama } = await import('node-llama-cpp')
  return getLlama({ gpu: usesMetal() ? 'metal' : false, build: 'never', skipDownload: true, progressLogs: false })
}

export class LocalLlmRuntime {
  private chat: LlamaChatSession | undefined

  /** Another model needs another worker, so a second load changes nothing. */
  async load({ modelPath, disableThinking, threads }: ModelSetup): Promise<LoadPhases> {
    // `chat` is set only once the model and its context exist, so a load that failed can be tried
    // again.
    if (this.chat) return {}
    let startedAt = performance.now()
    const { LlamaChatSession, Gemma4ChatWrapper, QwenChatWrapper } = await import('node-llama-cpp')
    const llama = await startRuntime()
    const getRuntimeMs = msSince(startedAt)

    // The clock restarts before each phase, so the three durations do not overlap and can be added
    // up.
    startedAt = performance.now()
    const model = await llama.loadModel({ modelPath, gpuLayers: usesMetal() ? 'max' : 0 })
    const loadModelMs = msSince(startedAt)
    try {
      startedAt = performance.now()
      // Without the full cache, a sliding-window model such as Gemma cannot reuse a primed instruction.
      const context = await model.createContext({
        contextSize: CONTEXT_TOKENS,
        sequences: 1,
        threads,
        swaFullCache: true,
      })
      const createContextMs = msSince(startedAt)
      // A function, so the model's metadata is read only when thinking has to be turned off. An
      // architecture other than `gemma4` gets the Qwen wrapper.
      const withoutThinking = () =>
        String(model.fileInfo.metadata.general.architecture) === 'gemma4'
          ? new Gemma4ChatWrapper({ reasoning: false })
          : new QwenChatWrapper({ thoughts: 'discourage' })
      const chatWrapper = disableThinking ? withoutThinking() : 'auto'
      this.chat = new LlamaChatSession({ contextSequence: context.getSequence(), chatWrapper })
      // These facts are extras: if they cannot be read, the load still succeeds and reports its
      // three durations.
      const device = await deviceFacts(llama, model, context).catch(() => ({}))
      return { getRuntimeMs, loadModelMs, createContextMs, ...device }
    } catch (error) {
      // Releases the model's context as well.
      await model.dispose()
      throw error
    }
  }

  /** The next request that begins with this instruction finds it evaluated already. */
  async prime(instruction: string): Promise<{ primeMs: number }> {
    const chat = this.loadedChat()
    const startedAt = performance.now()
    chat.setChatHistory([{ type: 'system', text: instruction }])
    // Evaluates the instruction and a minimal user prompt without generating an answer. `run`
    // replaces the chat history afterwards, but the tokens stay in the context sequence, where a
    // matching beginning is reused.
    await chat.preloadPrompt('.')
    return { primeMs: msSince(startedAt) }
  }

  async run(request: LocalLlmRequest, { signal, onText }: RunOptions = {}): Promise<LocalLlmResult<LocalLlmRunTiming>> {
    signal?.throwIfAborted()
    const chat = this.loadedChat()
    const preparedFrom = performance.now()
    // Counts with the model's own tokenizer. A request that cannot be made to fit throws here,
    // before the chat is touched.
    const { history, prompt } = fitRequest(request, (text) => chat.model.tokenize(text).length)
    // Replaces whatever the previous run or `prime` left behind, so no exchange leaks from one
    // request into the next.
    chat.setChatHistory(history)
    const grammar = request.grammar ? await chat.model.llama.createGrammar({ grammar: request.grammar }) : undefined
    // Has to come before the prompt is evaluated: afterwards the sequence would hold this very
    // prompt, and the comparison would no longer show what was reused.
    const promptCounts = countPromptTokens(chat, history, prompt)
    const meter = chat.sequence.tokenMeter
    // The meter keeps adding up over the life of the sequence, so this run's share is the
    // difference from this state.
    const meterBefore = meter.getState()

    const startedAt = performance.now()
    let firstTokenMs: number | null = null
    let firstTextMs: number | null = null
    const { responseText, stopReason } = await chat.promptWithMeta(prompt, {
      temperature: 0,
      maxTokens: request.maxTokens,
      grammar,
      signal,
      // Both are called once more at the end, with nothing.
      onToken(tokens) {
        if (tokens.length) firstTokenMs ??= performance.now() - startedAt
      },
      onTextChunk(text) {
        if (!text) return
        // Can be later than `firstTokenMs`, because a token need not yield visible text at once.
        firstTextMs ??= performance.now() - startedAt
        onText?.(text)
      },
    })
    const wallMs = performance.now() - startedAt
    // An abort that arrives just as the generation ends still rejects, so the caller gets no
    // result for a run that it cancelled.
    signal?.throwIfAborted()

    const { usedInputTokens, usedOutputTokens } = meter.diff(meterBefore)
    // With a first token after 200 ms and a `wallMs` of 900, the generation after it took 700 ms.
    // Without any token both token times are null, not 0.
    const timing = {
      prepareMs: startedAt - preparedFrom,
      firstTokenMs,
      firstTextMs,
      inferenceMs: wallMs,
      generationAfterFirstTokenMs: firstTokenMs === null ? null : wallMs - firstTokenMs,
      ...promptCounts,
      evaluatedInputTokens: usedInputTokens,
      outputTokens: usedOutputTokens,
    }
    return { text: responseText, truncated: stopReason === 'maxTokens', firstTokenMs, wallMs, timing }
  }

  /**
   * `prime` and `run` get the chat here, so calling either before `load` has finished fails with a
   * clear message.
   */
  private loadedChat(): LlamaChatSession {
    if (!this.chat) throw new Error('The text model is not loaded.')
    return this.chat
  }
}

/** Only for the log, so a failure here must not stop the run. */
function countPromptTokens(chat: LlamaChatSession, history: ChatHistoryItem[], prompt: string) {
  try {
    // The empty model response marks where the answer would start, so the rendered text ends as it
    // does when generation begins.
    const chatHistory: ChatHistoryItem[] = [...history, { type: 'user', text: prompt }, { type: 'model', response: [] }]
    const tokens = chat.chatWrapper.generateContextState({ chatHistory }).contextText.tokenize(chat.model.tokenizer)
    // The index of the first difference is also the length of the common beginning: if tokens 0 to
    // 4 agree, it is 5.
    const matchingPrefixTokens = chat.sequence.compareContextTokens(tokens).firstDifferentIndex
    return { promptTokens: tokens.length, matchingPrefixTokens }
  } catch {
    return { promptTokens: null, matchingPrefixTokens: null }
  }
}

async function deviceFacts(llama: Llama, model: LlamaModel, context: LlamaContext): Promise<LoadPhases> {
  const { total, used, unifiedSize } = await llama.getVramState()
  return {
    gpu: llama.gpu,
    gpuLayers: model.gpuLayers,
    flashAttention: context.flashAttention,
    modelSizeMiB: toMiB(model.size),
    contextSizeMiB: toMiB(context.stateSize),
    vramTotalMiB: toMiB(total),
    vramUsedMiB: toMiB(used),
    unifiedMiB: toMiB(unifiedSize),
    threads: context.idealThreads,
  }
}

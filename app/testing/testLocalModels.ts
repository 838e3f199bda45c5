/** The bridge's two on-device models for module tests. Every request waits until the test answers it. */
import { vi } from 'vitest'
import type { LocalAsrResult, RecognitionOptions } from '../src/shared/localAsr'
import type { LocalPromptJob } from '../src/shared/localLlm'

export function createTestLocalModels() {
  /** Everything sent to the models, in order: "start a", "audio a 4", "end a", "rewrite". */
  const sent: string[] = []
  const waiting = new Map<string, { resolve: (answer: unknown) => void; reject: (error: Error) => void }>()
  const listeners = { partial: new Set<(event: unknown) => void>(), error: new Set<(event: unknown) => void>() }

  function request(name: string) {
    sent.push(name)
    return new Promise((resolve, reject) => waiting.set(name, { resolve, reject }))
  }

  const subscription = (kind: keyof typeof listeners) => (listener: (event: unknown) => void) => {
    listeners[kind].add(listener)
    return () => listeners[kind].delete(listener)
  }

  async function take(name: string) {
    const pending = await vi.waitUntil(() => waiting.get(name), { interval: 1, timeout: 10_000 })
    waiting.delete(name)
    return pending
  }

  /** Lets the code under test run until it waits for the next answer. */
  const settle = () => new Promise((resolve) => setImmediate(resolve))

  async function answer(name: string, value: object = {}) {
    ;(await take(name)).resolve(value)
    await settle()
  }

  return {
    sent,
    listeners,
    answer,
    hear: (name: string, text: string, more: Partial<LocalAsrResult> = {}) =>
      answer(name, { text, tokens: [], timestamps: [], audioSeconds: 2, tailMs: 1, computeRtf: 0.1, ...more }),

    /** Fails the request as Electron does, by wrapping the main process's message in its own. */
    async refuse(name: string, message: string) {
      ;(await take(name)).reject(new Error(`Error invoking remote method 'channel': Error: ${message}`))
      await settle()
    },

    emit(kind: keyof typeof listeners, event: unknown) {
      for (const listener of listeners[kind]) listener(event)
    },

    localAsr: {
      startSession: vi.fn((session: { sessionId: string } & RecognitionOptions) =>
        request(`start ${session.sessionId}`),
      ),
      pushAudio: (id: string, pcm: ArrayBuffer) => void sent.push(`audio ${id} ${pcm.byteLength}`),
      endSession: (id: string) => request(`end ${id}`),
      cancelSession: (id: string) => void sent.push(`cancel ${id}`),
      transcribeRecording: vi.fn(({ language }: RecognitionOptions) => request(`transcribe ${language}`)),
      onPartial: subscription('partial'),
      onSessionError: subscription('error'),
    },

    localLlm: {
      preload: vi.fn(async (_warmUp: { prompt: string }) => true),
      applyPrompt: vi.fn((_job: LocalPromptJob) => request('rewrite')),
      cancelPrompt: vi.fn(async (_requestId: string) => {}),
    },
  }
}

export type TestLocalModels = ReturnType<typeof createTestLocalModels>

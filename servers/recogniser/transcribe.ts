/*
 * Pipes a recording through ffmpeg to get mono float samples, cuts these into utterances and joins
 * the recogniser's texts in spoken order. The duration comes from the sample count.
 */
import { spawn } from 'node:child_process'
import { buffer } from 'node:stream/consumers'
import type { Recogniser } from './recogniser'
import { createUtterances, samplesPerSecond } from './utterances'

/** Transcribes a whole recording in any common format. */
export async function transcribe(recogniser: Recogniser, recording: Blob) {
  const samples = await decode(Buffer.from(await recording.arrayBuffer()))
  const utterances = createUtterances()
  const spoken = utterances.push(samples)
  // A recording can end without a long enough pause, which leaves its last utterance unfinished in
  // here.
  const last = utterances.current()
  const texts = await Promise.all([...spoken, ...(last ? [last] : [])].map(({ samples }) => recogniser.hear(samples)))
  return { text: texts.filter(Boolean).join(' '), seconds: samples.length / samplesPerSecond }
}

export class UnreadableAudio extends Error {}

async function decode(recording: Buffer) {
  const output = ['-f', 'f32le', '-ac', '1', '-ar', String(samplesPerSecond), 'pipe:1']
  const ffmpeg = spawn('ffmpeg', ['-loglevel', 'error', '-i', 'pipe:0', ...output])
  const ended = new Promise<number | null>((resolve, reject) => {
    ffmpeg.once('error', () => reject(new Error('ffmpeg is missing. It is needed to decode uploaded recordings.')))
    ffmpeg.once('close', resolve)
  })
  // ffmpeg stops reading early when the file is broken.
  ffmpeg.stdin.on('error', () => {})
  ffmpeg.stdin.end(recording)
  // Both pipes are drained while waiting, because ffmpeg would block on a full one and never
  // close.
  const [pcm, complaint, status] = await Promise.all([buffer(ffmpeg.stdout), buffer(ffmpeg.stderr), ended])
  if (status !== 0) throw new UnreadableAudio(complaint.toString().trim())
  // The slice copies the bytes to offset 0, since a Float32Array cannot start at an offset that is
  // not a multiple of 4.
  return new Float32Array(pcm.buffer.slice(pcm.byteOffset, pcm.byteOffset + pcm.length))
}

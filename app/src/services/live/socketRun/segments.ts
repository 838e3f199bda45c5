/*
 * Drops blank utterances, gives the others their character offsets in one pass, then derives a
 * boundary for each segment after the first.
 */
import type { LiveSegment, LiveSegmentBoundary } from '../../../shared/liveTranscription'

export type Utterance = Pick<LiveSegment, 'text' | 'audioStartSeconds' | 'audioEndSeconds'>

/** Locates the non-empty utterances in the text that joins them with single spaces. */
export function locateSegments<Given extends Utterance>(utterances: Given[]) {
  const segments: (Given & LiveSegment)[] = []
  for (const utterance of utterances) {
    const text = utterance.text.trim()
    if (!text) continue
    // The +1 skips the joining space and makes the first start 0: "Hi", " " and "you" give 0–2 and
    // 3–6, with `endChar` exclusive.
    const startChar = (segments.at(-1)?.endChar ?? -1) + 1
    segments.push({ ...utterance, index: segments.length, text, startChar, endChar: startChar + text.length })
  }
  const segmentBoundaries = segments.slice(1).map(
    (segment, previous): LiveSegmentBoundary => ({
      segmentIndex: segment.index,
      charOffset: segment.startChar,
      previousAudioEndSeconds: segments[previous]?.audioEndSeconds ?? null,
      audioStartSeconds: segment.audioStartSeconds,
    }),
  )
  return { segments, segmentBoundaries }
}

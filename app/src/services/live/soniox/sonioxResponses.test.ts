/*
 * Passes hand-written messages through the parser, the transcript and the metadata builder. There
 * is no socket or clock, so a result depends on the tokens alone.
 */
import { expect, it } from 'vitest'
import { buildSonioxLiveMetadata, createSonioxTranscript, parseSonioxResponse } from './sonioxResponses'

// A token without `is_final` counts as provisional. The endpoint is counted but adds nothing to
// the text.
it('distinguishes final words, provisional words and the end of an utterance', () => {
  const tokens = [
    { text: 'How', is_final: true, language: 'en' },
    { text: ' ', is_final: true, language: 'de' },
    { text: 'are' },
    { text: '<end>', is_final: true, language: 'fr' },
  ]
  expect(parseSonioxResponse({ tokens, final_audio_proc_ms: 800 })).toMatchObject({
    finalText: 'How ',
    nonFinalText: 'are',
    endpointCount: 1,
    finalAudioProcMs: 800,
    finished: false,
    errorType: null,
  })
})

it('takes the language of most words for that of the recording', () => {
  const transcript = createSonioxTranscript()
  expect(transcript.languageCode()).toBeNull()
  const say = (text: string, language: string) =>
    transcript.add(parseSonioxResponse({ tokens: [{ text, language, is_final: true }] }))
  for (const text of ['明日', 'の', '会議', 'は']) say(text, 'ja')
  say('Zoom', 'en')
  // Counted as words, these marks would let English win by six to four. Without a letter or digit
  // they do not count, and Japanese wins by four to one.
  for (let mark = 0; mark < 5; mark++) say('!', 'en')
  expect(transcript.languageCode()).toBe('ja')
})

it('finds utterances, their times and uncertain words', () => {
  const end = { text: '<end>' }
  // The leading and the doubled endpoint enclose no text, so four boundaries give three segments.
  // Only 0.549 is low: 0.55 is not below the limit, the full stop is no word, and 'Third' has no
  // confidence at all.
  const tokens = [
    end,
    { text: 'First', start_ms: 0, end_ms: 400, confidence: 0.55 },
    { text: '.', end_ms: 500, confidence: 0.1 },
    end,
    end,
    { text: ' Second.', start_ms: 700, end_ms: 1200, confidence: 0.549 },
    end,
    { text: 'Third' },
  ]
  // One character separates the segments: 'First.' ends at 6, so 'Second.' runs from 7 to 14.
  expect(buildSonioxLiveMetadata(tokens)).toEqual({
    provider: 'soniox',
    turnCount: 3,
    utteranceBoundaryCount: 4,
    wordMetadataCount: 3,
    lowConfidenceWordCount: 1,
    segments: [
      { index: 0, text: 'First.', startChar: 0, endChar: 6, audioStartSeconds: 0, audioEndSeconds: 0.5 },
      { index: 1, text: 'Second.', startChar: 7, endChar: 14, audioStartSeconds: 0.7, audioEndSeconds: 1.2 },
      { index: 2, text: 'Third', startChar: 15, endChar: 20, audioStartSeconds: null, audioEndSeconds: null },
    ],
    segmentBoundaries: [
      { segmentIndex: 1, charOffset: 7, previousAudioEndSeconds: 0.5, audioStartSeconds: 0.7 },
      { segmentIndex: 2, charOffset: 15, previousAudioEndSeconds: 1.2, audioStartSeconds: null },
    ],
  })
})

// An empty type falls back to the code, as a string.
it.each([
  [{ error_type: 'quota', error_code: 402, message: 'Empty' }, 'quota', 'Empty'],
  [{ error_type: '', error_code: 503, error_message: 'Busy' }, '503', 'Busy'],
])('reads the error in %o', (message, errorType, errorMessage) => {
  expect(parseSonioxResponse(message)).toMatchObject({ errorType, errorMessage })
})

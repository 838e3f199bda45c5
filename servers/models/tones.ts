/** The language of the tone model: each piece of its vocabulary is a chord of two pitches. */
const SAMPLE_RATE = 16_000
/** Each piece is 0.1 s of silence and 0.1 s of its chord. */
const CHORD_SAMPLES = 1600

/** Words with a chord of their own, which keeps sentences short. Every other word is spelled. */
const WORDS = `Hello world yes the is on at we meet see you today please send report one two three five twenty hundred
  and to a of in this it for First Second Third letter What Send We Please`.split(/\s+/)
const LETTERS = "▁abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,?!'-"

/** At most 144. "▁" starts a word. */
export const SOUNDS = [...LETTERS, ...WORDS.map((word) => `▁${word}`)]

/** Two of the runtime's 128 mel bands. */
export const bandsOf = (sound: number) => [18 + 4 * (sound % 12), 68 + 4 * Math.floor(sound / 12)] as const

/** The centre of a mel band: even steps up to 1000 Hz, even ratios from there to 8000 Hz. */
function hertz(band: number): number {
  const mel = ((band + 1) / 129) * 45.2456
  return mel < 15 ? (mel * 1000) / 15 : 1000 * 6.4 ** ((mel - 15) / 27)
}

function piecesOf(word: string): string[] {
  const [, stem = '', marks = ''] = /^(.*?)([.,?!]*)$/.exec(word) ?? []
  return WORDS.includes(stem) ? [`▁${stem}`, ...marks] : ['▁', ...word]
}

/** Encodes text for the tone model as 16-bit samples at 16 kHz. Accepts ASCII letters, digits and . , ? ! ' - */
export function play(text: string): Int16Array<ArrayBuffer> {
  const pieces = text.split(' ').flatMap(piecesOf)
  const samples = new Int16Array(pieces.length * 2 * CHORD_SAMPLES)
  pieces.forEach((piece, place) => {
    if (!SOUNDS.includes(piece)) throw new Error(`The tone model has no sound for "${piece}"`)
    const steps = bandsOf(SOUNDS.indexOf(piece)).map((band) => (2 * Math.PI * hertz(band)) / SAMPLE_RATE)
    for (let at = 0; at < CHORD_SAMPLES; at++) {
      const fade = Math.min(1, at / 160, (CHORD_SAMPLES - at) / 160)
      const chord = steps.reduce((sum, step) => sum + Math.sin(step * at), 0)
      samples[(2 * place + 1) * CHORD_SAMPLES + at] = 8000 * fade * chord
    }
  })
  return samples
}

/** The same audio as a WAV file. */
export function playAsWav(text: string): Buffer {
  const data = Buffer.from(play(text).buffer)
  const header = Buffer.alloc(44)
  header.write('RIFF')
  header.writeUInt32LE(36 + data.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20) // PCM
  header.writeUInt16LE(1, 22) // Channels
  header.writeUInt32LE(SAMPLE_RATE, 24)
  header.writeUInt32LE(SAMPLE_RATE * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(data.length, 40)
  return Buffer.concat([header, data])
}

/**
 * A speech model for tests, with hand-set weights. It has the structure of a multilingual NeMo transducer, so the
 * runtime takes the same code path as for a trained model, but it recognises the chords of `tones.ts` instead of
 * speech. The encoder counts chords, the decoder counts emitted tokens, and the joiner emits a token when the decoder
 * is behind.
 */
import { FLOAT, INT32, INT64, type Input, onnx } from './onnx'
import { bandsOf, SOUNDS } from './tones'

/** Close runner-up readings that a glossary term can promote: "Catrin" becomes "Katrin", "Zoe" becomes "Zoë". */
const NEARLY: Record<string, string> = { C: 'K', e: 'ë' }
/** Sounds that are recognised differently in each language. */
const LANGUAGES: Record<string, Record<string, string>> = { auto: {}, 'en-US': {}, 'ru-RU': { '▁yes': '▁да' } }
const TOKENS = ['<unk>', ...SOUNDS, 'ë', '▁да', '<blk>']
const BANDS = 128
const SCORES = { played: 40, nearly: 39, blank: 20 }

export const toneModelFiles = () => ({
  encoder: encoder(),
  decoder: decoder(),
  joiner: joiner(),
  tokens: TOKENS.map((token, id) => `${token} ${id}\n`).join(''),
})

function encoder(): Buffer {
  const languages = Object.keys(LANGUAGES)
  const cache: Input = [FLOAT, 'N', 1, 1, 1]
  const whole: Input = [INT64, 'N']
  // The runtime identifies inputs and outputs by order. Only the name "prompt_index" matters: it marks the model as
  // multilingual.
  const features: Input = [FLOAT, 'N', BANDS, 65]
  const inputs = { features, length: whole, before: cache, unused: cache, cached: whole, prompt_index: whole }
  const metadata: Record<string, string | number> = {
    ...{ vocab_size: TOKENS.length - 1, window_size: 65, chunk_shift: 56, subsampling_factor: 8 },
    ...{ pred_rnn_layers: 1, pred_hidden: 1 },
    prompt_dictionary: JSON.stringify(Object.fromEntries(languages.map((language, index) => [language, index]))),
  }
  for (const kind of ['channel', 'time']) for (const axis of [1, 2, 3]) metadata[`cache_last_${kind}_dim${axis}`] = 1

  const listeners = SOUNDS.map((_, sound) =>
    Array.from({ length: BANDS }, (_, band) => (bandsOf(sound).includes(band) ? [0, 0, 0, 1, 1] : [0, 0, 0, 0, 0])),
  )
  const scores = Object.values(LANGUAGES).map((own) =>
    TOKENS.map((token) =>
      SOUNDS.map((sound) =>
        token === (own[sound] ?? sound) ? SCORES.played : token === NEARLY[sound] ? SCORES.nearly : 0,
      ),
    ),
  )

  return onnx(
    inputs,
    ({ op, floats, ints }) => {
      // A frame is 10 ms. A chord begins where a quiet frame is followed by four loud ones.
      const peak = op('ReduceMax', ['features'], { axes: [1] })
      const loud = op('Cast', [op('Greater', [peak, floats(-5)])], { to: FLOAT })
      const begins = op('Relu', [op('Conv', [loud, floats([-1, 1, 1, 1, 1], [1, 1, 5]), floats(-3, [1])])])
      const matches = op('Conv', ['features', floats(listeners, [SOUNDS.length, BANDS, 5])])
      const strongest = op('Hardmax', [matches], { axis: 1 })
      const heard = op('MaxPool', [op('Mul', [strongest, begins])], { kernel_shape: [8], strides: [8] })
      const chords = op('ReduceMax', [heard], { axes: [1] })
      const count = op('Add', [op('CumSum', [chords, ints([2])]), op('Squeeze', ['before', ints([3])])])
      const after = op('Unsqueeze', [op('ReduceMax', [count], { axes: [2] }), ints([3])])
      const ownScores = op('Gather', [floats(scores, [languages.length, TOKENS.length, SOUNDS.length]), 'prompt_index'])
      return [
        [op('Concat', [op('MatMul', [ownScores, heard]), count], { axis: 1 }), FLOAT],
        [op('Identity', ['length']), INT64],
        [after, FLOAT],
        [op('Identity', ['unused']), FLOAT],
        [op('Identity', ['cached']), INT64],
      ]
    },
    metadata,
  )
}

function decoder(): Buffer {
  const state: Input = [FLOAT, 1, 'N', 1]
  return onnx({ token: [INT32, 'N', 1], length: [INT32, 'N'], written: state, unused: state }, ({ op, floats }) => [
    [op('Transpose', ['written'], { perm: [1, 0, 2] }), FLOAT],
    [op('Identity', ['length']), INT32],
    [op('Add', ['written', floats(1)]), FLOAT],
    [op('Identity', ['unused']), FLOAT],
  ])
}

function joiner(): Buffer {
  const tokens = TOKENS.length
  return onnx({ encoded: [FLOAT, 'N', tokens + 1, 1], written: [FLOAT, 'N', 1, 1] }, ({ op, floats, ints }) => {
    const rows = (from: number, to: number) => op('Slice', ['encoded', ints([from]), ints([to]), ints([1])])
    const owed = op('Cast', [op('Greater', [rows(tokens, tokens + 1), 'written'])], { to: FLOAT })
    const logits = op('Reshape', [op('Mul', [rows(0, tokens), owed]), ints([-1, 1, 1, tokens])])
    const blank = TOKENS.map((token) => (token === '<blk>' ? SCORES.blank : 0))
    return [[op('Add', [logits, floats(blank, [tokens])]), FLOAT]]
  })
}

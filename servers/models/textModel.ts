/**
 * A text model for tests, with weights set by hand: a tiny qwen2 or gemma4 that reads one token for each byte. It recites a
 * fixed answer. Its attention looks for cue words anywhere in the context, and these choose another answer, so a test can see
 * what reached the model.
 */
import { gguf, type Setting, type Tensor } from './gguf'

export interface Answer {
  text: string
  /** Required for every answer but the first. If the context has several cues, the last answer's cue wins. */
  cue?: string
  /** Repeats instead of ending, until the token limit is reached or it is cancelled. */
  endless?: boolean
}

const range = (length: number) => Array.from({ length }, (_, index) => index)

// This vocabulary encodes a printable byte as itself, and any other as a character from U+0100 up.
const INVISIBLE = range(256).filter((byte) => byte <= 32 || (byte >= 127 && byte <= 160) || byte === 173)
const BYTES = range(256).map((byte) =>
  String.fromCharCode(INVISIBLE.includes(byte) ? 256 + INVISIBLE.indexOf(byte) : byte),
)
// The format requires at least one merge.
const BASE_TOKENS = [...BYTES, 'ĀĀ', '<|endoftext|>', '<|im_start|>', '<|im_end|>']
const LINE_FEED = 10
const STOP = BASE_TOKENS.length - 1
const TEMPLATE = `{% for message in messages %}<|im_start|>{{ message.role }}\n{{ message.content }}<|im_end|>
{% endfor %}{% if add_generation_prompt %}<|im_start|>assistant\n{% endif %}`

/** Every cue and every piece of an answer has one dimension of the model's state. All other tokens share dimension 0. */
const dimension = (token: number) => Math.max(0, token - STOP)

const named = <Value>(prefix: string, entries: Record<string, Value>) =>
  Object.fromEntries(Object.entries(entries).map(([key, value]) => [`${prefix}.${key}`, value]))

export function textModelFile(answers: readonly Answer[], architecture: 'qwen2' | 'gemma4' = 'qwen2'): Buffer {
  const tokens = [...BASE_TOKENS]
  const cues = answers.slice(1).map(({ cue = '' }) => tokens.push(cue) - 1)
  const chains = answers.map((answer) => addChain(tokens, answer.text))
  const width = 32 * Math.ceil((tokens.length - STOP) / 32)
  const matrix = (rows: number, value: (row: number, column: number) => number) =>
    range(rows).map((row) => range(width).map((column) => value(row, column)))

  // The weight from each dimension to each token. Line feed is the second choice, in case a grammar forbids the first.
  const wishes = new Map<string, number>()
  const wish = (token: number | undefined, from: number, strength: number) => wishes.set(`${token} ${from}`, strength)
  wish(STOP, 0, 1)
  chains.forEach((chain, index) => {
    wish(chain[0], index, index === 0 ? 2 : 4)
    chain.forEach((token, place) => {
      wish(chain[place + 1] ?? (answers[index]?.endless ? chain[0] : STOP), dimension(token), 20)
      wish(LINE_FEED, dimension(token), 10)
    })
  })

  // Queries and keys are rotated by position, but these two dimensions barely are. A later cue's key is closer to the
  // query.
  const [asked, across] = [width / 2 - 1, width - 1]
  const isCue = (column: number) => column >= 1 && column <= cues.length
  const isGemma = architecture === 'gemma4'
  const zeros = matrix(width, () => 0)
  const ones = range(width).fill(1)
  const layer: Record<string, Tensor> = {
    attn_q: matrix(width, (row) => Number(row === asked)),
    attn_k: matrix(width, (row, column) => (!isCue(column) ? 0 : row === asked ? 4 * column : row === across ? 32 : 0)),
    attn_v: matrix(width, (row, column) => (row === column && isCue(column) ? width ** -0.5 : 0)),
    attn_output: matrix(width, (row, column) => Number(row === column)),
    ...{ attn_norm: ones, ffn_norm: ones, ffn_gate: zeros, ffn_up: zeros, ffn_down: zeros },
    ...(isGemma && { attn_q_norm: ones, attn_k_norm: ones, post_attention_norm: ones, post_ffw_norm: ones }),
  }

  const settings: Record<string, Setting> = {
    'general.architecture': architecture,
    ...named<Setting>(architecture, {
      ...{ context_length: 32_768, block_count: 2, embedding_length: width, feed_forward_length: width },
      ...{ 'attention.head_count': 1, 'attention.layer_norm_rms_epsilon': 1e-6, 'rope.freq_base': 1_000_000.5 },
      ...(isGemma && {
        embedding_length_per_layer_input: 0,
        'attention.sliding_window_pattern': [1, 1],
        'attention.sliding_window': 8192,
        'attention.key_length_swa': width,
        'attention.value_length_swa': width,
        'rope.freq_base_swa': 1_000_000.5,
      }),
    }),
    'tokenizer.chat_template': TEMPLATE,
    ...named<Setting>('tokenizer.ggml', {
      ...{ model: 'gpt2', pre: 'qwen2', tokens, merges: ['Ā Ā'], bos_token_id: STOP - 2, eos_token_id: STOP },
      // Token types: whole word, control or normal.
      token_type: tokens.map((token, id) => (cues.includes(id) ? 4 : token.startsWith('<|') ? 3 : 1)),
    }),
  }
  return gguf(settings, {
    token_embd: matrix(tokens.length, (token, column) => Number(column === dimension(token))),
    output_norm: ones,
    output: matrix(tokens.length, (token, column) => wishes.get(`${token} ${column}`) ?? 0),
    ...named('blk.0', layer),
    // The second layer is idle: gemma4 needs two.
    ...named('blk.1', { ...layer, attn_output: zeros }),
  })
}

/** Splits an answer into unique tokens, so that each token determines the next. A split may fall inside a character. */
function addChain(tokens: string[], text: string): number[] {
  const chain: number[] = []
  let piece = ''
  for (const byte of Buffer.from(text)) {
    piece += BYTES[byte]
    if (piece.length < 4 || tokens.includes(piece)) continue
    chain.push(tokens.push(piece) - 1)
    piece = ''
  }
  if (!chain.length) throw new Error(`"${text}" is too short, or too similar to another answer`)
  tokens[tokens.length - 1] += piece
  return chain
}

/**
 * Writes ONNX files, which are protocol buffers: numbered fields holding an integer, string, bytes, message or list.
 */
type Value = number | string | Buffer | Message
/**
 * Keys are field numbers. JavaScript lists integer keys in ascending order, so fields are written
 * in that order.
 */
interface Message {
  [field: number]: Value | Value[]
}

export const [FLOAT, INT32, INT64] = [1, 6, 7]

/** The element type, then the dimensions. "N" is the batch size. */
export type Input = [type: number, ...shape: (number | 'N')[]]
type Numbers = number | Numbers[]

/** Each call adds to the graph and returns the name of the new value. */
export interface Graph {
  op(type: string, inputs: string[], attributes?: Record<string, number | number[]>): string
  floats(values: Numbers, shape?: number[]): string
  ints(values: number[]): string
}

/**
 * Seven bits a byte, lowest first, with 128 added while more follow: 300 becomes 172, 2. The value
 * must be a non-negative integer.
 */
const varint = (value: number): number[] =>
  value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))]

/**
 * The key is the field number times 8 plus the wire type, 0 for an integer and 2 for bytes with a
 * length: field 7 holding a message starts with 58.
 */
function field(number: number, value: Value): Buffer[] {
  if (typeof value === 'number') return [Buffer.from([...varint(number * 8), ...varint(value)])]
  const bytes = typeof value === 'string' || Buffer.isBuffer(value) ? Buffer.from(value) : encode(value)
  return [Buffer.from([...varint(number * 8 + 2), ...varint(bytes.length)]), bytes]
}

/**
 * A single value and a list are treated alike: a list repeats its field for each item, and an
 * empty one writes nothing.
 */
const encode = (message: Message): Buffer =>
  Buffer.concat(
    Object.entries(message).flatMap(([key, list]) => [list].flat().flatMap((one) => field(Number(key), one))),
  )

export function onnx(
  inputs: Record<string, Input>,
  build: (graph: Graph) => [output: string, type: number][],
  metadata: Record<string, string | number> = {},
): Buffer {
  const nodes: Message[] = []
  const constants: Message[] = []
  function constant(type: number, shape: number[], values: Float32Array | BigInt64Array): string {
    const name = `constant${constants.length}`
    // Takes the whole underlying buffer, so the array must not be a view of a larger one.
    constants.push({ 1: shape, 2: type, 8: name, 9: Buffer.from(values.buffer) })
    return name
  }
  const outputs = build({
    // Nested rows are flattened from up to four levels; the shape is not derived from them, and
    // without one the constant is a scalar.
    floats: (values, shape = []) => constant(FLOAT, shape, Float32Array.from([values].flat(4) as number[])),
    ints: (values) => constant(INT64, [values.length], BigInt64Array.from(values, BigInt)),
    op(type, from, attributes = {}) {
      const name = `value${nodes.length}`
      const settings = Object.entries(attributes).map(
        ([key, value]): Message => (Array.isArray(value) ? { 1: key, 8: value, 20: 7 } : { 1: key, 3: value, 20: 2 }),
      )
      // Nodes are stored in call order, so a node follows those whose names it takes as inputs, as
      // ONNX requires.
      nodes.push({ 1: from, 2: name, 4: type, 5: settings })
      return name
    },
  })

  const size = (length: number | 'N'): Message => (length === 'N' ? { 2: length } : { 1: length })
  const graph = {
    1: nodes,
    2: 'tones',
    5: constants,
    11: Object.entries(inputs).map(([name, [type, ...shape]]) => ({
      1: name,
      2: { 1: { 1: type, 2: { 1: shape.map(size) } } },
    })),
    12: outputs.map(([name, type]) => ({ 1: name, 2: { 1: { 1: type } } })),
  }
  const notes = Object.entries(metadata).map(([key, value]) => ({ 1: key, 2: String(value) }))
  // Format version 8, operator set 13.
  return encode({ 1: 8, 7: graph, 8: { 2: 13 }, 14: notes })
}

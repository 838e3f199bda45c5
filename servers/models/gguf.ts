/** Writes GGUF files: counts, typed metadata, tensor names and offsets, then the tensor data, aligned to 32 bytes. */
export type Setting = string | number | string[] | number[]
/** Every row's length must be a multiple of 8, which keeps the tensors aligned. */
export type Tensor = number[] | number[][]

const u32 = (value: number) => Buffer.from(Uint32Array.of(value).buffer)
const u64 = (value: number) => Buffer.from(BigUint64Array.of(BigInt(value)).buffer)
const floats = (values: number[]) => Buffer.from(Float32Array.from(values).buffer)
const text = (value: string) => [u64(Buffer.byteLength(value)), Buffer.from(value)]

/** A number with a fraction is written as a float. */
function typed(value: Setting): Buffer[] {
  if (typeof value === 'string') return [u32(8), ...text(value)]
  if (typeof value === 'number') return Number.isInteger(value) ? [u32(4), u32(value)] : [u32(6), floats([value])]
  if (typeof value[0] === 'string') return [u32(9), u32(8), u64(value.length), ...(value as string[]).flatMap(text)]
  return [u32(9), u32(5), u64(value.length), Buffer.from(Int32Array.from(value as number[]).buffer)]
}

export function gguf(settings: Record<string, Setting>, tensors: Record<string, Tensor>): Buffer {
  const header: Buffer[] = [
    Buffer.from('GGUF'),
    u32(3),
    u64(Object.keys(tensors).length),
    u64(Object.keys(settings).length),
  ]
  for (const [key, value] of Object.entries(settings)) header.push(...text(key), ...typed(value))
  let numbers = Buffer.alloc(0)
  for (const [name, rows] of Object.entries(tensors)) {
    const shape = Array.isArray(rows[0]) ? [rows[0].length, rows.length] : [rows.length]
    header.push(...text(`${name}.weight`), u32(shape.length), ...shape.map(u64), u32(0), u64(numbers.length))
    numbers = Buffer.concat([numbers, floats(rows.flat())])
  }
  const head = Buffer.concat(header)
  return Buffer.concat([head, Buffer.alloc(-head.length & 31), numbers])
}

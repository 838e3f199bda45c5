export const lengthOf = (pieces: ArrayLike<number>[]) => pieces.reduce((length, piece) => length + piece.length, 0)

/** Joins the pieces into one typed array. A single piece of that type is not copied: it can hold hours of audio. */
export function concat<Joined extends Uint8Array | Float32Array>(
  ArrayType: new (length: number) => Joined,
  pieces: ArrayLike<number>[],
): Joined {
  if (pieces.length === 1 && pieces[0] instanceof ArrayType) return pieces[0]
  const joined = new ArrayType(lengthOf(pieces))
  let offset = 0
  for (const piece of pieces) {
    joined.set(piece, offset)
    offset += piece.length
  }
  return joined
}

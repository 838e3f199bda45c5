/** Whether any sequence of `length` words occurs `times` times in a row. */
export const hasRepeatedRun = (words: string[], { length, times }: { length: number; times: number }): boolean =>
  words.some(
    (_, first) =>
      first + length * times <= words.length &&
      words.slice(first, first + length * (times - 1)).every((word, index) => word === words[first + length + index]),
  )

/** States a figure's limit. A figure over its limit makes the run fail, after the remaining benchmarks. */
export function againstLimit(figure: number, limit: number) {
  if (figure <= limit) return `limit ${limit}`
  process.exitCode = 1
  return `OVER THE LIMIT of ${limit}`
}

/** States a figure's limit, and whether the figure keeps to it. */
export const againstLimit = (figure: number, limit: number) =>
  figure <= limit ? `limit ${limit}` : `OVER THE LIMIT of ${limit}`

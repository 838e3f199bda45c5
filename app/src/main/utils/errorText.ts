/** What a log line can say of anything that was thrown. */
export const errorMessage = (error: unknown): string => (error instanceof Error && error.message) || String(error)

export const errorStack = (error: unknown): string => (error instanceof Error && error.stack) || errorMessage(error)

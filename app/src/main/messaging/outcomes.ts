import { errorMessage } from '../../shared/errors'
import type { Outcome } from '../../shared/system'

/** What a page gets in place of an error: it can then tell what went wrong and go on. */
export const failure = (error: unknown): { success: false; error: string } => ({
  success: false,
  error: errorMessage(error),
})

/** Answers what the work answers. An error is logged under the given words, and the page gets its message. */
export async function reportFailure<Extra>(
  words: string,
  work: () => Promise<Outcome<Extra>>,
): Promise<Outcome<Extra>> {
  try {
    return await work()
  } catch (error) {
    console.error(`${words}:`, error)
    return failure(error)
  }
}

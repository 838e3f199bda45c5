import { errorMessage } from '../../shared/errors'
import type { Outcome } from '../../shared/system'

/** A failed outcome, which a page receives instead of an exception. */
export const failure = (error: unknown): { success: false; error: string } => ({
  success: false,
  error: errorMessage(error),
})

/** Returns the result of `work`. If it throws, the error is logged with the given prefix and returned as a failure. */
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

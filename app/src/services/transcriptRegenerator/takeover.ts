/**
 * The entries that a regeneration has taken from the run that recorded them. The entry's own mark is not enough: a retried
 * question is merged into its conversation, and its entry is then gone.
 */
const takenOverTimestamps = new Set<number>()

export const markRegenerationTakeover = (timestamp: number): void => void takenOverTimestamps.add(timestamp)

export const hasRegenerationTakeover = (timestamp: number): boolean => takenOverTimestamps.has(timestamp)

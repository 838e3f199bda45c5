/**
 * The entries that a regeneration has taken from the run that recorded them. The entry's own mark is not enough: the entry may be
 * deleted, or merged into its conversation after a retry.
 */
const takenOverTimestamps = new Set<number>()

export const markRegenerationTakeover = (timestamp: number): void => void takenOverTimestamps.add(timestamp)

export const hasRegenerationTakeover = (timestamp: number): boolean => takenOverTimestamps.has(timestamp)

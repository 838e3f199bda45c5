/**
 * A record whose keys are texts of the user. Without a prototype "constructor" and "__proto__" are keys like any other. What is
 * no record gives an empty one.
 */
export function textKeyedRecord<Value>(value?: unknown): Record<string, Value> {
  const isRecord = typeof value === 'object' && !Array.isArray(value)
  return Object.assign(Object.create(null), isRecord ? value : undefined)
}

/** The messages between the main process and a worker. Both sides take their types from the worker's own `Protocol`. */
export interface Protocol {
  /** By type, the fields of a request and what the worker answers. */
  requests: Record<string, { fields: object; answer: unknown }>
  /** Messages to the worker that get no answer. */
  notices: { type: string }
  /** What the worker sends besides its answers. */
  events: { type: string }
}

export type RequestMessage<P extends Protocol> = {
  [Type in keyof P['requests']]: { type: Type; requestId: number } & P['requests'][Type]['fields']
}[keyof P['requests']]

export interface ResultMessage {
  type: 'result'
  requestId: number
  payload?: unknown
  error?: string
}

export type ToWorker<P extends Protocol> = RequestMessage<P> | P['notices']
export type FromWorker<P extends Protocol> = ResultMessage | P['events']

/**
 * The DevTools protocol cannot intercept WebSockets, so the application's request rules are checked before one is
 * created. A blocked socket behaves like a failed connection.
 */
export function guardWebSockets(mayConnect: (url: string) => boolean): void {
  window.WebSocket = new Proxy(WebSocket, {
    construct(target, [url, ...rest]: [string | URL, ...unknown[]], newTarget) {
      const address = URL.canParse(url, document.baseURI) ? new URL(url, document.baseURI).href : undefined
      if (address && !mayConnect(address)) return new RefusedSocket(address)
      return Reflect.construct(target, [url, ...rest], newTarget)
    },
  })
}

class RefusedSocket extends EventTarget {
  readonly readyState = 3
  readonly bufferedAmount = 0
  readonly protocol = ''
  readonly extensions = ''
  binaryType = 'blob'
  onopen: unknown = null
  onmessage: unknown = null
  onerror: ((event: Event) => void) | null = null
  onclose: ((event: CloseEvent) => void) | null = null

  constructor(readonly url: string) {
    super()
    this.addEventListener('error', (event) => this.onerror?.(event))
    this.addEventListener('close', (event) => this.onclose?.(event as CloseEvent))
    setTimeout(() => {
      this.dispatchEvent(new Event('error'))
      this.dispatchEvent(new CloseEvent('close', { code: 1006 }))
    })
  }

  send(): void {}
  close(): void {}
}

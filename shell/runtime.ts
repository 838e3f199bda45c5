/*
 * Keeps what the windows share in one object, and starts the browser when it is first asked for.
 * startRuntime has to come before runtime(), which throws otherwise. The browser's start sets up
 * request rules and downloads before a caller receives it.
 */
import { join } from 'node:path'
import { Browser } from './chromium/browser'
import { type OnDownload, takeOverDownloads } from './chromium/downloads'
import { Interception } from './network/interception'
import type { WebRequestRules } from './network/webRequest'
import type { DisplayClient } from './x11/display'
import type { DisplayArea } from './x11/messages'

interface RuntimeOptions {
  display: DisplayClient
  applicationName: string
  rules: WebRequestRules
  profile: () => string
  switches: () => readonly string[]
  onBrowserEnd: (reason: string) => never
  onDownload: OnDownload
}

/** What all windows share: the display, and the browser, which starts with the first window. */
class Runtime {
  private started: Promise<Browser> | undefined
  private interception: Interception | undefined

  constructor(private readonly options: RuntimeOptions) {}

  get display(): DisplayClient {
    return this.options.display
  }

  get applicationName(): string {
    return this.options.applicationName
  }

  /** Cached, because the application reads them synchronously. */
  displays: DisplayArea[] = []

  /**
   * Keeps the promise, not the browser, so callers during the start wait for the same one.
   */
  browser(): Promise<Browser> {
    this.started ??= this.startBrowser()
    return this.started
  }

  private async startBrowser(): Promise<Browser> {
    const { onBrowserEnd } = this.options
    const profile = join(this.options.profile(), 'Chromium')
    // A failed start ends in onBrowserEnd, which does not return, so the code below has a browser.
    const browser = await Browser.start({
      profile,
      switches: this.options.switches(),
      display: this.display,
      onEnd: onBrowserEnd,
    }).catch((error) => onBrowserEnd(error.message))
    this.interception = new Interception(browser.protocol, this.options.rules)
    await this.interception.update()
    await takeOverDownloads(browser.protocol, join(profile, 'Downloads'), this.options.onDownload)
    return browser
  }

  /**
   * Without a browser there is nothing to update; its start applies the rules itself.
   */
  rulesChanged(): void {
    void this.interception?.update()
  }

  /**
   * Waits for a start under way, and does nothing if none was made.
   */
  async closeBrowser(): Promise<void> {
    await (await this.started)?.close()
  }
}

let current: Runtime | undefined

export function startRuntime(options: RuntimeOptions): void {
  current = new Runtime(options)
}

export function runtime(): Runtime {
  if (!current) throw new Error('The shell has not started yet')
  return current
}

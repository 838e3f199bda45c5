/*
 * Drives the recording state through its exported functions and reads the outcome from the
 * messages that two fake pages collect. That state lives in module variables, so beforeEach loads
 * a fresh copy of the module and registers new pages for each test. Crashes and finished loads are
 * simulated by emitting page events by hand. Until analytics is marked ready, its events wait in a
 * queue, where tests drain and compare them.
 */
import { EventEmitter } from 'node:events'
import type { WebContents } from 'electron'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { RecordingOptions } from '../shared/recordingState'

/** A fake page that records the messages sent to it. */
class Page extends EventEmitter {
  sent: unknown[][] = []
  isDestroyed = () => false
  isCrashed = () => false
  reload = vi.fn()
  send = (...message: unknown[]) => this.sent.push(message)
  of = (channel: string) => this.sent.filter(([name]) => name === channel).map(([, ...args]) => args)
  asWebContents = () => this as unknown as WebContents
}

/**
 * Hoisted together with vi.mock, whose factory reads it directly. newWindow can be an ordinary
 * constant, because getWindow reads it only when called.
 */
const createMainWindow = vi.hoisted(() => vi.fn())
const newWindow = { webContents: new Page() }
vi.mock('./windowManager', () => ({ createMainWindow, getWindow: () => newWindow }))

let appState: typeof import('./appState')
let analytics: typeof import('./diagnostics/mainAnalytics')
let main: Page
let microphone: Page

beforeEach(async () => {
  for (const method of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.resetModules()
  appState = await import('./appState')
  // No reset comes between the two imports, so this is the instance that appState itself reports
  // to.
  analytics = await import('./diagnostics/mainAnalytics')
  main = new Page()
  microphone = new Page()
  appState.setMainWindowPage(main.asWebContents())
  appState.setMicrophoneWindowPage(microphone.asWebContents())
})

const claim = (page: Page) => appState.beginServiceModeSwitch(page.asWebContents())
/**
 * Draining empties the queue, so a second call returns only newer events. An attempt has no
 * reason, so its pair ends in undefined.
 */
const reasons = () => analytics.drainPendingMainAnalyticsEvents().map(({ event, props }) => [event, props.reason])

describe('a recording', () => {
  it('notifies both windows of its start and stop, and the stop repeats the start data', () => {
    expect(appState.toggleIsRecording({ triggerSource: 'floating_button' })).toBe(true)
    const runId = appState.getRecordingRunId()
    expect(appState.toggleIsRecording({ triggerSource: 'global_shortcut' })).toBe(false)

    const facts = {
      runId,
      startTapAt: expect.any(Number),
      platform: process.platform,
      triggerSource: 'floating_button',
    }
    expect(runId).toMatch(/^trigger-\d+-[0-9a-f]+$/)
    expect(main.of('toggle-recording')).toEqual([
      [true, 'transcription', facts],
      [false, 'transcription', { ...facts, stopSource: 'global_shortcut' }],
    ])
    expect(microphone.sent).toEqual(main.sent)
    expect(appState.getRecordingRunId()).toBeNull()
  })

  it('keeps its run when started twice, and reports a stop even when idle', () => {
    appState.setIsRecording(true, { triggerSource: 'tray_menu' })
    const runId = appState.getRecordingRunId()
    // A start while recording makes no new attempt: it keeps the run but replaces the mode and the
    // selection. The stop after it names no mode and so takes prompt from the state.
    appState.setIsRecording(true, { mode: 'prompt', clipboardText: 'words' })
    appState.setIsRecording(false)
    // By now the state is idle again, so this stop carries no run and falls back to the
    // transcription mode.
    appState.setIsRecording(false)
    expect(main.of('toggle-recording')).toMatchObject([
      [true, 'transcription', { runId }],
      [true, 'prompt', { runId, triggerSource: 'tray_menu', clipboardText: 'words' }],
      [false, 'prompt', { runId, clipboardText: 'words' }],
      [false, 'transcription', { stopSource: 'unknown' }],
    ])
  })

  // Trimming comes before cutting: the spaces around the 70 letters go first, then 64 letters
  // remain. Blank text trims to an empty string, which counts as missing.
  it.each<[string, RecordingOptions, string]>([
    ['is trimmed and cut', { triggerSource: ` ${'x'.repeat(70)} ` }, 'x'.repeat(64)],
    ['falls back when blank', { triggerSource: '  ' }, 'unknown'],
    ['falls back when missing', {}, 'unknown'],
  ])('records its trigger source, which %s', (_case, options, triggerSource) => {
    appState.setIsRecording(true, options)
    expect(main.of('toggle-recording')[0]).toMatchObject([true, 'transcription', { triggerSource }])
  })

  it('notifies listeners in order, after the windows, even if one throws', () => {
    const told: unknown[] = []
    appState.addRecordingStateListener(() => {
      throw new Error('broken')
    })
    // Reads the run and the message count during the call: a listener still finds the run id at
    // the stop, and the count is already 1 or 2 because the windows are told first.
    const remove = appState.addRecordingStateListener((state) =>
      told.push({ ...state, runId: appState.getRecordingRunId(), sent: main.of('toggle-recording').length }),
    )
    appState.startPromptRecording('', { localActionId: 'voice-1' })
    const runId = appState.getRecordingRunId()
    appState.setIsRecording(false)
    remove()
    appState.setIsRecording(true)
    expect(told).toEqual([
      { isRecording: true, mode: 'prompt', localActionId: 'voice-1', runId, sent: 1 },
      { isRecording: false, mode: 'prompt', localActionId: 'voice-1', runId, sent: 2 },
    ])
  })

  it('ignores the press that came too late to end it, but not a second one', () => {
    appState.toggleIsRecording()
    appState.setIsRecording(false, { triggerSource: 'auto_max_duration' })
    // The stop has just happened, so its age is under 5000 ms and the first press is swallowed.
    // That press also clears the age, so the second one starts a recording.
    expect([appState.toggleIsRecording(), appState.toggleIsRecording()]).toEqual([false, true])
  })

  // Only an auto_max_duration stop of a running recording arms the check for a late press. Each
  // case either ends the recording another way or lets that check expire or be cleared.
  it.each<[string, () => unknown]>([
    ['the user stopped the last one', () => appState.toggleIsRecording()],
    ['the last one has no microphone', () => appState.setIsRecording(false, { triggerSource: 'microphone_failed' })],
    ['the last one ended after a silence', () => appState.setIsRecording(false, { triggerSource: 'auto_silence' })],
    ['the last one lost its microphone', () => appState.setIsRecording(false, { triggerSource: 'microphone_lost' })],
    [
      'the last one reached the longest duration some seconds ago',
      () => {
        appState.setIsRecording(false, { triggerSource: 'auto_max_duration' })
        // The limit is exclusive: at an age of exactly 5000 ms the press counts as a new start.
        vi.setSystemTime(Date.now() + 5000)
      },
    ],
    [
      'the last one reached the longest duration and the user has noticed it',
      () => {
        appState.setIsRecording(false, { triggerSource: 'auto_max_duration' })
        appState.noteStopWasNoticed()
      },
    ],
    [
      'the last one reached the longest duration just after the user had stopped it',
      () => {
        // The automatic stop then finds nothing running, so it does not arm the check.
        appState.toggleIsRecording()
        appState.setIsRecording(false, { triggerSource: 'auto_max_duration' })
      },
    ],
  ])('starts at the first press when %s', (_case, stop) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    appState.toggleIsRecording()
    stop()
    expect(appState.toggleIsRecording()).toBe(true)
  })

  it.each(['floating_button', 'ask_window', 'tray_menu'])(
    'starts where the user sees that a click starts it: %s',
    (triggerSource) => {
      appState.toggleIsRecording()
      appState.setIsRecording(false, { triggerSource: 'auto_max_duration' })
      expect(appState.toggleIsRecording({ triggerSource })).toBe(true)
    },
  )

  it('ignores a prompt start while a dictation or a question is being recorded', () => {
    appState.toggleIsRecording()
    expect(appState.startPromptRecording('words')).toBe(false)
    expect(appState.getRecordingMode()).toBe('transcription')
    appState.toggleIsRecording()
    expect(appState.startPromptRecording('')).toBe(true)
    expect(appState.startPromptRecording('')).toBe(false)
    expect(appState.getRecordingMode()).toBe('prompt')
    // Unlike a prompt start, a toggle acts on the running recording: it stops it in its own mode.
    expect(appState.toggleIsRecording()).toBe(false)
  })
})

describe('a start is refused', () => {
  // toggle and prompt check the dictation block themselves, while set meets it in mayStart. The
  // service mode switch is checked in mayStart for each of them, yet the reported events must be
  // the same.
  const starts = {
    toggle: () => appState.toggleIsRecording(),
    set: () => appState.setIsRecording(true),
    prompt: () => appState.startPromptRecording(''),
  }

  it.each(Object.entries(starts))('while dictation is blocked or the service mode is switched: %s', (_name, start) => {
    appState.setDictationBlocked(true)
    expect(start()).toBe(false)
    appState.setDictationBlocked(false)
    claim(main)
    expect(start()).toBe(false)
    expect(reasons()).toEqual([
      ['recording_trigger_attempted', undefined],
      ['recording_start_blocked', 'dictation-blocked'],
      ['recording_trigger_attempted', undefined],
      ['recording_start_blocked', 'service-mode-switching'],
    ])
    expect(main.of('toggle-recording')).toEqual([])
  })

  it('by the start guard, which tells both windows why', () => {
    // Refuses once and then returns undefined, which allows the toggle at the end of the test.
    const guard = vi.fn().mockReturnValueOnce('local-speech-model-missing')
    appState.setRecordingStartGuard(guard)
    expect(appState.startPromptRecording('')).toBe(false)
    expect(guard).toHaveBeenCalledWith({ mode: 'prompt' })
    expect(microphone.sent).toEqual([['transcription-status', 'local-speech-model-missing']])
    expect(main.sent).toEqual(microphone.sent)
    expect(reasons()[1]).toEqual(['recording_start_blocked', 'local-speech-model-missing'])
    expect(appState.toggleIsRecording()).toBe(true)
  })

  it('but not by a start guard that fails', () => {
    // An error counts as no refusal, so a guard that cannot do its check does not keep the user
    // from recording.
    appState.setRecordingStartGuard(() => {
      throw new Error('no model folder')
    })
    expect(appState.toggleIsRecording()).toBe(true)
  })
})

it('stops the running recording when dictation is blocked', () => {
  appState.startPromptRecording('words')
  // The stop that this causes passes no options, so its mode and text come from the state and its
  // source becomes unknown.
  appState.setDictationBlocked(true)
  expect(main.of('toggle-recording').at(-1)).toMatchObject([
    false,
    'prompt',
    { clipboardText: 'words', stopSource: 'unknown' },
  ])
})

describe('the service mode switch', () => {
  it('can be held only by the main page, once at a time, and never while recording', () => {
    appState.toggleIsRecording()
    expect(claim(main)).toBe(false)
    appState.toggleIsRecording()
    expect(claim(microphone)).toBe(false)
    expect(claim(main)).toBe(true)
    expect(claim(main)).toBe(false)
    // Only the holder can release the switch, so this call changes nothing and the next start is
    // still refused.
    appState.endServiceModeSwitch(microphone.asWebContents())
    expect(appState.toggleIsRecording()).toBe(false)
    appState.endServiceModeSwitch(main.asWebContents())
    expect(appState.toggleIsRecording()).toBe(true)
  })

  // A page that reloads or dies may never end its switch itself. If these events did not release
  // it, starts would stay refused.
  it.each(['did-finish-load', 'render-process-gone', 'destroyed'])('is released with its page: %s', (event) => {
    claim(main)
    main.emit(event)
    expect(claim(main)).toBe(true)
  })
})

describe('when the main page crashes', () => {
  it('stops the running recording', () => {
    appState.toggleIsRecording()
    main.emit('render-process-gone')
    expect(microphone.of('toggle-recording').map(([isRecording]) => isRecording)).toEqual([true, false])
  })

  it('refuses a start and says so until the page is back, which it loads again if nothing else does', () => {
    main.emit('render-process-gone')
    expect(appState.toggleIsRecording()).toBe(false)
    expect(main.reload).not.toHaveBeenCalled()
    main.isCrashed = () => true
    expect(appState.startPromptRecording('')).toBe(false)
    expect(main.reload).toHaveBeenCalledOnce()
    expect(microphone.sent).toEqual([
      ['transcription-status', 'restarting'],
      ['transcription-status', 'restarting'],
    ])
    // A reload alone does not lift the refusal: the page counts as missing until this event.
    main.emit('did-finish-load')
    expect(appState.toggleIsRecording()).toBe(true)
  })

  it('opens the main window again if it is gone, and refuses a start until its page has loaded', () => {
    // The destroyed event marks the page as missing, and isDestroyed then decides that a new
    // window is needed, so the test sets up both.
    main.isDestroyed = () => true
    main.emit('destroyed')
    // The first press opens the window and registers its page, which counts as missing until it
    // loads. The second finds that page neither destroyed nor crashed, so it opens no other
    // window.
    expect([appState.toggleIsRecording(), appState.toggleIsRecording()]).toEqual([false, false])
    expect(createMainWindow).toHaveBeenCalledOnce()
    newWindow.webContents.emit('did-finish-load')
    expect(appState.toggleIsRecording()).toBe(true)
  })

  it('queues analytics events for the reloaded page', () => {
    analytics.setMainAnalyticsReady(true)
    // The crash handler registers the same page again, which sends later events back to the queue
    // although analytics was ready.
    main.emit('render-process-gone')
    analytics.emitMainAnalyticsEvent('after')
    expect(analytics.drainPendingMainAnalyticsEvents()).toEqual([{ event: 'after', props: { source: 'desktop-main' } }])
  })
})

describe('main process analytics', () => {
  it('sends events to the main page once its client is ready', () => {
    analytics.setMainAnalyticsReady(true)
    appState.toggleIsRecording({ triggerSource: 'global_shortcut' })
    expect(main.sent.map(([name]) => name)).toEqual(['main-analytics-event', 'toggle-recording'])
    expect(main.of('main-analytics-event')[0]).toEqual([
      {
        event: 'recording_trigger_attempted',
        props: {
          source: 'desktop-main',
          trigger_id: appState.getRecordingRunId(),
          trigger_source: 'global_shortcut',
          recording_mode: 'transcription',
        },
      },
    ])
  })

  it('queues the latest 100 events until then', () => {
    // Emits event_0 to event_100, which is 101 events. The oldest is dropped to keep 100, so the
    // first one left is event_1.
    for (let i = 0; i <= 100; i++) analytics.emitMainAnalyticsEvent(`event_${i}`)
    const events = analytics.drainPendingMainAnalyticsEvents()
    expect([events.length, events[0]?.event]).toEqual([100, 'event_1'])
    expect(analytics.drainPendingMainAnalyticsEvents()).toEqual([])
  })
})

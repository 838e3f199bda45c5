/*
 * Drives a real application on a separate X display and checks it from outside, through window
 * tools, screenshots and local servers, as well as from inside. Functions given to trial.run
 * execute in the application's process, so they see its globals but not the variables here; values
 * go in as extra arguments and come back as results, and kept holds objects from one call to the
 * next. Many tests share one application and its first window, so their order matters: that window
 * starts hidden, is shown midway and stays. Tests that end an application start their own.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, readlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { connect } from 'node:net'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { chromium } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { build } from '../scripts/build'
import { dropFile } from './trial/fileManager'
import { canRun, removeFolder, startDisplay, startTrial, type TrialApplication } from './trial/run'
import { Connection } from './x11/connection'

describe.skipIf(!canRun())('the shell', { timeout: 60_000 }, () => {
  let display: Awaited<ReturnType<typeof startDisplay>>
  let trial: TrialApplication

  beforeAll(async () => {
    await build()
    display = await startDisplay()
    trial = startTrial({ display: display.name, args: ['first', '--second'] })
    await trial.ready
    await trial.run(async ({ BrowserWindow, kept, pages, preload }) => {
      // The window has no frame, so its bounds and the page's inner size are the same, which the
      // moving test compares. It stays hidden until a test shows it, because that test first
      // checks that it is not on the screen.
      kept.window = new BrowserWindow({
        show: false,
        width: 500,
        height: 300,
        frame: false,
        webPreferences: { preload },
      })
      await kept.window.loadFile(pages)
    })
  }, 120_000)

  afterAll(async () => {
    await trial?.end('SIGTERM')
    display?.stop()
    removeFolder(trial.folder)
  })

  const onScreen = () => execFileSync('wmctrl', ['-l'], { env: { ...process.env, DISPLAY: display.name } }).toString()

  /** The shell's own window, and Chromium's inside it. */
  const windowsTitled = (title: string) =>
    execFileSync('xdotool', ['search', '--name', `^${title}$`], { env: { ...process.env, DISPLAY: display.name } })
      .toString()
      .split('\n')
      .map(Number) as [number, number]

  test('starts the application as Electron does', async () => {
    const seen = await trial.run(({ app }) => ({
      args: process.argv.slice(2),
      program: process.argv[0] === process.execPath && process.execPath.endsWith('/shell/electron'),
      names: [app.getName(), app.getVersion(), app.isPackaged],
      userData: app.getPath('userData'),
    }))
    expect(seen).toEqual({
      args: ['first', '--second'],
      program: true,
      names: ['Shell Trial', '1.2.3', false],
      userData: join(trial.folder, 'Shell Trial'),
    })
  })

  test('names a missing API member in its error, in both processes', async () => {
    await expect(trial.run(({ app }) => app.getGPUInfo('basic'))).rejects.toThrow(
      'electron.app.getGPUInfo is not part of shell/',
    )
    await expect(trial.run(({ kept }) => kept.window.setVibrancy('x'))).rejects.toThrow(
      'electron.BrowserWindow.setVibrancy',
    )
    // The error crosses from the page to the application and on to this test. It names the
    // Electron member that the bridge reached for, not the bridge's own unknownMember.
    await expect(
      trial.run(({ kept }) => kept.window.webContents.executeJavaScript('bridge.unknownMember()')),
    ).rejects.toThrow('electron.ipcRenderer.sendToHost is not part of shell/')
  })

  test('passes structured values through every kind of request', async () => {
    const result = await trial.run(async ({ ipcMain, kept }) => {
      ipcMain.handle('echo', (_event, value) => value)
      ipcMain.on('echo-sync', (event, value) => {
        // The setter that answerSync puts on the event turns this assignment into the reply that
        // releases the waiting page.
        event.returnValue = value
      })
      ipcMain.on('send-back', (event, ...values) => event.reply('back', ...values))
      // Source text, because the values are examined in the page. It reduces each to what can be
      // compared: the in check tells a key holding undefined from a missing one, and strings keep
      // NaN and -Infinity apart.
      const describeValue = `(value) => {
        const { text, none, date, map, numbers, bytes, samples } = value
        return [text, 'none' in value, date.getTime(), map.get(1), numbers.map(String), bytes.length, samples[1], samples.constructor.name]
      }`
      // samples starts at the second of three numbers, so samples[1] is 3; had the whole buffer
      // come through instead of the view, it would be 2. The three million bytes far exceed the
      // length of one piece, so the message is also split and put together again.
      return kept.window.webContents.executeJavaScript(`(async () => {
        const value = { text: 'ü\\0\\u2028', none: undefined, date: new Date(5), map: new Map([[1, 'one']]), numbers: [NaN, -Infinity],
          bytes: new Uint8Array(3_000_000), samples: new Int16Array([1, 2, 3]).subarray(1) }
        const reply = new Promise((resolve) => bridge.on('back', (...values) => resolve(values[1])))
        bridge.send('send-back', 0, value)
        return [await bridge.invoke('echo', value), bridge.sendSync('echo-sync', value), await reply].map(${describeValue})
      })()`)
    })
    const expected = ['ü\0\u2028', true, 5, 'one', ['NaN', '-Infinity'], 3_000_000, 3, 'Int16Array']
    expect(result).toEqual([expected, expected, expected])
  })

  test('reports a failing handler as Electron does', async () => {
    const messages = await trial.run(async ({ ipcMain, kept }) => {
      ipcMain.handle('failing', () => {
        throw new TypeError('not today')
      })
      let second = ''
      try {
        ipcMain.handle('failing', () => {})
      } catch (error) {
        second = (error as Error).message
      }
      // Both failures take the same path: answerInvocation catches them and puts the error's text,
      // including its class, behind its own prefix. A missing handler is thrown there as a plain
      // Error.
      const ask = (channel: string) =>
        kept.window.webContents.executeJavaScript(`bridge.invoke('${channel}').catch((error) => error.message)`)
      return [await ask('failing'), await ask('nobody'), second]
    })
    expect(messages).toEqual([
      "Error invoking remote method 'failing': TypeError: not today",
      "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
      "Attempted to register a second handler for 'failing'",
    ])
  })

  test('exposes the bridge before page scripts run, also after a reload, but never to an iframe', async () => {
    const seen = await trial.run(async ({ kept }) => {
      const { webContents } = kept.window
      const loaded = new Promise((resolve) => webContents.once('did-finish-load', resolve))
      webContents.reload()
      await loaded
      // Looks into the window of a fresh iframe and into the page's own. startPage deletes the
      // binding from both, but builds a bridge only where window.parent is the window itself.
      return webContents.executeJavaScript(`(() => {
        const frame = document.body.appendChild(document.createElement('iframe'))
        const inFrame = ['bridge', '__shellSend'].filter((name) => name in frame.contentWindow)
        return { bridgeWasFirst, inFrame, leaked: '__shellSend' in window, frozen: Object.isFrozen(bridge) }
      })()`)
    })
    expect(seen).toEqual({ bridgeWasFirst: true, inFrame: [], leaked: false, frozen: true })
  })

  test('reloads a page that calls sendSync while it is being replaced', async () => {
    const isReplaced = await trial.run(async ({ ipcMain, kept }) => {
      const { webContents } = kept.window
      ipcMain.on('ping', (event) => {
        event.returnValue = 'pong'
      })
      const loaded = new Promise((resolve) => webContents.once('did-finish-load', resolve))
      // The timer lets executeJavaScript return before the page starts to reload. The loop then
      // keeps calling sendSync for up to a second while the navigation runs, when Chromium can
      // drop a message. takeSyncAnswer has a copy handled after 250 ms, without which the page
      // could hang here.
      await webContents.executeJavaScript(`setTimeout(() => {
        window.isOld = true
        location.reload()
        for (const end = Date.now() + 1000; Date.now() < end; ) bridge.sendSync('ping')
      })`)
      await loaded
      return webContents.executeJavaScript('!window.isOld')
    })
    expect(isReplaced).toBe(true)
  })

  test('keeps a hidden window off the screen, and shows one without taking the focus', async () => {
    expect(onScreen()).not.toContain('Trial page')
    const focus = await trial.run(async ({ BrowserWindow, kept, sleep, until }) => {
      const { window } = kept
      window.show()
      await until(() => window.isFocused())
      const other = new BrowserWindow({ width: 300, height: 100, show: false })
      // Resolves to whether the window was visible when it became ready to show, which should be
      // false. The listener comes before loadURL, because the event may fire during the load.
      const painted = new Promise((resolve) => other.once('ready-to-show', () => resolve(other.isVisible())))
      await other.loadURL('data:text/html,<title>Other page</title>text')
      if (await painted) throw new Error('The window was shown before it was asked to be')
      other.showInactive()
      // Nothing should change here, so there is no event to wait for; the pause gives a wrongly
      // moved focus time to show.
      await sleep(300)
      const before = [window.isFocused(), other.isFocused()]
      other.focus()
      await until(() => other.isFocused())
      const after = [window.isFocused(), other.isFocused()]
      other.destroy()
      return { before, after }
    })
    expect(focus).toEqual({ before: [true, false], after: [false, true] })
    expect(onScreen()).toContain('Trial page')
  })

  test('moves, hides and minimises a window and emits the events', async () => {
    const events = await trial.run(async ({ kept, until }) => {
      const { window } = kept
      const events: string[] = []
      // once records each name a single time, so the list shows the order in which the events
      // first occurred, however often a resize repeats.
      for (const name of ['move', 'resize', 'hide', 'show', 'minimize', 'restore', 'maximize']) {
        window.once(name, () => events.push(name))
      }
      window.setBounds({ x: 40, y: 50, width: 444, height: 222 })
      // Asks the page, not the window object, so it also proves that Chromium's window inside has
      // followed. join() makes one string that is easy to compare.
      const placeOfPage = () =>
        window.webContents.executeJavaScript('[screenX, screenY, innerWidth, innerHeight].join()')
      await until(async () => (await placeOfPage()) === '40,50,444,222')
      window.hide()
      window.show()
      window.minimize()
      await until(() => window.isMinimized())
      window.restore()
      await until(() => !window.isMinimized())
      window.maximize()
      await until(() => window.isMaximized() && window.getBounds().width === 1280)
      window.unmaximize()
      return events
    })
    expect(events).toEqual(['move', 'resize', 'hide', 'show', 'minimize', 'restore', 'maximize'])
  })

  test('fits a new window into the screen, and stands still after maximising one that is larger', async () => {
    const seen = await trial.run(async ({ BrowserWindow, pages, sleep, until }) => {
      const window = new BrowserWindow({ width: 1300, height: 900, frame: false })
      await window.loadFile(pages)
      const atFirst = window.getBounds()
      // At 900 the window is taller than the screen, which has 800, so maximising has to shrink
      // it.
      window.setSize(1000, 900)
      await sleep(500)
      window.maximize()
      const height = () => window.webContents.executeJavaScript('innerHeight')
      await until(async () => window.isMaximized() && (await height()) === 800)
      await sleep(500)
      // Samples the height 40 times, 50 ms apart, for about two seconds. The set drops repeated
      // values, so a page caught swinging between 800 and 900 would leave a second entry.
      const heights = new Set()
      for (let times = 0; times < 40; times++) {
        heights.add(await height())
        await sleep(50)
      }
      window.destroy()
      return { atFirst, heights: [...heights] }
    })
    expect(seen).toEqual({ atFirst: { x: 0, y: 0, width: 1280, height: 800 }, heights: [800] })
  })

  test('resizes the page when its window is resized while being shown or hidden', async () => {
    await trial.run(async ({ BrowserWindow, pages, sleep, until }) => {
      const window = new BrowserWindow({ show: false, width: 300, height: 100, frame: false })
      await window.loadFile(pages)
      // The window starts hidden, so it is shown at 301, hidden at 302, and so on. Nothing
      // separates setSize from the change of visibility, which makes the two overlap; the page's
      // own width tells whether the new size got through.
      for (let width = 301; width <= 308; width++) {
        window.setSize(width, 100)
        if (window.isVisible()) window.hide()
        else window.showInactive()
        await sleep(250)
        await until(async () => (await window.webContents.executeJavaScript('innerWidth')) === width)
      }
      window.destroy()
    })
  })

  test('keeps a page in its window when the window manager hides the page and puts it on the screen', async () => {
    await trial.run(({ BrowserWindow, kept }) => {
      kept.lost = new BrowserWindow({ x: 300, y: 300, width: 200, height: 100, frame: false })
      return kept.lost.loadURL('data:text/html,<title>Lost page</title>')
    })
    await expect.poll(onScreen).toContain('Lost page')
    // The search gives the outer window first, so the second number is Chromium's.
    const [, page] = windowsTitled('Lost page')
    const { client, root } = await Connection.open(display.name)
    // Does what a window manager could do to the page: takes it off the screen and moves it out of
    // the shell's window to the root. sync is awaited before the connection closes, so that both
    // requests have been handled.
    client.UnmapWindow(page)
    client.ReparentWindow(page, root, 0, 0)
    await client.sync()
    client.terminate()
    await trial.run(({ kept }) => kept.lost.webContents.executeJavaScript('document.body.style.background = "blue"'))
    // A single pixel from the middle of the window: 300 + 200 / 2 = 400 and 300 + 100 / 2 = 350.
    // Blue is set after the disturbance, so finding it there shows that the page is back in its
    // place and still painting.
    const picture = ['-display', display.name, '-window', 'root', '-crop', '1x1+400+350', '-format', '%[hex:p{0,0}]']
    await expect.poll(() => execFileSync('import', [...picture, '-depth', '8', 'info:']).toString()).toBe('0000FF')
    await trial.run(({ kept }) => kept.lost.destroy())
  })

  test('passes a file that another program drops on to the page', async () => {
    const file = join(trial.folder, 'dropped file.txt')
    writeFileSync(file, '')
    await trial.run(async ({ BrowserWindow, kept, pages, preload }) => {
      const place = { x: 300, y: 300, width: 200, height: 100, frame: false }
      kept.target = new BrowserWindow({ ...place, webPreferences: { preload } })
      await kept.target.loadFile(pages)
      // A page accepts a drop only if it cancels dragover. The title is changed so that the window
      // can be told from others showing the same file, and dropped becomes a global that a later
      // script can read.
      await kept.target.webContents.executeJavaScript(`
        document.title = 'Drop target'
        ondragover = (event) => event.preventDefault()
        ondrop = (event) => {
          event.preventDefault()
          dropped = bridge.getPath(event.dataTransfer.files[0])
        }`)
    })
    await expect.poll(onScreen).toContain('Drop target')
    const [window] = windowsTitled('Drop target')
    await dropFile(display.name, file, { window, x: 400, y: 350 })
    const dropped = () => trial.run(({ kept }) => kept.target.webContents.executeJavaScript('window.dropped'))
    await expect.poll(dropped).toBe(file)
    await trial.run(({ kept }) => kept.target.destroy())
  })

  test('clips a transparent window to what its page paints', async () => {
    await trial.run(async ({ BrowserWindow, kept, pages }) => {
      const place = { x: 0, y: 0, width: 200, height: 100, frame: false }
      // An opaque lime window lies exactly under the transparent one, so lime appears wherever the
      // upper window is clipped.
      kept.ground = new BrowserWindow(place)
      await kept.ground.loadURL('data:text/html,<body style="background: lime">')
      kept.overlay = new BrowserWindow({ ...place, transparent: true, alwaysOnTop: true })
      await kept.overlay.loadFile(pages)
      const box = 'position: fixed; inset: 20px auto auto 20px; width: 60px; height: 60px; border-radius: 20px'
      const html = `<div id="box" style="${box}; background: red; transition: left 0.1s">`
      await kept.overlay.webContents.executeJavaScript(`document.body.innerHTML = '${html}'`)
    })
    const change = (code: string) =>
      trial.run(({ kept }, code) => kept.overlay.webContents.executeJavaScript(code), code)
    // The centre of the box, its rounded corner, and a point outside it.
    const format = ['50,50', '21,21', '150,50'].map((place) => `%[hex:p{${place}}]`).join(' ')
    const picture = ['-display', display.name, '-window', 'root', '-crop', '200x100+0+0', '-depth', '8']
    const colours = () => execFileSync('import', [...picture, '-format', format, 'info:']).toString()

    // The box covers 20 to 80 both ways. In row 21 rectanglesOf insets it by 20 - sqrt(400 -
    // 18.5²), about 12.4, so it begins at 32 and the point at 21 shows the lime below.
    await expect.poll(colours).toBe('FF0000 00FF00 00FF00')
    // The transition takes 0.1 s and isUnderWay keeps the measuring going for its length, so the
    // clipping ends up at 120 to 180, around the third point.
    await change('box.style.left = "120px"')
    await expect.poll(colours).toBe('00FF00 00FF00 FF0000')

    // Infinite animations must not keep the page measuring.
    await change(`document.body.style.height = '500px'
      box.animate({ color: ['red', 'blue'] }, { duration: 500, iterations: Infinity })
      box.animate({ color: ['red', 'blue'] }, { timeline: new ScrollTimeline(), fill: 'both' })
      const request = requestAnimationFrame
      window.requestAnimationFrame = (step) => request(step, window.requested++)
      undefined`)
    // followPaintedAreas looks up requestAnimationFrame at each call, so the counting replacement
    // is used. The count covers 300 ms and is polled, because the changes just made may still
    // cause a few measurements. After that, isUnderWay has to leave out both the endless animation
    // and the one on a scroll timeline.
    const framesRequested = () => change('requested = 0; new Promise((done) => setTimeout(() => done(requested), 300))')
    await expect.poll(framesRequested).toBe(0)

    // A hidden box keeps its place in the layout, but pageAreas adds no area for it, so the whole
    // overlay is clipped away.
    await change('box.style.visibility = "hidden"')
    await expect.poll(colours).toBe('00FF00 00FF00 00FF00')
    await trial.run(({ kept }) => {
      kept.overlay.destroy()
      kept.ground.destroy()
    })
  })

  test('asks the application before the window manager closes a window, then destroys the window object', async () => {
    await trial.run(({ BrowserWindow, kept }) => {
      kept.closing = new BrowserWindow({ width: 300, height: 100 })
      kept.requests = 0
      kept.closing.on('close', (event: Electron.Event) => {
        if (++kept.requests === 1) event.preventDefault()
      })
      return kept.closing.loadURL('data:text/html,<title>Closing page</title>')
    })
    const env = { ...process.env, DISPLAY: display.name }
    await expect.poll(onScreen).toContain('Closing page')
    execFileSync('wmctrl', ['-c', 'Closing page'], { env })
    // Waiting for the count first makes the next check meaningful: the application has been asked
    // by then, and the window still stands.
    await expect.poll(() => trial.run(({ kept }) => kept.requests)).toBe(1)
    expect(onScreen()).toContain('Closing page')
    execFileSync('wmctrl', ['-c', 'Closing page'], { env })
    await expect.poll(onScreen).not.toContain('Closing page')
    expect(await trial.run(({ kept }) => [kept.requests, kept.closing.isDestroyed()])).toEqual([2, true])
    await expect(trial.run(({ kept }) => kept.closing.show())).rejects.toThrow('Object has been destroyed')
  })

  test('shows a new window its own page, not that of one just closed', async () => {
    // Four rounds, each opening a window after the last was destroyed. The titles differ, so a
    // page left over from an earlier round cannot pass for the new one.
    for (const title of ['One of many', 'Two of many', 'Three of many', 'Four of many']) {
      await trial.run(({ BrowserWindow, kept }, title) => {
        kept.next = new BrowserWindow({ width: 300, height: 100 })
        return kept.next.loadURL(`data:text/html,<title>${title}</title>`)
      }, title)
      await expect.poll(onScreen).toContain(title)
      await trial.run(({ kept }) => kept.next.destroy())
    }
  })

  test('delivers no message from a page whose window was destroyed', async () => {
    const received = await trial.run(async ({ BrowserWindow, ipcMain, pages, preload }) => {
      const window = new BrowserWindow({ show: false, webPreferences: { preload } })
      await window.loadFile(pages)
      const received = { alive: 0, destroyed: 0 }
      const isTalking = new Promise<void>((resolve) => {
        ipcMain.on('chatter', (event) => {
          // Sorted by the sender's state at the moment of delivery. How many arrive before the end
          // depends on timing, so any number will do; afterwards receiveMessage must pass on none.
          received[event.sender.isDestroyed() ? 'destroyed' : 'alive']++
          event.returnValue = null
          resolve()
        })
      })
      void window.webContents.executeJavaScript(`setInterval(() => bridge.sendSync('chatter'))`)
      // The window is destroyed only once the page is known to be sending, and the second after it
      // leaves time for messages still on their way.
      await isTalking
      window.destroy()
      await new Promise((resolve) => setTimeout(resolve, 1000))
      return received
    })
    expect(received).toEqual({ alive: expect.any(Number), destroyed: 0 })
  })

  test("enforces the application's security policy and request rules", async () => {
    const asked: string[] = []
    const server = createServer((request, response) => {
      asked.push(request.url ?? '')
      response
        .setHeader('content-type', 'text/html')
        .end('<title>served</title><script>document.title = "inline"</script>')
    })
    server.on('upgrade', (request, socket) => {
      asked.push(request.url ?? '')
      socket.destroy()
    })
    await once(server.listen(0, '127.0.0.1'), 'listening')
    const address = `127.0.0.1:${(server.address() as AddressInfo).port}`
    const seen = await trial.run(async ({ BrowserWindow, session, preload }, host) => {
      const { webRequest } = session.defaultSession
      // Adds a policy that forbids inline scripts, so the page keeps the title "served" instead of
      // changing it to "inline".
      webRequest.onHeadersReceived(({ responseHeaders }, respond) =>
        respond({ responseHeaders: { ...responseHeaders, 'Content-Security-Policy': ["script-src 'self'"] } }),
      )
      webRequest.onBeforeRequest({ urls: ['http://*/*', 'ws://*/*'] }, ({ url }, respond) =>
        respond({ cancel: url.includes('secret') }),
      )
      // Denies requests that include video. guardRecording asks before it calls the browser, so
      // the page gets NotAllowedError and no recording starts.
      session.defaultSession.setPermissionRequestHandler((_page, _permission, decide, details) =>
        decide(!('mediaTypes' in details && details.mediaTypes?.includes('video'))),
      )
      const window = new BrowserWindow({ show: false, webPreferences: { preload } })
      await window.loadURL(`http://${host}/page`)
      // onclose is set in time, because RefusedSocket sends its events from a timer, after the
      // current script step.
      const seen = await window.webContents.executeJavaScript(`(async () => {
        const socket = new WebSocket('ws://${host}/secret-socket')
        const closed = new Promise((resolve) => socket.onclose = (event) => resolve(event.code))
        return [
          document.title,
          await fetch('/secret').then(() => 'passed', () => 'refused'),
          await fetch('/open').then(() => 'passed', () => 'refused'),
          await closed,
          await navigator.mediaDevices.getUserMedia({ video: true }).catch((error) => error.name),
        ]
      })()`)
      webRequest.onHeadersReceived(null)
      webRequest.onBeforeRequest(null)
      window.destroy()
      return seen
    }, address)
    server.close()
    // A socket that the server hangs up on would also close with 1006, so the server's log is what
    // proves that no blocked address was reached.
    expect(seen).toEqual(['served', 'refused', 'passed', 1006, 'NotAllowedError'])
    expect(asked.filter((url) => url.includes('secret'))).toEqual([])
  })

  test('lets the application add headers to requests and sockets', async () => {
    const received: string[] = []
    const server = createServer(({ url, headers }, response) => {
      received.push(`${url} ${headers.authorization}`)
      response.setHeader('content-type', 'text/html').end()
    })
    server.on('upgrade', ({ url, headers }, socket) => {
      received.push(`${url} ${headers.authorization}`)
      socket.destroy()
    })
    await once(server.listen(0, '127.0.0.1'), 'listening')
    const address = `127.0.0.1:${(server.address() as AddressInfo).port}`
    await trial.run(async ({ BrowserWindow, session, preload }, host) => {
      const { webRequest } = session.defaultSession
      // An empty answer leaves the headers as they are. Otherwise they are copied and one is
      // added, since the answer stands for the full set.
      webRequest.onBeforeSendHeaders(({ url, requestHeaders }, respond) =>
        respond(url.includes('known') ? { requestHeaders: { ...requestHeaders, Authorization: 'Bearer key' } } : {}),
      )
      const window = new BrowserWindow({ show: false, webPreferences: { preload } })
      await window.loadURL(`http://${host}/page`)
      // Each step waits for the one before, so the log has a fixed order. The server drops the
      // sockets at once, which is what fires onclose.
      await window.webContents.executeJavaScript(`(async () => {
        for (const path of ['known', 'other']) {
          const socket = new WebSocket('ws://${host}/socket-' + path)
          await new Promise((resolve) => socket.onclose = resolve)
          await fetch('/' + path)
        }
      })()`)
      webRequest.onBeforeSendHeaders(null)
      window.destroy()
    }, address)
    server.close()
    expect(received.filter((line) => !line.includes('favicon'))).toEqual([
      '/page undefined',
      '/socket-known Bearer key',
      '/known Bearer key',
      '/socket-other undefined',
      '/other undefined',
    ])
  })

  test('lets the application block navigation and new windows', async () => {
    const seen = await trial.run(async ({ kept, until }) => {
      const { webContents } = kept.window
      const asked: string[] = []
      webContents.on('will-navigate', (event: Electron.Event, url: string) => {
        asked.push(url)
        event.preventDefault()
      })
      webContents.setWindowOpenHandler(({ url }: { url: string }) => {
        asked.push(url)
        return { action: 'deny' }
      })
      await webContents.executeJavaScript(`location.href = 'https://example.invalid/away'; 1`)
      await until(() => asked.length === 1)
      // The second argument makes the script count as a user's action, without which Chromium may
      // block the new window before the application is asked. answerNoWindow adds noopener, so
      // open returns null without waiting for the refusal, hence the wait below.
      const opened = await webContents.executeJavaScript(`String(window.open('https://example.invalid/new'))`, true)
      await until(() => asked.length === 2)
      return { asked, opened, title: await webContents.executeJavaScript('document.title') }
    })
    expect(seen).toEqual({
      asked: ['https://example.invalid/away', 'https://example.invalid/new'],
      opened: 'null',
      title: 'Trial page',
    })
    expect(onScreen().trim().split('\n')).toHaveLength(1)
  })

  test("shows the application's menu in the page, with items that edit its fields", async () => {
    await trial.run(async ({ Menu, kept, until }) => {
      const inPage = (script: string) => kept.window.webContents.executeJavaScript(script, true)
      await inPage(`text.value = 'some words'; text.focus()`)
      // Each step builds on the last: the ten characters of the text are selected, cut, and pasted
      // back from the clipboard. A click by script leaves the focus in the field.
      for (const [label, result] of [
        ['Select All', 'text.selectionEnd - text.selectionStart === 10'],
        ['Cut', `text.value === ''`],
        ['Paste', `text.value === 'some words'`],
      ] as const) {
        Menu.buildFromTemplate([{ role: 'cut' }, { role: 'paste' }, { role: 'selectAll' }]).popup({
          window: kept.window,
        })
        const item = `[...document.querySelectorAll('[role=menuitem]')].find((item) => item.textContent === '${label}')`
        // The menu reaches the page by a message, so the item is looked for until it exists.
        // Clicking it removes the menu, so the next round finds just its own.
        await until(() => inPage(`Boolean(${item})`))
        await inPage(`${item}.click()`)
        await until(() => inPage(result))
      }
    })
  })

  test('records calls that it cannot show and runs test commands', async () => {
    await trial.run(({ powerMonitor, Tray, Menu, kept }) => {
      kept.events = []
      powerMonitor.on('suspend', () => kept.events.push('suspend'))
      const tray = new Tray('icon.png')
      tray.setContextMenu(
        Menu.buildFromTemplate([
          { label: 'More', submenu: [{ label: 'Exit', click: () => kept.events.push('exit') }] },
        ]),
      )
    })
    expect(trial.record).toContainEqual({ call: 'Tray.constructor', args: ['icon.png'] })

    // The door takes one JSON message per line and answers each. Waiting for the answer before the
    // next message keeps them in order, with one reply to a chunk.
    const door = connect(join(trial.folder, 'door'))
    for (const message of [
      { emit: 'powerMonitor.suspend' },
      { choose: ['Tray', 'More', 'Exit'] },
      { answer: 'dialog.showOpenDialog', value: { canceled: false, filePaths: ['/a'] } },
    ]) {
      // The first message raises an event, the second walks the tray's menu by its labels, and the
      // third prepares the result of a dialog that is opened later.
      door.write(`${JSON.stringify(message)}\n`)
      expect(String((await once(door, 'data'))[0])).toBe('{"ok":true}\n')
    }
    door.destroy()
    const opened = await trial.run(async ({ dialog, kept }) => [kept.events, await dialog.showOpenDialog({})])
    expect(opened).toEqual([['suspend', 'exit'], { canceled: false, filePaths: ['/a'] }])
  })

  test("asks where to save a page's download", async () => {
    const filePath = join(trial.folder, 'chosen.txt')
    const door = connect(join(trial.folder, 'door'))
    door.write(`${JSON.stringify({ answer: 'dialog.showSaveDialog', value: { canceled: false, filePath } })}\n`)
    await once(door, 'data')
    door.destroy()
    await trial.run(({ kept }) =>
      kept.window.webContents.executeJavaScript(
        `Object.assign(document.createElement('a'), { href: URL.createObjectURL(new Blob(['Hello'])), download: 'a.txt' }).click()`,
      ),
    )
    // Saving ends some time after the click. Until then the file is missing or incomplete, and
    // polling tries again in both cases.
    await expect.poll(() => readFileSync(filePath, 'utf8')).toBe('Hello')
    expect(trial.record).toContainEqual({
      call: 'dialog.showSaveDialog',
      args: [{ defaultPath: expect.stringMatching(/\/a\.txt$/) }],
    })
  })

  test('forwards a second instance to the first, and releases the lock when that is killed', {
    timeout: 60_000,
  }, async () => {
    const { folder } = trial
    const first = startTrial({ display: display.name })
    await first.ready
    const start = async (args: string[]) => {
      const second = startTrial({ display: display.name, folder: first.folder, args })
      await second.ready
      return { second, held: await second.run(({ app }) => app.requestSingleInstanceLock({ from: 'test' })) }
    }
    // Not awaited yet: it finishes when the second instance has handed over its arguments, which
    // happens further down.
    const heard = first.run(async ({ app }) => {
      const held = app.requestSingleInstanceLock()
      const handedOver = new Promise((resolve) => {
        app.once('second-instance', (_event, argv, workingDirectory, data) =>
          resolve([argv.slice(2), workingDirectory, data]),
        )
      })
      return [held, await handedOver]
    })
    // Functions start in order, so the lock is held once this one returns.
    await first.run(() => {})
    const refused = await start(['vudedir://auth'])
    expect(refused.held).toBe(false)
    expect(await heard).toEqual([true, [['vudedir://auth'], process.cwd(), { from: 'test' }]])
    await refused.second.end()

    // Opening a window starts the browser, so there is a Chromium process at the moment of the
    // kill, and the shell gets no chance to close it.
    await first.run(({ BrowserWindow, pages }) => new BrowserWindow().loadFile(pages))
    await first.end('SIGKILL')
    const next = await start([])
    expect(next.held).toBe(true)
    await next.second.run(({ BrowserWindow, pages }) => new BrowserWindow().loadFile(pages))
    await next.second.end('SIGTERM')
    const programs = () => execFileSync('ps', ['axo', 'args']).toString()
    // Looks for processes whose command line names the folder, so a browser left running by either
    // instance would show up. The folder is removed after that.
    await expect.poll(programs).not.toContain(first.folder)
    removeFolder(first.folder)
    expect(folder).not.toBe(first.folder)
  })

  test('runs child scripts, and relaunches with the given command on exit', async () => {
    const ending = startTrial({ display: display.name })
    await ending.ready
    const script = join(ending.folder, 'script.cjs')
    writeFileSync(script, 'process.send(process.argv.slice(2))')
    // fork starts the child with process.execPath, which here is the shell's own program, so this
    // checks that it can run a plain script too.
    const answer = await ending.run((_trial, path) => {
      const { fork } = require('node:child_process')
      return new Promise((resolve) => fork(path, ['one'], { cwd: process.cwd() }).once('message', resolve))
    }, script)
    expect(answer).toEqual(['one'])

    // Listens before the application is told to exit. The call after it is not awaited, because
    // the process may be gone before it can answer.
    const ended = once(ending.process, 'exit')
    void ending.run(({ app }, folder) => {
      app.relaunch({ execPath: '/bin/sh', args: ['-c', `touch '${folder}/again'`] })
      app.exit(3)
    }, ending.folder)
    expect(await ended).toEqual([3, null])
    await expect.poll(() => existsSync(join(ending.folder, 'again'))).toBe(true)
    removeFolder(ending.folder)
  })

  test('lets the application refuse to quit after its last window, without asking again', async () => {
    const refusing = startTrial({ display: display.name })
    await refusing.ready
    const ended = once(refusing.process, 'exit')
    const events = await refusing.run(async ({ app, BrowserWindow, pages, sleep, until }) => {
      const events: string[] = []
      app.on('window-all-closed', () => events.push('window-all-closed'))
      // Holds the application open after quit has closed its window. A quit under way must not
      // report window-all-closed as well, so will-quit is the single event expected.
      app.on('will-quit', (event) => {
        events.push('will-quit')
        event.preventDefault()
      })
      await new BrowserWindow().loadFile(pages)
      app.quit()
      await until(() => events.length > 0)
      await sleep(100)
      setTimeout(app.exit)
      return events
    })
    expect(events).toEqual(['will-quit'])
    await ended
    removeFolder(refusing.folder)
  })

  test('keeps window storage when the browser is slow to quit', { timeout: 90_000 }, async () => {
    const runInPage = async (application: TrialApplication, script: string) => {
      await application.ready
      return application.run(async ({ BrowserWindow, pages }, script) => {
        const window = new BrowserWindow({ show: false })
        await window.loadFile(pages)
        return window.webContents.executeJavaScript(script)
      }, script)
    }
    const first = startTrial({ display: display.name })
    await runInPage(first, `localStorage.setItem('language', 'de')`)
    // The lock is a link whose target ends in the browser's process number. Taking the last part
    // copes with hyphens in the host's name, so my-host-4242 gives 4242.
    const browser = Number(readlinkSync(join(first.folder, 'Shell Trial/Chromium/SingletonLock')).split('-').at(-1))
    // A stopped process cannot react to being asked to quit. It stays so for four seconds, and
    // ended is awaited only after it runs again, so a shell that gave up and killed it sooner
    // could lose the stored value.
    process.kill(browser, 'SIGSTOP')
    const ended = first.end('SIGINT')
    await delay(4000)
    process.kill(browser, 'SIGCONT')
    await ended

    const second = startTrial({ display: display.name, folder: first.folder })
    const stored = await runInPage(second, `localStorage.getItem('language')`)
    await second.end('SIGTERM')
    removeFolder(first.folder)
    expect(stored).toBe('de')
  })

  test('lets a test drive its pages over the debugging port', async () => {
    // Derived from the process number, so that runs side by side rarely collide: 45123 gives
    // 25123. The result lies between 20000 and 39999.
    const port = 20_000 + (process.pid % 20_000)
    const driven = startTrial({ display: display.name, switches: [`--remote-debugging-port=${port}`] })
    await driven.ready
    await driven.run(async ({ BrowserWindow, ipcMain, kept, pages, preload }) => {
      ipcMain.handle('typed', (_event, text) => `main heard ${text}`)
      kept.window = new BrowserWindow({ webPreferences: { preload } })
      await kept.window.loadFile(pages)
    })
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    const page = browser
      .contexts()[0]
      ?.pages()
      .find((candidate) => candidate.url().endsWith('page.html'))
    await page?.fill('#text', 'hello')
    expect(await page?.evaluate(`bridge.invoke('typed', document.querySelector('#text').value)`)).toBe(
      'main heard hello',
    )
    const path = join(driven.folder, 'chosen.txt')
    writeFileSync(path, 'x')
    await page?.evaluate(`(() => {
      const input = document.body.appendChild(document.createElement('input'))
      input.type = 'file'
      input.onchange = () => (window.chosen = bridge.getPath(input.files[0]))
    })()`)
    // Playwright's own method would pass the content without its path.
    const session = await page?.context().newCDPSession(page)
    // The protocol refers to the field by an object id that belongs to this session, so the same
    // session looks it up and sets its file.
    const { result } =
      (await session?.send('Runtime.evaluate', { expression: 'document.querySelector("[type=file]")' })) ?? {}
    await session?.send('DOM.setFileInputFiles', { files: [path], objectId: result?.objectId })
    await expect.poll(() => page?.evaluate('window.chosen')).toBe(path)
    await page?.reload()
    expect(await page?.evaluate(`bridge.invoke('typed', 'again')`)).toBe('main heard again')
    // For a browser joined over the port, close just disconnects. The check after it shows that
    // the page lives on.
    await browser.close()
    expect(await driven.run(({ kept }) => kept.window.webContents.executeJavaScript('document.title'))).toBe(
      'Trial page',
    )
    await driven.end('SIGTERM')
    removeFolder(driven.folder)
  })
})

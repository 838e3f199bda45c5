/*
 * Checks the floating button and the notices that accompany a dictation, including where a
 * notice's buttons lead. The `button` and `notice` fixtures build on `writer`, so they act on the
 * same running application. Notices share one window, so a page returned by `notice` can be used
 * for later notices too. Where the same text is expected twice, a test first waits for it to
 * disappear.
 */
import { expect, inject } from 'vitest'
import { findFloatingButton, placeOfFloatingButton } from './desk/floatingButton'
import { otherPage } from './desk/otherPage'
import { restart } from './desk/restart'
import { resembles, SPEECH } from './desk/speech'
import { until } from './desk/until'
import { startWriting } from './desk/writer'
import { journey } from './journey'

/**
 * Later fixtures can use earlier ones. `notice` provides a function, so a test can wait for
 * several texts in turn.
 */
const dictation = journey
  .extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))
  .extend('button', ({ desk, writer }) => findFloatingButton(desk, writer.page))
  /** Waits for a notice with this text and returns the notice window's page. */
  .extend('notice', ({ writer }) => async (text: string) => {
    const page = await otherPage(writer.page, '/tooltip.html')
    await page.getByText(text).waitFor()
    return page
  })

dictation(
  'clicking the floating button dictates, and the button shows that it is listening',
  async ({ desk, writer, button }) => {
    expect(await button.isAtRest()).toBe(true)
    await button.click()
    // A click does not go through `startDictation`, which waits for the recorder, so the log tells
    // when speech can be heard.
    await until('the microphone to listen', () => writer.vudedir.mainLog().includes('] MIC_READY'))
    // Not awaited yet, because the level has to be read while the clip is playing.
    const heard = desk.microphone.hear(SPEECH.amiable.file)
    await expect.poll(button.level).toBeGreaterThan(15)
    await heard
    await button.click()
    // The letter kept the focus.
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
    // Takes the pointer off the button before its resting state is checked.
    await desk.click({ x: 5, y: 5 })
    await expect.poll(button.isAtRest).toBe(true)
  },
)

dictation(
  'a cancelled dictation is recovered with the hotkey shown in the notice',
  async ({ desk, writer, button, notice }) => {
    // The hotkey is saved before the shortcuts are registered again, so that the new one is picked
    // up. It is stored as `Control+R`, but the notice shows `Ctrl+R`.
    await writer.page.evaluate(async () => {
      await window.desktopAPI.saveHotkey('regenerateHotkey', 'Control+R')
      window.desktopAPI.reregisterShortcuts()
    })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.clubs.file)
    await button.clickCancel()
    await notice('Cancelled. Press Ctrl+R to recover.')
    // The notice proves that the cancellation is complete, so the letter needs no polling.
    expect(await writer.written()).toBe('')
    await desk.press('ctrl+r')
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.clubs))
  },
)

dictation('a dictation without speech leads to the microphone settings', async ({ writer, notice }) => {
  await writer.startDictation()
  // No clip is played, so the recording holds nothing but the wait for the start cue.
  await writer.pressDictationKey()
  const notices = await notice('No speech detected.')
  await notices.getByRole('button', { name: 'Mic settings' }).click()
  await expect.poll(() => writer.page.url()).toContain('/settings?tab=audio')
})

dictation('a rejected API key leads to the API keys, also after a retry', async ({ desk, writer, notice }) => {
  await writer.useOwnKey('hello')
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.clubs.file)
  await writer.pressDictationKey()
  const notices = await notice('Your API key was rejected.')
  await notices.getByRole('button', { name: 'Open settings' }).click()
  await expect.poll(() => writer.page.url()).toContain('/settings?tab=advanced')

  // Retrying with the same key must fail in the same way. Waiting for the first notice to hide
  // proves that the second is a new one.
  await desk.press('ctrl+alt+r')
  await notices.getByText('Your API key was rejected.').waitFor({ state: 'hidden' })
  await notice('Your API key was rejected.')
})

dictation(
  'after the cloud session has ended, a failed dictation leads to the sign-in',
  async ({ desk, servers, writer, notice }) => {
    const answer = {
      status: 400,
      body: { error_code: 'refresh_token_not_found', msg: 'Invalid Refresh Token: Refresh Token Not Found' },
    }
    // Refreshing the session fails as well. With the 401 answers alone, a fresh token could still
    // be fetched and the sign-in would not be needed.
    servers.steering.tell({ path: '/backend/auth/v1/token', answer })
    servers.steering.tell({ path: '/cloud', answer: { status: 401 } })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.clubs.file)
    await writer.pressDictationKey()
    const notices = await notice("You're signed out of Vudedir Cloud.")
    await desk.press('ctrl+alt+r')
    await notices.getByText("You're signed out").waitFor({ state: 'hidden' })
    await notice("You're signed out of Vudedir Cloud.")
    await notices.getByRole('button', { name: 'Sign in' }).click()
    await writer.page.getByRole('textbox', { name: 'Email' }).waitFor()
  },
)

dictation('an unplugged microphone ends the recording with a notice', async ({ desk, writer, notice }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  // The clip has finished by now, so its words must be pasted even though no key ends the
  // recording.
  await desk.microphone.unplug()
  await notice('The microphone cannot be used.')
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation(
  'after a start without a microphone, the next press records again',
  async ({ desk, writer, button, notice }) => {
    await desk.microphone.unplug()
    // `startDictation` would wait here for a recorder that cannot start without a microphone.
    await writer.pressDictationKey()
    await notice('Microphone not found.')
    // The failed attempt must be over before the next press, which should start a recording and
    // not stop one.
    await expect.poll(button.isAtRest).toBe(true)

    await desk.microphone.plugIn()
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.clubs.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.clubs))
  },
)

dictation('a dictation can be cancelled while the cloud is slow', async ({ desk, servers, writer, button, notice }) => {
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  servers.steering.tell({ path: '/cloud', delay: 60_000 })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.clubs.file)
  await writer.pressDictationKey()
  const slow = await notice('Taking longer than usual')
  // The recording has stopped, but the button stays active while the text is being processed.
  expect(await button.isAtRest()).toBe(false)
  await slow.getByRole('button', { name: 'Cancel' }).click()
  await notice('Cancelled.')
  await expect.poll(button.isAtRest).toBe(true)
})

dictation('the floating button stays where it was left, also after a restart', async ({ desk, writer, button }) => {
  await writer.page.evaluate(() => {
    const account = window.localStorage.getItem('vudedir-active-namespace')
    // The position is remembered only with this setting, so it is switched on before the button is
    // moved.
    window.localStorage.setItem(`${account}::microphoneRememberPosition`, 'true')
  })
  // The place where the button is left, not a direction.
  const left = { x: 400, y: 700 }
  await button.hold()
  await desk.pointAt(left)
  // The button must have followed the pointer before it is released, or it would be dropped
  // somewhere on the way.
  await expect.poll(() => placeOfFloatingButton(writer.page)).toEqual(left)
  await button.letGo()
  const page = await restart(writer.vudedir)
  // Read from the new page, so the place must have outlived the old process.
  await expect.poll(() => placeOfFloatingButton(page)).toEqual(left)
})

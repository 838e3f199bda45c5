/*
 * Checks the test desk itself: simulated key presses must arrive as text in another window, and
 * played speech must arrive as a signal at that window's microphone.
 */
import { expect } from 'vitest'
import { journey } from '../journey'

journey('typed keys and spoken audio reach another program', async ({ desk }) => {
  const letter = await desk.openTextWindow()
  await desk.press('H', 'i')
  await expect.poll(letter.text).toBe('Hi')

  await letter.page.context().grantPermissions(['microphone'])
  const meter = await letter.page.evaluateHandle(async () => {
    const context = new AudioContext()
    const microphone = context.createMediaStreamSource(await navigator.mediaDevices.getUserMedia({ audio: true }))
    const meter = context.createAnalyser()
    microphone.connect(meter)
    await context.resume()
    return meter
  })
  const loudness = () =>
    meter.evaluate((analyser) => {
      const wave = new Float32Array(analyser.fftSize)
      analyser.getFloatTimeDomainData(wave)
      return Math.max(...wave)
    })
  expect(await loudness()).toBe(0)
  // Not awaited yet, because the level has to be measured while the sentence is playing. The exact
  // 0 before it shows that the signal comes from the speech.
  const spoken = desk.microphone.hearSentence('Nice to meet you, and welcome to this test.')
  await expect.poll(loudness).toBeGreaterThan(0.1)
  await spoken
})

import { beforeEach, expect, test, vi } from 'vitest'
import { getIsRecording, reportRefusedTrigger, startPromptRecording } from '../appState'
import { setOnboardingActive } from './onboarding'
import { triggerPromptRecording } from './promptTrigger'
import { captureSelectedText } from './selectionCapture'

vi.mock('../appState', () => ({
  getIsRecording: vi.fn(),
  reportRefusedTrigger: vi.fn(),
  startPromptRecording: vi.fn(),
}))
vi.mock('./selectionCapture', () => ({ captureSelectedText: vi.fn() }))

beforeEach(() => {
  vi.resetAllMocks()
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  vi.mocked(captureSelectedText).mockResolvedValue('chosen words')
  setOnboardingActive(false)
})

test.each([
  ['Control+Alt+C', 'context_shortcut'],
  ['Control+Option', 'context_chord'],
  ['Ctrl double-tap', 'context_double_tap'],
])('a question about the selection starts, and says what asked for it: %s', async (acceleratorLabel, triggerSource) => {
  await triggerPromptRecording({ acceleratorLabel, releaseModifiers: ['control'] })
  expect(captureSelectedText).toHaveBeenCalledWith({ releaseModifiers: ['control'] })
  expect(startPromptRecording).toHaveBeenCalledExactlyOnceWith('chosen words', { triggerSource })
})

test('while a recording runs nothing is copied from the application that is dictated into', async () => {
  vi.mocked(getIsRecording).mockReturnValue(true)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(captureSelectedText).not.toHaveBeenCalled()
})

test('a recording that started during the capture goes on alone', async () => {
  vi.mocked(captureSelectedText).mockImplementation(async () => {
    vi.mocked(getIsRecording).mockReturnValue(true)
    return 'chosen words'
  })
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(startPromptRecording).not.toHaveBeenCalled()
})

test('a new user is not interrupted, and the refusal is reported', async () => {
  setOnboardingActive(true)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(captureSelectedText).not.toHaveBeenCalled()
  expect(reportRefusedTrigger).toHaveBeenCalledExactlyOnceWith('context_shortcut', 'prompt', 'onboarding-active')
})

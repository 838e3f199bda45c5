import { beforeEach, expect, test, vi } from 'vitest'
import { getIsRecording, reportRefusedTrigger, startPromptRecording } from '../appState'
import { openLocalActions } from '../localLlm/localActionsController'
import { captureSourceWindow } from '../localLlm/sourceWindow'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { returnFocusFromPromptWindows } from '../windowManager'
import { setOnboardingActive } from './onboarding'
import { triggerPromptRecording } from './promptTrigger'
import { captureSelectedText } from './selectionCapture'

vi.mock('../appState', () => ({
  getIsRecording: vi.fn(),
  reportRefusedTrigger: vi.fn(),
  startPromptRecording: vi.fn(),
}))
vi.mock('../localLlm/localActionsController')
vi.mock('../localLlm/sourceWindow')
vi.mock('../localMode/localNetworkLock')
vi.mock('../windowManager', () => ({ returnFocusFromPromptWindows: vi.fn() }))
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
])('starts a question about the selection, with its trigger source: %s', async (acceleratorLabel, triggerSource) => {
  await triggerPromptRecording({ acceleratorLabel, releaseModifiers: ['control'] })
  expect(captureSelectedText).toHaveBeenCalledWith({ releaseModifiers: ['control'] })
  expect(startPromptRecording).toHaveBeenCalledExactlyOnceWith('chosen words', { triggerSource })
})

test('sends no Copy while a recording is running', async () => {
  vi.mocked(getIsRecording).mockReturnValue(true)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(captureSelectedText).not.toHaveBeenCalled()
})

test('does not disturb a recording that started during the capture', async () => {
  vi.mocked(captureSelectedText).mockImplementation(async () => {
    vi.mocked(getIsRecording).mockReturnValue(true)
    return 'chosen words'
  })
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(startPromptRecording).not.toHaveBeenCalled()
})

test('is refused during onboarding, and reports the refusal', async () => {
  setOnboardingActive(true)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(captureSelectedText).not.toHaveBeenCalled()
  expect(reportRefusedTrigger).toHaveBeenCalledExactlyOnceWith('context_shortcut', 'prompt', 'onboarding-active')
})

test('in Local mode the selection goes to Local Ask, with the window that was in front before the copy', async () => {
  const sourceWindow = { bundle: 'letter' }
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)
  vi.mocked(captureSourceWindow).mockResolvedValue(sourceWindow)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(captureSourceWindow).toHaveBeenCalledBefore(vi.mocked(captureSelectedText))
  expect(openLocalActions).toHaveBeenCalledWith({ selection: 'chosen words', sourceWindow, voice: true })
  expect(startPromptRecording).not.toHaveBeenCalled()
})

test('in Local mode an open prompt menu is not mistaken for the insertion target', async () => {
  let inFront = { bundle: 'menu' }
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)
  vi.mocked(captureSourceWindow).mockImplementation(async () => inFront)
  vi.mocked(returnFocusFromPromptWindows).mockImplementation(async () => {
    await Promise.resolve()
    inFront = { bundle: 'letter' }
  })
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(openLocalActions).toHaveBeenCalledWith(expect.objectContaining({ sourceWindow: { bundle: 'letter' } }))
})

test('a selection captured in Local mode does not reach the cloud after a switch', async () => {
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValueOnce(true).mockReturnValue(false)
  await triggerPromptRecording({ acceleratorLabel: 'Control+Alt+C' })
  expect(openLocalActions).not.toHaveBeenCalled()
  expect(startPromptRecording).not.toHaveBeenCalled()
})

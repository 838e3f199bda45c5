/*
 * Checks how switching Local mode on and off affects the recording guard, the Ask window and the
 * two model workers. The workers are scripted, the window functions are mocks, and the mode is
 * changed through the same channel that a page uses. Because the mode outlives a single test, each
 * one begins by switching it off. The last test covers the application's exit, which has to wait
 * for the workers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { offerTinyModels } from '../../../testing/localModels'
import { scriptWorkers } from '../../../testing/scriptedWorkers'
import { ask } from '../../../testing/testChannels'
import { setRecordingStartGuard } from '../appState'
import { restoreBeforeExit } from '../lifecycle/restoreBeforeExit'
import { ensureLocalModelLoaded } from '../localAsr/localAsrService'
import { DEFAULT_LOCAL_MODEL_ID } from '../localAsr/localModelCatalog'
import { DEFAULT_LOCAL_LLM_ID } from '../localLlm/localLlmCatalog'
import { preloadLocalLlm } from '../localLlm/localLlmService'
import { hideAskWindow, sendToAskWindow } from '../windowManager/askWindowHandler'
import { setupLocalModeHandlers } from './localModeHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => new Map() }))
vi.mock('../appState')
vi.mock('../windowManager/askWindowHandler')

let models: Awaited<ReturnType<typeof offerTinyModels>>

/**
 * Both loads are started first and awaited last, because each worker is loaded only when the test
 * answers it. The order in which the two workers start does not matter, since both get the same
 * answer.
 */
async function loadBothModels() {
  for (const id of [DEFAULT_LOCAL_MODEL_ID, DEFAULT_LOCAL_LLM_ID]) models.install(id)
  const workers = scriptWorkers()
  const loads = Promise.all([ensureLocalModelLoaded(), preloadLocalLlm()])
  for (const index of [0, 1]) await (await workers.at(index)).answer('load')
  await loads
  return workers
}

beforeEach(async () => {
  models = await offerTinyModels()
  setupLocalModeHandlers()
  // If the previous test ended in Local mode, this leaves it and hides the Ask window, which is
  // why the count of that mock is cleared afterwards.
  ask('local-mode:set-active', false)
  vi.mocked(hideAskWindow).mockClear()
})

it('refuses a recording only in Local mode, and only while the speech model is missing', () => {
  // Calls the guard registered last, as a recording start would. It is evaluated anew each time,
  // so installing the model lifts the refusal without registering again.
  const refusal = () => vi.mocked(setRecordingStartGuard).mock.lastCall?.[0]?.({ mode: 'transcription' })
  expect(refusal()).toBeUndefined()
  ask('local-mode:set-active', true)
  expect(refusal()).toBe('local-speech-model-missing')
  models.install(DEFAULT_LOCAL_MODEL_ID)
  expect(refusal()).toBeUndefined()
})

it('closes the Ask window on each change of mode, and ends both workers only when Local mode is left', async () => {
  const workers = await loadBothModels()
  const killed = () => workers.started.map(({ isKilled }) => isKilled)

  // The mode is already off, so false changes nothing, the first true enters Local mode, and the
  // second true is a repeat. Hence one hidden window and no killed worker.
  for (const isActive of [false, true, true]) ask('local-mode:set-active', isActive)
  expect(killed()).toEqual([false, false])
  expect(hideAskWindow).toHaveBeenCalledOnce()
  expect(sendToAskWindow).toHaveBeenLastCalledWith('ask:mode', 'local-actions')

  expect(ask('local-mode:set-active', false)).toMatchObject({ enabled: false })
  expect(killed()).toEqual([true, true])
  // One for entering and one for leaving.
  expect(hideAskWindow).toHaveBeenCalledTimes(2)
  expect(sendToAskWindow).toHaveBeenLastCalledWith('ask:mode', 'cloud')
})

it('waits for both workers to exit before the application quits or restarts', async () => {
  const workers = await loadBothModels()
  const exited = vi.fn()
  // Attached before the exit routine runs, so that no exit event is missed.
  for (const worker of workers.started) worker.on('exit', exited)
  await restoreBeforeExit()
  expect(exited).toHaveBeenCalledTimes(2)
  // Both workers are gone, so a second call returns no promise to wait for.
  expect(restoreBeforeExit()).toBeUndefined()
})

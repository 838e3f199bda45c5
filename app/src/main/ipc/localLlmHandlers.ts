/** The channels through which the pages manage the on-device text models. */
import os from 'node:os'
import type { WebContents } from 'electron'
import type { LocalLlmDescription, LocalLlmModel, LocalLlmOverview } from '../../shared/localLlm'
import { localActionsModelChanged, refreshLocalActionsModelStatus } from '../localLlm/localActionsController'
import { benchmarkLocalLlm } from '../localLlm/localLlmBenchmark'
import { getLocalLlmModel, LOCAL_LLM_MODELS } from '../localLlm/localLlmCatalog'
import { getActiveLocalLlmId, setActiveLocalLlmId } from '../localLlm/localLlmPreferences'
import { preloadLocalLlm, runLocalLlm, unloadLocalLlm, unloadLocalLlmIfIdle } from '../localLlm/localLlmService'
import { cancelLlmDownload, deleteLlm, downloadLlm, getLlmStatus, verifyInstalledLlm } from '../localLlm/localLlmStore'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { answer, sendToPage, sendToWindows } from '../messaging/channels'

/** Whether a selection or a deletion is in progress. */
let isChanging = false
/**
 * Set for the length of a speed test, so that a second one is refused and not queued.
 */
let isBenchmarking = false

export function setupLocalLlmHandlers(): void {
  answer('local-llm:get-status', overview)
  answer('local-llm:select-model', (_event, id) => select(knownModel(id)))
  answer('local-llm:download-model', ({ sender }, id) => download(knownModel(id), sender))
  answer('local-llm:cancel-download', (_event, id) => cancelLlmDownload(knownModel(id).id))
  answer('local-llm:delete-model', (_event, id) => remove(knownModel(id)))
  answer('local-llm:benchmark', (_event, id) => testSpeed(knownModel(id)))
}

/**
 * Ids come from a page, so each one is looked up in the catalog before it is used; an unknown id,
 * such as a path, throws.
 */
function knownModel(id: string): LocalLlmModel {
  const model = getLocalLlmModel(id)
  if (!model) throw new Error('Unknown local model')
  return model
}

/**
 * Reads the stored choice on each call, so the result can differ before and after an await.
 */
const isActive = (model: LocalLlmModel) => model.id === getActiveLocalLlmId()

const describe = (model: LocalLlmModel): LocalLlmDescription => ({
  ...model,
  status: getLlmStatus(model),
  ramGiB: os.totalmem() / 1024 ** 3,
})

const overview = (): LocalLlmOverview => ({
  models: LOCAL_LLM_MODELS.map(({ id }) => describe(knownModel(id))),
  activeModelId: getActiveLocalLlmId(),
})

/**
 * Goes to the main and Ask windows whichever page made the change, whereas download progress goes
 * only to the page that asked.
 */
const announceChange = () => sendToWindows(['main', 'ask'], 'local-llm:status-changed')

/**
 * The choice is stored first, so that whoever reacts to the notification already reads the new
 * model. The unload is not awaited; it removes the worker that may still hold the previous one.
 */
function activate(model: LocalLlmModel): void {
  setActiveLocalLlmId(model.id)
  localActionsModelChanged()
  void unloadLocalLlm()
}

/**
 * Runs one selection or deletion at a time. A second caller is not queued but rejected with its
 * own refusal text. The windows are told only if the change succeeded, while the flag is cleared
 * either way.
 */
async function changeAlone(refusal: string, change: () => Promise<void>): Promise<void> {
  if (isChanging) throw new Error(refusal)
  // Set before the first await, so no other request can slip in between the check and this line.
  isChanging = true
  try {
    await change()
    announceChange()
  } finally {
    isChanging = false
  }
}

async function select(model: LocalLlmModel): Promise<LocalLlmOverview> {
  await changeAlone('Model selection is already changing', async () => {
    // A missing or damaged file throws here, before the stored choice or the running worker has
    // been touched.
    await verifyInstalledLlm(model)
    activate(model)
  })
  return overview()
}

/** A deleted model stays the active choice: no other one is chosen in its place. */
async function remove(model: LocalLlmModel): Promise<LocalLlmDescription> {
  await changeAlone('Wait for the model change to finish', async () => {
    if (isActive(model)) {
      localActionsModelChanged()
      // Windows cannot delete a file that a process still has mapped.
      await unloadLocalLlm()
    }
    await deleteLlm(model.id)
    // Reported a second time because the model's file is gone only now; the first report came
    // before the unload.
    if (isActive(model)) localActionsModelChanged()
  })
  return describe(model)
}

async function download(model: LocalLlmModel, page: WebContents): Promise<LocalLlmDescription> {
  await downloadLlm(model.id, (progress) => sendToPage(page, 'local-llm:download-progress', progress))
  // If the active model is not installed, the one just downloaded replaces it.
  if (getLlmStatus(knownModel(getActiveLocalLlmId())).state !== 'installed') activate(model)
  refreshLocalActionsModelStatus()
  announceChange()
  // Only warms up the active model, and only in Local mode. The reply does not wait for the load.
  if (isLocalNetworkLockEnabled() && isActive(model)) void preloadLocalLlm(null, model.id)
  return describe(model)
}

async function testSpeed(model: LocalLlmModel) {
  // Also refused during a selection or deletion, which could unload the worker or remove the file
  // in the middle of the test.
  if (isBenchmarking || isChanging) throw new Error('Another model test is running')
  isBenchmarking = true
  try {
    await verifyInstalledLlm(model)
    return await benchmarkLocalLlm(model.id, runLocalLlm)
  } finally {
    // A job that is queued after the test replaces the worker by itself, and an unload would cancel it.
    if (!isActive(model)) unloadLocalLlmIfIdle()
    // Cleared even when the file check fails, so that one failed test does not block the next.
    isBenchmarking = false
  }
}

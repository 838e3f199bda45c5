/*
 * Connects pages to on-device speech recognition: managing the models, running live sessions, and
 * transcribing a finished recording. Requests are answered by the model store and the recognition
 * service, while download progress, partial text and session errors are pushed back to a page.
 * Each live session is tied to the page that started it, and that record decides where its events
 * go. A session has to be started before its events can find a page, and it is released when it
 * ends, is cancelled or fails to start.
 */
import { app, type WebContents } from 'electron'
import { errorMessage } from '../../shared/errors'
import type { LocalAsrDownloadEvent, LocalModelDescription } from '../../shared/localAsr'
import { isDevLongChunkEnabled, resolveDictationModelId, setDevLongChunkEnabled } from '../localAsr/devLongChunk'
import { runStaticHardwareCheck } from '../localAsr/hardwareCheck'
import {
  benchmarkLocalModel,
  cancelLocalAsrSession,
  endLocalAsrSession,
  ensureLocalModelLoaded,
  pushLocalAsrAudio,
  setLocalAsrListeners,
  startLocalAsrSession,
  transcribeLocalRecording,
  unloadLocalAsr,
} from '../localAsr/localAsrService'
import { DEV_LONG_CHUNK_MODEL_ID, LOCAL_MODELS, type LocalModel, requireModel } from '../localAsr/localModelCatalog'
import {
  cancelModelDownload,
  deleteModel,
  downloadModel,
  getModelStatus,
  getModelsRoot,
  isModelInstalled,
} from '../localAsr/localModelStore'
import { answer, listen, sendToPage } from '../messaging/channels'
import { createPageJobs } from '../messaging/pageJobs'
import { bytesOf } from '../utils/bytesOf'

export function setupLocalAsrHandlers(): void {
  setupModelChannels()
  setupRecognitionChannels()
  // Packaged builds never register this channel, so a page there gets no handler for it.
  if (!app.isPackaged) setupDevLongChunkChannel()
}

function setupModelChannels(): void {
  answer('local-asr:get-status', () => ({ models: LOCAL_MODELS.map(({ id }) => describe(requireModel(id))) }))
  answer('local-asr:download-model', ({ sender }, modelId) => download(requireModel(modelId), sender))
  answer('local-asr:cancel-download', (_event, modelId) => cancelModelDownload(requireModel(modelId).id))
  answer('local-asr:benchmark', (_event, modelId) => benchmarkLocalModel(modelId))
  answer('local-asr:delete-model', async (_event, modelId) => {
    const model = requireModel(modelId)
    // Windows cannot delete files that a process still has open.
    await unloadLocalAsr()
    await deleteModel(model.id)
    return describe(model)
  })
}

function describe(model: LocalModel): LocalModelDescription {
  const { id, label, kind, archiveSizeBytes, installedSizeBytes, languages, license } = model
  const status = getModelStatus(model)
  const hardware = runStaticHardwareCheck(model, getModelsRoot())
  return { id, label, kind, archiveSizeBytes, installedSizeBytes, languages, license, status, hardware }
}

/**
 * Progress goes to the page that asked, through the same reporter that the store calls while it
 * downloads. The answer itself is the model's description, read again once the download is over.
 */
async function download(model: LocalModel, page: WebContents): Promise<LocalModelDescription> {
  const report = (event: LocalAsrDownloadEvent) => sendToPage(page, 'local-asr:download-progress', event)
  try {
    // The download resolves to an event as well, and that one is sent last, after the progress
    // events.
    report(await downloadModel(model.id, report))
    return describe(model)
  } catch (error) {
    const failure = { id: model.id, message: errorMessage(error) }
    console.warn('[localAsr] model download failed', failure)
    // The page hears of a failure twice: as an event on the progress channel, and through the
    // rethrow as the rejection of its request.
    report({ ...failure, state: 'error' })
    throw error
  }
}

function setupRecognitionChannels(): void {
  // A session that nobody ends would keep the model in memory, and recordings and a changed glossary waiting.
  const sessions = createPageJobs(cancelLocalAsrSession)
  // Events carry only a session id, so the page is looked up at the moment of sending. This is why
  // a session must stay registered for as long as it can still report something.
  setLocalAsrListeners({
    partial: (partial) => sendToPage(sessions.ownerOf(partial.sessionId), 'local-asr:partial', partial),
    sessionError: (failure) => sendToPage(sessions.ownerOf(failure.sessionId), 'local-asr:session-error', failure),
  })

  answer('local-asr:preload', (_event, modelId, glossaryTerms) =>
    ensureLocalModelLoaded(resolveDictationModelId(modelId), glossaryTerms),
  )
  // The reply does not wait for the unload to finish.
  answer('local-asr:unload', () => void unloadLocalAsr())

  answer('local-asr:start-session', async ({ sender }, session) => {
    if (!session?.sessionId) throw new Error('sessionId is required')
    const sessionId = String(session.sessionId)
    // A repeated start with an id that already has an owner keeps that owner. If the repeat then
    // fails, the catch below must not remove the registration, because it belongs to the earlier
    // start.
    const isNew = !sessions.ownerOf(sessionId)
    // Registered before the start, so that an event raised while the session is still starting
    // already finds its page.
    if (isNew) sessions.add(sessionId, sender)
    try {
      // The id and the model come after the spread, so they override whatever the page sent under
      // those names. The await keeps a rejected start inside this try.
      return await startLocalAsrSession({ ...session, sessionId, modelId: resolveDictationModelId() })
    } catch (error) {
      if (isNew) sessions.delete(sessionId)
      throw error
    }
  })
  listen('local-asr:audio', (_event, sessionId, pcm) => {
    const bytes = bytesOf(pcm)
    // Audio that cannot be read as bytes is dropped silently, since a listener has no reply in
    // which to report it. The recording channel below throws instead.
    if (bytes) pushLocalAsrAudio(String(sessionId), bytes)
  })
  // The owner is removed only once the end has settled, so text that arrives during the final
  // stretch still reaches the page. It is removed after a failed end too.
  answer('local-asr:end-session', (_event, sessionId) =>
    endLocalAsrSession(String(sessionId)).finally(() => sessions.delete(String(sessionId))),
  )
  listen('local-asr:cancel-session', (_event, sessionId) => {
    cancelLocalAsrSession(String(sessionId))
    sessions.delete(String(sessionId))
  })

  answer('local-asr:transcribe-recording', (_event, recording) => {
    const pcm = bytesOf(recording?.pcm)
    if (!pcm) throw new Error('pcm must be a byte buffer')
    return transcribeLocalRecording({ ...recording, pcm, modelId: resolveDictationModelId() })
  })
}

function setupDevLongChunkChannel(): void {
  // Any action other than these three changes nothing and just reads the current state.
  answer('local-asr:dev-long-chunk', async (_event, action) => {
    const model = requireModel(DEV_LONG_CHUNK_MODEL_ID)
    if (action === 'download') await downloadModel(model.id)
    // Enabling is ignored while the model is not installed; the page learns this from the returned
    // state, not from an error.
    if (action === 'enable' && isModelInstalled(model)) setDevLongChunkEnabled(true)
    if (action === 'disable') setDevLongChunkEnabled(false)
    return { enabled: isDevLongChunkEnabled(), state: getModelStatus(model).state }
  })
}

/** A short-lived process that unpacks a model's archive, which keeps a processor busy for up to a minute. */
import { connectToMainProcess } from '../workers/mainProcess'
import { unpackArchive } from './worker/unpackArchive'

export interface UnpackProtocol {
  requests: { unpack: { fields: { archive: string; folder: string }; answer: undefined } }
  notices: never
  events: never
}

const main = connectToMainProcess<UnpackProtocol>()

main.onMessage(({ requestId, archive, folder }) => {
  void main.answer(requestId, () => unpackArchive(archive, folder))
})

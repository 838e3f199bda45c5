/** The pure core of Ask in Local mode: route what the user asked, build the model's request, finish its answer. */
export { finishActionResult, type LocalActionResult } from './finishResult'
export { buildActionRequest, buildLocalChatRequest } from './requests'
export {
  ACTIONS,
  getLocalActionQuestion,
  type LocalActionInput,
  type LocalActionRoute,
  MAX_COMMAND_CHARS,
  MAX_SELECTION_CHARS,
  routeAction,
} from './route'

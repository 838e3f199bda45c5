/** All dialogs share one layer, so that the one opened last lies on top. Only that one can be used. */
const layer = 'z-1500'

export const dialogOverlayClasses = `fixed inset-0 ${layer} bg-black/50`

/** A panel centred in the window, whatever its height. */
export const dialogPanelClasses = `fixed inset-0 ${layer} m-auto grid h-fit max-h-[calc(100dvh-2rem)] w-[calc(100vw-2rem)] gap-5 overflow-y-auto rounded-2xl border bg-surface p-6 shadow-2xl shadow-black/20`

/** On a narrow window the primary button, which comes last, is shown on top. */
export const dialogFooterClasses = 'flex flex-col-reverse gap-2 sm:flex-row sm:justify-end'

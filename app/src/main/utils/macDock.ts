import path from 'node:path'
import { app } from 'electron'

/** macOS only: an unpackaged run would show the runtime's own icon. */
export function showDockIcon(): void {
  if (process.platform !== 'darwin') return
  // Electron cannot read the bundle's .icns file.
  const icon = path.join(app.getAppPath(), 'assets/Vudedir_logo.png')
  console.log('[Dock] Setting dock icon from:', icon)
  try {
    app.dock?.setIcon(icon)
  } catch (error) {
    console.error('[Dock] Failed to set dock icon:', error)
  }
  app.dock?.show().catch((error) => console.warn('macDock: failed to restore dock icon', error))
}

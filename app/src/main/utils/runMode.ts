import { app } from 'electron'

/** Whether the process was started for development; a packaged application can be, too. */
export const isDevelopmentMode = () => process.env.NODE_ENV === 'development'

/** Whether the pages come from this machine's development server. An installed application shows only its own files. */
export const usesDevelopmentServer = () => !app.isPackaged && isDevelopmentMode()

export const DEVELOPMENT_SERVER = 'http://localhost:3000'

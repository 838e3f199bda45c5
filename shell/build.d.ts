/** Injected by the build: the Electron version that the shell is typed against. */
declare const __ELECTRON_VERSION__: string

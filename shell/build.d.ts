/** Put in by the build: the version whose interface the shell is typed against. */
declare const __ELECTRON_VERSION__: string

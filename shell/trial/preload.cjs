/**
 * Gives the page a `bridge` object that forwards to Electron's IPC and file functions; `on` drops
 * the event object and passes only the values.
 */
const { contextBridge, ipcRenderer, webUtils } = require('electron')

contextBridge.exposeInMainWorld('bridge', {
  invoke: (...values) => ipcRenderer.invoke(...values),
  send: (...values) => ipcRenderer.send(...values),
  sendSync: (...values) => ipcRenderer.sendSync(...values),
  on: (channel, callback) => ipcRenderer.on(channel, (_event, ...values) => callback(...values)),
  getPath: (file) => webUtils.getPathForFile(file),
  unknownMember: () => ipcRenderer.sendToHost('x'),
})

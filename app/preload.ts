import { contextBridge } from 'electron'

contextBridge.exposeInMainWorld('VudedirConfig', {})

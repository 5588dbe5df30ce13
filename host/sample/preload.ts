import { contextBridge, ipcRenderer } from 'electron'

/** In scope because this script runs inside the runtime's wrapper. Tests use it to try connecting to the core. */
declare const hostConfig: { server: string; secret: string }

contextBridge.exposeInMainWorld('bridge', {
  start: ipcRenderer.sendSync('start-values'),
  echo: (value: unknown) => ipcRenderer.invoke('echo', value),
  fail: () => ipcRenderer.invoke('fail'),
  openPort: () => ipcRenderer.send('open-port'),
  origin: window.location.origin,
  door: { server: hostConfig.server, secret: hostConfig.secret },
})
ipcRenderer.on('port', (event) => window.postMessage('port', window.location.origin, event.ports))

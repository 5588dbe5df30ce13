import { contextBridge, ipcRenderer } from 'electron'

/** In reach because this script runs inside the runtime's own; the tests use it to knock at the core's door. */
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

// The whole application, which sends its first page a route as soon as the bridge stands, long before any page script
// can subscribe, and prints what the page answers.
import { createRequire } from 'node:module'

await import('../../scripts/app.mjs')
const { ipcMain } = createRequire(import.meta.url)('electron')

// The bridge's question while it starts.
ipcMain.once('platform:start-reads', ({ sender }) => {
  setImmediate(() => sender.send('platform:deepLink:navigate', '/auth?early=1', 'request-1'))
})
ipcMain.on('platform:deepLink:navigateResult', (_, receipt) => process.stdout.write(`${JSON.stringify(receipt)}\n`))

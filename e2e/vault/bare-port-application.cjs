// The least that can store frames from a page: a port, and a receiver that only writes and flushes.
const { open } = require('node:fs/promises')
const path = require('node:path')
const { app, BrowserWindow, MessageChannelMain } = require('electron')

app.whenReady().then(async () => {
  const file = await open(path.join(process.env.XDG_CONFIG_HOME, 'frames.bin'), 'w')
  const window = new BrowserWindow({ webPreferences: { preload: path.join(__dirname, 'bare-port-preload.cjs') } })
  await window.loadURL(process.env.BARE_PAGE_URL)

  const { port1, port2 } = new MessageChannelMain()
  let queue = Promise.resolve()
  port1.on('message', ({ data }) => {
    queue = queue.then(async () => {
      if (data.type === 'write') await file.write(new Uint8Array(data.buffer), { position: data.offset })
      else port1.postMessage(await file.sync())
    })
  })
  port1.start()
  window.webContents.postMessage('port', null, [port2])
  process.stdout.write('ready\n')
})

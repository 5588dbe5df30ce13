// The least that an application can be: what the runtime itself costs.
const { app, BrowserWindow } = require('electron')

app.whenReady().then(() => {
  const window = new BrowserWindow({ width: 1200, height: 800, show: false })
  window.once('ready-to-show', () => {
    window.show()
    process.stdout.write('ready\n')
  })
  window.loadURL('data:text/html,<p>blank</p>')
})

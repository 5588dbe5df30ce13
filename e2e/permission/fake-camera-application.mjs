// The whole application in a browser with a camera that shows a test picture.
import { createRequire } from 'node:module'

await import('../../scripts/app.mjs')
createRequire(import.meta.url)('electron').app.commandLine.appendSwitch('use-fake-device-for-media-stream')

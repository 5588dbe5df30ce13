// Counts the frames that come through a port, and answers when the last one is there.
import type { MessagePortMain } from 'electron'

process.parentPort.on('message', ({ ports }) => {
  const [port] = ports as MessagePortMain[]
  let bytes = 0
  port?.on('message', ({ data }) => {
    if (data === 'end') port.postMessage({ bytes, pid: process.pid })
    else bytes += data.byteLength
  })
  port?.start()
})

// Counts the bytes that arrive through a port, and replies after the last frame.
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

import { zipSync } from 'fflate'
import { unpackOfficeArchive } from './office-archive'

self.onmessage = ({ data }: MessageEvent<{ bytes: ArrayBuffer; maxXmlBytes: number }>) => {
  const archive = zipSync(unpackOfficeArchive(new Uint8Array(data.bytes), data.maxXmlBytes), { level: 0 })
  self.postMessage(archive, { transfer: [archive.buffer] })
}

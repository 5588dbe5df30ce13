import { zipSync } from 'fflate'
import { unpackOfficeArchive, type XmlLimits } from './office-archive'

self.onmessage = ({ data }: MessageEvent<{ bytes: ArrayBuffer; limits: XmlLimits }>) => {
  const archive = zipSync(unpackOfficeArchive(new Uint8Array(data.bytes), data.limits), { level: 0 })
  self.postMessage(archive, { transfer: [archive.buffer] })
}

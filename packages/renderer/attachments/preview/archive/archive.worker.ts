import { repackOfficeArchive } from './office-archive'

self.onmessage = ({ data }: MessageEvent<{ bytes: ArrayBuffer; maxXmlBytes: number }>) => {
  const archive = repackOfficeArchive(new Uint8Array(data.bytes), data.maxXmlBytes)
  self.postMessage(archive, { transfer: [archive.buffer] })
}

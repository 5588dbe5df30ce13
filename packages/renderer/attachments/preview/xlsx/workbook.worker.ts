import { readSheets } from './read-sheets'

self.onmessage = ({ data }: MessageEvent<{ bytes: ArrayBuffer; url: string; locale: string }>) => {
  self.postMessage(readSheets(new Uint8Array(data.bytes), data.url, data.locale))
}

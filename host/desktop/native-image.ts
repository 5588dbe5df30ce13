import { readFileSync } from 'node:fs'
import { HostObject } from '../host-object'

interface Size {
  width: number
  height: number
}

const EMPTY: Size = { width: 0, height: 0 }

/** Images are never drawn here, so only their source and size are kept, for the record of calls. */
export class NativeImage extends HostObject {
  private isTemplate = false

  constructor(
    private readonly source: string,
    private readonly size: Size,
  ) {
    super()
  }

  isEmpty(): boolean {
    return this.size.width === 0
  }

  getSize(): Size {
    return { ...this.size }
  }

  setTemplateImage(isTemplate: boolean): void {
    this.isTemplate = isTemplate
  }

  isTemplateImage(): boolean {
    return this.isTemplate
  }

  toJSON(): object {
    return { source: this.source, ...this.size, isTemplate: this.isTemplate }
  }
}

/** Only PNG is read. Anything else gives an empty image, as unreadable data does in Electron. */
function fromPng(source: string, bytes: Buffer): NativeImage {
  const isPng = bytes.length >= 24 && bytes.toString('latin1', 1, 4) === 'PNG'
  return new NativeImage(source, isPng ? { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) } : EMPTY)
}

class NativeImageModule extends HostObject {
  createEmpty(): NativeImage {
    return new NativeImage('', EMPTY)
  }

  createFromPath(file: string): NativeImage {
    try {
      return fromPng(file, readFileSync(file))
    } catch {
      return new NativeImage(file, EMPTY)
    }
  }

  createFromBuffer(bytes: Buffer, { scaleFactor = 1 } = {}): NativeImage {
    const { width, height } = fromPng('buffer', bytes).getSize()
    return new NativeImage('buffer', { width: width / scaleFactor, height: height / scaleFactor })
  }

  createFromDataURL(url: string): NativeImage {
    return fromPng('data URL', Buffer.from(url.slice(url.indexOf(',') + 1), 'base64'))
  }
}

export const nativeImage = new NativeImageModule()

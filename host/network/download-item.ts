import { type EventEmitter, once } from 'node:events'
import { createWriteStream } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { HostEvent, HostObject } from '../host-object'

type EndState = 'completed' | 'cancelled' | 'interrupted'

/** A download that the application started with `downloadURL`. The core fetches it, not the browser. */
export class DownloadItem extends HostObject {
  private savePath = ''
  private receivedBytes = 0
  private totalBytes = 0
  private readonly urlChain: string[]
  private readonly controller = new AbortController()

  constructor(url: string) {
    super()
    this.urlChain = [url]
  }

  /** As in Electron, the download is announced once the server has answered or the request has failed. */
  async run(session: EventEmitter, page: object): Promise<void> {
    const response = await fetch(this.getURL(), { signal: this.controller.signal }).catch(() => null)
    if (response?.redirected) this.urlChain.push(response.url)
    this.totalBytes = Number(response?.headers.get('content-length') ?? 0)
    const event = new HostEvent()
    session.emit('will-download', event, this, page)
    const isRefused = event.defaultPrevented || this.controller.signal.aborted
    const state = isRefused ? 'cancelled' : await this.receive(session, response)
    this.controller.abort()
    this.emit('done', new HostEvent(), state)
  }

  getURL(): string {
    return this.urlChain.at(-1) ?? ''
  }

  getURLChain(): string[] {
    return [...this.urlChain]
  }

  setSavePath(savePath: string): void {
    this.savePath = savePath
  }

  getReceivedBytes(): number {
    return this.receivedBytes
  }

  getTotalBytes(): number {
    return this.totalBytes
  }

  cancel(): void {
    this.controller.abort()
  }

  private async receive(session: EventEmitter, response: Response | null): Promise<EndState> {
    if (!response?.ok) return 'interrupted'
    this.savePath ||= await new Promise<string>((resolve) => session.emit('-choose-save-path', resolve))
    if (this.savePath === '') return 'cancelled'
    const { signal } = this.controller
    try {
      await mkdir(path.dirname(this.savePath), { recursive: true })
      // As in Electron, a file of the same name is lost from now on.
      await pipeline(this.countBytes(response), createWriteStream(this.savePath))
      return 'completed'
    } catch {
      // Electron could resume it, so it does not end until the application cancels it.
      if (!signal.aborted) this.emit('updated', new HostEvent(), 'interrupted')
      if (!signal.aborted) await once(signal, 'abort')
      await rm(this.savePath, { force: true }).catch(() => {})
      return 'cancelled'
    }
  }

  private async *countBytes({ body }: Response): AsyncGenerator<Uint8Array> {
    const reader = body?.getReader()
    for (let piece = await reader?.read(); piece?.value !== undefined; piece = await reader?.read()) {
      this.receivedBytes += piece.value.length
      this.emit('updated', new HostEvent(), 'progressing')
      yield piece.value
    }
  }
}

import { type EventEmitter, once } from 'node:events'
import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'
import { HostEvent } from '../host-object'
import { LoadError } from './load-errors'
import { WebFrameMain } from './web-frame'

/** Tracks a page's current document and emits Electron's loading events. */
export class PageLoading {
  isLoading = false
  frame: WebFrameMain
  /** The browser shows an error page of its own. */
  private hasFailed = false
  private session: DevToolsSession | undefined
  private hasAnnouncedNavigation = false
  private loadAttempts = 0
  /** What the document still has to do before its window is ready to be shown. */
  private readonly awaited = new Set<'load' | 'paint'>()

  constructor(private readonly contents: EventEmitter & { readonly id: number }) {
    this.frame = new WebFrameMain('about:blank', 'null')
  }

  follow(session: DevToolsSession, mainFrameId: string): void {
    this.session = session
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === mainFrameId) this.setLoading(true)
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === mainFrameId) this.setLoading(false)
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id === mainFrameId) this.openDocument(frame)
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === mainFrameId) this.moveWithinDocument(url)
    })
    session.on('Page.domContentEventFired', () => this.report('dom-ready'))
    session.on('Page.loadEventFired', () => {
      this.report('did-finish-load')
      this.complete('load')
    })
    session.on('Page.lifecycleEvent', ({ frameId, name }) => {
      if (frameId === mainFrameId && name === 'firstPaint') this.complete('paint')
    })
  }

  /** Resolves when the page has loaded; rejects when loading fails or another navigation replaces it. */
  async load(session: DevToolsSession, address: string): Promise<void> {
    this.loadAttempts += 1
    const attempt = this.loadAttempts
    const finished = new AbortController()
    const loaded = Promise.race([
      once(this.contents, 'did-stop-loading', finished).then(() => true),
      once(this.contents, 'destroyed', finished).then(() => false),
    ]).catch(() => false)
    try {
      const url = runtime().addresses.toBrowser(address)
      const { errorText, loaderId } = await session.send('Page.navigate', { url })
      if (errorText !== undefined) throw new LoadError(errorText.replace('net::', ''), address)
      // Only a new document has a loader; a same-document navigation completes at once.
      const isComplete = loaderId === undefined || (await loaded)
      if (!isComplete || attempt !== this.loadAttempts) throw new LoadError('ERR_ABORTED', address)
    } finally {
      finished.abort()
    }
  }

  announceNavigation(url: string, isSameDocument = false): void {
    if (!isSameDocument) this.hasAnnouncedNavigation = true
    const { id } = this.contents
    const event = new HostEvent({ url, isSameDocument, isMainFrame: true, frame: this.frame })
    this.contents.emit('did-start-navigation', event, url, isSameDocument, true, id, id)
  }

  /** As a rule, the first paint is reported after the load. */
  private complete(step: 'load' | 'paint'): void {
    if (this.awaited.delete(step) && this.awaited.size === 0) this.report('-first-paint')
  }

  private setLoading(isLoading: boolean): void {
    this.isLoading = isLoading
    this.contents.emit(isLoading ? 'did-start-loading' : 'did-stop-loading')
  }

  private openDocument({ url, urlFragment = '', unreachableUrl, securityOrigin }: Protocol.Page.Frame): void {
    const address = runtime().addresses.toApplication(unreachableUrl ?? url + urlFragment)
    // A document that needs no request, such as a data URL, has not been announced yet.
    if (!this.hasAnnouncedNavigation && !address.startsWith('about:blank')) this.announceNavigation(address)
    this.hasAnnouncedNavigation = false
    this.frame = new WebFrameMain(address, securityOrigin, this.session)
    this.awaited.add('load').add('paint')
    this.hasFailed = unreachableUrl !== undefined
    if (this.hasFailed) void this.reportFailure(address)
    else this.contents.emit('did-navigate', new HostEvent(), address, 200, 'OK')
  }

  private moveWithinDocument(url: string): void {
    const { id } = this.contents
    const address = runtime().addresses.toApplication(url)
    this.announceNavigation(address, true)
    this.frame.url = address
    this.contents.emit('did-navigate-in-page', new HostEvent(), this.frame.url, true, id, id)
  }

  /** Reads the error code from the browser's error page. */
  private async reportFailure(address: string): Promise<void> {
    const { id } = this.contents
    const code = await this.session?.evaluate('globalThis.loadTimeDataRaw?.errorCode').catch(() => undefined)
    const error = new LoadError(String(code ?? 'ERR_FAILED'), address)
    this.contents.emit('did-fail-load', new HostEvent(), error.errno, error.code, address, true, id, id)
  }

  private report(event: string): void {
    if (!this.isEmpty()) this.contents.emit(event, new HostEvent())
  }

  /** The page is blank or the browser's error page. */
  private isEmpty(): boolean {
    return this.hasFailed || this.frame.url === 'about:blank'
  }
}

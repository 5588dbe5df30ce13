// The "x11" package has no types. These cover the parts that the helpers use.
declare module 'x11' {
  /** Returns whether the error was handled; an unhandled one is emitted as the client's "error" event. */
  type Done<Reply> = (error: Error | null | undefined, reply: Reply) => boolean | undefined

  interface XEvent {
    readonly name: string
    readonly type: number
    readonly wid: number
    readonly time: number
    readonly [field: string]: unknown
  }

  interface XProperty {
    readonly type: number
    readonly format: number
    readonly data: Buffer
  }

  interface XInput {
    readonly AllMasterDevices: number
    readonly EventMask: { readonly RawKeyPress: number; readonly RawKeyRelease: number }
    XISelectEvents(window: number, masks: { readonly deviceId: number; readonly mask: number }): void
  }

  interface XTest {
    readonly KeyPress: number
    readonly KeyRelease: number
    FakeInput(type: number, keycode: number, time: number, window: number, x: number, y: number): void
  }

  interface XFixes {
    readonly firstEvent: number
    SelectSelectionInput(window: number, selection: number, eventMask: number): void
  }

  interface XResources {
    readonly ClientIdMask: { readonly LocalClientPID: number }
    /** With 0 for a client, of all of them. */
    QueryClientIds(
      clients: readonly { readonly client: number; readonly mask: number }[],
      done: Done<readonly { readonly client: number; readonly value: readonly number[] }[]>,
    ): void
  }

  interface XClient {
    readonly display: XDisplay
    on(event: 'event', listener: (event: XEvent) => void): this
    on(event: 'error', listener: (error: Error) => void): this
    on(event: 'end', listener: () => void): this
    require(extension: 'xinput', done: Done<XInput>): void
    require(extension: 'xtest', done: Done<XTest>): void
    require(extension: 'fixes', done: Done<XFixes>): void
    require(extension: 'res', done: Done<XResources>): void
    terminate(): void

    AllocID(): number
    InternAtom(onlyIfExists: boolean, name: string, done: Done<number>): void
    CreateWindow(
      id: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      windowClass: number,
      visual: number,
      values: { readonly eventMask?: number },
    ): void
    ChangeWindowAttributes(window: number, values: { readonly eventMask: number }): void
    GetProperty(
      remove: 0 | 1,
      window: number,
      property: number,
      type: number,
      offset: number,
      length: number,
      done: Done<XProperty>,
    ): void
    ChangeProperty(
      mode: number,
      window: number,
      property: number,
      type: number,
      format: number,
      data: Buffer | readonly number[],
    ): void
    SetSelectionOwner(owner: number, selection: number, time?: number): void
    GetSelectionOwner(selection: number, done: Done<number>): void
    ConvertSelection(requestor: number, selection: number, target: number, property: number, time?: number): void
    SendEvent(window: number, propagate: 0 | 1, eventMask: number, event: Readonly<Record<string, unknown>>): void
    GetInputFocus(done: Done<{ readonly focus: number }>): void
    GetGeometry(window: number, done: Done<{ readonly width: number; readonly height: number }>): void
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      done: Done<{ readonly destX: number; readonly destY: number }>,
    ): void
    QueryKeymap(done: Done<Buffer>): void
    GetKeyboardMapping(first: number, count: number, done: Done<readonly (readonly number[])[]>): void
    GetModifierMapping(done: Done<readonly (readonly number[])[]>): void
    GrabKey(
      window: number,
      ownerEvents: 0 | 1,
      modifiers: number,
      keycode: number,
      pointerMode: number,
      keyboardMode: number,
    ): void
    UngrabKey(window: number, keycode: number, modifiers: number): void
    GrabKeyboard(
      window: number,
      ownerEvents: 0 | 1,
      time: number,
      pointerMode: number,
      keyboardMode: number,
      done: Done<number>,
    ): void
    UngrabKeyboard(time: number): void
    AllowEvents(mode: number, time: number): void
    GrabServer(): void
    UngrabServer(): void
  }

  interface XDisplay {
    readonly client: XClient
    readonly screen: readonly { readonly root: number }[]
    readonly resource_mask: number
    readonly min_keycode: number
    readonly max_keycode: number
  }

  const x11: {
    createClient(options: { readonly display: string; readonly shm: false }, done: Done<XDisplay>): XClient
    readonly eventMask: { readonly PropertyChange: number; readonly SubstructureNotify: number }
    readonly keySyms: Readonly<Record<string, { readonly code: number }>>
  }
  export default x11
  export type { Done, XClient, XDisplay, XEvent, XFixes, XInput, XProperty, XResources, XTest }
}

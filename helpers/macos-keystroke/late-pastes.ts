import x11 from 'x11'
import { type Display, readAtoms } from '../lib/x11/display'
import { readFrontWindow } from '../lib/x11/front-window'
import { followShortcuts, PASTE_SHORTCUTS } from './clipboard-shortcuts'
import type { SelectionOwner } from './selection-owner'

/** The window of a program that has not come to our paste shortcut, and what it would paste. */
export interface LatePaste {
  readonly window: number
  readonly selections: readonly number[]
}

export interface LatePastes {
  /**
   * A busy page can come to our shortcut minutes later, when the user's own content is on the clipboard again. So the
   * program gets that only when somebody orders a paste there, until it has come.
   */
  expect(paste: LatePaste): Promise<void>
  expected(): readonly LatePaste[]
}

interface ExpectedPaste extends LatePaste {
  owns(window: number): boolean
  /** After somebody has ordered a paste there, until when requests belong to that. */
  allowedUntil: number
  /** Once it has come to our shortcut, until when its requests belong to that. */
  refusedUntil: number
}

/** A program makes several requests for one paste. On a busy machine almost half a second can pass in between. */
const QUIET_MS = 500
const MENUS = ['_NET_WM_WINDOW_TYPE_MENU', '_NET_WM_WINDOW_TYPE_POPUP_MENU', '_NET_WM_WINDOW_TYPE_DROPDOWN_MENU']

export async function createLatePastes(display: Display, owner: SelectionOwner): Promise<LatePastes> {
  const { client, root } = display
  const [{ _NET_WM_WINDOW_TYPE: windowType }, menuTypes] = await Promise.all([
    readAtoms(display, ['_NET_WM_WINDOW_TYPE']),
    readAtoms(display, MENUS).then(Object.values<number>),
  ])
  let expected: ExpectedPaste[] = []
  let openMenu = 0
  /** Ends when it is known in which program the last paste shortcut was pressed. */
  let ordered = Promise.resolve()

  function allow(window: number | null, untilMs: number): void {
    for (const paste of expected) if (window !== null && paste.owns(window)) paste.allowedUntil = untilMs
  }

  await followShortcuts(display, PASTE_SHORTCUTS, () => {
    if (expected.length === 0) return
    ordered = readFrontWindow(display).then(
      (window) => allow(window, Infinity),
      () => {},
    )
  })

  async function noticeMenu(window: number): Promise<void> {
    const { data } = await display.readProperty(window, windowType)
    if (data.length < 4 || !menuTypes.includes(data.readUInt32LE(0))) return
    openMenu = window
    allow(window, Infinity)
  }

  display.onEvent(({ name, wid }) => {
    if (name === 'MapNotify' && expected.some(({ owns }) => owns(wid))) noticeMenu(wid).catch(() => {})
    if (name === 'UnmapNotify' && wid === openMenu) allow(wid, performance.now() + QUIET_MS)
  })

  owner.refuse(async (requestor, selection) => {
    await ordered
    const paste = expected.find(({ owns, selections }) => owns(requestor) && selections.includes(selection))
    const now = performance.now()
    if (!paste) return false
    if (now < paste.allowedUntil) {
      paste.allowedUntil = now + QUIET_MS
      return false
    }
    if (now < paste.refusedUntil) {
      paste.refusedUntil = now + QUIET_MS
      return true
    }
    expected = expected.filter((other) => other !== paste)
    return false
  })

  return {
    async expect(paste) {
      client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify })
      const owns = await display.readProgram(paste.window)
      expected = expected.filter((other) => !other.owns(paste.window))
      expected.push({ ...paste, owns, allowedUntil: 0, refusedUntil: Infinity })
    },
    expected: () => expected.map(({ window, selections }) => ({ window, selections })),
  }
}

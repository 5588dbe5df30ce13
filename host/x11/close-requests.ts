import x11, { type XDisplay, type XRecord } from 'x11'
import { ask, type X11Display } from './display'

const CLIENT_MESSAGE = 33
const EVENT_BYTES = 32
/** Where a client message has its window, its type and its first value. */
const FIELDS = { window: 4, type: 8, value: 12 }

/**
 * Reports the browser's windows that the user asks to close, by the title bar or by a key of the window manager. The
 * browser itself tells nobody before the page has answered.
 */
export async function followCloseRequests(
  display: X11Display,
  browserConnections: ReadonlySet<number>,
  onRequest: (window: number) => void,
): Promise<void> {
  const [protocols, deleteWindow] = await Promise.all([display.atom('WM_PROTOCOLS'), display.atom('WM_DELETE_WINDOW')])
  // The server's reports need a connection of their own.
  const { client } = await ask<XDisplay>((done) => x11.createClient({ shm: false }, done))
  client.on('error', () => {})
  const record = await ask<XRecord>((done) => client.require('record', done))
  const context = client.AllocID()
  const deliveredEvents = { first: CLIENT_MESSAGE, last: CLIENT_MESSAGE }
  record.CreateContext(context, 0, [...browserConnections], [{ deliveredEvents }])
  record.EnableContext(
    context,
    ({ category, data }) => {
      if (category !== record.Category.FromServer) return
      for (let start = 0; start + EVENT_BYTES <= data.length; start += EVENT_BYTES) {
        const read = (field: keyof typeof FIELDS) => data.readUInt32LE(start + FIELDS[field])
        if (read('type') === protocols && read('value') === deleteWindow) onRequest(read('window'))
      }
    },
    () => true,
  )
}

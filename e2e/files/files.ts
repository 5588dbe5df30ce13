import { mkdir, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Locator, Page } from 'playwright-core'
import type { Backend } from '../lib/backend'
import type { LaunchedApp } from '../lib/test'
import { addNote, post, titleField } from '../note/note-page'

export type Files = Readonly<Record<string, string | Uint8Array>>

export const strip = (page: Page): Locator => page.getByRole('region', { name: 'Attachments' })
export const card = (page: Page, name: string): Locator => strip(page).locator('button[data-url]', { hasText: name })
export const preview = (page: Page, name: string): Locator => page.getByRole('region', { name: `Preview: ${name}` })

/** Adds a note with attachments as another device would. A file's id is its name. */
export async function addNoteWithFiles(backend: Backend, account: string, noteId: string, files: Files): Promise<void> {
  const uploads = Object.entries(files).map(async ([name, content]) => {
    const type = /\.(png|svg)$/.test(name) ? 'image' : 'document'
    const mimeType = { '.html': 'text/html', '.svg': 'image/svg+xml' }[path.extname(name)]
    const form = new FormData()
    form.append('type', type)
    form.append('fileId', name)
    form.append('file', new Blob([Buffer.from(content)], { type: mimeType }), name)
    await fetch(`${backend.apiUrl}/file/upload`, {
      method: 'POST',
      headers: { 'x-access-token': `dev-${account}`, connection: 'close' },
      body: form,
    })
    return { fileId: name, type }
  })
  const [fileParams] = await Promise.all([
    Promise.all(uploads),
    addNote(backend, account, noteId, ['Papers for the mill']),
  ])
  await post(backend, account, '/note/attachment/add', { noteId, source: 'phone', fileParams })
}

export async function openNote(app: LaunchedApp, noteId: string): Promise<void> {
  await app.navigate(`/boards/${noteId}`)
  await titleField(app.page).waitFor()
}

/** Writes the files where they are deleted with the application's data, and returns their paths. */
export async function writeFiles({ configFolder }: LaunchedApp, files: Files): Promise<string[]> {
  const folder = path.join(configFolder, 'dropped')
  await mkdir(folder, { recursive: true })
  return Promise.all(
    Object.entries(files).map(async ([name, content]) => {
      await mkdir(path.dirname(path.join(folder, name)), { recursive: true })
      await writeFile(path.join(folder, name), content)
      return path.join(folder, name)
    }),
  )
}

/** Drags files from the desktop to the middle of an element and holds them there. */
export async function dragFiles(target: Locator, files: string[]) {
  const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {}
  const session = await target.page().context().newCDPSession(target.page())
  const event = { x: x + width / 2, y: y + height / 2, data: { items: [], files, dragOperationsMask: 1 } }
  const send = async (type: 'dragEnter' | 'dragOver' | 'drop' | 'dragCancel') =>
    void (await session.send('Input.dispatchDragEvent', { type, ...event }))
  await send('dragEnter')
  await send('dragOver')
  return { drop: () => send('drop'), move: () => send('dragOver') }
}

export async function dropFiles(target: Locator, files: string[]): Promise<void> {
  await (await dragFiles(target, files)).drop()
}

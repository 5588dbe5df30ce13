import { randomUUID } from 'node:crypto'
import { getFileUrls, uploadFile } from '#shared/backend-api/files'
import type { BackendServices } from '../area'
import type { CallRoutes } from '../http/call-routes'

export function addFileCalls(routes: CallRoutes, { files }: Pick<BackendServices, 'files'>): void {
  routes.answer(uploadFile, ({ account, form, file }) => {
    const fileId = form.fileId ?? randomUUID().replaceAll('-', '')
    if (account.data.files[fileId] === undefined) {
      files.keep(account, fileId, form.type, file)
    } else {
      files.noteUse(account, fileId)
    }
    return { fileId, fileUrl: files.urlOf(account, fileId), ...(form.type === 'avatar' && { fileKey: fileId }) }
  })

  routes.read(getFileUrls, ({ account, body }) => {
    const expireTime = files.nextExpiry()
    const known = body.fileIds.filter((fileId) => account.data.files[fileId] !== undefined)
    for (const fileId of known) files.noteUse(account, fileId)
    return { list: known.map((fileId) => ({ fileId, url: files.urlOf(account, fileId, expireTime) })), expireTime }
  })
}

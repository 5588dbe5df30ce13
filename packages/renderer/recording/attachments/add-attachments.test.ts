import { expect, it, vi } from 'vitest'
import { toastApi } from '#renderer/ui/toast-api'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { addAttachments } from './add-attachments'

it('attaches only files that can be read', async () => {
  const told = vi.spyOn(toastApi, 'error')
  const added: string[] = []
  const recording = {
    getSnapshot: () => ({ content: { assets: [] } }),
    addAsset: ({ name }: File) => added.push(name),
  } as unknown as LocalRecordingHandle
  const offline = new File(['x'], 'offline.pdf')
  offline.slice = () => Object.assign(new Blob(), { arrayBuffer: () => Promise.reject(new Error('Unreadable')) })

  await addAttachments(recording, [offline, new File(['x'], 'plan.pdf')])

  expect(added).toEqual(['plan.pdf'])
  expect(told).toHaveBeenCalledOnce()
})

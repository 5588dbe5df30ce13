// Runs in the extension's worker, where the runtime can call the browser's own functions for windows and tabs.
const report = (event, value) => globalThis.reportToHost?.(JSON.stringify({ event, value }))

chrome.windows.onBoundsChanged.addListener((window) => report('bounds', window))
chrome.tabs.onUpdated.addListener((_, { title }, { windowId }) => {
  if (title !== undefined) report('title', { id: windowId, title })
})
chrome.tabs.onZoomChange.addListener(async ({ tabId, newZoomFactor }) => {
  const { windowId } = await chrome.tabs.get(tabId)
  report('zoom', { id: windowId, zoomFactor: newZoomFactor })
})
chrome.notifications.onClicked.addListener((id) => {
  report('notification-clicked', id)
  chrome.notifications.clear(id)
})
chrome.notifications.onClosed.addListener((id, byUser) =>
  report(byUser ? 'notification-closed' : 'notification-expired', id),
)
chrome.system.display.onDisplayChanged.addListener(() => report('displays'))

/** Returns the path chosen in the system's save dialog, or '' when cancelled. No file is written. */
globalThis.chooseSavePath = async (download) => {
  await chrome.downloads.setUiOptions({ enabled: false })
  try {
    const id = await chrome.downloads.download({ ...download, saveAs: true })
    const filePath = await new Promise((resolve) => {
      async function check() {
        const [item] = await chrome.downloads.search({ id })
        if (item?.state === 'in_progress' && item.filename === '') return
        chrome.downloads.onChanged.removeListener(check)
        resolve(item?.state === 'in_progress' ? item.filename : '')
      }
      chrome.downloads.onChanged.addListener(check)
      void check()
    })
    await chrome.downloads.cancel(id)
    await chrome.downloads.erase({ id })
    return filePath
  } catch (error) {
    if (/cancel/i.test(error.message)) return ''
    throw error
  } finally {
    await chrome.downloads.setUiOptions({ enabled: true })
  }
}

const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })

async function readPixels(png) {
  const picture = await createImageBitmap(new Blob([Uint8Array.fromBase64(png)]))
  const { width, height } = picture
  Object.assign(canvas.canvas, { width, height })
  canvas.drawImage(picture, 0, 0)
  picture.close()
  return canvas.getImageData(0, 0, width, height)
}

/**
 * Returns the parts of a picture with at least this alpha as rectangles, joining rows with the same runs. The outline
 * is one pixel wider on each side, where the page's backdrop shows as an edge.
 */
globalThis.readOutline = async (png, minimumAlpha) => {
  const { data, width, height } = await readPixels(png)
  const isOpaque = (x, y) => x >= 0 && x < width && data[(y * width + x) * 4 + 3] >= minimumAlpha
  const isDrawn = (x, y) =>
    isOpaque(x, y) || isOpaque(x - 1, y) || isOpaque(x + 1, y) || isOpaque(x, y - 1) || isOpaque(x, y + 1)

  const outline = []
  let open = []
  for (let y = 0; y < height; y++) {
    const runs = []
    for (let x = 0; x < width; x++) {
      if (!isDrawn(x, y)) continue
      const start = x
      while (x < width && isDrawn(x, y)) x++
      runs.push(open.find((run) => run[0] === start && run[2] === x - start) ?? [start, y, x - start, 0])
    }
    for (const run of runs) run[3]++
    outline.push(...open.filter((run) => !runs.includes(run)))
    open = runs
  }
  return [...outline, ...open]
}

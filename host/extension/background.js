// The runtime calls the browser's window functions in this worker, and hears here what the user does with windows.
const FOCUS_SETTLES_MS = 100

const report = (event, value) => globalThis.reportToHost?.(JSON.stringify({ event, value }))

chrome.windows.onFocusChanged.addListener(async (id) => {
  if (id !== chrome.windows.WINDOW_ID_NONE) return report('focus', id)
  // While the focus moves between two windows, none has it for a moment.
  await new Promise((resolve) => setTimeout(resolve, FOCUS_SETTLES_MS))
  const windows = await chrome.windows.getAll()
  report('focus', windows.find(({ focused }) => focused)?.id ?? chrome.windows.WINDOW_ID_NONE)
})
chrome.windows.onBoundsChanged.addListener((window) => report('bounds', window))
chrome.tabs.onZoomChange.addListener(({ tabId, newZoomFactor }) => report('zoom', { tabId, zoomFactor: newZoomFactor }))
chrome.system.display.onDisplayChanged.addListener(() => report('displays'))

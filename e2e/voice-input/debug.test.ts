import { execFileSync } from 'node:child_process'
import { afterAll, beforeAll, test } from 'vitest'
import { openVoiceDesktop, type VoiceDesktop } from './voice-desktop'
let voice: VoiceDesktop
const sleep = (ms: number) => new Promise((r) => setTimeout(r, ms))
const shot = (name: string) => execFileSync('import', ['-window', 'root', `/tmp/assembly/${name}.png`], { env: voice.desktop.env })
beforeAll(async () => { voice = await openVoiceDesktop() })
afterAll(() => voice?.close())
test('x', async () => {
  const { desktop, main, hud } = voice
  await main.evaluate(() => { (window as any).seen = []; window.__TESSALOOM__.voiceInput.onSnapshot((s) => { const t = `${s.sessionKind} ${s.hud.visible} v${s.hud.presentationVersion} cancel=${s.hud.showCancel} ${s.toast?.kind} ${s.popup.visible}`; const w = (window as any).seen; if (w.at(-1) !== t) w.push(t) }) })
  await hud.evaluate(() => { (window as any).seen = []; document.addEventListener('mousemove', (e) => (window as any).seen.push([e.clientX, e.clientY])); document.addEventListener('mousedown', (e) => (window as any).seen.push(['down', e.clientX, e.clientY])) })
  await voice.pressFn()
  await sleep(500)
  await desktop.xdotool('key', 'space')
  await sleep(300)
  await voice.releaseFn()
  await sleep(300)
  shot('a')
  const cancel = hud.getByRole('button', { name: 'Cancel' })
  console.log(await cancel.boundingBox(), await hud.evaluate(() => ({ x: screenX, y: screenY, w: innerWidth, h: innerHeight, ow: outerWidth, oh: outerHeight })))
  await voice.click(cancel)
  await sleep(500)
  shot('b')
  console.log(await desktop.xdotool('getmouselocation'))
  console.log(await hud.evaluate(() => (window as any).seen.slice(-5)))
  await voice.pressFn()
  await voice.releaseFn()
  await sleep(1500)
  console.log(await main.evaluate(() => (window as any).seen))
  console.log(voice.application.output().slice(-1500))
})

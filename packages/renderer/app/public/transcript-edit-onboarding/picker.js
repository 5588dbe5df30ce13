import { mountMock } from './mock.js'
import { VARIANTS } from './variants.js'

const stage = document.querySelector('#stage')
const highlight = document.querySelector('#highlight')
const buttons = [...document.querySelectorAll('[data-variant]')]
let current = 0
let frame = 0

function moveHighlight() {
  highlight.style.width = `${buttons[current].offsetWidth}px`
  highlight.style.translate = `${buttons[current].offsetLeft}px`
}

/** The empty frame in between lets the entrance animations run again. */
function mount() {
  stage.replaceChildren()
  cancelAnimationFrame(frame)
  frame = requestAnimationFrame(() => VARIANTS[current](mountMock(stage)))
}

function choose(index) {
  if (VARIANTS[index] === undefined) return
  current = index
  for (const button of buttons) button.setAttribute('aria-current', String(button === buttons[index]))
  moveHighlight()
  const url = new URL(location.href)
  url.searchParams.set('v', String(index + 1))
  history.replaceState(null, '', url)
  mount()
}

for (const [index, button] of buttons.entries()) button.addEventListener('click', () => choose(index))
document.querySelector('#replay').addEventListener('click', mount)
window.addEventListener('resize', moveHighlight)

document.addEventListener('keydown', ({ key, target, metaKey, ctrlKey, altKey }) => {
  if (metaKey || ctrlKey || altKey || target.isContentEditable || target.matches('input, textarea, select')) return
  if (key === 'ArrowRight') choose((current + 1) % VARIANTS.length)
  else if (key === 'ArrowLeft') choose((current + VARIANTS.length - 1) % VARIANTS.length)
  else if (key === 'r' || key === 'R') mount()
  else choose(Number(key) - 1)
})

const requested = Number(new URLSearchParams(location.search).get('v')) - 1
choose(VARIANTS[requested] ? requested : 0)
requestAnimationFrame(() => requestAnimationFrame(() => highlight.classList.add('slides')))

import { drawArrow } from './arrow.js'
import { stopPulse } from './mock.js'

/** The coach marks of a template. `data-arrow` holds an arrow's shape, delay, width and height. */
function createMarks(templateId) {
  const content = document.getElementById(templateId).content.cloneNode(true)
  for (const element of content.querySelectorAll('[data-arrow]')) {
    const [shape, ...numbers] = element.dataset.arrow.split(' ')
    element.insertAdjacentHTML('afterbegin', drawArrow(shape, ...numbers.map(Number)))
  }
  return [...content.children]
}

function dismiss(mark, ...targets) {
  mark.classList.add('callout-dismissed')
  mark.inert = true
  targets.forEach(stopPulse)
}

function onClick(button, action) {
  button.addEventListener('click', (event) => {
    event.stopPropagation()
    action()
  })
}

function dualCallout(mock) {
  const [atSpeaker, atLine] = createMarks('callouts')
  mock.speaker.after(atSpeaker)
  mock.line.after(atLine)
  mock.onMenuOpen = () => dismiss(atSpeaker, mock.speaker)
  mock.onEdit = () => dismiss(atLine, mock.line)
  onClick(atSpeaker.querySelector('button'), mock.onMenuOpen)
  onClick(atLine.querySelector('button'), mock.onEdit)
}

function relay(mock) {
  const [first, second] = createMarks('relay')
  mock.speaker.after(first)
  stopPulse(mock.line)
  mock.onSpeakerChosen = () => {
    if (!first.isConnected || first.inert) return
    first.remove()
    mock.line.after(second)
    stopPulse(mock.speaker)
    mock.line.setAttribute('data-coach-target', '')
  }
  mock.onEdit = () => dismiss(first.isConnected ? first : second, mock.line)
  onClick(first.querySelector('button'), mock.onSpeakerChosen)
  onClick(second.querySelector('button'), mock.onEdit)
}

function marginSticker(mock) {
  const [sticker] = createMarks('sticker')
  const [speakerTask, lineTask] = sticker.querySelectorAll('.task')
  mock.line.closest('section').append(sticker)
  mock.onMenuOpen = () => speakerTask.setAttribute('data-done', 'true')
  mock.onEdit = () => lineTask.setAttribute('data-done', 'true')
  onClick(speakerTask, mock.openMenu)
  onClick(lineTask, () => mock.edit(mock.line))
  onClick(sticker.querySelector('.close'), () => dismiss(sticker, mock.speaker, mock.line))
}

export const VARIANTS = [dualCallout, relay, marginSticker]

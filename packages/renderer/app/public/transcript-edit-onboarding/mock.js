const FEEDBACK_MS = 2200

const feedback = document.querySelector('#feedback')
let feedbackTimer

function showFeedback(text) {
  feedback.textContent = text
  feedback.classList.add('shown')
  clearTimeout(feedbackTimer)
  feedbackTimer = setTimeout(() => feedback.classList.remove('shown'), FEEDBACK_MS)
}

function setMenuOpen(isOpen) {
  document.querySelector('#speaker-menu')?.toggleAttribute('hidden', !isOpen)
  document.querySelector('#speaker')?.setAttribute('aria-expanded', String(isOpen))
}

// In the capture phase, so that a button that opens the menu has the last word.
document.addEventListener('click', ({ target }) => target.closest('#speaker-menu') || setMenuOpen(false), true)

export function stopPulse(element) {
  element.removeAttribute('data-coach-target')
}

/** Shows the still workspace. A variant sets the three callbacks to follow what the user does in it. */
export function mountMock(stage) {
  stage.replaceChildren(document.querySelector('#mock').content.cloneNode(true))
  const speaker = stage.querySelector('#speaker')
  const line = stage.querySelector('.line')
  const mock = { speaker, line, openMenu, edit, onMenuOpen() {}, onSpeakerChosen() {}, onEdit() {} }

  function openMenu() {
    setMenuOpen(true)
    stopPulse(speaker)
    mock.onMenuOpen()
  }

  function edit(sentence) {
    if (sentence.isContentEditable) return
    sentence.contentEditable = 'plaintext-only'
    sentence.focus()
    getSelection().collapse(sentence, sentence.childNodes.length)
    stopPulse(line)
    showFeedback('已进入转写稿原位编辑（按 Enter 或点击外部保存）')
    mock.onEdit()
  }

  speaker.addEventListener('click', openMenu)
  for (const item of stage.querySelectorAll('#speaker-menu button')) {
    item.addEventListener('click', () => {
      speaker.textContent = item.textContent
      showFeedback(`已将说话人绑定为「${item.textContent}」`)
      setMenuOpen(false)
      mock.onSpeakerChosen()
    })
  }
  for (const sentence of stage.querySelectorAll('.line')) {
    sentence.addEventListener('dblclick', () => edit(sentence))
    sentence.addEventListener('keydown', (event) => {
      if (event.isComposing || !(event.key === 'Escape' || (event.key === 'Enter' && !event.shiftKey))) return
      event.preventDefault()
      sentence.blur()
    })
    sentence.addEventListener('blur', () => {
      sentence.removeAttribute('contenteditable')
      showFeedback('转写修改已自动保存')
    })
  }
  return mock
}

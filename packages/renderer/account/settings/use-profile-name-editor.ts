import { useState } from 'react'
import { settingsNameEmpty, settingsNameTooLong } from '#renderer/messages/settings'

const MAX_NAME_LENGTH = 50

/** Returns what is wrong with the name, or the empty string. */
function validateName(name: string): string {
  if (name.trim() === '') return settingsNameEmpty()
  return [...name].length > MAX_NAME_LENGTH ? settingsNameTooLong({ max: MAX_NAME_LENGTH }) : ''
}

export function useProfileNameEditor(currentName: string, onSave: (name: string) => void) {
  const [state, setState] = useState({ isEditing: false, value: '', error: '' })
  const cancelEditing = () => setState({ ...state, isEditing: false, error: '' })
  const handleChange = (value: string) => setState({ ...state, value, error: validateName(value) })

  function save(): void {
    if (validateName(state.value) !== '') {
      handleChange(state.value)
      return
    }
    if (state.value !== currentName) onSave(state.value)
    cancelEditing()
  }

  const startEditing = () => setState({ isEditing: true, value: currentName, error: '' })
  return { ...state, startEditing, cancelEditing, handleChange, save }
}

import { useState } from 'react'
import { settingsNameEmpty, settingsNameTooLong } from '#renderer/messages/settings'

const MAX_NAME_LENGTH = 50

/** Returns what is wrong with the name, or the empty string. */
function validateName(name: string): string {
  if (name.trim() === '') return settingsNameEmpty()
  return [...name].length > MAX_NAME_LENGTH ? settingsNameTooLong({ max: MAX_NAME_LENGTH }) : ''
}

/** When `onSave` rejects, the next edit begins with the name that was refused. */
export function useProfileNameEditor(currentName: string, onSave: (name: string) => Promise<unknown>) {
  const [state, setState] = useState({ isEditing: false, value: '', error: '' })
  const [refused, setRefused] = useState<string>()
  const stopEditing = () => setState({ ...state, isEditing: false, error: '' })
  const handleChange = (value: string) => setState({ ...state, value, error: validateName(value) })

  function save(): void {
    if (validateName(state.value) !== '') {
      handleChange(state.value)
      return
    }
    setRefused(undefined)
    if (state.value !== currentName) onSave(state.value).catch(() => setRefused(state.value))
    stopEditing()
  }

  function cancelEditing(): void {
    setRefused(undefined)
    stopEditing()
  }

  const startEditing = () => setState({ isEditing: true, value: refused ?? currentName, error: '' })
  return { ...state, startEditing, cancelEditing, handleChange, save }
}

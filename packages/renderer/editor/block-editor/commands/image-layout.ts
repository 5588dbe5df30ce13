import type { Command, EditorState } from '@tiptap/pm/state'
import { isExtendedFormat } from '../../extensions/table'
import { selectedImage } from './export-block'

export type ImageAlignment = 'left' | 'center' | 'right'

export function imageAlignment(state: EditorState): ImageAlignment {
  return selectedImage(state)?.['data-align'] ?? 'left'
}

export function hasCaption(state: EditorState): boolean {
  return selectedImage(state)?.showCaption === true
}

/** The image stays selected, which it would not with the framework's own command for attributes. */
function setImageAttribute(name: string, valueIn: (state: EditorState) => unknown): Command {
  return (state, dispatch) => {
    if (!isExtendedFormat(state.schema) || selectedImage(state) === null) return false
    dispatch?.(state.tr.setNodeAttribute(state.selection.from, name, valueIn(state)))
    return true
  }
}

export function alignImage(alignment: ImageAlignment): Command {
  return setImageAttribute('data-align', () => alignment)
}

/** A hidden caption keeps its text. */
export const toggleCaption = setImageAttribute('showCaption', (state) => !hasCaption(state))

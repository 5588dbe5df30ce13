import type { Editor } from '@tiptap/core'
import * as controls from '../commands/block-controls'
import { ControlButton } from './control-views'

/** Where the selected image stands, and whether it has a caption. */
export function ImageLayoutButtons(button: { editor: Editor; hideWhenUnavailable?: boolean }) {
  return (
    <div className="block-toolbar-group">
      <ControlButton {...button} control={controls.alignLeft} />
      <ControlButton {...button} control={controls.alignCenter} />
      <ControlButton {...button} control={controls.alignRight} />
      <ControlButton {...button} control={controls.caption} />
    </div>
  )
}

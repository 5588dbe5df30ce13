import type { Editor } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import type { Glyph } from '#renderer/icons/glyph'
import * as m from '#renderer/messages/block-editor'
import * as shared from '#renderer/messages/editor'
import * as glyphs from '../../editor-glyphs'
import * as blockGlyphs from '../block-glyphs'
import * as commands from './block-commands'
import { commandControl, type EditorControl } from './editor-control'
import { copySelectedBlock, saveImage, selectedImage } from './export-block'
import { alignImage, hasCaption, type ImageAlignment, imageAlignment, toggleCaption } from './image-layout'

function holdsText({ state: { selection } }: Editor): boolean {
  return !(selection instanceof NodeSelection && selection.node.isAtom)
}

function markControl(mark: string, label: () => string, Icon: Glyph, chord?: readonly string[]): EditorControl {
  return {
    label,
    Icon,
    chord,
    canRun: (editor) => holdsText(editor) && editor.can().toggleMark(mark),
    run: (editor) => void editor.commands.toggleMark(mark),
    isActive: (editor) => editor.isActive(mark),
  }
}

export const bold = markControl('bold', shared.editorBold, glyphs.BoldGlyph, ['mod', 'b'])
export const italic = markControl('italic', shared.editorItalic, glyphs.ItalicGlyph, ['mod', 'i'])
export const underline = markControl('underline', m.blocksUnderline, blockGlyphs.UnderlineGlyph, ['mod', 'u'])
export const strike = markControl('strike', shared.editorStrike, glyphs.StrikeGlyph, ['mod', 'shift', 's'])
export const code = markControl('code', shared.editorInlineCode, glyphs.InlineCodeGlyph, ['mod', 'e'])

const linkMark = markControl('link', shared.editorLink, glyphs.LinkGlyph)

export const link: EditorControl = {
  ...linkMark,
  canRun: (editor) => (!editor.state.selection.empty || editor.isActive('link')) && linkMark.canRun(editor),
  run: (editor) => void editor.commands.requestLinkPopoverOpen(),
}

export const indent: EditorControl = {
  label: m.blocksIndent,
  Icon: blockGlyphs.IndentGlyph,
  canRun: (editor) => editor.can().indent(),
  run: (editor) => void editor.commands.indent(),
}

export const outdent: EditorControl = {
  label: m.blocksOutdent,
  Icon: blockGlyphs.OutdentGlyph,
  canRun: (editor) =>
    editor.can().outdent() &&
    commands
      .blocksAtSelection(editor.state)
      .some(({ node }) => node.attrs.indent > 0 || node.type.name.endsWith('Item')),
  run: (editor) => void editor.commands.outdent(),
}

export const moveUp: EditorControl = {
  ...commandControl(m.blocksMoveUp, blockGlyphs.ArrowUpGlyph, commands.moveBlock('up')),
  chord: ['mod', 'shift', 'ArrowUp'],
}

export const moveDown: EditorControl = {
  ...commandControl(m.blocksMoveDown, blockGlyphs.ArrowDownGlyph, commands.moveBlock('down')),
  chord: ['mod', 'shift', 'ArrowDown'],
}

export const resetFormatting: EditorControl = {
  ...commandControl(m.blocksResetFormatting, blockGlyphs.ResetGlyph, commands.resetFormatting),
  chord: ['mod', '\\'],
}

export const slashTrigger: EditorControl = {
  ...commandControl(m.blocksInsertBlock, blockGlyphs.PlusGlyph, commands.insertSlashTrigger),
  chord: ['mod', '/'],
}

export const emojiTrigger: EditorControl = {
  ...commandControl(m.blocksAddEmoji, blockGlyphs.AddEmojiGlyph, commands.insertEmojiTrigger),
  chord: ['mod', 'shift', 'e'],
}

export const duplicate: EditorControl = {
  ...commandControl(m.blocksDuplicate, glyphs.CopyGlyph, commands.duplicateSelectedBlock),
  chord: ['mod', 'd'],
}

export const remove: EditorControl = {
  ...commandControl(shared.editorDelete, glyphs.BinGlyph, commands.deleteSelectedBlock),
  chord: ['Backspace'],
  destructive: true,
}

export const copy: EditorControl = {
  label: m.blocksCopy,
  Icon: blockGlyphs.ClipboardGlyph,
  chord: ['mod', 'c'],
  canRun: ({ state }) => commands.wholeBlockAtSelection(state) !== undefined,
  run: (editor) => void copySelectedBlock(editor).catch((error) => console.warn('The block was not copied', error)),
}

export const downloadImage: EditorControl = {
  label: m.blocksSaveImage,
  Icon: blockGlyphs.DownloadGlyph,
  chord: ['mod', 'shift', 'd'],
  canRun: ({ state }) => selectedImage(state) !== null,
  run: (editor) => void saveImage(editor),
}

function alignControl(alignment: ImageAlignment, label: () => string, Icon: Glyph): EditorControl {
  return {
    ...commandControl(label, Icon, alignImage(alignment)),
    isActive: ({ state }) => imageAlignment(state) === alignment,
  }
}

export const alignLeft = alignControl('left', m.blocksAlignLeft, blockGlyphs.AlignLeftGlyph)
export const alignCenter = alignControl('center', m.blocksAlignCenter, blockGlyphs.AlignCenterGlyph)
export const alignRight = alignControl('right', m.blocksAlignRight, blockGlyphs.AlignRightGlyph)

export const caption: EditorControl = {
  ...commandControl(m.blocksCaption, blockGlyphs.CaptionGlyph, toggleCaption),
  isActive: ({ state }) => hasCaption(state),
}

import { ControlIconCheck, ControlIconLowPriority } from '#renderer/icons/control-icons'
import { InterfaceIconChatBubble, InterfaceIconNote } from '#renderer/icons/interface-icons'
import * as icons from '#renderer/icons/tool-kind-icons'

const GLYPHS = new Map([
  ['view', icons.ToolKindIconView],
  ['search', icons.ToolKindIconSearch],
  ['edit', icons.ToolKindIconEdit],
  ['globe', icons.ToolKindIconGlobe],
  ['code', icons.ToolKindIconCode],
  ['card', icons.ToolKindIconCard],
  ['file', icons.ToolKindIconFile],
  ['todo', icons.ToolKindIconTodo],
  ['weather', icons.ToolKindIconWeather],
  ['contact', icons.ToolKindIconContact],
  ['calendar', icons.ToolKindIconCalendar],
  ['note', InterfaceIconNote],
  ['chat-bubble', InterfaceIconChatBubble],
  ['done', ControlIconCheck],
  ['low-priority', ControlIconLowPriority],
])

/** A skill, and any kind that is not known, gets the generic tool glyph. */
export function toolKindIcon(kind = '') {
  const Glyph = GLYPHS.get(kind) ?? icons.ToolKindIconSkill
  return <Glyph />
}

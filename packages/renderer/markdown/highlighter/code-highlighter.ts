import { createCodeHighlighter } from './create-code-highlighter'
import { configLanguages } from './languages/config'
import { keywordLanguages } from './languages/keyword-languages'
import { markdown } from './languages/markdown'
import { markupLanguages } from './languages/markup'
import { python } from './languages/python'
import { scriptLanguages } from './languages/script'
import { shell } from './languages/shell'

/** The highlighter of replies and memos. */
export const codeHighlighter = createCodeHighlighter([
  { name: 'plaintext', aliases: ['text', 'txt', 'plain'], tokenize: () => [] },
  ...scriptLanguages,
  ...markupLanguages,
  ...configLanguages,
  ...keywordLanguages,
  markdown,
  python,
  shell,
])

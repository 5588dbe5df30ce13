import { codeHighlighter } from '#renderer/markdown/highlighter/code-highlighter'
import { editorPlainText } from '#renderer/messages/editor'

const LABELS = new Map(
  Object.entries({
    c: 'C',
    csharp: 'C#',
    cpp: 'C++',
    css: 'CSS',
    diff: 'Diff',
    dockerfile: 'Dockerfile',
    ejs: 'EJS',
    go: 'Go',
    html: 'HTML',
    java: 'Java',
    js: 'JavaScript',
    json: 'JSON',
    jsx: 'JSX',
    kotlin: 'Kotlin',
    markdown: 'Markdown',
    php: 'PHP',
    python: 'Python',
    ruby: 'Ruby',
    rust: 'Rust',
    shell: 'Shell',
    sql: 'SQL',
    svelte: 'Svelte',
    swift: 'Swift',
    toml: 'TOML',
    tsx: 'TSX',
    ts: 'TypeScript',
    vue: 'Vue',
    xml: 'XML',
    yaml: 'YAML',
  }),
)

export const CODE_LANGUAGES: readonly string[] = ['plaintext', ...LABELS.keys()]

/** The language that a code block's attribute names. Options may follow it, as in "js title=a.js". */
export function codeLanguageOf(attribute: string | null | undefined): string {
  const name = attribute?.trim().split(/\s/)[0] || 'plaintext'
  const registered = codeHighlighter.normalizeLanguage(name)
  return registered === 'plaintext' ? name : registered
}

/** A language that the highlighter does not know is shown by its own name. */
export function codeLanguageLabel(language: string): string {
  return language === 'plaintext' ? editorPlainText() : (LABELS.get(language) ?? language)
}

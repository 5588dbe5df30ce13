import katex, { type KatexOptions } from 'katex'
import 'katex/dist/katex.min.css'
import { escapeHtml } from '../escape-html'

/** Without `trust` a formula can emit neither links nor markup of its own. */
const MATH_OPTIONS: KatexOptions = {
  trust: false,
  throwOnError: false,
  strict: false,
  maxSize: 20,
  errorColor: 'var(--destructive)',
}

export function typesetMath(latex: string, display: boolean): string {
  try {
    return katex.renderToString(latex, { ...MATH_OPTIONS, displayMode: display })
  } catch {
    // Very deep nesting overflows the stack, whatever `throwOnError` says.
    return `<span class="text-destructive">${escapeHtml(latex)}</span>`
  }
}

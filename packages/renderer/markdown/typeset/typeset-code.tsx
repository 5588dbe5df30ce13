import type { ComponentProps } from 'react'
import { markdownCopyCode } from '#renderer/messages/markdown'
import { INLINE_MATH_PREFIX } from '../dialect/math-extensions'
import { MathFormula } from '../math/math-formula'
import { CopyButton } from './copy-button'
import { DiagramView } from './diagram-view'

export function TypesetCode(props: ComponentProps<'code'>) {
  const { className, children } = props
  if (!className && typeof children === 'string' && children.startsWith(INLINE_MATH_PREFIX)) {
    return <MathFormula latex={children.slice(INLINE_MATH_PREFIX.length)} />
  }
  return <code {...props} />
}

export function TypesetCodeFrame({
  source,
  ...props
}: ComponentProps<'pre'> & { source: string; 'data-lang'?: string }) {
  const language = props['data-lang']
  const frame = (
    <div className="not-typeset code-frame">
      <div className="code-frame-header">
        <span className="font-mono">{language ?? 'text'}</span>
        <CopyButton text={source} label={markdownCopyCode()} size={16} className="me-1" />
      </div>
      <pre {...props} />
    </div>
  )
  return language === 'mermaid' ? <DiagramView source={source} fallback={frame} /> : frame
}

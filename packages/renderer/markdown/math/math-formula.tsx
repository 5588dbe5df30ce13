import { type ComponentProps, useMemo } from 'react'
import { type MathTypesetter, useMathTypesetter } from './math-typesetter'

interface MathFormulaProps {
  latex: string
  display?: boolean
}

/** Shows the source until the typesetter has loaded. */
export function MathFormula({ latex, display = false }: MathFormulaProps) {
  const typeset = useMathTypesetter()
  if (typeset !== null) return <MathRenderer latex={latex} display={display} typeset={typeset} />
  return <span className={display ? 'math-display whitespace-pre-wrap' : 'whitespace-pre-wrap'}>{latex}</span>
}

function MathRenderer({ latex, display, typeset }: Required<MathFormulaProps> & { typeset: MathTypesetter }) {
  const html = useMemo(() => typeset(latex, display), [typeset, latex, display])
  return (
    <MathHtml
      html={html}
      className={display ? 'math-display' : undefined}
      // By these a memo's editor recognises a formula that is copied from here.
      data-type={display ? 'block-math' : 'inline-math'}
      data-latex={latex}
    />
  )
}

export function MathHtml({ html, ...props }: ComponentProps<'span'> & { html: string }) {
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the typesetter escapes its input
  return <span {...props} dangerouslySetInnerHTML={{ __html: html }} />
}

import DOMPurify from 'dompurify'
import { useMemo } from 'react'

export function SanitizedHtml({ html }: { html: string }) {
  const safe = useMemo(
    () => DOMPurify.sanitize(html, { FORBID_TAGS: ['style', 'form'], FORBID_ATTR: ['style'] }),
    [html],
  )
  // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitised above
  return <span className="contents" dangerouslySetInnerHTML={{ __html: safe }} />
}

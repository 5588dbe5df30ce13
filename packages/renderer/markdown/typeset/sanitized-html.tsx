import DOMPurify from 'dompurify'
import { useMemo } from 'react'

/** Nothing in the markup may load by itself. */
const RULES = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'img', 'picture', 'source', 'video', 'audio', 'track'],
  FORBID_ATTR: ['style', 'src', 'srcset', 'background', 'poster'],
}

export function SanitizedHtml({ html }: { html: string }) {
  const safe = useMemo(() => DOMPurify.sanitize(html, RULES), [html])
  // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitised above
  return <span className="contents" dangerouslySetInnerHTML={{ __html: safe }} />
}

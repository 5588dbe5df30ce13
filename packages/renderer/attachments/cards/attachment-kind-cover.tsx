import type { ReactNode } from 'react'

export type CoverKind = 'document' | 'docx' | 'html' | 'location' | 'pdf' | 'pptx' | 'record' | 'web' | 'xlsx'

const PAPER = 'fill-surface-raised stroke-border stroke-1'
const INK = 'stroke-input/45'

function sheet(heading: string, lines: string): ReactNode {
  return (
    <>
      <rect className={PAPER} x="34" y="12" width="52" height="70" rx="3" />
      <path d="M42 22h22" className={heading} strokeWidth="3" opacity="0.8" />
      <path className={INK} d={lines} />
    </>
  )
}

function browser(picture: string): ReactNode {
  return (
    <>
      <rect className={PAPER} x="32" y="14" width="64" height="62" rx="3" />
      <path className={INK} strokeWidth="0.75" d="M32 23h64" />
      <rect x="38" y="29" width="52" height="15" rx="1.5" className={picture} opacity="0.4" />
      <path className={INK} d="M39 51h50M39 57h36M39 63h46" />
    </>
  )
}

const TEXT_LINES = 'M42 31h36M42 37h36M42 43h26M42 52h36M42 58h32M42 64h36'

const DRAWINGS: Record<CoverKind, ReactNode> = {
  document: sheet('stroke-input', TEXT_LINES),
  docx: sheet('stroke-memo-woad', TEXT_LINES),
  pdf: (
    <>
      {sheet('stroke-memo-madder', 'M62 31h16M62 37h16M62 43h11M42 52h36M42 58h32M42 64h36')}
      <rect x="41" y="29" width="16" height="16" rx="1.5" className="fill-input/35" />
    </>
  ),
  xlsx: (
    <>
      <rect className={PAPER} x="34" y="12" width="52" height="70" rx="3" />
      <rect x="40" y="19" width="40" height="7" rx="1" className="fill-memo-moss/75" />
      <path className={INK} strokeWidth="0.75" d="M40 33h40M40 40h40M40 47h40M40 54h40M40 61h40M53 26v40M67 26v40" />
    </>
  ),
  pptx: (
    <>
      <rect className={PAPER} x="32" y="15" width="62" height="40" rx="3" />
      <circle cx="48" cy="35" r="9" className="fill-memo-weld/35" />
      <path d="M48 35v-9a9 9 0 0 1 8 13z" className="fill-memo-weld" />
      <path className={INK} d="M64 29h22M64 35h22M64 41h13" />
    </>
  ),
  html: browser('fill-memo-heather'),
  web: browser('fill-memo-verdigris'),
  location: (
    <>
      <path d="M0 52c24-12 38 6 62-4s34-16 50-12v30H0z" className="fill-memo-woad/28" />
      <path d="M30 0l14 46M0 34l112-18M84 0l-6 38" className="stroke-surface-raised" strokeWidth="3" />
      <circle cx="62" cy="34" r="5" className="fill-brand stroke-surface-raised" strokeWidth="2" />
    </>
  ),
  record: (
    <>
      <rect width="112" height="66" className="fill-hud" />
      <path d="M62 21v6M69 15v18M76 18v12M83 9v30M90 16v16M97 20v8" className="stroke-hud-brand" strokeWidth="2.5" />
    </>
  ),
}

/** Drawn in the theme's colours instead of loaded, so that it suits both themes. */
export function AttachmentKindCover({ kind }: { kind: CoverKind }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 112 66"
      preserveAspectRatio="xMidYMid slice"
      fill="none"
      strokeWidth="1.6"
      strokeLinecap="round"
      className="size-full"
    >
      {DRAWINGS[kind]}
    </svg>
  )
}

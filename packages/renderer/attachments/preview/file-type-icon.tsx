import type { ReactNode } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { FileKind } from '#shared/files/file-kind'

export type FileIconKind = FileKind | 'error' | 'note'

const FILLED = { fill: 'white', stroke: 'none' }

const GLYPHS = {
  code: <path d="m14 19-3 3 3 3M22 19l3 3-3 3M19.3 17.5l-2.6 9" />,
  text: <path d="M12 17h8M12 21.5h12M12 26h12" />,
  chart: (
    <>
      <circle cx="18" cy="22" r="6" />
      <path d="M18 22v-6a6 6 0 1 0 4.2 10.2z" {...FILLED} />
    </>
  ),
  table: (
    <>
      <rect x="11" y="17" width="14" height="10" rx="1.5" />
      <path d="M11 22h14M15.7 17v10M20.3 17v10" strokeWidth="1.2" />
    </>
  ),
  pdf: (
    <path
      d="M11.5 27.5c-1.5-1.5 4-3.5 8.5-4s6 1.8 3.8 2c-3.3.3-7.3-6.5-7-9.5.2-1.8 2-1.6 1.7.5-.6 4.5-5 12.5-7 11z"
      strokeWidth="1.3"
    />
  ),
  warning: <path d="m18 15 7 12.5H11zM18 20v3.2M18 25.3v.1" />,
  sparkleDisc: (
    <>
      <path d="M17 16.5a6 6 0 1 0 6.5 6.5" />
      <path
        d="m22 14.5.9 2.6 2.6.9-2.6.9-.9 2.6-.9-2.6-2.6-.9 2.6-.9zM17.5 20l.6 1.9 1.9.6-1.9.6-.6 1.9-.6-1.9-1.9-.6 1.9-.6zM26 12.5l.4 1.1 1.1.4-1.1.4-.4 1.1-.4-1.1-1.1-.4 1.1-.4z"
        {...FILLED}
      />
    </>
  ),
  picture: (
    <g transform="scale(1.125)" {...FILLED}>
      <path d="m9 25 4.5-6.5 3.2 4.3 2.3-2.8 4 5z" />
      <circle cx="19.5" cy="15.5" r="1.8" opacity="0.82" />
    </g>
  ),
}

const LOOKS: Record<FileIconKind, readonly [fill: string, glyph: ReactNode]> = {
  image: ['fill-memo-verdigris', GLYPHS.picture],
  video: ['fill-memo-cochineal', GLYPHS.picture],
  audio: ['fill-memo-cochineal', GLYPHS.sparkleDisc],
  pdf: ['fill-memo-madder', GLYPHS.pdf],
  document: ['fill-memo-woad', GLYPHS.text],
  markdown: ['fill-memo-woad', GLYPHS.text],
  spreadsheet: ['fill-memo-moss', GLYPHS.table],
  presentation: ['fill-memo-weld', GLYPHS.chart],
  html: ['fill-memo-heather', GLYPHS.code],
  text: ['fill-memo-walnut', GLYPHS.text],
  archive: ['fill-input', GLYPHS.text],
  other: ['fill-input', GLYPHS.text],
  note: ['fill-brand', GLYPHS.sparkleDisc],
  error: ['fill-destructive', GLYPHS.warning],
}

interface FileTypeIconProps {
  kind: FileIconKind
  size?: number
  className?: string
  'aria-label'?: string
}

export function FileTypeIcon({ kind, size = 36, className, 'aria-label': label }: FileTypeIconProps) {
  const [fill, glyph] = LOOKS[kind]

  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 36 36"
      className={joinClassNames('shrink-0', className)}
      role="img"
      aria-label={label}
      aria-hidden={label === undefined}
    >
      {label !== undefined && <title>{label}</title>}
      <path d="M9.5 2H22l8.5 8.5V30a4 4 0 0 1-4 4h-17a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4z" className={fill} />
      <path d="m22 2 8.5 8.5H25a3 3 0 0 1-3-3z" fill="white" opacity="0.4" />
      <g opacity="0.69" fill="none" stroke="white" strokeWidth="1.7" strokeLinecap="round" strokeLinejoin="round">
        {glyph}
      </g>
    </svg>
  )
}

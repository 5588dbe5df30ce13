import { createGlyph, type Glyph, inkPath } from '#renderer/icons/glyph'
import { circle, type Ink, solid, star, stroke } from '#renderer/icons/pen'

function glyph(canvas: number, size: number, draw: () => Ink): Glyph {
  const attributes = { focusable: 'false', width: size, height: size, viewBox: `0 0 ${canvas} ${canvas}` } as const
  return createGlyph(attributes, () => inkPath(draw(), { fill: 'currentColor' }))
}

const LOBE =
  'M9.05 1.35C8.2.4 6.5.35 5.5 1.35c-.3.3-.5.65-.6 1.05-1.6.05-2.8 1.3-2.65 2.9C1.1 5.95.5 7.05.6 8.25c.1 1.1.75 2 1.65 2.5-.1 1.85 1.2 3.3 2.95 3.4.65 1.5 2.7 2.1 3.85.85Z'
const FOLDS = 'M5 5.6c1.1-.25 2.1.25 2.45 1.25M5.2 10.6c.75-.65 1.6-.75 2.45-.25'

/** Lights up while a request is for the AI. */
export const VoiceInputBrainGlyph = createGlyph(
  { focusable: 'false', width: 19, height: 16, viewBox: '0 0 19 16' },
  () => (
    <>
      {['', 'matrix(-1 0 0 1 19 0)'].map((side) => (
        <g key={side} transform={side}>
          <path d={LOBE} fill="currentColor" />
          <path d={FOLDS} fill="none" stroke="var(--hud)" strokeWidth="1.1" strokeLinecap="round" />
        </g>
      ))}
    </>
  ),
)

export const VoiceInputCloseGlyph = createGlyph(
  { focusable: 'false', width: 20, height: 20, viewBox: '0 0 20 20', fill: 'currentColor' },
  () => (
    <path
      fillRule="evenodd"
      d="M10 2a8 8 0 1 0 0 16 8 8 0 0 0 0-16ZM7.7 6.6a.78.78 0 0 0-1.1 1.1L8.9 10l-2.3 2.3a.78.78 0 0 0 1.1 1.1L10 11.1l2.3 2.3a.78.78 0 0 0 1.1-1.1L11.1 10l2.3-2.3a.78.78 0 0 0-1.1-1.1L10 8.9Z"
    />
  ),
)

export const VoiceInputReturnKeyGlyph = glyph(12, 10.5, () =>
  stroke('M10 2.5v2.75a1.5 1.5 0 0 1-1.5 1.5H2.25M4.75 4.25L2.25 6.75l2.5 2.5', 1.4),
)

export const ComposeSparkleGlyph = glyph(18, 17, () => [
  ...stroke(
    'M7.5 3.75A5.75 5.75 0 0 0 12.5 8.75 5.75 5.75 0 0 0 7.5 13.75 5.75 5.75 0 0 0 2.5 8.75 5.75 5.75 0 0 0 7.5 3.75Z',
  ),
  ...solid(star(4, 13.75, 3.75, 0.75, 2.25)),
  ...solid(star(4, 14, 13.75, 0.6, 1.75)),
])

export const ComposeEarGlyph = glyph(18, 17, () =>
  stroke(
    'M6.25 8.25a3.6 3.6 0 0 1 7.2 0A4 4 0 0 1 12 11.25a3 3 0 0 0-1.1 2.2A2 2 0 0 1 7.1 14.3M8.6 8.25a1.3 1.3 0 0 1 2.6 0M3.6 4.75a7 7 0 0 0 0 6.5',
    1.4,
  ),
)

export const ComposeNotFoundGlyph = createGlyph(
  { focusable: 'false', width: 17, height: 17, viewBox: '0 0 18 18' },
  () => (
    <>
      {inkPath([...stroke(`${circle(8, 8, 4.75)}M11.4 11.4l1 1`, 1.4), ...solid(circle(13.25, 13.25, 3.25))], {
        fill: 'currentColor',
      })}
      {inkPath(stroke('M12.15 12.15l2.2 2.2M14.35 12.15l-2.2 2.2', 1.1), { fill: 'var(--hud)' })}
    </>
  ),
)

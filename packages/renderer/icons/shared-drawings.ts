import { box, circle, cut, type Ink, solid, stroke } from './pen'

// Drawings that several families show, on the grid of 18 units.

export const magnifier = (): Ink => stroke(`${circle(7.9, 7.9, 4.9)}M11.5 11.5L15 15`)

export const paperclipWithPlus = (): Ink => [
  ...stroke('M5.9 6v5.4a1.35 1.35 0 0 0 2.7 0V4.75a2.75 2.75 0 0 0-5.5 0v7.1a4.1 4.1 0 0 0 3.1 3.95'),
  ...stroke('M13.4 10.25v4.5M11.15 12.5h4.5'),
]

export const dashedDuplicate = (): Ink => [
  ...stroke(box(6.5, 6.5, 8.75, 8.75, 2)),
  ...stroke('M2.75 4.75a2 2 0 0 1 2-2M7.2 2.75h1.6M2.75 7.2v1.6M11.25 2.75a2 2 0 0 1 1.7 1M2.75 11.25a2 2 0 0 0 1 1.7'),
]

/** A tray: its solid lower band has a notch, above it is a window for what is in it. */
export const trayFrame = (): Ink => [
  ...solid(box(2, 2, 14, 14, 3.5)),
  ...cut(
    solid(
      'M5.5 3.5h7a2 2 0 0 1 2 2v4.75h-2.3a1 1 0 0 0-.9.55l-.4.8a.8.8 0 0 1-.7.45H7.8a.8.8 0 0 1-.7-.45l-.4-.8a1 1 0 0 0-.9-.55H3.5V5.5a2 2 0 0 1 2-2Z',
    ),
  ),
]
export const trayLines = (): [Ink, Ink] => [stroke('M6.25 6h5.5', 1.3), stroke('M6.25 8.4h5.5', 1.3)]

export const cable = (): Ink => stroke('M2.75 3.25h6.5a2.15 2.15 0 0 1 0 4.3h-4.4a2.2 2.2 0 0 0 0 4.45H7.5')
export const plugBody = (): Ink => solid('M11.9 8.4v7.2h-.9a3.6 3.6 0 0 1 0-7.2Z')
export const plugProngs = (): [Ink, Ink] => [stroke('M11.9 10.4h3.35'), stroke('M11.9 13.6h3.35')]

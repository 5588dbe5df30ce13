import { createGlyph } from '#renderer/icons/glyph'

const GRID = { width: 18, height: 18, viewBox: '0 -960 960 960', fill: 'currentColor', focusable: 'false' } as const
const LINE = { fill: 'none', stroke: 'currentColor', strokeWidth: 76, strokeLinecap: 'round' } as const

export const CreateGlyph = createGlyph(GRID, () => (
  <path
    fillRule="evenodd"
    d="M480-860a380 380 0 1 0 0 760 380 380 0 0 0 0-760ZM440-640a40 40 0 0 1 80 0v120h120a40 40 0 0 1 0 80H520v120a40 40 0 0 1-80 0v-120H320a40 40 0 0 1 0-80h120Z"
  />
))

export const NewNoteGlyph = createGlyph(GRID, () => (
  <path
    {...LINE}
    strokeLinejoin="round"
    d="M550-830H290a90 90 0 0 0-90 90v520a90 90 0 0 0 90 90h380a90 90 0 0 0 90-90v-400L550-830v210h210M480-490v220M370-380h220"
  />
))

export const MicGlyph = createGlyph(GRID, () => (
  <path
    {...LINE}
    d="M360-720a120 120 0 0 1 240 0v210a120 120 0 0 1-240 0ZM220-500a260 260 0 0 0 520 0M480-240v120M370-120h220"
  />
))

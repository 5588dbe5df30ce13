import { randomInt, randomUUID } from 'node:crypto'

const BACKDROP = { width: 300, height: 150 }
const PIECE = 50
const PIECE_TOP = 50
const TOLERANCE = 6

const HILLS =
  '<rect width="300" height="150" fill="#9cc4e4"/><circle cx="235" cy="40" r="18" fill="#f6e3a1"/>' +
  '<path d="M0 110 70 50 140 115 205 70 300 130V150H0Z" fill="#5b8a72"/><path d="M0 130 110 95 300 140V150H0Z" fill="#3c6651"/>'

function picture(width: number, height: number, content: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

/** A picture with a gap, and the piece that fits it. */
export function createCaptcha() {
  const gaps = new Map<string, number>()
  const tokens = new Set<string>()
  let lastLeft = 0

  return {
    generate() {
      const captchaKey = randomUUID()
      lastLeft = randomInt(PIECE * 2, BACKDROP.width - PIECE)
      gaps.set(captchaKey, lastLeft)
      const gap = `<rect x="${lastLeft}" y="${PIECE_TOP}" width="${PIECE}" height="${PIECE}" fill="#0007" stroke="#fff"/>`
      const piece =
        `<svg x="0" y="${PIECE_TOP}" width="${PIECE}" height="${PIECE}" ` +
        `viewBox="${lastLeft} ${PIECE_TOP} ${PIECE} ${PIECE}">${HILLS}</svg>` +
        `<rect x="1" y="${PIECE_TOP + 1}" width="${PIECE - 2}" height="${PIECE - 2}" fill="none" stroke="#fff"/>`
      return {
        captchaKey,
        bgImage: picture(BACKDROP.width, BACKDROP.height, HILLS + gap),
        sliderImage: picture(PIECE, BACKDROP.height, piece),
        bgImageWidth: BACKDROP.width,
        bgImageHeight: BACKDROP.height,
        sliderImageWidth: PIECE,
        sliderImageHeight: BACKDROP.height,
      }
    },

    /** Returns a token for the right position, null for a wrong one. A challenge can be answered once. */
    verify(captchaKey: string, left: number): string | null {
      const gap = gaps.get(captchaKey)
      gaps.delete(captchaKey)
      if (gap === undefined || Math.abs(gap - left) > TOLERANCE) return null
      const token = randomUUID()
      tokens.add(token)
      return token
    },

    accept: (token: string | undefined) => token !== undefined && tokens.has(token),
    lastLeft: () => lastLeft,
  }
}

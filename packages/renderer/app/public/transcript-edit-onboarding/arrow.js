/** On a drawing of 112 by 72. `angle` is the direction in which the shaft arrives at the tip. */
const SHAPES = {
  'loop-down-left': {
    path: 'M108 18C84 4 52 10 54 28S84 38 72 24 24 34 8 60',
    tail: [108, 18],
    tip: [8, 60],
    angle: 122,
  },
  'loop-up-right': {
    path: 'M4 54C28 68 60 62 58 44S28 34 40 48 88 38 104 12',
    tail: [4, 54],
    tip: [104, 12],
    angle: -58,
  },
  'swoop-down-left': { path: 'M108 18C70 2 70 34 48 34S16 44 8 60', tail: [108, 18], tip: [8, 60], angle: 117 },
  'swoop-up-right': { path: 'M4 54C42 70 42 38 64 38S96 28 104 12', tail: [4, 54], tip: [104, 12], angle: -63 },
}

let arrowCount = 0

/** The markup of an arrow that draws itself after the delay. */
export function drawArrow(shape = 'loop-down-left', delayMs = 60, width = 92, height = 76) {
  const { path, tail, tip, angle } = SHAPES[shape]
  arrowCount += 1
  const gradientId = `arrow-gradient-${arrowCount}`
  return `
    <svg class="arrow" aria-hidden="true" viewBox="0 0 112 72" width="${width}" height="${height}" style="--delay: ${delayMs}ms">
      <linearGradient id="${gradientId}" gradientUnits="userSpaceOnUse" x1="${tail[0]}" y1="${tail[1]}" x2="${tip[0]}" y2="${tip[1]}">
        <stop stop-color="currentColor" stop-opacity="0.15" /><stop offset="0.6" stop-color="currentColor" />
      </linearGradient>
      <path class="halo" d="${path}" pathLength="1" />
      <path d="${path}" pathLength="1" stroke="url(#${gradientId})" />
      <g transform="translate(${tip}) rotate(${angle})">
        <path class="wing" d="M0 0-11-6" pathLength="1" /><path class="wing" d="M0 0-11 6" pathLength="1" />
        <circle class="dot" r="2" /><circle class="ripple" r="10" /><circle class="ripple second" r="10" />
      </g>
    </svg>`
}

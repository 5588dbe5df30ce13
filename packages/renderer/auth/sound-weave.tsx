// Height of each thread in the cloth, from left to right.
const THREADS = [10, 16, 30, 52, 38, 66, 90, 58, 104, 76, 120, 84, 62, 98, 70, 44, 80, 56, 34, 60, 42, 26, 36, 20, 12]
const COLOURS = [
  ...['stroke-primary', 'stroke-memo-woad', 'stroke-memo-woad', 'stroke-memo-heather', 'stroke-memo-heather'],
  ...['stroke-primary', 'stroke-primary', 'stroke-primary'],
]
const WIDTH = 360
const MIDDLE = 70
const STEP = WIDTH / (THREADS.length + 1)

// The weft runs over one thread and under the next.
const WEFT = `M0 ${MIDDLE}${Array.from({ length: THREADS.length + 1 }, (_, index) => {
  const bend = index % 2 === 0 ? -7 : 7
  return `Q${(index + 0.5) * STEP} ${MIDDLE + bend} ${(index + 1) * STEP} ${MIDDLE}`
}).join('')}`

/** Speech as cloth: a sound wave whose bars are threads, held together by one that runs through them. */
export function SoundWeave({ className }: { className?: string }) {
  return (
    <svg viewBox="0 0 360 140" aria-hidden="true" fill="none" strokeLinecap="round" className={className}>
      <g strokeWidth="3.4">{THREADS.map((height, index) => index % 2 === 0 && drawThread(height, index))}</g>
      <path d={WEFT} className="stroke-brand" strokeWidth="2.8" />
      <g strokeWidth="3.4">{THREADS.map((height, index) => index % 2 === 1 && drawThread(height, index))}</g>
    </svg>
  )
}

function drawThread(height: number, index: number) {
  const colour = COLOURS[index % COLOURS.length]
  return <path key={index} d={`M${(index + 1) * STEP} ${MIDDLE - height / 2}v${height}`} className={colour} />
}

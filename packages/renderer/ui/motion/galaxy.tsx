import { useEffect, useRef } from 'react'
import { joinClassNames } from '../join-class-names'
import { usePrefersReducedMotion } from './reduced-motion'

const STAR_COUNT = 520
const GOLDEN_ANGLE = 2.39996
const TURN_MS = 900_000
const TWINKLE_MS = 5_000
const COLOURS = ['--hud-foreground', '--hud-foreground', '--hud-blue', '--hud-foreground', '--hud-brand']

/** Stars along two arms, on a disc that is seen from the side. Far out there are few. */
const STARS = Array.from({ length: STAR_COUNT }, (_, index) => {
  const distance = Math.sqrt(index / STAR_COUNT)
  const scatter = Math.sin(index * 12.9898) * (0.5 - distance * 0.2)
  const arm = (index % 2) * Math.PI
  return {
    distance,
    angle: arm + distance * 5 + scatter + (index % 7 === 0 ? index * GOLDEN_ANGLE : 0),
    size: 0.5 + ((index * 7) % 10) / 9,
    phase: (index * GOLDEN_ANGLE) % (2 * Math.PI),
    colour: index % COLOURS.length,
  }
})

/** The slowly turning sky behind the full-screen dark pages. */
export function Galaxy({ className }: { className?: string }) {
  const canvasRef = useRef<HTMLCanvasElement>(null)
  const reducedMotion = usePrefersReducedMotion()

  useEffect(() => {
    const canvas = canvasRef.current
    const context = canvas?.getContext('2d')
    if (!canvas || !context) return
    const style = getComputedStyle(canvas)
    const colours = COLOURS.map((name) => style.getPropertyValue(name))
    let frame = 0

    function draw(atMs: number): void {
      if (!canvas || !context) return
      drawStars(context, colours, canvas.clientWidth, canvas.clientHeight, atMs)
      if (!reducedMotion) frame = requestAnimationFrame(draw)
    }

    const observer = new ResizeObserver(() => {
      canvas.width = canvas.clientWidth * devicePixelRatio
      canvas.height = canvas.clientHeight * devicePixelRatio
      cancelAnimationFrame(frame)
      draw(performance.now())
    })
    observer.observe(canvas)
    return () => {
      observer.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [reducedMotion])

  return <canvas ref={canvasRef} aria-hidden="true" className={joinClassNames('absolute inset-0 size-full', className)} />
}

function drawStars(
  context: CanvasRenderingContext2D,
  colours: readonly string[],
  width: number,
  height: number,
  atMs: number,
): void {
  const reach = Math.hypot(width, height) * 0.6
  const turn = (atMs / TURN_MS) * 2 * Math.PI
  context.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0)
  context.clearRect(0, 0, width, height)
  context.translate(width / 2, height / 2)
  context.rotate(-0.35)
  for (const { distance, angle, size, phase, colour } of STARS) {
    const twinkle = 0.75 + 0.25 * Math.sin((atMs / TWINKLE_MS) * 2 * Math.PI + phase)
    context.globalAlpha = (0.85 - distance * 0.55) * twinkle
    context.fillStyle = colours[colour] ?? 'white'
    context.beginPath()
    const [x, y] = [Math.cos(angle + turn) * distance * reach, Math.sin(angle + turn) * distance * reach * 0.45]
    context.arc(x, y, size, 0, 2 * Math.PI)
    context.fill()
  }
}

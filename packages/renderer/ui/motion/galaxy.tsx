import { useEffect, useRef } from 'react'
import { joinClassNames } from '../join-class-names'
import { usePrefersReducedMotion } from './reduced-motion'

const STAR_COUNT = 1100
const TURN_MS = 900_000
const TWINKLE_MS = 6_000
const COLOURS = ['--hud-foreground', '--hud-foreground', '--hud-muted', '--hud-blue', '--hud-brand']

/** A number from 0 to 1 that looks random and is always the same, so that the sky is the same every time. */
function scatter(seed: number): number {
  const value = Math.sin(seed * 127.1) * 43_758.5453
  return value - Math.floor(value)
}

/** Stars along two arms of a disc that is seen from the side; every fourth one belongs to no arm. */
const STARS = Array.from({ length: STAR_COUNT }, (_, index) => {
  const distance = scatter(index) ** 0.8
  const aside = (scatter(index + 0.1) + scatter(index + 0.2) - 1) * 1.1
  const arm = (index % 2) * Math.PI + distance * 4.4 + aside
  return {
    distance,
    angle: index % 4 === 0 ? scatter(index + 0.3) * 2 * Math.PI : arm,
    radius: 0.35 + scatter(index + 0.4) ** 4 * 1.1,
    phase: scatter(index + 0.5) * 2 * Math.PI,
    colour: Math.floor(scatter(index + 0.6) * COLOURS.length),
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

  return <canvas ref={canvasRef} className={joinClassNames('absolute inset-0 size-full', className)} />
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
  for (const { distance, angle, radius, phase, colour } of STARS) {
    const twinkle = 0.75 + 0.25 * Math.sin((atMs / TWINKLE_MS) * 2 * Math.PI + phase)
    context.globalAlpha = (0.95 - distance * 0.6) * twinkle
    context.fillStyle = colours[colour] ?? 'white'
    context.beginPath()
    const [x, y] = [Math.cos(angle + turn) * distance * reach, Math.sin(angle + turn) * distance * reach * 0.45]
    context.arc(x, y, radius, 0, 2 * Math.PI)
    context.fill()
  }
}

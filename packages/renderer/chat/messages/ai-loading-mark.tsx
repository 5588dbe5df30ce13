import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const SPARK = 'M11.6 4.9c.5 4.4 3.1 7 7.5 7.5-4.4.5-7 3.1-7.5 7.5-.5-4.4-3.1-7-7.5-7.5 4.4-.5 7-3.1 7.5-7.5z'
const SPARK_TURN = [0, 360, 354, 360, 360].map((degrees) => `${degrees} 11.6 12.4`).join(';')

const DOTS = [
  { id: 'top-right', cx: 19.2, cy: 4.8, radius: 1.7, begin: '0s' },
  { id: 'bottom-right', cx: 19.4, cy: 19.6, radius: 1.1, begin: '0.3s' },
  { id: 'top-left', cx: 4.4, cy: 5.2, radius: 1.1, begin: '0.6s' },
]
const DOT_PULSE = { keyTimes: '0;0.35;0.7;1', dur: '1.8s', repeatCount: 'indefinite' }

/** Turns and twinkles while an answer is being produced. At rest it is the spark alone. */
export function AiLoadingMark({ active, size }: { active: boolean; size: number }) {
  const isAnimated = !usePrefersReducedMotion() && active
  return (
    <span aria-hidden="true" className="inline-block shrink-0 text-brand" style={{ width: size, height: size }}>
      <svg aria-hidden="true" viewBox="0 0 24 24" fill="currentColor" className="size-full overflow-visible">
        <path d={SPARK}>
          {isAnimated && (
            <animateTransform
              attributeName="transform"
              type="rotate"
              values={SPARK_TURN}
              keyTimes="0;0.44;0.49;0.56;1"
              calcMode="spline"
              keySplines="0.3 0.05 0.26 1;0.4 0 0.2 1;0.3 0 0.3 1;0.25 0.1 0.25 1"
              dur="3.6s"
              repeatCount="indefinite"
            />
          )}
        </path>
        {isAnimated &&
          DOTS.map(({ id, cx, cy, radius, begin }) => (
            <g key={id} transform={`translate(${cx} ${cy})`}>
              <circle r={radius} opacity={0}>
                <animateTransform
                  attributeName="transform"
                  type="scale"
                  values="0.3;1;0.3;0.3"
                  begin={begin}
                  {...DOT_PULSE}
                />
                <animate attributeName="opacity" values="0;1;0;0" begin={begin} {...DOT_PULSE} />
              </circle>
            </g>
          ))}
      </svg>
    </span>
  )
}

const STROKE_PX = 3

export function UploadProgressRing({ progress, size }: { progress: number; size: number }) {
  const circle = { cx: size / 2, cy: size / 2, r: (size - STROKE_PX) / 2 }
  const circumference = 2 * Math.PI * circle.r
  return (
    <svg
      aria-hidden="true"
      width={size}
      height={size}
      fill="none"
      stroke="white"
      strokeWidth={STROKE_PX}
      className="-rotate-90"
    >
      <circle {...circle} opacity={0.3} />
      <circle
        {...circle}
        strokeLinecap="round"
        strokeDasharray={circumference}
        strokeDashoffset={circumference * (1 - progress)}
        className="transition-[stroke-dashoffset] duration-300 ease-out"
      />
    </svg>
  )
}

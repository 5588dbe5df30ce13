import type { ComponentProps } from 'react'

export function LanguageIcon(props: ComponentProps<'svg'>) {
  return (
    <svg
      viewBox="0 0 18 18"
      aria-hidden="true"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.4"
      strokeLinecap="round"
      strokeLinejoin="round"
      {...props}
    >
      <path d="M2.8 4.8h7M6.3 3.2v1.6M8.6 4.8c-.7 3-2.7 5-5.4 6.2M4.2 7c.9 1.8 2.5 3.2 4.4 4M9 15l3.2-7.6h.4L15.8 15M10.1 12.6h4.6" />
    </svg>
  )
}

export const IMAGE_PREVIEW_EASING = [0.16, 1, 0.3, 1] as const

export const IMAGE_PREVIEW_SPRING = { type: 'spring', stiffness: 700, damping: 50, mass: 0.5 } as const

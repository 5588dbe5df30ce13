import { changeScreen } from '#renderer/ui/motion/change-screen'
import './switch-screen.css'

/** Lets the old screen fade away before the new one appears. */
export const switchScreen = changeScreen

import { motion } from 'motion/react'
import { guideUnlockText, guideUnlockTitle } from '#renderer/messages/voice-input-guide'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { ShortcutKeyCaps } from '../key-caps'
import { withChord } from './chord-text'

const APPLICATIONS = ['mail', 'chat', 'document', 'browser', 'terminal', 'calendar']
const STAGE = { width: 340, height: 210 }
const RADII = { x: 142, y: 80 }
const TILE_PX = 48

const toTenth = (value: number) => Math.round(value * 10) / 10

/** The tiles lie on an ellipse, the first at the top. */
function tilePosition(index: number) {
  const angle = ((60 * index - 90) * Math.PI) / 180
  return {
    left: toTenth((STAGE.width - TILE_PX) / 2 + RADII.x * Math.cos(angle)),
    top: toTenth((STAGE.height - TILE_PX) / 2 + RADII.y * Math.sin(angle)),
  }
}

function capSize(keyCount: number) {
  if (keyCount <= 2) return 'large'
  return keyCount === 3 ? 'medium' : 'default'
}

export function UnlockView({ chord }: { chord: VoiceInputActivationShortcut }) {
  const reducedMotion = usePrefersReducedMotion()
  return (
    <>
      <div aria-hidden="true" className="relative grid place-items-center" style={STAGE}>
        {!reducedMotion && (
          <motion.span
            className="absolute size-20 rounded-full border-2 border-primary"
            initial={{ scale: 0.5, opacity: 0.6 }}
            animate={{ scale: 3.4, opacity: 0 }}
            transition={{ duration: 0.9, ease: 'easeOut' }}
          />
        )}
        <ShortcutKeyCaps keys={chord.keys} size={capSize(chord.keys.length)} tone="preview" />
        {APPLICATIONS.map((name, index) => (
          <motion.img
            key={name}
            src={`/assets/voice-guide/${name}.svg`}
            alt=""
            width={TILE_PX}
            height={TILE_PX}
            className="absolute"
            style={tilePosition(index)}
            initial={reducedMotion ? false : { opacity: 0, scale: 0.7 }}
            animate={{ opacity: 1, scale: 1 }}
            transition={{ delay: 0.15 + index * 0.05 }}
          />
        ))}
      </div>
      <h1 className="mt-8 font-serif text-2xl font-semibold">{guideUnlockTitle()}</h1>
      <p className="mt-2 text-sm text-muted-foreground">{withChord(guideUnlockText, chord)}</p>
    </>
  )
}

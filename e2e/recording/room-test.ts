import { test as base } from '../lib/test'
import { openSoundRoom, type SoundRoom } from './sound-room'

/** Adds a room in which somebody speaks and the computer plays a call. */
export const test = base.extend<{ room: SoundRoom }>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads a fixture's dependencies from this pattern
  room: async ({}, use) => {
    const room = await openSoundRoom()
    room.say('voice')
    room.playOnComputer('call')
    await use(room)
    await room.close()
  },
})

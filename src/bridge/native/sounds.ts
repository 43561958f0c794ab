import type { SoundFacility } from '@/bridge/types'

/** The web view plays sounds without a tap. */
export const sounds: SoundFacility = {
  play(file) {
    const audio = new Audio(file)
    const ended = new Promise<'stopped' | 'missing'>((end) => {
      // Also when the system silences an app that leaves the screen.
      audio.onpause = audio.onended = () => end('stopped')
      audio.onerror = () => end('missing')
      audio.play().catch((reason) => end(reason.name === 'AbortError' ? 'stopped' : 'missing'))
    })
    return { stop: () => audio.pause(), ended }
  },
}

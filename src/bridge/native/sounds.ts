import type { SoundFacility } from '@/bridge/types'

export const sounds: SoundFacility = {
  play(file) {
    const audio = new Audio(file)
    const ended = new Promise<'stopped' | 'missing'>((end) => {
      // The system also pauses the sound when the app leaves the screen.
      audio.onpause = audio.onended = () => end('stopped')
      audio.onerror = () => end('missing')
      audio.play().catch((reason) => end(reason.name === 'AbortError' ? 'stopped' : 'missing'))
    })
    return { stop: () => audio.pause(), ended }
  },
}

import type { Position, PositionFacility } from '@/bridge/types'

export function positionFacility(): PositionFacility | undefined {
  if (!navigator.geolocation) return undefined

  async function permission() {
    const status = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined)
    return status && status.state !== 'prompt' ? status.state : 'undecided'
  }

  return {
    available: async () => true,
    permission,
    // A browser asks the member only when the app reads the position, so there is no question to show here.
    askPermission: permission,
    read: (options) =>
      new Promise((resolve, reject) =>
        navigator.geolocation.getCurrentPosition(({ coords }) => resolve(plain(coords)), reject, options),
      ),
  }
}

/** Copies the fields: they are on the prototype, which `JSON.stringify` and copies leave out. */
function plain(coords: GeolocationCoordinates): Position {
  const { latitude, longitude, accuracy, altitude, altitudeAccuracy, heading, speed } = coords
  return { latitude, longitude, accuracy, altitude, altitudeAccuracy, heading, speed }
}

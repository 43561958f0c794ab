import { useGameService } from './GameService'

/** The contest's path on the game's hosts. Only the app's first start has to ask for it. */
export async function gamePath(): Promise<string> {
  const { getDetails, load } = useGameService()
  const { url } = getDetails().url ? getDetails() : await load()
  if (!url) throw new Error('Game information not loaded yet.')
  return url
}

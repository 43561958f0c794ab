import { useGameService } from './GameService'

/** The path of this game on its servers: "/golf/razevivez". It is cached; only the first launch requests it. */
export async function gamePath(): Promise<string> {
  const { getDetails, load } = useGameService()
  const { url } = getDetails().url ? getDetails() : await load()
  if (!url) throw new Error('Game information not loaded yet.')
  return url
}

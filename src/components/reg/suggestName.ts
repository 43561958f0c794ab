import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useTeamNameService } from './TeamNameService'

const log = logger('suggestName')

/** Gets a team name from the server, so that testers don't have to type one. Only in debug mode. */
export async function suggestName(): Promise<string | undefined> {
  const { debug, online } = useSettingsService()
  if (!debug || !online) return undefined
  try {
    return (await useTeamNameService().getRandomName()).name
  } catch (reason) {
    log.info('No name suggested:', reason)
    return undefined
  }
}

/*
 * Gathers the game's name, member id and team name for messages to customer service. Outside the
 * web the source follows the name, as in "Golf (App)"; missing values stay undefined.
 */
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'

/** Facts about the app and device that help customer service. */
export function supportFacts() {
  const { source } = useSettingsService()
  const { fullname } = useGameService().getDetails()
  return {
    sportgame: !fullname || source === 'Web' ? fullname : `${fullname} (${source})`,
    qormember: useLoginService().getMember()?.memberid,
    teamname: useLoginService().getSelectedTeam()?.name,
  }
}

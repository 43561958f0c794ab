/**
 * Every address of the app. A state's name contains its frame: "member.team.roster" is shown inside "member.team",
 * which is inside "member". The first pattern that matches an address wins.
 */

/** State, address, template under src/components, and the tab it belongs to. */
type Row = [state: string, address: string, template: string, tab?: string]

/** Frames are the parts around screens, such as menus and tab bars. They are never shown without a screen. */
export const frames = new Set(['auth', 'reg', 'member', 'member.team', 'member.players', 'member.reg'])

/** These frames are created anew each time. All other screens are cached and come back as they were left. */
export const uncached = new Set(['member', 'member.team'])

// prettier-ignore
export const table: Row[] = [
  ['splash', '/', 'splash/index'],
  ['auth', '/auth', 'login/index'],
  ['reg', '/reg', 'reg/team/index'],
  ['member', '/member', 'member/index'],

  // Signed out: four tabs
  ['auth.reg', '/auth/reg', 'reg/index', 'auth-reg'],
  ['auth.unavailable', '/auth/reg/unavailable', 'reg/unavailable', 'auth-reg'],
  ['auth.restricted', '/auth/reg/restricted', 'reg/restricted', 'auth-reg'],
  ['auth.privacy', '/auth/reg/privacy', 'general/privacy', 'auth-reg'],
  ['auth.join', '/auth/join', 'login/register', 'auth-reg'],
  ['auth.login', '/auth/login', 'login/form', 'auth-login'],
  ['auth.forgot', '/auth/forgot', 'login/forgot', 'auth-login'],
  ['auth.contact', '/auth/contact', 'contact/index', 'auth-contact'],
  ['auth.contact-form', '/auth/contact/form', 'contact/form', 'auth-contact'],
  ['auth.contact-sent', '/auth/contact/sent', 'contact/sent', 'auth-contact'],
  ['auth.about', '/auth/about', 'game/index', 'auth-about'],

  // A new team, signed out
  ['reg.rules', '/reg/rules', 'game/rules'],
  ['reg.prizes', '/reg/prizes', 'game/prizes'],
  ['reg.account', '/reg/account', 'reg/form'],
  ['reg.newteam', '/reg/newteam', 'reg/team/roster'],
  ['reg.roster-players', '/reg/newteam/players/:rosterId', 'reg/player/index'],
  ['reg.roster-player', '/reg/newteam/players/:rosterId/:playerId/news', 'reg/player/bio'],
  ['reg.teamname', '/reg/newteam/form', 'reg/team/form'],
  ['reg.privacy', '/reg/newteam/privacy', 'general/privacy'],
  ['reg.package', '/reg/package', 'reg/package/index'],
  ['reg.autosub', '/reg/autosub', 'game/autosub'],
  ['reg.fantasybucks', '/reg/fantasybucks', 'general/fantasybucks'],
  ['reg.seasonpass', '/reg/seasonpass', 'game/seasonpass'],
  ['reg.contact', '/reg/contact', 'contact/index'],
  ['reg.contact-form', '/reg/contact/form', 'contact/form'],
  ['reg.contact-sent', '/reg/contact/sent', 'contact/sent'],

  // Signed in
  ['member.teams', '/member/teams', 'member/teams'],
  ['member.team', '/member/team/:teamId', 'team/index'],
  ['member.trades', '/member/trades/:teamId', 'team/trade/index'],
  ['member.trades-players', '/member/trades/:teamId/players/:rosterId', 'team/trade/players'],
  ['member.trades-player-news', '/member/trades/:teamId/players/:rosterId/:playerId/news', 'team/trade/player'],
  ['member.trades-payment', '/member/trades/:teamId/payment', 'team/trade/payment'],
  ['member.trades-fantasybucks', '/member/trades/:teamId/fantasybucks', 'team/trade/fantasybucks'],
  ['member.how', '/member/about', 'game/how'],
  ['member.privacy', '/member/privacy', 'general/privacy'],
  ['member.fantasybucks', '/member/fantasybucks', 'general/fantasybucks'],
  ['member.about', '/member/game/about', 'game/about'],
  ['member.scoring', '/member/game/scoring', 'game/scoring'],
  ['member.prizes', '/member/game/prizes', 'game/prizes'],
  ['member.rules', '/member/game/rules', 'game/rules'],
  ['member.autosub', '/member/game/autosub', 'game/autosub'],
  ['member.seasonpass', '/member/game/seasonpass', 'game/seasonpass'],
  ['member.contact', '/member/contact', 'contact/index'],
  ['member.contact-form', '/member/contact/form', 'contact/form'],
  ['member.contact-sent', '/member/contact/sent', 'contact/sent'],
  ['member.players', '/member/players', 'player/index'],
  ['member.news-players', '/member/news/players', 'news/players'],
  ['member.news-game', '/member/news/game', 'news/game'],
  ['member.news-game-detail', '/member/news/game/:newsId', 'news/details'],
  ['member.reg', '/member/reg', 'reg/frame'],
  ['member.upgrade-rules', '/member/upgrade/rules', 'game/rules'],
  ['member.team-upgrade', '/member/upgrade/:teamId', 'upgrade/index'],
  ['member.account', '/member/account', 'member/account/index'],
  ['member.forgot', '/member/forgot', 'member/account/forgot'],
  ['member.purchase', '/member/purchase', 'member/trade/index'],
  ['member.purchase-confirmation', '/member/purchase/confirm/:confirmation', 'settings/index'],
  ['member.settings', '/member/settings', 'settings/index'],
  ['member.diagnostics', '/member/settings/diagnostics', 'settings/diagnostics'],
  ['member.notifications', '/member/settings/notifications', 'settings/notifications'],
  ['member.fantasybucks-history', '/member/fantasybucks/history', 'member/fantasybucks'],

  // One team: four tabs
  ['member.team.roster', '/member/team/:teamId/roster', 'team/roster', 'team-roster'],
  ['member.team.roster-newteam', '/member/team/:teamId/roster/newteam', 'team/roster', 'team-roster'],
  ['member.team.roster-confirmation', '/member/team/:teamId/roster/confirm/:confirmation', 'team/roster', 'team-roster'],
  ['member.team.roster-player-news', '/member/team/:teamId/roster/player/:playerId/news', 'player/bio', 'team-roster'],
  ['member.team.roster-players', '/member/team/:teamId/roster/players/:rosterId', 'team/trade/players', 'team-roster'],
  ['member.team.roster-new-player-news', '/member/team/:teamId/roster/players/:rosterId/:playerId/news', 'team/trade/player', 'team-roster'],
  ['member.team.autosub', '/member/team/:teamId/autosub', 'game/autosub', 'team-roster'],
  ['member.team.fantasybucks', '/member/team/:teamId/fantasybucks', 'general/fantasybucks', 'team-roster'],
  ['member.team.boxscore', '/member/team/:teamId/boxscore', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-confirmation', '/member/team/:teamId/boxscore/confirm/:confirmation', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-week', '/member/team/:teamId/boxscore/:week', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-week-team', '/member/team/:teamId/boxscore/:week/:rteamId', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-player-news', '/member/team/:teamId/scores/player/:playerId/news', 'player/bio', 'team-scores'],
  ['member.team.boxscore-schedule', '/member/team/:teamId/scores/schedule/:week', 'team/standings/schedule', 'team-scores'],
  ['member.team.boxscore-event', '/member/team/:teamId/scores/event/:week/:eventId', 'team/scores/event', 'team-scores'],
  ['member.team.standings', '/member/team/:teamId/standings', 'team/standings/index', 'team-standings'],
  ['member.team.standings-league', '/member/team/:teamId/standings/league', 'team/standings/index', 'team-standings'],
  ['member.team.standings-week', '/member/team/:teamId/standings/:week', 'team/standings/week', 'team-standings'],
  ['member.team.standings-week-buddies', '/member/team/:teamId/standings/:week/buddies', 'team/standings/buddies', 'team-standings'],
  ['member.team.standings-week-boxscore', '/member/team/:teamId/standings/:week/scores/:rteamId', 'team/scores/boxscore', 'team-standings'],
  ['member.team.standings-player', '/member/team/:teamId/reports/player/:playerId/news', 'player/bio', 'team-standings'],
  ['member.team.standings-schedule', '/member/team/:teamId/reports/schedule/:week', 'team/standings/schedule', 'team-standings'],
  ['member.team.messages', '/member/team/:teamId/messages', 'team/messages/index', 'team-messages'],
  ['member.team.message-detail', '/member/team/:teamId/message/:messageId', 'team/messages/details', 'team-messages'],
  ['member.team.message-new', '/member/team/:teamId/messages/new', 'team/messages/form', 'team-messages'],
  ['member.team.message-reply', '/member/team/:teamId/messages/:messageId', 'team/messages/form', 'team-messages'],

  // Golfers
  ['member.players.all', '/member/players/all', 'player/list'],
  ['member.players.player-news', '/member/players/player/:playerId/news', 'player/bio'],

  // A new team, signed in
  ['member.reg.unavailable', '/member/reg/unavailable', 'reg/unavailable'],
  ['member.reg.restricted', '/member/reg/restricted', 'reg/restricted'],
  ['member.reg.newteam', '/member/reg/newteam', 'reg/team/roster'],
  ['member.reg.teamname', '/member/reg/newteam/form', 'reg/team/form'],
  ['member.reg.roster-players', '/member/reg/newteam/players/:rosterId', 'reg/player/index'],
  ['member.reg.roster-player', '/member/reg/newteam/players/:rosterId/:playerId/news', 'reg/player/bio'],
  ['member.reg.package', '/member/reg/package', 'reg/package/index'],
  ['member.reg.autosub', '/member/reg/autosub', 'game/autosub'],
  ['member.reg.fantasybucks', '/member/reg/fantasybucks', 'general/fantasybucks'],
  ['member.reg.privacy', '/member/reg/privacy', 'general/privacy'],
  ['member.reg.rules', '/member/reg/rules', 'game/rules'],
  ['member.reg.prizes', '/member/reg/prizes', 'game/prizes'],
  ['member.reg.seasonpass', '/member/reg/seasonpass', 'game/seasonpass'],
  ['member.reg.contact', '/member/reg/contact', 'contact/index'],
  ['member.reg.contact-form', '/member/reg/contact/form', 'contact/form'],
  ['member.reg.contact-sent', '/member/reg/contact/sent', 'contact/sent'],
]

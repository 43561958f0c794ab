/**
 * Every address of the app. A state's name carries its frame ("member.team.roster" is shown inside
 * "member.team", that inside "member"); the first pattern that fits an address wins.
 */

/** State, address, controller, template under src/components, and the tab it belongs to. */
type Row = [state: string, address: string, controller: string, template: string, tab?: string]

/** Frames: shown around their screens, never by themselves. */
export const frames = new Set(['auth', 'reg', 'member', 'member.team', 'member.players', 'member.reg'])

/** Built anew at each entry; every other screen comes back as it was left. */
export const uncached = new Set(['member', 'member.team'])

// prettier-ignore
export const table: Row[] = [
  ['splash', '/', 'SplashCtrl', 'splash/index'],
  ['auth', '/auth', 'LoginTabCtrl', 'login/index'],
  ['reg', '/reg', 'RegistrationCtrl', 'reg/team/index'],
  ['member', '/member', 'MemberCtrl', 'member/index'],

  // Signed out: four tabs
  ['auth.reg', '/auth/reg', 'RegistrationCtrl', 'reg/index', 'auth-reg'],
  ['auth.unavailable', '/auth/reg/unavailable', 'RegistrationUnavailableCtrl', 'reg/unavailable', 'auth-reg'],
  ['auth.restricted', '/auth/reg/restricted', 'RegistrationBlockedCtrl', 'reg/restricted', 'auth-reg'],
  ['auth.privacy', '/auth/reg/privacy', 'PrivacyCtrl', 'general/privacy', 'auth-reg'],
  ['auth.join', '/auth/join', 'LoginRegisterCtrl', 'login/register', 'auth-reg'],
  ['auth.login', '/auth/login', 'LoginCtrl', 'login/form', 'auth-login'],
  ['auth.forgot', '/auth/forgot', 'ForgotLoginCtrl', 'login/forgot', 'auth-login'],
  ['auth.contact', '/auth/contact', 'ContactCtrl', 'contact/index', 'auth-contact'],
  ['auth.contact-form', '/auth/contact/form', 'ContactFormCtrl', 'contact/form', 'auth-contact'],
  ['auth.contact-sent', '/auth/contact/sent', 'ContactSuccessCtrl', 'contact/sent', 'auth-contact'],
  ['auth.about', '/auth/about', 'GameAboutCtrl', 'game/index', 'auth-about'],

  // A new team, signed out
  ['reg.rules', '/reg/rules', 'RegistrationRulesCtrl', 'game/rules'],
  ['reg.prizes', '/reg/prizes', 'RegistrationPrizesCtrl', 'game/prizes'],
  ['reg.account', '/reg/account', 'RegistrationAccountCtrl', 'reg/form'],
  ['reg.newteam', '/reg/newteam', 'RegistrationRosterCtrl', 'reg/team/roster'],
  ['reg.roster-players', '/reg/newteam/players/:rosterId', 'RegistrationPlayersCtrl', 'reg/player/index'],
  ['reg.roster-player', '/reg/newteam/players/:rosterId/:playerId/news', 'RegistrationPlayerCtrl', 'reg/player/bio'],
  ['reg.teamname', '/reg/newteam/form', 'RegistrationTeamCtrl', 'reg/team/form'],
  ['reg.privacy', '/reg/newteam/privacy', 'PrivacyCtrl', 'general/privacy'],
  ['reg.package', '/reg/package', 'RegistrationPackageCtrl', 'reg/package/index'],
  ['reg.autosub', '/reg/autosub', 'GameAutosubCtrl', 'game/autosub'],
  ['reg.fantasybucks', '/reg/fantasybucks', 'GeneralFantasyBucksCtrl', 'general/fantasybucks'],
  ['reg.seasonpass', '/reg/seasonpass', 'GameSeasonPassCtrl', 'game/seasonpass'],
  ['reg.contact', '/reg/contact', 'ContactCtrl', 'contact/index'],
  ['reg.contact-form', '/reg/contact/form', 'ContactFormCtrl', 'contact/form'],
  ['reg.contact-sent', '/reg/contact/sent', 'ContactSuccessCtrl', 'contact/sent'],

  // Signed in
  ['member.teams', '/member/teams', 'MyTeamsCtrl', 'member/teams'],
  ['member.team', '/member/team/:teamId', 'TeamCtrl', 'team/index'],
  ['member.trades', '/member/trades/:teamId', 'TradeCtrl', 'team/trade/index'],
  ['member.trades-players', '/member/trades/:teamId/players/:rosterId', 'AvailablePlayersCtrl', 'team/trade/players'],
  ['member.trades-player-news', '/member/trades/:teamId/players/:rosterId/:playerId/news', 'AvailablePlayersCtrl', 'team/trade/player'],
  ['member.trades-payment', '/member/trades/:teamId/payment', 'TradePaymentCtrl', 'team/trade/payment'],
  ['member.trades-fantasybucks', '/member/trades/:teamId/fantasybucks', 'FantasyBucksInfoCtrl', 'team/trade/fantasybucks'],
  ['member.how', '/member/about', 'GameCtrl', 'game/how'],
  ['member.privacy', '/member/privacy', 'PrivacyCtrl', 'general/privacy'],
  ['member.fantasybucks', '/member/fantasybucks', 'GeneralFantasyBucksCtrl', 'general/fantasybucks'],
  ['member.about', '/member/game/about', 'GameCtrl', 'game/about'],
  ['member.scoring', '/member/game/scoring', 'GameScoringCtrl', 'game/scoring'],
  ['member.prizes', '/member/game/prizes', 'GamePrizesCtrl', 'game/prizes'],
  ['member.rules', '/member/game/rules', 'GameRulesCtrl', 'game/rules'],
  ['member.autosub', '/member/game/autosub', 'GameAutosubCtrl', 'game/autosub'],
  ['member.seasonpass', '/member/game/seasonpass', 'GameSeasonPassCtrl', 'game/seasonpass'],
  ['member.contact', '/member/contact', 'ContactCtrl', 'contact/index'],
  ['member.contact-form', '/member/contact/form', 'ContactFormCtrl', 'contact/form'],
  ['member.contact-sent', '/member/contact/sent', 'ContactSuccessCtrl', 'contact/sent'],
  ['member.players', '/member/players', '', 'player/index'],
  ['member.news-players', '/member/news/players', 'PlayerNewsCtrl', 'news/players'],
  ['member.news-game', '/member/news/game', 'GameNewsCtrl', 'news/game'],
  ['member.news-game-detail', '/member/news/game/:newsId', 'GameNewsArticleCtrl', 'news/details'],
  ['member.reg', '/member/reg', 'RegistrationCtrl', 'reg/frame'],
  ['member.upgrade-rules', '/member/upgrade/rules', 'UpgradeRulesCtrl', 'game/rules'],
  ['member.team-upgrade', '/member/upgrade/:teamId', 'UpgradeTeamCtrl', 'upgrade/index'],
  ['member.account', '/member/account', 'MyAccountCtrl', 'member/account/index'],
  ['member.forgot', '/member/forgot', 'ForgotPasswordCtrl', 'member/account/forgot'],
  ['member.purchase', '/member/purchase', 'PurchaseTradeCtrl', 'member/trade/index'],
  ['member.purchase-confirmation', '/member/purchase/confirm/:confirmation', 'SettingsCtrl', 'settings/index'],
  ['member.settings', '/member/settings', 'SettingsCtrl', 'settings/index'],
  ['member.diagnostics', '/member/settings/diagnostics', 'DiagnosticsCtrl', 'settings/diagnostics'],
  ['member.notifications', '/member/settings/notifications', 'NotifySettingsCtrl', 'settings/notifications'],
  ['member.fantasybucks-history', '/member/fantasybucks/history', 'FantasyBucksCtrl', 'member/fantasybucks'],

  // One team: four tabs
  ['member.team.roster', '/member/team/:teamId/roster', 'RosterCtrl', 'team/roster', 'team-roster'],
  ['member.team.roster-newteam', '/member/team/:teamId/roster/newteam', 'RosterCtrl', 'team/roster', 'team-roster'],
  ['member.team.roster-confirmation', '/member/team/:teamId/roster/confirm/:confirmation', 'RosterCtrl', 'team/roster', 'team-roster'],
  ['member.team.roster-player-news', '/member/team/:teamId/roster/player/:playerId/news', 'PlayerCtrl', 'player/bio', 'team-roster'],
  ['member.team.roster-players', '/member/team/:teamId/roster/players/:rosterId', 'AvailablePlayersCtrl', 'team/trade/players', 'team-roster'],
  ['member.team.roster-new-player-news', '/member/team/:teamId/roster/players/:rosterId/:playerId/news', 'AvailablePlayersCtrl', 'team/trade/player', 'team-roster'],
  ['member.team.autosub', '/member/team/:teamId/autosub', 'GameAutosubCtrl', 'game/autosub', 'team-roster'],
  ['member.team.fantasybucks', '/member/team/:teamId/fantasybucks', 'GeneralFantasyBucksCtrl', 'general/fantasybucks', 'team-roster'],
  ['member.team.boxscore', '/member/team/:teamId/boxscore', 'BoxscoreCtrl', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-confirmation', '/member/team/:teamId/boxscore/confirm/:confirmation', 'BoxscoreCtrl', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-week', '/member/team/:teamId/boxscore/:week', 'BoxscoreCtrl', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-week-team', '/member/team/:teamId/boxscore/:week/:rteamId', 'BoxscoreCtrl', 'team/scores/boxscore', 'team-scores'],
  ['member.team.boxscore-player-news', '/member/team/:teamId/scores/player/:playerId/news', 'PlayerCtrl', 'player/bio', 'team-scores'],
  ['member.team.boxscore-schedule', '/member/team/:teamId/scores/schedule/:week', 'StandingsScheduleCtrl', 'team/standings/schedule', 'team-scores'],
  ['member.team.boxscore-event', '/member/team/:teamId/scores/event/:week/:eventId', 'BoxscoreEventCtrl', 'team/scores/event', 'team-scores'],
  ['member.team.standings', '/member/team/:teamId/standings', 'StandingsCtrl', 'team/standings/index', 'team-standings'],
  ['member.team.standings-league', '/member/team/:teamId/standings/league', 'LeagueStandingsCtrl', 'team/standings/index', 'team-standings'],
  ['member.team.standings-week', '/member/team/:teamId/standings/:week', 'WeeklyStandingsCtrl', 'team/standings/week', 'team-standings'],
  ['member.team.standings-week-buddies', '/member/team/:teamId/standings/:week/buddies', 'WeeklyStandingsCtrl', 'team/standings/buddies', 'team-standings'],
  ['member.team.standings-week-boxscore', '/member/team/:teamId/standings/:week/scores/:rteamId', 'BoxscoreCtrl', 'team/scores/boxscore', 'team-standings'],
  ['member.team.standings-player', '/member/team/:teamId/reports/player/:playerId/news', 'PlayerCtrl', 'player/bio', 'team-standings'],
  ['member.team.standings-schedule', '/member/team/:teamId/reports/schedule/:week', 'StandingsScheduleCtrl', 'team/standings/schedule', 'team-standings'],
  ['member.team.messages', '/member/team/:teamId/messages', 'MessagesCtrl', 'team/messages/index', 'team-messages'],
  ['member.team.message-detail', '/member/team/:teamId/message/:messageId', 'MessageDetailCtrl', 'team/messages/details', 'team-messages'],
  ['member.team.message-new', '/member/team/:teamId/messages/new', 'MessageFormCtrl', 'team/messages/form', 'team-messages'],
  ['member.team.message-reply', '/member/team/:teamId/messages/:messageId', 'MessageFormCtrl', 'team/messages/form', 'team-messages'],

  // Golfers
  ['member.players.all', '/member/players/all', 'PlayersCtrl', 'player/list'],
  ['member.players.player-news', '/member/players/player/:playerId/news', 'PlayerCtrl', 'player/bio'],

  // A new team, signed in
  ['member.reg.unavailable', '/member/reg/unavailable', 'RegistrationUnavailableCtrl', 'reg/unavailable'],
  ['member.reg.restricted', '/member/reg/restricted', 'RegistrationBlockedCtrl', 'reg/restricted'],
  ['member.reg.newteam', '/member/reg/newteam', 'RegistrationRosterCtrl', 'reg/team/roster'],
  ['member.reg.teamname', '/member/reg/newteam/form', 'RegistrationTeamCtrl', 'reg/team/form'],
  ['member.reg.roster-players', '/member/reg/newteam/players/:rosterId', 'RegistrationPlayersCtrl', 'reg/player/index'],
  ['member.reg.roster-player', '/member/reg/newteam/players/:rosterId/:playerId/news', 'RegistrationPlayerCtrl', 'reg/player/bio'],
  ['member.reg.package', '/member/reg/package', 'RegistrationPackageCtrl', 'reg/package/index'],
  ['member.reg.autosub', '/member/reg/autosub', 'GameAutosubCtrl', 'game/autosub'],
  ['member.reg.fantasybucks', '/member/reg/fantasybucks', 'GeneralFantasyBucksCtrl', 'general/fantasybucks'],
  ['member.reg.privacy', '/member/reg/privacy', 'PrivacyCtrl', 'general/privacy'],
  ['member.reg.rules', '/member/reg/rules', 'RegistrationRulesCtrl', 'game/rules'],
  ['member.reg.prizes', '/member/reg/prizes', 'RegistrationPrizesCtrl', 'game/prizes'],
  ['member.reg.seasonpass', '/member/reg/seasonpass', 'GameSeasonPassCtrl', 'game/seasonpass'],
  ['member.reg.contact', '/member/reg/contact', 'ContactCtrl', 'contact/index'],
  ['member.reg.contact-form', '/member/reg/contact/form', 'ContactFormCtrl', 'contact/form'],
  ['member.reg.contact-sent', '/member/reg/contact/sent', 'ContactSuccessCtrl', 'contact/sent'],
]

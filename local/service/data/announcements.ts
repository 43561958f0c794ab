/** Prepared announcements, which the controls can publish. The app shows an announcement above the screen. */
export const announcements: Record<'plain' | 'link' | 'two', string | string[]> = {
  plain: 'The greens are fast this week. So are the reports: they are ready by 4:00 AM Pacific.',
  link: 'Lineups for the playoffs: <a href="/golf/razevivez/prizes">see who gets the higher salary cap</a>.',
  two: ['Phone support is closed for the holiday.', 'Scores run a few minutes late. <b>Nothing is lost.</b>'],
}

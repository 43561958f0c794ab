import type { Route } from '../types'
import * as account from './account'
import * as ads from './ads'
import * as boxscore from './boxscore'
import * as bucks from './bucks'
import * as contact from './contact'
import * as game from './game'
import * as links from './links'
import * as live from './live'
import * as location from './location'
import * as messages from './messages'
import * as news from './news'
import * as orders from './orders'
import * as pages from './pages'
import * as photos from './photos'
import * as players from './players'
import * as push from './push'
import * as registration from './registration'
import * as schedule from './schedule'
import * as shop from './shop'
import * as signin from './signin'
import * as standings from './standings'
import * as trades from './trades'
import * as updates from './updates'

/**
 * All routes of the service. If several match a request, the first one answers. Web pages come first, because they
 * match only requests from a browser.
 */
export const routes: Route[] = [
  shop,
  pages,
  links,
  signin,
  account,
  game,
  // Keep `news` before `players`, or "news" in "/player/news" would be read as a golfer's id.
  news,
  players,
  schedule,
  boxscore,
  live,
  standings,
  messages,
  orders,
  trades,
  registration,
  push,
  contact,
  bucks,
  location,
  photos,
  updates,
  ads,
].flatMap((area) => area.routes)

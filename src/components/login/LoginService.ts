import { defineStore } from 'pinia'
import { ref, watch } from 'vue'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { broadcast, listen } from '@/app/events'
import { useHttpService, type Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isPresent } from '@/app/present'
import { count, isRecord, list, records, sameId, says } from '@/app/readers'
import { exchange, Outdated, ServiceError, type Exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { requestOrigin } from '@/components/general/requestOrigin'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { isBasic } from './access'
import { createAccountRequests } from './createAccountRequests'
import { createEndSignIn } from './endSignIn'
import type { Member, Team } from './memberRecord'
import { beforeWeek, copyChanges, readMember, readStandings, readTeam, replaceContents } from './readMember'

export type { Member, Subscription, Team } from './memberRecord'

const log = logger('LoginService')

type Terms = Pick<Exchange, 'isPublic' | 'signal'>

/** The server doesn't know the token or the password. */
export const isSignInRefused = (reason: unknown): boolean =>
  reason instanceof Error && says(reason.message, ['login failure'])

/** The signed-in member, their teams, and the requests about the account. */
export const useLoginService = defineStore('LoginService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const { getDetails, hasStarted, isKnown, isRegistration, isScoring } = useGameService()
  const store = openStore('member')
  const member = ref(cache.get<Member>(store, 'auth'))

  // ------------------------------------------------------------- signing in and out

  /** Counts sign-ins and sign-outs. Replies to requests from before the last one are dropped. */
  let session = 0
  /** Counts changes of the member's record by replies to other requests, such as an order. */
  let updates = 0
  const running = new Map<string, Promise<Member>>()

  function login(
    { email, password }: { email: string; password: string },
    signal?: AbortSignal,
  ): Promise<Member> {
    const key = JSON.stringify([email, password])
    if (!running.has(session + key)) session++
    return authenticate(key, { email, password }, { isPublic: true, signal })
  }

  /** Loads the member's record again. If the server has ended the sign-in, tells the member. */
  async function reload(): Promise<Member> {
    const held = member.value
    // Without the token the server would refuse a sign-in that is still valid.
    if (!settings.isTokenKnown() && !(await settings.findToken())) {
      throw new ServiceError('Connection failed.', {}, 0)
    }
    try {
      return await authenticate('token', { a: settings.get('authid'), _: Date.now() })
    } catch (reason) {
      if (held && isSignInRefused(reason)) void alert()
      throw reason
    }
  }

  /** Makes sure that the member's record is present, before they pay. Their own last changes are part of it. */
  async function renew(): Promise<Member> {
    const unfinished: Promise<unknown>[] = []
    broadcast('member:renewing', unfinished)
    await Promise.allSettled(unfinished)
    return member.value && isPresent(member.value.lastChecked) ? member.value : reload()
  }

  /** When the server has last denied access. */
  let deniedAt = 0

  /**
   * Runs when the server has answered "Access denied". Reloads the member to find out why: the sign-in has ended, or
   * the team's package doesn't include the screen.
   */
  function checkSignIn(): void {
    if (!member.value || Date.now() - deniedAt < MINUTE) return
    deniedAt = Date.now()
    reload().catch((reason) => log.info('[AUTH] Denied:', reason))
  }

  /** Signs in with the token from the last run of the app. */
  async function restore(): Promise<Member> {
    if (!settings.isTokenKnown()) await settings.findToken()
    if (settings.online && !settings.get('authid')) throw new Error('No credentials to restore.')
    return reload()
  }

  /** Shares equal requests that run at the same time. */
  function authenticate(name: string, fields: Params, terms?: Terms): Promise<Member> {
    const key = session + name
    const answer = running.get(key) ?? requestMember(fields, terms).finally(() => running.delete(key))
    running.set(key, answer)
    return answer
  }

  async function requestMember(fields: Params, terms?: Terms): Promise<Member> {
    if (!settings.online) throw new ServiceError('Not connected.', {}, 0)
    const [now, asker, known] = [Date.now(), session, updates]
    const reply = await exchange({ ...authentication(fields), ...terms, isWanted: () => session === asker })
    // Another reply has changed the record meanwhile, and this one may still have the old values. Load it again.
    if (updates !== known) return requestMember(fields, terms)
    if (!isRecord(reply.member)) throw new Error('Invalid data provided.')
    return signIn(reply.member, list(reply.teams), now)
  }

  const authentication = (fields: Params) => ({
    action: 'POST' as const,
    url: `${settings.sslUrl}/scripts/authenticate.cgi`,
    data: { ...fields, game: getDetails().id, redirect: 'no', ...requestOrigin() },
    unreachable: 'Connection failed.',
  })

  function signIn(data: Record<string, unknown>, teams: unknown[], lastChecked: number): Member {
    const record = readMember(data)
    if (member.value && !sameId(member.value.id, record.id)) logout()
    record.teams = records(teams)
      .filter(({ game }) => sameId(game, getDetails().id))
      .map((team) => renewTeam(readTeam(team)))
    record.lastChecked = lastChecked
    member.value = member.value ? replaceContents(member.value, record) : record
    shareToken()
    storeMember()
    standings = loadStandings(member.value)
    return member.value
  }

  /** Points and ranks arrive with a later reply. Keep the known ones until then. */
  function renewTeam(team: Team): Team {
    const held = getTeam(team.id)
    if (!held) return team
    const { week, points, rank, record } = held
    return replaceContents(held, { week, points, rank, record, ...team })
  }

  /** Resolves once the teams' points and ranks for the latest record have arrived, or couldn't be loaded. */
  let standings: Promise<void> | undefined
  const untilStandings = async () => standings

  /** Only the calendar tells whether there are standings. If it hasn't arrived yet, load the standings after it. */
  let awaitsCalendar = false
  listen('event:game', () => {
    if (awaitsCalendar && member.value) void loadStandings(member.value)
  })

  async function loadStandings(record: Member): Promise<void> {
    const { id: game } = getDetails()
    awaitsCalendar = !isKnown()
    try {
      if (hasStarted() || settings.debug) {
        const path = [game, record.id, record.token].map((part) => encodeURIComponent(String(part))).join('-')
        const url = `${settings.apiUrl}/myaccount/${path}.xml`
        // Another record means that the member has signed out.
        const reply = await exchange({ url, data: { game }, isWanted: () => member.value === record })
        const teams = records(reply.teams)
        takeStandings(teams.filter((team) => sameId(team.game, game)))
      }
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('[AUTH] No standings:', reason)
    }
    broadcast('event:login')
  }

  function takeStandings(teams: Record<string, unknown>[]): void {
    const over = count(hasStarted())
    for (const data of teams) {
      const held = getTeam(data.id as Team['id'])
      const standings = readStandings(data)
      const team = held ?? readTeam(data)
      // Basic teams see the points of a period only after it has ended.
      const isTooSoon = isBasic(team) && !!standings.week && !!isScoring(standings.week)
      const latest = isTooSoon ? beforeWeek(standings, over, getDetails().season) : standings
      if (held) Object.assign(held, latest)
      else addTeam({ ...team, ...latest })
      if (isTooSoon && !latest.week) {
        loadPoints(team.id, over).catch((reason) => log.info('[AUTH] No points:', reason))
      }
    }
    storeMember(Math.max(0, ...teams.map(({ week }) => count(week))))
  }

  /** Loads a team's points up to this week, unless they are known. */
  async function loadPoints(id: Team['id'], week: number): Promise<void> {
    const isWanted = () => count(getTeam(id)?.week) < week
    if (!isWanted()) return
    const { id: game, url } = getDetails()
    const reply = await exchange({
      url: `${settings.apiUrl}${url}/team/${id}/standings/`,
      data: { game, teamid: id, week },
      isWanted,
    })
    const table = isRecord(reply.standings) ? reply.standings : {}
    const row = records(table.teams).find((row) => sameId(row.id, id))
    const team = getTeam(id)
    if (!row || !team) return
    const standings = readStandings({ week: table.week, points: { total: row.total } })
    updateTeam({ ...team, ...standings }, false)
  }

  const endSignIn = createEndSignIn((token) =>
    exchange({ ...authentication({ a: token, action: 'logout' }), isPublic: true }),
  )

  /** Signs out after the member's last changes have been sent. Waits for them for three seconds at most. */
  async function leave(): Promise<void> {
    const unfinished: Promise<unknown>[] = []
    broadcast('member:leaving', unfinished)
    if (unfinished.length) {
      useLoaderService().show('Signing out…')
      await Promise.race([Promise.allSettled(unfinished), new Promise((done) => setTimeout(done, 3000))])
      useLoaderService().remove()
    }
    logout()
  }

  function logout(): void {
    session++
    deniedAt = 0
    const token = settings.get<string>('authid')
    if (token) endSignIn(token)
    clearCache()
    // Clear the record before the settings: `shareToken` would write the record's token back into them.
    member.value = undefined
    settings.remove('teamid')
    settings.remove('authid')
    useHttpService().removeCookie('qorauth')
    bridge()
      .inAppBrowser?.clearCookies?.()
      .catch((reason) => log.warn('[AUTH] Still signed in on the web site:', reason))
    broadcast('event:logout')
  }

  let alerting: Promise<void> | undefined

  /** Tells the member that the sign-in has expired, and opens the sign-in screen. */
  function alert(): Promise<void> {
    return (alerting ??= askToSignIn().finally(() => (alerting = undefined)))
  }

  async function askToSignIn(): Promise<void> {
    const text = 'Your login has expired.\nPlease log in again.'
    await ask({ title: 'Sign Out', text, choices: { ok: 'OK' }, until: [] })
    logout()
    useRedirectService().go('/auth/login')
  }

  // ------------------------------------------------------------- the member's record

  const isLoggedIn = (): boolean => !!member.value
  const getMember = (): Member | undefined => member.value

  /** The record and the settings both hold the token. If one of them has lost it, the other gives it back. */
  function shareToken(): void {
    const held = member.value
    const kept = settings.get<string>('authid')
    if (held?.token) settings.set('authid', held.token)
    else if (held && kept) held.token = kept
  }
  // The record is stored without its token. Some phones give the token only a while after the start.
  watch(() => settings.get('authid'), shareToken, { immediate: true, flush: 'sync' })

  const hasExpired = (): boolean =>
    cache.isExpired(store, 'auth') || (!member.value && !!settings.get('authid'))
  const clearCache = () => cache.clear(store)

  /** Stores the record. It expires together with the reports of that week. */
  function storeMember(week?: number): void {
    const secrets = { token: undefined, password: undefined, answer: undefined }
    const { getExpiration, untilScoringChanges } = useReportService()
    const maxAge = Math.min(
      getExpiration(week) ?? Infinity,
      untilScoringChanges() ?? Infinity,
      (isRegistration() ? 2 : 8) * HOUR,
    )
    cache.set(store, 'auth', { ...member.value, ...secrets }, { maxAge })
  }

  // Another browser tab has stored the record, for example after a purchase. Take it over, since `storeMember` writes the
  // whole record.
  window.addEventListener('storage', ({ key }) => {
    const stored = key?.endsWith('/member/auth') && cache.get<Member>(store, 'auth')
    if (!stored || !member.value || !sameId(stored.id, member.value.id)) return
    const teams = stored.teams?.map((team) => replaceContents(getTeam(team.id) ?? team, team))
    Object.assign(member.value, stored, { teams })
    broadcast('update:member')
  })

  function save(): void {
    if (member.value) {
      shareToken()
      storeMember()
    } else settings.remove('authid')
  }

  /** Merges a record from a reply. It signs a member in only after a sign-up (`signedUp`). */
  function updateMember(data?: Record<string, unknown>, signedUp = false): void {
    if (!data) return
    const latest = readMember(data)
    const held = member.value
    if (held && (latest.id === undefined || sameId(latest.id, held.id))) {
      updates++
      if (!copyChanges(held, latest)) return
      save()
      broadcast('update:member')
    } else if (signedUp) {
      if (held) logout()
      member.value = latest
      save()
      broadcast('event:login')
    }
  }

  /** The account with which app stores review the app. */
  function isReviewer(): boolean {
    const { id, reviewer } = member.value ?? {}
    if (!id) return false
    const fromStore = ['Google', 'Amazon'].includes(settings.source) && !settings.debug
    return reviewer ?? (fromStore && sameId(id, settings.reviewerId))
  }

  // ------------------------------------------------------------- teams

  const getTeam = (id: Team['id'] | undefined): Team | undefined =>
    member.value?.teams?.find((team) => sameId(team.id, id))
  const getSelectedTeam = (): Team | undefined => getTeam(settings.get('teamid'))
  const addTeam = (team: Team) => (member.value!.teams ??= []).push(team)

  /** Merges a team from a reply, or adds it if it is new. */
  function updateTeam(data: Pick<Team, 'id'> & Partial<Team>, tell = true): void {
    if (!member.value || !data.id) return
    const held = getTeam(data.id)
    const latest = readTeam(data)
    if (!held) addTeam(latest)
    else if (!copyChanges(held, latest)) return
    storeMember(count(data.week))
    if (tell) broadcast('update:team', held ?? latest)
  }

  /** Selects a team. `false` selects none, `undefined` keeps the selection. */
  function setTeam(id?: Team['id'] | false, tell = true): Team | undefined {
    const former = settings.get<Team['id']>('teamid')
    const selected = id === undefined ? former : id || undefined
    const team = getTeam(selected)
    if (selected !== former && !sameId(selected, former)) {
      settings.set('teamid', selected)
      if (tell) broadcast('event:newteam', team)
    }
    return team
  }

  listen('reply:denied', checkSignIn)
  // The member may have upgraded a team or bought trades on another device.
  listen('screen:refreshing', async (loaded, again) => {
    const access = () => String(member.value?.teams?.map(({ code }) => code))
    const [since, former] = [Date.now(), access()]
    // The screen has its data even if the record can't be renewed. Some screens also load the record themselves.
    await loaded
    if (!member.value) return
    if (count(member.value.lastChecked) < since)
      await reload().catch((reason) => log.info('[AUTH] Not refreshed:', reason))
    if (member.value && access() !== former) again()
  })
  listen('reply:member', (data) => updateMember(data))
  listen('reply:team', (data) => updateTeam(data as unknown as Team))

  if (settings.started && settings.online && !member.value && settings.get('authid')) {
    restore().catch((reason) => log.warn('[AUTH] Not signed in again:', reason))
  }

  return {
    login,
    reload,
    renew,
    untilStandings,
    restore,
    leave,
    logout,
    isLoggedIn,
    getMember,
    hasExpired,
    clearCache,
    save,
    updateMember,
    isReviewer,
    getTeam,
    getSelectedTeam,
    updateTeam,
    setTeam,
    ...createAccountRequests({ getMember, reload, updateMember, save, hasExpired }),
  }
})

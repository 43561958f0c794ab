import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { Reply } from '@/app/request'
import { list, sameId } from '@/app/readers'
import { useCacheService } from '@/components/settings/CacheService'
import { openStore } from '@/components/settings/openStore'
import { useSettingsService } from '@/components/settings/SettingsService'
import type { Member, Subscription, Team } from './memberRecord'

export type { Member, Subscription, Team }

const later = async (): Promise<never> => {
  throw new Error('Not available.')
}

/** Who is signed in, with which teams, and everything that an account can ask of the server. */
export const useLoginService = defineStore('LoginService', () => {
  const settings = useSettingsService()
  const store = openStore('member')
  const member = ref(useCacheService().get<Member>(store, 'auth'))

  const isLoggedIn = (): boolean => !!member.value
  const getMember = (): Member | undefined => member.value
  const hasExpired = (): boolean => useCacheService().isExpired(store, 'auth')

  const login: (form: { email: string; password: string }) => Promise<Member> = later
  /** Asks for the member's record again. */
  const reload: () => Promise<Member> = later
  /** Signs in with the stored token. */
  const restore: () => Promise<Member> = later
  function logout(): void {}
  function clearCache(): void {}
  function save(): void {}
  /** Tells that the sign-in has expired, signs out and opens the sign-in screen. */
  async function alert(): Promise<void> {}
  const isReviewer = (): boolean => false

  function updateMember(_data?: Partial<Member>): void {}
  function updateTeam(_team: Pick<Team, 'id'> & Partial<Team>, _tell = true): void {}
  /** The selected team without an id. */
  function getTeam(id?: Team['id']): Team | undefined {
    return list(member.value?.teams).find((team) => sameId(team.id, id || settings.get('teamid')))
  }
  /** Selects a team; false selects none, and nothing keeps the selection. */
  function setTeam(id?: Team['id'] | false, _tell = true): Team | undefined {
    return id === false ? undefined : getTeam(id)
  }

  const getQuestion: (form: { email: string }) => Promise<{ id: string | number; question: string }> = later
  const checkAnswer: (form: { answer: string; memberid: string | number }) => Promise<{ password: string }> =
    later
  /** The account as the web site signs it in, password included: never keep or log it. */
  const getAuth: () => Promise<Reply> = later
  const checkAuth: (password: string) => Promise<Reply> = later
  const getTransaction: () => Promise<{ transaction?: string }> = later
  /** Nothing when the form holds no change. */
  const update: (form: Record<string, unknown>) => Promise<Reply | undefined> = later
  const getSubscriptions: (force?: boolean) => Promise<Subscription[] | undefined> = later
  /** Opens an account without a team. */
  const register: (form: Record<string, unknown>) => Promise<Reply> = later

  return {
    login,
    reload,
    restore,
    logout,
    isLoggedIn,
    getMember,
    hasExpired,
    clearCache,
    save,
    alert,
    isReviewer,
    updateMember,
    getTeam,
    updateTeam,
    setTeam,
    getQuestion,
    checkAnswer,
    getAuth,
    checkAuth,
    getTransaction,
    update,
    getSubscriptions,
    register,
  }
})

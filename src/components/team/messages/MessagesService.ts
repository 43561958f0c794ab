import { defineStore } from 'pinia'

/** Counts of the league's message board. There are none yet. */
export const useMessagesService = defineStore('MessagesService', () => {
  const getUnread = (): number => 0
  async function updateTotals(_team?: string | number): Promise<never> {
    throw new Error('No messages listed for team.')
  }
  /** Sends what was done while offline. */
  const queue = async (): Promise<boolean> => false

  return { getUnread, updateTotals, queue }
})

import { reactive } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import type { FlashMessage } from '@/components/flash/FlashService'
import { timeToIcon } from './timeToIcon'

const UPDATED_EVERY = 20_000

/** How long a notice such as "Roster selection ended 2 hours ago" stays after the event, in ms. */
const PAST_FOR = 4 * HOUR

/**
 * Returns a function that shows a notice with the time left until a date. The time is updated while the notice is
 * visible.
 */
export function useTickingNotice() {
  const dates = useDateService()
  let shown: { message: FlashMessage; text: string; date: string; isAhead: boolean } | undefined
  let timer: ReturnType<typeof setInterval> | undefined

  /** Shows for example "Roster selection ends in 3 hours". The same text isn't shown twice within 12 hours. */
  function show(text: string, date: string): void {
    const announcements = useAnnouncementService()
    const words = text + dates.format(date)
    if (announcements.hasShown(words)) return
    announcements.nowShown(words)
    const message = reactive<FlashMessage>({ level: 'info', text: words, icon: timeToIcon(date) })
    shown = { message, text, date, isAhead: dates.diff(date) > 0 }
    $flash([message])
  }

  function update(): void {
    if (!shown) return
    const { message, text, date, isAhead } = shown
    const wait = dates.diff(date)
    if (isAhead ? wait > 0 : wait >= -PAST_FOR) message.text = text + dates.format(date)
    else $flash()
  }

  listen('flash:message', (messages) => {
    if (shown && !messages.includes(shown.message)) shown = undefined
  })
  listen('flash:cleanup', (removed) => {
    if (removed === shown?.message) shown = undefined
  })
  onScreen({
    entering() {
      update()
      timer = setInterval(update, UPDATED_EVERY)
    },
    leaving: () => clearInterval(timer),
  })

  return show
}

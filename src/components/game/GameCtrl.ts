import { computed, ref } from 'vue'
import { backPriority, onBackButton } from '@/app/back'
import { onScreen } from '@/app/screen'
import { addressOf, gamePages, trackGamePage, type GamePage } from '@/components/guide/gamePages'
import { useMember } from '@/components/member/useMember'

/** The pages about the game as cards to swipe. Back returns to the card that was shown before. */
export function GameCtrl() {
  const { toggledrag } = useMember()
  const index = ref(0)
  const page = computed(() => gamePages[index.value]!)
  /** Indexes of the cards that were shown before, for Back. */
  const timeline = ref<number[]>([])

  function turnTo(place: number): void {
    index.value = place
    trackGamePage(page.value.name)
  }

  function show(place: number): void {
    if (place === index.value) return
    timeline.value.push(index.value)
    turnTo(place)
  }

  const switchTab = (to: GamePage) => show(gamePages.indexOf(to))

  /** A link to another card turns to it instead of opening a new screen. */
  function follow(event: MouseEvent): void {
    const link = (event.target as Element).closest('a')?.getAttribute('href')
    const to = gamePages.find((one) => link === `#${addressOf(one)}`)
    if (!to) return
    event.preventDefault()
    switchTab(to)
  }

  function goBack(): void {
    const former = timeline.value.pop()
    if (former !== undefined) turnTo(former)
  }

  onBackButton(backPriority.screen, (next) => (timeline.value.length ? goBack() : next()))
  onScreen({
    // A swipe turns the cards, so it must not open the side menu.
    entering: () => (toggledrag.value = false),
    shown: () => trackGamePage(page.value.name),
  })

  return { index, page, timeline, show, switchTab, follow, goBack }
}

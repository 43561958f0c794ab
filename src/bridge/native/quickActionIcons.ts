import { addCircle, golf, logOut, people, personCircle, podium, syncCircle } from 'ionicons/icons'
import type { QuickAction } from '@/bridge/types'

type Icon = QuickAction['icon']

/** The name of a system symbol for iPhones, and a picture for Android, which has no such symbols. */
const icons: Record<Icon, [symbol: string, picture: string]> = {
  Login: ['person.crop.circle', personCircle],
  Roster: ['person.3', people],
  Trade: ['arrow.left.arrow.right', syncCircle],
  Scores: ['flag', golf],
  Standings: ['chart.bar', podium],
  Logout: ['rectangle.portrait.and.arrow.right', logOut],
  Add: ['plus', addCircle],
}

export const iosIcon = (icon: Icon) => icons[icon][0]

const drawn = new Map<Icon, Promise<string>>()

export function androidIcon(icon: Icon): Promise<string> {
  const picture = drawn.get(icon) ?? draw(icons[icon][1])
  drawn.set(icon, picture)
  return picture
}

const SIZE = 144

/** Draws the picture dark on an orange disc, in the style of Android's menus. */
async function draw(picture: string): Promise<string> {
  const sign = new Image()
  sign.src = picture
  await sign.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#f6a150'
  pen.arc(SIZE / 2, SIZE / 2, SIZE / 2, 0, 2 * Math.PI)
  pen.fill()
  pen.drawImage(sign, SIZE / 4, SIZE / 4, SIZE / 2, SIZE / 2)
  return canvas.toDataURL()
}

/**
 * Everything that is said beside the screen's own content goes through this one region: a screen reader reads what
 * changes in a region that it knows, and often misses one that comes into the page together with its words.
 */
const region = document.createElement('div')
region.className = 'unseen'
region.setAttribute('role', 'status')
document.body.append(region)

/** The same words a second time are read again only after a pause. */
export function speak(text: string): void {
  region.textContent = ''
  setTimeout(() => (region.textContent = text), 100)
}

// Runs before the first paint: see first-paint.css.

/** Tells the member that the app's files can't be loaded. Tries again at a tap and once online. */
async function failToStart() {
  const again = async () => {
    const site = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
    if (site?.ok) location.reload()
    return site?.ok
  }
  // The site may have a newer release. Reload once to get it.
  if (performance.getEntriesByType('navigation')[0]?.type !== 'reload' && (await again())) return
  document.body.insertAdjacentHTML(
    'beforeend',
    '<main class="no-start" role="alert"><p>Connection Failed</p><button>Try Again</button></main>',
  )
  document.querySelector('.no-start button').onclick = again
  addEventListener('online', again)
}
addEventListener('error', ({ target }) => target.type === 'module' && failToStart(), true)

let isMember = false
try {
  isMember = localStorage.getItem('qor/member/auth') !== null
} catch {
  // The browser refuses its storage, so it can't have kept a sign-in.
}
if (isMember) {
  // Start loading the files of My Teams before the app's own script runs.
  for (const href of 'FILES') {
    const link = document.createElement('link')
    const isStyle = href.endsWith('.css')
    Object.assign(link, { rel: isStyle ? 'preload' : 'modulepreload', crossOrigin: '', href })
    if (isStyle) link.as = 'style'
    document.head.append(link)
  }
} else if (!/^#\/./.test(location.hash)) {
  document.documentElement.classList.add('at-start')
  new Image().src = '/img/background.png'
}

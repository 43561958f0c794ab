// Runs before the first paint: see first-paint.css.
let isMember = false
try {
  isMember = localStorage.getItem('qor/member/auth') !== null
} catch {
  // No storage, no sign-in.
}
if (isMember) {
  // The teams' files are on their way before the app's own script runs.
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

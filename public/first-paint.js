// Runs before the first paint, which differs on the start screen. See src/theme/first-paint.css.
if (!/^#\/./.test(location.hash)) {
  document.documentElement.classList.add('at-start')
  new Image().src = '/img/background.png'
}

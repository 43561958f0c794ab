const byId = (id) => document.getElementById(id)

function element(tag, fields = {}, ...children) {
  const made = Object.assign(document.createElement(tag), fields)
  made.append(...children)
  return made
}

const button = (textContent, onclick, isPressed) => {
  const made = element('button', { type: 'button', textContent, onclick })
  if (isPressed !== undefined) made.setAttribute('aria-pressed', isPressed)
  return made
}

async function send(method, path, body) {
  const reply = await fetch(path, {
    method,
    headers: { 'Content-Type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  const answer = await reply.json()
  byId('problem').hidden = reply.ok
  byId('problem').textContent = answer.problem ?? ''
  if (reply.ok) show(answer)
}

const post = (path, body) => send('POST', path, body)

// ---------------------------------------------------------------- what the page shows

const SPEEDS = { Stopped: 0, 'As it is': 1, '10 times': 10, '60 times': 60, '600 times': 600 }

function show(state) {
  byId('now').textContent = `${state.now}${state.clock === 'faked' ? ' (faked clock)' : ''}, ${state.scene}`
  byId('about').textContent = state.about
  byId('scenes').replaceChildren(
    ...state.choices.scenes.map((scene) =>
      button(scene, () => post('/scene', { scene }), scene === state.scene),
    ),
  )
  byId('afresh').onclick = () => post('/reset', { scene: state.scene })
  byId('calendar').replaceChildren(...calendar(state.calendar))
  byId('speeds').replaceChildren(
    ...Object.entries(SPEEDS).map(([name, speed]) =>
      button(name, () => post('/play', { speed }), speed === state.play.speed),
    ),
  )
  byId('tournaments').replaceChildren(...state.play.tournaments.map(tournament))
  byId('switches').replaceChildren(...Object.entries(state.switches).map(switcher))
  byId('faults').replaceChildren(...state.faults.map(fault))
  choices('/publish', state.choices.publish)
  choices('/fault', state.choices.faults)
  members(state.members)
}

function calendar({ registration, upgrade, periods }) {
  const span = (window) => (window ? `${window.start.slice(5, 16)} to ${window.end.slice(5, 16)}` : 'none')
  const lines = [
    ['Registration', span(registration)],
    ['Upgrades', span(upgrade)],
    ...periods.flatMap(({ period, trading, scoring }) => [
      [`Trading ${period}`, span(trading)],
      [`Scoring ${period}`, span(scoring)],
    ]),
  ]
  return lines.flatMap(([name, value]) => [
    element('dt', { textContent: name }),
    element('dd', { textContent: value }),
  ])
}

function tournament({ id, name, status }) {
  const forced = ['', 'Suspended', 'Cancelled', 'Postponed']
  const select = element('select', {
    ariaLabel: `Status of ${name}`,
    onchange: () => post('/play', { tournament: id, status: select.value || null }),
  })
  select.append(...forced.map((value) => new Option(value || 'As played', value, false, value === status)))
  return element('li', {}, `${name}: ${status} `, select)
}

const CHOICES = {
  ads: ['banner', 'script', 'badge', 'empty', 'unlinked', 'hostile', 'failing'],
  content: ['', '23.09.01', '23.09.02'],
}
const WINDOWS = { 'by scene': null, open: true, closed: false }

const LABELS = {
  registration: 'Registration',
  upgrade: 'Upgrades',
  golfers: 'Golfers are listed',
  highStakes: 'Rada Duzedi is on sale',
  leaguesFull: 'All leagues are full',
  promos: 'Promo codes',
  ads: 'Ads',
  content: 'New page content',
}

function switcher([name, value]) {
  const set = (value) => post('/scene', { [name]: value })
  const label = element('label', {}, LABELS[name] ?? name)
  if (name in { registration: 1, upgrade: 1 }) {
    const select = element('select', { onchange: () => set(WINDOWS[select.value]) })
    select.append(
      ...Object.keys(WINDOWS).map((text) => new Option(text, text, false, WINDOWS[text] === value)),
    )
    label.append(select)
  } else if (name in CHOICES) {
    const select = element('select', { onchange: () => set(select.value) })
    select.append(...CHOICES[name].map((text) => new Option(text || 'none', text, false, text === value)))
    label.append(select)
  } else if (typeof value === 'boolean') {
    label.prepend(element('input', { type: 'checkbox', checked: value, onchange: () => set(!value) }))
  } else {
    const input = element('input', {
      type: 'number',
      min: 0,
      value,
      onchange: () => set(Number(input.value)),
    })
    label.append(input)
  }
  return label
}

function fault({ id, path, kind, value, times }) {
  const text = `${kind} ${value === undefined ? '' : JSON.stringify(value)} on ${path}, ${times ?? 'any number of'} times `
  return element(
    'li',
    {},
    text,
    button('End', () => send('DELETE', '/fault', { id })),
  )
}

/** Fills the list of choices in a form, but only once. Otherwise it would reset while somebody is choosing. */
function choices(form, values) {
  const select = document.querySelector(`form[data-post="${form}"] [name=kind]`)
  if (!select.length) select.append(...values.map((value) => new Option(value)))
}

// ---------------------------------------------------------------- members

function members(list) {
  const open = new Set([...document.querySelectorAll('details[open]')].map(({ id }) => id))
  const wanted = byId('find').value.toLowerCase()
  const found = list.filter((member) => JSON.stringify(member).toLowerCase().includes(wanted))
  byId('members').replaceChildren(...found.map((member) => card(member, open)))
}

function card(member, open) {
  const { id, email, tokens, teams } = member
  const names = teams.map(({ name, code }) => `${name} (${code || 'no code'})`).join(', ')
  return element(
    'details',
    { id: `member-${id}`, open: open.has(`member-${id}`) },
    element(
      'summary',
      {},
      element('b', { textContent: email.split('@')[0] }),
      ' ',
      element('span', { className: 'faint', textContent: names || 'no team' }),
    ),
    ...['trades', 'fantasybucks', 'league', 'reviewer'].map((name) => field('/member', member, name)),
    ...teams.flatMap((team) => [
      element('h3', { textContent: `${team.id} ${team.name}` }),
      ...['code', 'protected', 'certificates', 'cap', 'league'].map((name) => field('/team', team, name)),
    ]),
    element(
      'p',
      {},
      tokens.length ? `Signed in ${tokens.length} times. ` : 'Not signed in. ',
      button('End sign-ins', () => post('/token', { member: id, end: true })),
    ),
  )
}

function field(path, record, name) {
  const value = record[name]
  const isNumber = typeof value === 'number' || name === 'cap'
  const input = element('input', {
    type: typeof value === 'boolean' ? 'checkbox' : isNumber ? 'number' : 'text',
    step: 'any',
    value: value ?? '',
    checked: value === true,
    onchange: () => post(path, { id: record.id, set: { [name]: read() } }),
  })
  const read = () => {
    if (input.type === 'checkbox') return input.checked
    if (isNumber) return input.value === '' ? null : Number(input.value)
    return input.value || (name === 'league' ? null : '')
  }
  return element('label', {}, name, input)
}

// ---------------------------------------------------------------- requests

let newest = 0

/**
 * Shows the newest requests. Reads the last 200 each time, because some of them may have got their reply only now.
 */
async function follow() {
  const entries = await (await fetch(`/log?after=${newest - 200}`)).json()
  newest = entries.at(-1)?.number ?? newest
  byId('log').replaceChildren(...entries.reverse().map(entry))
  byId('outbox').textContent = JSON.stringify(await (await fetch('/outbox')).json(), null, 2)
}

function entry({ number, method, origin, path, params, status, ms }) {
  const fields = params.map(([name, value]) => `${name}=${value}`).join(' ')
  return element(
    'li',
    { className: status >= 400 || status === 0 ? 'bad' : '' },
    `${number} ${method} ${origin.split(':').at(-1)}${path} `,
    element('span', {
      className: 'faint',
      textContent: `${fields} ${status === null ? 'waits' : `${status} ${ms} ms`}`,
    }),
  )
}

// ---------------------------------------------------------------- buttons, forms and updates

for (const made of document.querySelectorAll('button[data-post]')) {
  made.onclick = () => post(made.dataset.post, JSON.parse(made.dataset.body))
}

for (const form of document.querySelectorAll('form[data-post]')) {
  form.onsubmit = (event) => {
    event.preventDefault()
    const filled = [...new FormData(form)].filter(([, value]) => value !== '')
    post(form.dataset.post, Object.fromEntries(filled.map(([name, value]) => [name, meant(name, value)])))
  }
}

/** Reads the value of a form field. In fields that may contain JSON, any other text is taken as it is. */
function meant(name, value) {
  if (name === 'beside') return true
  if (!['value', 'times', 'payload'].includes(name)) return value
  try {
    return JSON.parse(value)
  } catch {
    return value
  }
}

const refresh = async () => show(await (await fetch('/state')).json())
byId('find').oninput = refresh
byId('forget').onclick = () => send('DELETE', '/log').then(follow)

await refresh()
await follow()
setInterval(follow, 2000)
// Refresh the page every ten seconds, except while somebody is typing: their text would be lost.
setInterval(() => document.activeElement?.matches('input, select, textarea') || refresh(), 10_000)

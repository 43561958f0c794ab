/*
 * Answers ad requests with HTML markup and serves what that markup points to: the banner drawing,
 * a tiny GIF, the badge and the offer page. `ad` picks an index into `ADVERTISERS` and writes it
 * into the banner and offer addresses, so `banner` and `offer` find the same advertiser again from
 * the path alone. The only state lies outside: `ad` appends its requests to `world.outbox.ads`,
 * and the switch `ads` selects the markup.
 */
import { escape, page } from '../pages/html'
import type { Answer, Ask, Route, World } from '../types'

interface Advertiser {
  name: string
  line: string
  ground: string
  ink: string
}

const ADVERTISERS: Advertiser[] = [
  { name: 'Hollin & Tarr', line: 'Putters that forgive', ground: '#1f4d3a', ink: '#f7f3e8' },
  { name: 'Brackwater', line: 'Rain gear for 18 holes', ground: '#24405e', ink: '#ffffff' },
  { name: 'Little Acre Tees', line: 'Grown, not moulded', ground: '#f6e7c8', ink: '#5b3a12' },
  { name: 'Osmery Coffee', line: 'Ready before your tee time', ground: '#4a2b1c', ink: '#f8e2c4' },
]

export const routes: Route[] = [
  { method: 'GET', path: '/adx', aliases: ['/gampad/adx'], needs: 'open', answer: ad },
  { method: 'GET', path: '/banner/:size/:advertiser', needs: 'open', answer: banner },
  { method: 'GET', path: '/measurement', aliases: ['/measurement/view'], needs: 'open', answer: pixel },
  { method: 'GET', path: '/adchoices/icon.png', needs: 'open', answer: icon },
  { method: 'GET', path: '/offer/:advertiser', needs: 'open', answer: offer },
]

/**
 * Returns a banner with markup like that of real ad servers, including all that is difficult for the app. The switch
 * "ads" selects unusual banners.
 */
function ad({ params, headers }: Ask, world: World): Answer {
  // The headers come after the spread, so query parameters named `cookie` or `referer` can't
  // replace them in the record.
  world.outbox.ads.push({ ...Object.fromEntries(params), cookie: headers.cookie, referer: headers.referer })

  // The pattern must match the whole value: "300x250" passes, while a list such as
  // "300x250|320x50" gets the default. The result goes into the markup unescaped, so keep the
  // pattern this strict.
  const size = /^\d+x\d+$/.exec(params.get('sz') ?? '')?.[0] ?? '320x50'
  // Each place on a screen gets another banner. After a refresh, it gets the next one.
  const turn = Number(params.get('tile')) + Number(params.get('c'))
  // With tile=1 and c=5 the turn is 6, and 6 % 4 picks index 2; c=6 then picks 3. A missing
  // parameter counts as 0, and text that is no number picks index 0. `Math.abs` is needed because
  // the remainder of a negative number is negative.
  const chosen = Number.isInteger(turn) ? Math.abs(turn) % ADVERTISERS.length : 0
  const host = `http://${headers.host}`
  const [width, height] = size.split('x').map(Number)
  const image = `<img src="${host}/banner/${size}/${chosen}.svg" width="${width}" height="${height}" alt="${escape(ADVERTISERS[chosen]!.name)}">`
  const linked = `<a href="${host}/offer/${chosen}">${image}</a>`
  const seen = `<img src="${host}/measurement?b=${chosen}" width="1" height="1" alt="">`
  const badge = `<img src="${host}/adchoices/icon.png">`

  // The keys are values of the switch `ads`. A value without an entry, other than "failing", gets
  // `linked` alone, without the pixel and the badge.
  const markup: Record<string, string> = {
    banner: linked + seen + badge,
    script: `${linked}<script>vu("${host}/measurement/view?b=${chosen}")</script>`,
    badge,
    empty: '',
    unlinked: image + seen,
    hostile: linked.replace('<img', '<img onload=hacked()') + seen,
  }
  // This comes after the push to the outbox, so a failing request is still recorded, but it sets
  // no cookies.
  if (world.switches.ads === 'failing') return { raw: 'No ad server.', type: 'text/plain', status: 500 }
  return {
    raw: markup[world.switches.ads ?? 'banner'] ?? linked,
    headers: { 'Set-Cookie': ['visitor=qv7731; Path=/; Max-Age=2592000', `last=${chosen}; Path=/`] },
  }
}

function banner({ parts }: Ask): Answer {
  // A missing number becomes 0 and an unreadable one NaN. Both are falsy, so both end in the 404
  // below.
  const [width = 0, height = 0] = parts.size!.split('x').map(Number)
  // `ad` asks for "2.svg". `parseInt` stops at the dot and gives 2, where `Number` would give NaN.
  const advertiser = ADVERTISERS[parseInt(parts.advertiser!)]
  if (!advertiser || !width || !height) return { raw: 'No such banner.', type: 'text/plain', status: 404 }
  return { raw: drawn(advertiser, width, height), type: 'image/svg+xml' }
}

/**
 * Lays out a ball on a tee with two lines of text. All lengths are fractions of `unit`, so the
 * drawing scales with the banner. At 320x50 the layout is flat: unit 50, ball at 30,25 and text
 * starting at x 60. At 300x250 it is stacked: unit 62.5, ball at 150,62.5 and text centred on x
 * 150 below it.
 */
function drawn({ name, line, ground, ink }: Advertiser, width: number, height: number): string {
  // Exactly twice as wide as high still counts as stacked.
  const flat = width > height * 2
  const unit = flat ? height : height / 4
  const middle = height / 2
  // Escaping matters here: the bare "&" in "Hollin & Tarr" would make the SVG malformed.
  const text = (content: string, x: number, y: number, size: number, weight = 400) =>
    `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}"${flat ? '' : ' text-anchor="middle"'}>${escape(content)}</text>`
  const ball = flat ? { x: unit * 0.6, y: middle } : { x: width / 2, y: middle - unit }
  const at = flat ? unit * 1.2 : width / 2
  // The circle and the texts inherit `ink` from the root's fill. The rectangle must stay first,
  // because later elements are painted over it.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="Georgia, serif" fill="${ink}">
<rect width="${width}" height="${height}" fill="${ground}"/>
<circle cx="${ball.x}" cy="${ball.y}" r="${unit * 0.28}"/>
<path d="M${ball.x - unit * 0.4} ${ball.y + unit * 0.32}h${unit * 0.8}" stroke="${ink}" stroke-width="${unit * 0.05}"/>
${text(name, at, flat ? middle - unit * 0.04 : middle + unit * 0.2, unit * 0.36, 700)}
${text(line, at, flat ? middle + unit * 0.32 : middle + unit * 0.75, unit * 0.26)}
</svg>`
}

/**
 * Decoded once when the module loads. The answers share this buffer, so nothing may write to it.
 */
const PIXEL = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

function pixel(): Answer {
  return { raw: PIXEL, type: 'image/gif' }
}

/** The small badge in the corner of a banner, which links to an explanation. */
function icon(): Answer {
  const raw =
    '<svg xmlns="http://www.w3.org/2000/svg" width="15" height="15"><path d="M1 1l12 6.5L1 14z" fill="none" stroke="#00aecd" stroke-width="2"/></svg>'
  return { raw, type: 'image/svg+xml' }
}

function offer({ parts }: Ask): Answer {
  // Reads the index that `ad` put into the link. One outside the list gives undefined, and so the
  // 404 page.
  const advertiser = ADVERTISERS[parseInt(parts.advertiser!)]
  if (!advertiser) return { raw: page('Offer ended', '<p>This offer is over.</p>'), status: 404 }
  return {
    raw: page(advertiser.name, `<p>${escape(advertiser.line)}.</p><p class="note">A made-up shop.</p>`),
  }
}

/**
 * Builds the articles' illustrations as SVG text, once, when the module loads. Each map entry
 * passes a sky color, a hill color and its own shapes to one shared function, which returns a
 * complete document. The color constants must stay above the map, because its templates read them
 * at once and would throw if they were declared later.
 */
const NIGHT = '#0c0703'
const ORANGE = '#f6a150'
/**
 * Slightly darker than ORANGE, so that the trophy's handles and stem stand out from its cup.
 */
const DEEP = '#e6964e'

/** Draws a small scene in the game's colors. `things` is the markup of objects on the hill. */
function drawing(sky: string, hill: string, things: string): string {
  // SVG paints in document order: sky, hill, then things on top. Shapes use the 320 by 180 grid
  // and are inserted unescaped, so they must be well-formed. The namespace lets the text work as
  // an image file.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="320" height="180">
<rect width="320" height="180" fill="${sky}"/>
<path d="M0 132 C70 96 150 104 210 122 S300 130 320 112 V180 H0Z" fill="${hill}"/>
${things}
</svg>
`
}

/** Pictures for the articles, by file name. */
export const pictures = new Map([
  [
    'driver.svg',
    drawing(
      '#d5e6ea',
      '#5f9a6b',
      `<path d="M262 8 L196 128" stroke="${NIGHT}" stroke-width="5" stroke-linecap="round"/>
<path d="M200 120 q-44 -8 -50 18 q0 12 20 12 h26 q12 -2 10 -16z" fill="${DEEP}"/>
<path d="M126 152 v14 M120 152 h12" stroke="#8a4a08" stroke-width="4" stroke-linecap="round"/>
<circle cx="126" cy="141" r="11" fill="#fff"/>`,
    ),
  ],
  [
    'green.svg',
    drawing(
      '#f2dfc6',
      '#5f9a6b',
      `<ellipse cx="170" cy="142" rx="92" ry="20" fill="#86bd8c"/>
<ellipse cx="182" cy="142" rx="9" ry="3" fill="${NIGHT}"/>
<path d="M182 142 V46" stroke="${NIGHT}" stroke-width="3"/>
<path d="M182 46 l46 14 -46 15z" fill="${ORANGE}"/>
<circle cx="118" cy="146" r="6" fill="#fff"/>`,
    ),
  ],
  [
    'cart.svg',
    drawing(
      '#cfe3d4',
      '#4f8a5c',
      `<path d="M112 62 h92 M122 62 v46 M196 62 v46" stroke="${NIGHT}" stroke-width="5" stroke-linecap="round"/>
<path d="M96 108 h124 q10 0 10 12 v10 H88 v-12 q0 -10 8 -10z" fill="${ORANGE}"/>
<circle cx="116" cy="134" r="14" fill="${NIGHT}"/><circle cx="204" cy="134" r="14" fill="${NIGHT}"/>
<circle cx="116" cy="134" r="5" fill="#ecf0f1"/><circle cx="204" cy="134" r="5" fill="#ecf0f1"/>`,
    ),
  ],
  [
    'trophy.svg',
    drawing(
      '#e4d7e8',
      '#5f9a6b',
      `<path d="M130 40 h60 v34 q0 30 -30 30 t-30 -30z" fill="${ORANGE}"/>
<path d="M130 50 h-18 q0 30 24 32 M190 50 h18 q0 30 -24 32" fill="none" stroke="${DEEP}" stroke-width="6"/>
<path d="M154 102 h12 v24 h-12z" fill="${DEEP}"/><rect x="132" y="126" width="56" height="16" rx="3" fill="${NIGHT}"/>`,
    ),
  ],
])

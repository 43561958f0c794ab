/** Shapes for weather icons, as SVG paths. The drawing area is 24 by 24. */
const sun =
  'M12 8a4 4 0 1 0 0 8a4 4 0 1 0 0-8M12 2v2M12 20v2M2 12h2M20 12h2M5 5l1.4 1.4M17.6 17.6L19 19M19 5l-1.4 1.4M6.4 17.6L5 19'
const ring = 'M12 6a6 6 0 1 0 0 12a6 6 0 1 0 0-12'
const peeking = 'M15 3v1.5M20.5 5.5l-1.1 1.1M9.5 5.5l1.1 1.1M22.5 11H21M11.6 9A3.6 3.6 0 1 1 18 12.4'
const cloud = 'M7 18a4 4 0 1 1 .6-8A5.2 5.2 0 0 1 17.6 11.4A3.4 3.4 0 0 1 17 18z'
const high = 'M7 14a4 4 0 1 1 .6-8A5.2 5.2 0 0 1 17.6 7.4A3.4 3.4 0 0 1 17 14z'
const behind = 'M10 6.6A4.6 4.6 0 0 1 18.6 8.4A3 3 0 0 1 21 13'
const drops = (...places: number[]) => places.map((x) => `M${x} 17l-1.2 4`).join('')
const flakes = (...places: number[]) =>
  places.map((x) => `M${x} 17v4M${x - 1.7} 18l3.4 2M${x + 1.7} 18l-3.4 2`).join('')
const stones = (...places: number[]) => places.map((x) => `M${x} 18.5v.01M${x - 1} 21.5v.01`).join('')
const layers = (...rows: string[]) => rows.join('')

const shapes: Record<string, string> = {
  Sunny: sun,
  Clear: ring,
  'Partly Cloudy': peeking + cloud,
  'Mostly Cloudy': behind + cloud,
  Overcast: cloud,
  'Light Rain': high + drops(12),
  Rain: high + drops(9, 15),
  'Heavy Rain': high + drops(7, 10.5, 14, 17.5),
  'Freezing Rain': high + drops(8) + flakes(15),
  Thunderstorm: high + 'M13 12l-3 5h4l-3 5',
  'Light Snow': high + flakes(12),
  Snow: high + flakes(8, 16),
  Hail: high + stones(8, 12.5, 17),
  Fog: layers('M4 7h16', 'M4 12h16', 'M4 17h16'),
  Mist: layers('M5 8h9M17 8h2', 'M5 12h3M11 12h8', 'M5 16h9M17 16h2'),
  Smoke: 'M8 21c-3-3 3-5 0-9s3-5 0-9M15 21c-3-3 3-5 0-9s3-5 0-9',
  Ash: 'M3 21l6-10h6l6 10zM10 7v.01M14 5v.01M12 2v.01',
  Tornado: layers('M4 5h16', 'M6 9h12', 'M9 13h8', 'M11 17h4', 'M12 21h1'),
  Indoors: 'M3 12l9-8l9 8M6 10v10h12V10M10 20v-6h4v6',
  Wind: 'M3 9h11a2.5 2.5 0 1 0-2.5-2.5M3 13h15.5a2.5 2.5 0 1 1-2.5 2.5M3 17h8a2 2 0 1 1-2 2',
  Haze: 'M8 12a4 4 0 0 1 8 0M12 4v2M4.5 7.5L6 9M19.5 7.5L18 9M3 15h18M6 19h12',
}
const shared: Record<string, string> = { Windy: 'Wind', Breezy: 'Wind', Dust: 'Haze' }

/** Returns the SVG path for a kind of weather, or `undefined` if there is no icon for it. */
export const weatherShape = (type = ''): string | undefined => shapes[shared[type] ?? type]

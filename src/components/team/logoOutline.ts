/** The game's logo in one color, in the style of the icons beside it. */
export const logoOutline =
  "data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512' class='ionicon'>" +
  "<g stroke-linecap='round' stroke-linejoin='round' class='ionicon-fill-none ionicon-stroke-width'>" +
  "<circle cx='240' cy='240' r='192'/><path d='M380 380l84 84M212 336V144'/></g>" +
  "<path d='M224 136l112 52-112 52z'/></svg>"

/**
 * Builds the HTML of the site's pages. `escape` replaces the five signs that could end a text or
 * an attribute with numeric references, so "A & B" becomes "A &#38; B". It works in a single pass,
 * so the "&" of a new reference isn't replaced again; calling it twice on the same text would do
 * that.
 */
export function escape(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

/** Returns a page of the game's web site. `content` is markup. */
export function page(title: string, content: string): string {
  // Only `title` is escaped here. Callers must escape any plain text that they put into `content`.
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${escape(title)}</title>
<style>
  body { margin: 0; background: #ecf0f1; color: #0c0703; font: 16px/1.5 system-ui, sans-serif; }
  header { padding: 14px 20px; background: #0c0703; color: #f6a150; font-weight: 700; letter-spacing: 0.04em; }
  main { max-width: 640px; margin: 0 auto; padding: 12px 20px 40px; }
  h1 { font-size: 1.6rem; line-height: 1.2; }
  a { color: #8a4a08; }
  img, table { max-width: 100%; }
  td, th { padding: 4px 12px 4px 0; text-align: left; }
  form { margin: 0 0 12px; }
  label { display: block; margin: 0 0 12px; }
  input, select, button { box-sizing: border-box; width: 100%; min-height: 48px; padding: 0 14px; border: 1px solid #b9c2c5; border-radius: 10px; background: #fff; color: inherit; font: inherit; }
  button { border: 0; background: #f6a150; font-weight: 600; cursor: pointer; }
  .note { padding: 10px 14px; border-radius: 10px; background: #fff; }
</style>
</head>
<body>
<header>QOR GOLF</header>
<main>
<h1>${escape(title)}</h1>
${content}
</main>
</body>
</html>
`
}

import { readFileSync, statSync } from 'node:fs'
import { extname, join, posix } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Reply } from './envelope'
import { decoded, type Request } from './request'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
}

/**
 * Compressed files of the built app. Each is compressed only once, so that pages load as fast as from a good server.
 */
const compressed = new Map<string, Buffer>()

/** Returns a file of the built app from `folder`. The path "/" stands for index.html. */
export function staticFile({ method, path, headers }: Request, folder?: string): Reply | undefined {
  if (!folder || method !== 'GET') return
  // Remove ".." from the path, so that it can't lead out of the folder.
  const inside = posix.normalize(`/${decoded(path).replaceAll('\\', '/')}`)
  const file = join(folder, inside === '/' ? 'index.html' : inside)
  const found = statSync(file, { throwIfNoEntry: false })
  if (!found?.isFile()) return
  const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'
  const reply: Reply = { status: 200, headers: { 'Content-Type': type }, body: readFileSync(file) }
  // The names of files in "/assets/" change with their content, so browsers can keep them forever.
  if (inside.startsWith('/assets/')) reply.headers['Cache-Control'] = 'public, max-age=31536000, immutable'
  if (!/text|json|svg/.test(type) || !headers['accept-encoding']?.includes('gzip')) return reply

  const key = `${file} ${found.mtimeMs}`
  if (!compressed.has(key)) compressed.set(key, gzipSync(reply.body as Buffer))
  return { ...reply, headers: { ...reply.headers, 'Content-Encoding': 'gzip' }, body: compressed.get(key) }
}

import { readFileSync, statSync } from 'node:fs'
import { extname, join, normalize } from 'node:path'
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

/** A file of the built app; its start page at "/". */
export function staticFile({ method, path }: Request, folder?: string): Reply | undefined {
  if (!folder || method !== 'GET') return
  // Normalised from the root, so that ".." cannot lead out of the folder.
  const inside = normalize(`/${decoded(path)}`)
  const file = join(folder, inside === '/' ? 'index.html' : inside)
  if (!statSync(file, { throwIfNoEntry: false })?.isFile()) return
  return {
    status: 200,
    headers: { 'Content-Type': TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream' },
    body: readFileSync(file),
  }
}

/** Encrypts texts with a pass phrase, for `CardService`. No screen uses it so far. */

const ROUNDS = 600_000
const SALT = 16
const NONCE = 12

async function keyFor(passPhrase: string, salt: BufferSource): Promise<CryptoKey> {
  const phrase = new TextEncoder().encode(passPhrase)
  const material = await crypto.subtle.importKey('raw', phrase, 'PBKDF2', false, ['deriveKey'])
  const derivation = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations: ROUNDS }
  return crypto.subtle.deriveKey(derivation, material, { name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
}

/** Uses a new salt each time, so the same text never gives the same result twice. */
export async function encipher(text: string, passPhrase: string): Promise<string> {
  const start = crypto.getRandomValues(new Uint8Array(SALT + NONCE))
  const key = await keyFor(passPhrase, start.slice(0, SALT))
  const plain = new TextEncoder().encode(text)
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv: start.slice(SALT) }, key, plain)
  return btoa(String.fromCharCode(...start, ...new Uint8Array(data)))
}

/** Rejects when the pass phrase is wrong or the text was changed. */
export async function decipher(text: string, passPhrase: string): Promise<string> {
  const bytes = Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0))
  const key = await keyFor(passPhrase, bytes.slice(0, SALT))
  const iv = bytes.slice(SALT, SALT + NONCE)
  return new TextDecoder().decode(
    await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, bytes.slice(SALT + NONCE)),
  )
}

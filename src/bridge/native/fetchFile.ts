import { CapacitorHttp } from '@capacitor/core'

/** Downloads a file outside the web view, which can't read files of other sites. `data` is base64. */
export async function fetchFile(address: string): Promise<{ data: string; type: string }> {
  const { status, data, headers } = await CapacitorHttp.get({ url: address, responseType: 'blob' })
  if (status !== 200) {
    const code = status === 404 || status === 410 ? 'NOT_FOUND' : 'ERROR_UNHANDLED_HTTP_CODE'
    throw new Error(`Download failed: #${status} ${code}`)
  }
  return { data, type: new Headers(headers).get('content-type') ?? '' }
}

import { FileOpener } from '@capacitor-community/file-opener'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { DocumentFacility } from '@/bridge/types'
import { fetchFile } from './fetchFile'

const NO_APP = '8'

export const documents: DocumentFacility = {
  // Only opening a document shows whether the phone has an app for it.
  canOpen: async () => true,
  async open(address) {
    const { data } = await fetchFile(address)
    const path = `documents/${fileName(address)}`
    const { uri } = await Filesystem.writeFile({ path, data, directory: Directory.Cache, recursive: true })
    await FileOpener.open({ filePath: uri }).catch((reason) => {
      throw reason.code === NO_APP ? new Error('Cannot open the document: # NO_READER') : reason
    })
  },
}

/** The app that opens the document shows this name. Android finds the type by the ending, and only in simple names. */
const fileName = (address: string) =>
  new URL(address).pathname
    .split('/')
    .at(-1)!
    .replace(/%[\da-f]{2}|[^\w.-]/gi, '-')

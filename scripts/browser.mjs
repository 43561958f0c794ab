// The browser for the journeys and for drawing the pictures.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome']

/** Installed browsers that aren't on the PATH. */
const PLACES = {
  darwin: ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
  win32: ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'].flatMap((file) =>
    ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].map((name) => join(process.env[name] ?? '', file)),
  ),
}

/** The program that CHROMIUM names, else Playwright's own browser, else one that the system has. */
export function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [chromium.executablePath(), ...onPath, ...(PLACES[process.platform] ?? [])].find(existsSync)
}

/** Gets a browser from Playwright, or else from Debian's packages. Never asks for a password. */
export function installBrowser() {
  console.log('Installing Chromium ...')
  const playwright = ['node_modules/@playwright/test/cli.js', 'install', 'chromium']
  if (spawnSync(process.execPath, playwright, { stdio: 'inherit' }).status === 0) return
  if (!existsSync('/usr/bin/apt-get')) return
  const sudo = process.getuid() === 0 ? [] : ['sudo', '-n']
  for (const step of ['update -q', 'install -qy chromium']) {
    const [program, ...args] = [...sudo, 'apt-get', ...step.split(' ')]
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    spawnSync(program, args, { stdio: ['ignore', 'ignore', 'inherit'], env })
  }
}

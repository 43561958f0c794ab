// Finds, checks and installs the browser that runs the journeys (`tests/journeys`) and draws the pictures.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'microsoft-edge']

/** Where browsers are installed on macOS and Windows, which don't have them on the PATH. */
const PLACES = {
  darwin: ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
  win32: ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'].flatMap((file) =>
    ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].map((name) => join(process.env[name] ?? '', file)),
  ),
}

/**
 * Returns the browser's program: the one that the variable CHROMIUM names, else Playwright's own, else an installed
 * one.
 */
export function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [chromium.executablePath(), ...onPath, ...(PLACES[process.platform] ?? [])].find(existsSync)
}

/** True if the browser starts. On a new Linux, Playwright's browser may lack libraries of the system. */
export async function browserStarts() {
  try {
    const browser = await chromium.launch({ executablePath: findBrowser() })
    await browser.close()
    return true
  } catch {
    return false
  }
}

/** Installs a browser from Playwright, or else from Debian's packages. Never asks for a password. */
export async function installBrowser() {
  console.log('Installing Chromium ...')
  const playwright = [process.execPath, 'node_modules/@playwright/test/cli.js']
  const downloaded = run([...playwright, 'install', 'chromium'], ['ignore', 'inherit', 'ignore'])
  if (!existsSync('/usr/bin/apt-get') || (await browserStarts())) return
  const sudo = process.getuid() === 0 ? [] : ['sudo', '-n']
  const steps = downloaded
    ? [[...playwright, 'install-deps', 'chromium']]
    : ['apt-get update -q'.split(' '), 'apt-get install -qy chromium'.split(' ')]
  for (const step of steps) run([...sudo, ...step], ['ignore', 'ignore', 'inherit'])
}

function run([program, ...args], stdio) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  return spawnSync(program, args, { stdio, env }).status === 0
}

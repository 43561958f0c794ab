// Functions for the project's commands, such as `npm start`. They use only Node itself, because they run before
// anything is installed.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

/** Ends the command with an error. `sentence` tells the developer what to do. */
export function stop(sentence) {
  console.error(`\n${sentence}\n`)
  process.exit(1)
}

// Check the version of Node. The same versions are in package.json, under "engines".
const [major, minor] = process.versions.node.split('.').map(Number)
if (!(major >= 24 || (major === 22 && minor >= 13) || (major === 20 && minor >= 19))) {
  stop(
    `Node ${process.versions.node} doesn't fit: install Node 20.19, 22.13 or 24, or a later version of these.`,
  )
}

/** Installs the npm packages if they are missing or package-lock.json has changed. */
export function install() {
  const stamp = 'node_modules/.installed'
  const wanted = readFileSync('package-lock.json', 'utf8')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Installing packages ...')
  const { status } = spawnSync('npm ci --no-audit --no-fund --loglevel=error', {
    stdio: 'inherit',
    shell: true,
  })
  if (status !== 0)
    stop('The packages could not be installed: check the connection to the npm registry and run this again.')
  writeFileSync(stamp, wanted)
}

/** True if the process `id` runs. The error "EPERM" means that it runs, but belongs to another user. */
function isRunning(id) {
  try {
    return process.kill(id, 0)
  } catch (error) {
    return error.code === 'EPERM'
  }
}

// If npm is killed, this command would go on running and keep its ports. So end it as soon as npm is gone.
if (process.env.npm_lifecycle_event) {
  // On Linux, a shell may run between npm and this command, and go on when npm is gone. So watch both.
  const parent = `/proc/${process.ppid}/stat`
  const npm = existsSync(parent) && /\(sh\) . (\d+)/.exec(readFileSync(parent, 'utf8'))?.[1]
  const callers = [process.ppid, Number(npm || process.ppid)]
  setInterval(() => callers.every(isRunning) || process.exit(1), 500).unref()
}

/**
 * Starts the program of an npm package, and ends it together with this command. Runs its file with Node and without a
 * shell, which works on every system.
 */
function launch(program, args) {
  const { bin } = JSON.parse(readFileSync(`node_modules/${program}/package.json`, 'utf8'))
  const file = `node_modules/${program}/${typeof bin === 'string' ? bin : bin[program]}`
  // Give the keyboard only to Vite, for its shortcuts. `tsx watch` would take some of the keys, and restart the
  // service at each of them.
  const keyboard = program === 'tsx' ? 'ignore' : 'inherit'
  const child = spawn(process.execPath, [file, ...args], { stdio: [keyboard, 'inherit', 'inherit'] })
  process.on('exit', () => child.kill())
  // If a signal ends this command, "exit" must still happen, or the program would go on running.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(1))
  return child
}

/** Runs the program of an npm package to its end. Resolves with false if it failed. */
export const run = (program, ...args) =>
  new Promise((resolve) => launch(program, args).on('exit', (code) => resolve(code === 0)))

/** Starts the program of an npm package. When it ends, this command ends, too. */
export const start = (program, ...args) => launch(program, args).on('exit', (code) => process.exit(code ?? 0))

export const port = Number(process.env.PORT || 8140)
// `npm run dev` needs four ports: this one and the next three.
if (!Number.isInteger(port) || port < 1 || port > 65532) stop('PORT must be a number from 1 to 65532.')

/** Ends the command with an error if one of the ports is in use. */
export async function needPorts(...ports) {
  for (const wanted of ports) {
    const free = await new Promise((resolve) => {
      const probe = createServer()
      probe.once('error', () => resolve(false))
      probe.listen(wanted, '127.0.0.1', () => probe.close(() => resolve(true)))
    })
    if (!free) {
      stop(
        `Port ${wanted} is in use: end the program that holds it, or choose another address with PORT=${port + 100}.`,
      )
    }
  }
}

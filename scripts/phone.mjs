// `npm run phone`: builds the release and copies it into the Android and iPhone projects.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { install, run, stop } from './common.mjs'

// The build reads the settings in these files by itself. Capacitor's tools don't, so pass them on as environment
// variables.
const files = ['.env', '.env.local', '.env.production', '.env.production.local'].filter(existsSync)
const settings = Object.assign({}, ...files.map((file) => parseEnv(readFileSync(file, 'utf8'))), process.env)
Object.assign(process.env, settings)

const services = {
  VITE_WEB_HOST: 'the game service',
  VITE_BLOG_HOST: 'the blog, for the news of the game',
}
for (const [name, service] of Object.entries(services)) {
  if (!settings[name]) {
    stop(
      `Where do the phones find ${service}? Set ${name}=https://... in .env.production or in the environment.`,
    )
  }
}
for (const [name, value] of Object.entries(settings)) {
  if (name.startsWith('VITE_') && /^http:/i.test(value))
    stop(`${name} is "${value}": phones only open addresses that begin with https://.`)
}

install()
if (!(await run('vite', 'build', '--logLevel', 'warn')))
  stop('The app could not be built: see the message above.')

// Capacitor's tools need Node 22, but the project also runs on Node 20. npm then fetches a newer Node for this step
// only.
const major = Number(process.versions.node.split('.')[0])
const node = major >= 22 ? 'node' : 'npx --yes --package=node@24 -- node'
const { status } = spawnSync(`${node} node_modules/@capacitor/cli/bin/capacitor sync`, {
  stdio: 'inherit',
  shell: true,
})
if (status !== 0) stop('The release could not be copied: see the message above.')

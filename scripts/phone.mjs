// npm run phone: builds the release and brings it into the Android and the iPhone project.
import { spawnSync } from 'node:child_process'
import { install, run, stop } from './common.mjs'

install()
if (!process.env.VITE_WEB_HOST) {
  stop('Which service shall the phones ask? Name its address: VITE_WEB_HOST=https://... npm run phone')
}
if (!run('vite', 'build', '--logLevel', 'warn')) stop('The app could not be built: see the message above.')

// The phone tools want a newer Node than the rest of the project; npm lends one for this step.
const major = Number(process.versions.node.split('.')[0])
const tool = ['node_modules/@capacitor/cli/bin/capacitor', 'sync']
const [program, ...args] =
  major >= 22 ? ['node', ...tool] : ['npx', '--yes', '--package=node@24', '--', 'node', ...tool]
const { status } = spawnSync(program, args, { stdio: 'inherit', shell: process.platform === 'win32' })
if (status !== 0) stop('The release could not be copied: see the message above.')

// Runs the program of an npm package, such as "vite build". Installs the packages first if need be.
import { install, run } from './common.mjs'

install()
if (!(await run(...process.argv.slice(2)))) process.exitCode = 1

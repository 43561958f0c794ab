// Runs a program of the project with its arguments, after installing the packages if need be: "vite build".
import { install, run } from './common.mjs'

install()
if (!(await run(...process.argv.slice(2)))) process.exitCode = 1

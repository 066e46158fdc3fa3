import { readFileSync } from 'node:fs'
import { runInThisContext } from 'node:vm'

// The pages load this script before any module; so do the tests.
runInThisContext(readFileSync('public/deployment.js', 'utf8'))

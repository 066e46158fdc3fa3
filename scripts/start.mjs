import { existsSync, globSync, statSync } from 'node:fs'

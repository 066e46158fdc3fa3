import { resolve } from 'node:path'
import { defineConfig } from 'vite'
import { licenceTexts } from './scripts/licence_texts.js'
import { offlineFiles } from './scripts/offline_files.js'
import { splashScript } from './scripts/splash_script.js'

const source = (path: string) => resolve(import.meta.dirname, path)

export default defineConfig({
  plugins: [offlineFiles, splashScript, licenceTexts],
  build: {
    target: 'es2022',
    rolldownOptions: {
      input: {
        index: source('index.html'),
        owner: source('owner.html'),
        privacy: source('privacy.html'),
        terms: source('terms.html'),
        'delete-account': source('delete-account.html'),
        sw: source('src/shell/offline/sw.ts'),
      },
      output: {
        // Browsers know a worker by its address, so that one keeps its name.
        entryFileNames: ({ name }) => (name === 'sw' ? 'sw.js' : 'assets/[name]-[hash].js'),
        // The realtime client's entry lies in a folder called "module".
        chunkFileNames: ({ name }) => `assets/${name === 'module' ? 'realtime' : name}-[hash].js`,
      },
    },
  },
  server: { host: '127.0.0.1' },
  preview: { host: '127.0.0.1' },
})

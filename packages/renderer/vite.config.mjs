import path from 'node:path'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import { defineConfig } from 'vite'

const here = path.dirname(fileURLToPath(import.meta.url))

export default defineConfig({
  root: here,
  publicDir: path.join(here, 'app/public'),
  plugins: [tailwindcss()],
  server: { port: 3000, strictPort: true },
  build: {
    outDir: path.join(here, '../../out/dist-desktop-renderer'),
    emptyOutDir: true,
    target: 'chrome150',
    assetsInlineLimit: 0,
    reportCompressedSize: false,
  },
})

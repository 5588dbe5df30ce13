import { cp } from 'node:fs/promises'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { createContentSecurityPolicy } from '../../main/app/content-security-policy.mjs'
import release from '../shared/identity/release.json' with { type: 'json' }
import { drawnIcons } from './drawn-icons.mjs'
import { workspaceChunks } from './workspace-chunks.mjs'

const here = path.dirname(fileURLToPath(import.meta.url))

// Pages tell the editions apart by this id, the core by its identity: both come from the one release record.
process.env.VITE_APP_VERSION ??= release.version
process.env.VITE_BUNDLE_ID ??= release.edition === 'cn' ? 'com.orlemant.tessaloom' : 'com.qzm.tessaLoom'

/**
 * Gives the development server's page the policy that the built page is served with, and the server's port: the
 * application shows the page at another address, which a browser does not find.
 */
const developmentPage = {
  name: 'development-page',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { server }) => [
      { tag: 'meta', attrs: { 'http-equiv': 'content-security-policy', content: createContentSecurityPolicy(html) } },
      { tag: 'meta', attrs: { name: 'server-port', content: String(server.httpServer.address().port) } },
    ],
  },
}

const PDF_PACKAGE = path.dirname(fileURLToPath(import.meta.resolve('pdfjs-dist/package.json')))

/** Ships what the PDF reader fetches by name, under /assets/pdf. Its script engine is left out. */
const pdfResources = {
  name: 'pdf-resources',
  configureServer(server) {
    server.middlewares.use((request, _, next) => {
      request.url = request.url.replace(/^\/assets\/pdf\//, `/@fs${PDF_PACKAGE}/`)
      next()
    })
  },
  async writeBundle({ dir }) {
    const options = { recursive: true, filter: (file) => !/quickjs/i.test(file) }
    const copy = (name) => cp(path.join(PDF_PACKAGE, name), path.join(dir, 'assets/pdf', name), options)
    await Promise.all(['cmaps', 'standard_fonts', 'wasm', 'iccs'].map(copy))
  },
}

export default defineConfig(({ command }) => ({
  root: here,
  publicDir: path.join(here, 'app/public'),
  // Not in package.json like the other two: an entry there can name only one file extension.
  resolve: { alias: { '#renderer': here } },
  plugins: [
    tailwindcss(),
    pdfResources,
    drawnIcons(),
    workspaceChunks(),
    command === 'serve' && [react(), developmentPage],
  ],
  server: { host: '127.0.0.1', port: 3000, strictPort: true },
  build: {
    outDir: path.join(here, '../../out/dist-desktop-renderer'),
    emptyOutDir: true,
    target: 'chrome150',
    assetsInlineLimit: 0,
    reportCompressedSize: false,
    // Pages load from disk, and the large chunks (editor, diagrams) only on first use.
    chunkSizeWarningLimit: 2000,
    // "use client" of libraries means nothing here.
    rolldownOptions: { checks: { moduleLevelDirective: false } },
  },
}))

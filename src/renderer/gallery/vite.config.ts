import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

/** `npx vite src/renderer/gallery` shows the gallery. */
export default defineConfig({ root: import.meta.dirname, plugins: [react()], publicDir: false })

import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

/** `npm run gallery` shows every building block in every state and theme. */
export default defineConfig({ root: import.meta.dirname, plugins: [react()], publicDir: false })

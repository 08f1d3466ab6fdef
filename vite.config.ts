import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  root: 'renderer',
  base: './',
  plugins: [react(), tailwindcss()],
  build: {
    outDir: '../dist/renderer',
    emptyOutDir: true,
    target: 'chrome120',
    modulePreload: { polyfill: false },
    // The browser reads each file on a thread of its own, so the first script comes in pieces of a like size.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'react', test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/, priority: 2 },
            {
              name: 'radix',
              test: /node_modules[\\/]@(radix|floating)-ui[\\/]/,
              tags: ['$initial'],
              priority: 1,
            },
            { name: 'first-screen', tags: ['$initial'] },
          ],
        },
      },
    },
  },
});

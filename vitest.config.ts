import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'program',
          environment: 'node',
          include: ['{packages,engine,main,workers,shell,smoke,tools}/**/*.test.ts'],
        },
      },
      {
        plugins: [react()],
        test: {
          name: 'pencere',
          environment: 'happy-dom',
          include: ['renderer/**/*.test.{ts,tsx}'],
        },
      },
    ],
  },
});

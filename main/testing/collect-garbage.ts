import { afterAll } from 'vitest';

// The databases of a test file lie outside of what Node counts as its memory, so it would keep them for long.
afterAll(() => globalThis.gc?.());

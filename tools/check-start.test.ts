/*
 * Walks a made-up source tree held in memory, in which a, b and d import each other in a ring, so
 * the walk must also end.
 */
import { expect, test } from 'vitest';
import { readWith } from './check-start.ts';

test('the start reads what is imported at once, however far away, and neither types nor what is asked for later', () => {
  const sources: Record<string, string> = {
    'main/a.ts': `import type { X } from './types.ts';
import {
  b,
} from './b.ts';
import '#shared/c.ts';
import { z } from 'zod';
const later = () => import('./later.ts');`,
    'main/b.ts': "export { d } from './d.ts';\nimport { readFile } from 'node:fs';",
    'main/d.ts': "import { a } from './a.ts';",
    'packages/shared/c.ts': '',
  };
  const { files, packages } = readWith(['main/a.ts'], (file) => {
    const source = sources[file];
    // The tree has no types.ts or later.ts, so following either import fails here.
    if (source === undefined) throw new Error(file);
    return source;
  });
  // The keys of sources are written in sorted order, to match the sorted files.
  expect([[...files.keys()].sort(), packages]).toEqual([Object.keys(sources), ['zod']]);
});

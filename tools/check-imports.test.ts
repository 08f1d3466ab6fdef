import { expect, test } from 'vitest';
import { upwardImports } from './check-imports.ts';

test.each([
  ['packages/shared/a.ts', "import { x } from '#main/x.ts';", 1],
  ['packages/shared/a.ts', "import { readFile } from 'node:fs';", 1],
  ['renderer/kit/a.tsx', "import { x } from '../yonetim/x.tsx';", 1],
  ['renderer/yonetim/a.tsx', "import { x } from '#kit/x.tsx';", 0],
  ['main/a.ts', "const x = await import('#renderer/x.ts');", 1],
  ['main/a.ts', "import { x } from '#shared/x.ts';\nimport { y } from './y.ts';", 0],
])('%s with %s', (file, source, refused) => {
  expect(upwardImports(file, source)).toHaveLength(refused);
});

/*
 * Feeds upwardImports a file's path and source text as plain strings and compares the number of
 * complaints; nothing is read from disk.
 */
import { expect, test } from 'vitest';
import { upwardImports } from './check-imports.ts';

// Order decides between domains: banka stands before nakit, so nakit may use banka (0) but not the
// reverse (1), unless only types are imported or the file is a test. For machinery such as
// main/jobs even a type import counts. The last two rows have no imports: their folders, banking
// and cash, are no known domains, which is a complaint by itself.
test.each([
  ['packages/shared/a.ts', "import { x } from '#main/x.ts';", 1],
  ['packages/shared/a.ts', "import { readFile } from 'node:fs';", 1],
  ['renderer/kit/a.tsx', "import { x } from '../yonetim/x.tsx';", 1],
  ['renderer/yonetim/a.tsx', "import { x } from '#kit/x.tsx';", 0],
  ['main/a.ts', "const x = await import('#renderer/x.ts');", 1],
  ['main/a.ts', "import { x } from '#shared/x.ts';\nimport { y } from './y.ts';", 0],
  ['main/router/a.ts', "import { x } from '../banka/x.ts';", 1],
  ['main/jobs/a.ts', "import type { X } from '../service-deps.ts';", 1],
  ['packages/shared/money/a.ts', "import { x } from '../vergi/x.ts';", 1],
  ['main/router/a.ts', "import { x } from '../db/stores/sirket/x.ts';", 0],
  ['main/nakit/a.ts', "import { x } from '../banka/x.ts';", 0],
  ['main/banka/a.ts', "import { x } from '../nakit/x.ts';", 1],
  ['main/banka/a.ts', "import {\n  x,\n  type Y,\n} from '#shared/nakit/x.ts';", 1],
  ['main/banka/a.ts', "const x = await import('../nakit/x.ts');", 1],
  [
    'main/banka/a.ts',
    "import type { X } from '../nakit/x.ts';\nimport { type Y } from '#shared/nakit/y.ts';",
    0,
  ],
  ['main/ozet/a.ts', "import { x } from '../start/x.ts';", 1],
  ['main/banka/a.test.ts', "import { x } from '../nakit/x.ts';", 0],
  ['packages/shared/contracts/banka/a.ts', "import { x } from '../nakit/x.ts';", 1],
  ['main/banking/a.ts', '', 1],
  ['main/db/stores/cash/a.ts', '', 1],
])('%s with %s', (file, source, refused) => {
  // The exact length also shows that the separate checks don't report one import twice.
  expect(upwardImports(file, source)).toHaveLength(refused);
});

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { TestCore } from './test-core.ts';

/** From now on the file dialog answers with a file of these lines. */
export function pickLines(core: TestCore, lines: readonly string[], name = 'liste.csv'): void {
  const path = join(core.shell.documentsDir, name);
  writeFileSync(path, lines.join('\n'));
  core.deps.pickFile = async () => path;
}

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

let root: string | undefined;

/** An empty folder that vanishes when the tests of this file are over. */
export function testFolder(): string {
  if (!root) {
    const created = mkdtempSync(join(tmpdir(), 'zevra-test-'));
    process.on('exit', () => rmSync(created, { recursive: true, force: true }));
    root = created;
  }
  return mkdtempSync(join(root, '-'));
}

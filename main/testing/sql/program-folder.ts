// An accounting program's folder on disk, whose data files a fake server can attach.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { setKaynakTestHooks } from '../../kaynak/runtime.ts';
import type { Router } from '../../router/router.ts';
import { writeFiles, zirveFixtureServer } from './data-files.ts';
import { FakeSqlDriver } from './fake-server.ts';
import { fakeTools } from './fake-tools.ts';

/** Writes the files, by their paths, into a folder that ends with the test. */
export function folderOf(files: Parameters<typeof writeFiles>[1]): string {
  const root = mkdtempSync(join(tmpdir(), 'zv-klasor-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  writeFiles(root, files);
  return root;
}

/** Gives the program a LocalDB, and the folder as the answer to its next dialog. */
export function offerFolder(router: Router, folder: string) {
  const server = zirveFixtureServer();
  const driver = new FakeSqlDriver(server);
  setKaynakTestHooks(router, { driver, tools: fakeTools(), nextPickedFolder: folder });
  return { server, driver };
}

import { readdir, rm } from 'node:fs/promises';
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

/** In the window folder: what the engine made of the program's code, for each version. */
const FOLDER = 'DerlenmisKod';

/** From its second start on a version is read without being compiled anew. That of earlier ones is removed. */
export async function keepCompiledCode(windowDir: string, appVersion: string): Promise<void> {
  const folder = join(windowDir, FOLDER);
  enableCompileCache(join(folder, appVersion));
  // Nothing depends on it: what can't be removed now goes at the next start.
  const versions = await readdir(folder).catch(() => []);
  for (const version of versions.filter((name) => name !== appVersion))
    await rm(join(folder, version), { recursive: true, force: true }).catch(() => {});
}

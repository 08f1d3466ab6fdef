import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { TestCore } from './test-core.ts';

/** From now on the file dialog answers with a file of these lines. */
export function pickLines(core: TestCore, lines: readonly string[], name = 'liste.csv'): void {
  const path = join(core.shell.documentsDir, name);
  writeFileSync(path, lines.join('\n'));
  core.deps.pickFile = async () => path;
}

interface Place {
  companyId: string;
  periodId: string;
}

/** Opens a file of these lines as books of the period; answers the trial balance that waits for its analysis. */
export async function uploadLines(
  core: TestCore,
  place: Place,
  lines: readonly string[],
  fileName?: string,
): Promise<string> {
  pickLines(core, lines, fileName);
  const { companyId } = place;
  const owner = await core.signedIn('sahip');
  const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'dosya' });
  if (opened.status !== 'ok') throw new Error(opened.status);
  const { id } = await owner.call('analizYukleme.taslakOlustur', { ...place, token: opened.session.token });
  if (!id) throw new Error('Taslak oluşmadı.');
  return id;
}

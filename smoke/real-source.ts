import { readFile } from 'node:fs/promises';
import type { Core } from '#main/start/core.ts';
import { connectionSchema } from '#shared/contracts/kaynak/baglanti.ts';
import { call } from './call.ts';

const FAILURE = 'Gerçek kaynak okunamadı';

/** The connection that the file describes. What is wrong with it is told without its text, which holds a password. */
async function readConnection(path: string | null) {
  if (!path) throw new Error('Gerçek kaynağı anlatan JSON dosyasını --kaynak-gercek= ile verin.');
  const text = await readFile(path, 'utf8');
  try {
    return connectionSchema.parse(JSON.parse(text));
  } catch {
    throw new Error(
      'Kaynak dosyası bir bağlantıyı anlatmıyor: host, database, username ve password gerekir.',
    );
  }
}

/** Tries a server that really exists: it must refuse writing and show its firms. Nothing of its login is kept. */
export async function readRealSource(core: Pick<Core, 'router'>, companyId: string, path: string | null) {
  const connection = await readConnection(path);
  const asked = { companyId, connection };
  const test = await call(core, FAILURE, 'kaynak.test', { ...asked, jobId: 'smoke-kaynak-test' });
  const { firms } = await call(core, FAILURE, 'kaynak.firmalariBul', {
    ...asked,
    jobId: 'smoke-kaynak-firma',
  });
  return {
    ok: test.ok && test.readOnly && firms.length > 0,
    message: test.message,
    serverVersion: test.serverVersion,
    readOnly: test.readOnly,
    firms: firms.length,
  };
}

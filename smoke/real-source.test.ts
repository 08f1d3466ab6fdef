/*
 * Tries the check of a real source on a fixture server: a login that can only read passes, one
 * that may write gets a failing verdict but still a result, and a description that doesn't parse
 * is rejected.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { fixtureServer, WRITER_PERMISSIONS } from '#main/testing/sql/fixture-server.ts';
import { FIXTURE_CONNECTION, liveSourceCore } from '#main/testing/sql/live-source.ts';
import { testFolder } from '#main/testing/test-core.ts';
import { readRealSource } from './real-source.ts';

const file = (text: string) => {
  const path = join(testFolder(), 'kaynak.json');
  writeFileSync(path, text);
  return path;
};
const DESCRIPTION = JSON.stringify(FIXTURE_CONNECTION);

test.each([
  ['a reader', {}, true],
  ['a login that may write', { permissions: WRITER_PERMISSIONS }, false],
])('a real source with %s', async (_, server, ok) => {
  const { core, companyId } = await liveSourceCore(fixtureServer(server));
  const result = await readRealSource(core, companyId, file(DESCRIPTION));
  expect(result).toMatchObject({ ok, readOnly: ok, firms: 1 });
  // A run writes this result to its result file, so the password mustn't stand in it anywhere,
  // nested or not.
  expect(JSON.stringify(result)).not.toContain(FIXTURE_CONNECTION.password);
});

test('a description that can’t be read is refused without its text', async () => {
  const { core, companyId } = await liveSourceCore();
  // Without its closing brace the text fails in JSON.parse, and the reader's own message replaces
  // the parser's.
  const refused = readRealSource(core, companyId, file(DESCRIPTION.slice(0, -1)));
  await expect(refused).rejects.toThrow(/^Kaynak dosyası bir bağlantıyı anlatmıyor/);
});

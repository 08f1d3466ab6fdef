/*
 * Overwrites one page at a time in a closed database file and expects `checkFile` to report it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../../testing/test-core.ts';
import { type DatabaseHandle, openDatabase } from '../connection.ts';
import { checkFile } from './check-file.ts';

const PAGE = 4096;

test('damage of the data file is found, wherever it is', async () => {
  const file = join(testFolder(), 'veri.db');
  const handle: DatabaseHandle = openDatabase(file);
  // Fifty rows of 1000 characters fill more than the six pages that the damage below needs.
  handle.sqlite.exec(`CREATE TABLE satirlar (metin TEXT);
    INSERT INTO satirlar SELECT hex(randomblob(500)) FROM json_each('[${Array(50).fill(0)}]')`);
  expect(await checkFile(handle)).toEqual([]);
  handle.close();
  const sound = readFileSync(file);
  for (const [from, to] of [
    [5 * PAGE, 6 * PAGE],
    [PAGE, 2 * PAGE],
  ]) {
    // Starts from the sound bytes each time, so damage doesn't add up.
    writeFileSync(file, Buffer.from(sound).fill(0xab, from, to));
    expect((await checkFile(handle))[0]).toMatch(/page|malformed/);
  }
});

/*
 * Calls the script and role procedures as a signed-in owner and checks the texts and file names,
 * the refused names, the exported file and the version check on the saved role.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { setKaynakTestHooks } from '../runtime.ts';

test('the scripts name each database once and take no name that could be a command', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // A]1 is given twice and B has blanks around it. The two USE lines expected below show that
  // duplicates merge, names are trimmed and a closing bracket is doubled.
  const order = { instance: 'SERVER\\ZRV$1', targetHost: 'ANA', databases: ['A]1', ' B '], database: 'A]1' };
  const { sql, powershell, fileNames } = await owner.call('kaynak.betikler', order);
  expect(sql.match(/^USE .*/gm)).toEqual(['USE [A]]1];', 'USE [B];']);
  expect(powershell).toMatch(/^#\r\n# Bu betiği ANA MAKİNEDE \(ANA\).*\$hizmet = 'MSSQL\$ZRV\$1'/s);
  expect(fileNames).toEqual({
    powershell: 'zevra-sql-hazirlik-ANA-ZRV_1.ps1',
    sql: 'zevra-okuyucu-A_1-ve-1.sql',
  });
  for (const hostile of [
    { instance: "a';calc" },
    { targetHost: 'a\ncalc' },
    { database: 'a\nDROP DATABASE b' },
  ])
    await expect(owner.call('kaynak.betikler', hostile)).rejects.toMatchObject({ code: 'DOGRULAMA' });

  // The hook supplies the save path, so the export needs no dialog.
  const nextSavePath = join(core.shell.documentsDir, 'betik.sql');
  setKaynakTestHooks(core.router, { nextSavePath });
  await owner.call('kaynak.betikDisaAktar', { ...order, kind: 'sql', target: 'dosya' });
  expect(readFileSync(nextSavePath, 'utf8')).toBe(`\uFEFF${sql}`);
});

test('the role is saved under its version and comes back with the detection', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const save = () => owner.call('kaynak.rolKaydet', { role: 'terminal', evidence: ['Elle'], version: 0 });
  await save();
  // The second save still sends version 0 although the first has already stored version 1.
  await expect(save()).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  expect((await owner.call('kaynak.rolTespit', {})).confirmed).toMatchObject({
    role: 'terminal',
    version: 1,
  });
});

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';

const mizan = (amount: number) => `Hesap Kodu;Hesap Adı;Borç;Alacak
100;Kasa;${amount};0
500;Sermaye;0;${amount}
`;

test('an opened file gives drafts for several periods; a wizard replaces its draft of the same file or period', async () => {
  const core = await testCore();
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const [last, current] = [books.period(companyId, 2024).id, books.period(companyId, 2025).id];
  const owner = await core.signedIn('sahip');
  const open = async (amount: number) => {
    const file = join(testFolder(), 'mizan.csv');
    writeFileSync(file, mizan(amount));
    core.shell.picks.push([file]);
    const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'a' });
    return opened.status === 'ok' ? opened.session.token : '';
  };
  const draft = (token: string, periodId: string) =>
    owner.call('analizYukleme.taslakOlustur', { token, companyId, periodId, wizardId: 'w' });

  const first = await open(5);
  await draft(first, current);
  await draft(first, last);
  await draft(await open(7), current);
  const listed = await owner.call('analizYukleme.liste', { companyId });
  expect(listed.map(({ periodId, status }) => [periodId, status === 'reddedildi'])).toEqual([
    [current, false],
    [last, false],
    [current, true],
  ]);

  const otherCompany = books.period(books.company('BOR').id, 2025);
  const elsewhere = { companyId: otherCompany.companyId, periodId: otherCompany.id, token: first };
  await expect(owner.call('analizYukleme.taslakOlustur', elsewhere)).rejects.toThrow('başka bir şirket');
});

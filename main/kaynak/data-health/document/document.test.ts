/*
 * Follows a picked document from the file dialog to the upload flow of its type. A user picks a
 * file, settles its type with `veriBelge.turSec`, and the matching flow then takes the waiting
 * file instead of asking again. The dialog is played by `core.shell.picks`: each entry answers one
 * dialog, and an empty list stands for a cancelled one. The tests cover taking the file once,
 * handing it to another flow, and the cases in which it no longer waits.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { testCore, testFolder } from '../../../testing/test-core.ts';

const EXPIRED = 'Seçilen dosya artık hazır değil';

async function scene() {
  const core = await testCore();
  const companyId = testBooks(core.database).company('ADA').id;
  const owner = await core.signedIn('sahip');
  const folder = testFolder();
  // The file must exist and its path be queued before the call, because the handler opens the
  // dialog and reads the file at once.
  const pick = (name: string, content: string) => {
    const path = join(folder, name);
    writeFileSync(path, content);
    core.shell.picks.push([path]);
    return owner.call('veriBelge.sec', { companyId });
  };
  let jobs = 0;
  // Each opening gets a job id of its own: 'is-1', 'is-2' and so on.
  const open = () => owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: `is-${++jobs}` });
  return { core, companyId, owner, pick, open };
}

test('a picked document is opened by the flow of its type without a second question, once', async () => {
  const { core, owner, pick, open } = await scene();
  const picked = await pick('2025.csv', 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;5;0\n500;Sermaye;0;5');
  expect(picked).toMatchObject({ status: 'ok', dosyaAdi: '2025.csv', oneri: 'mizan', icerikOkundu: true });

  // Bound to another type, the document is not taken by the trial balance flow. That flow asks
  // with its own dialog, which is cancelled here.
  await owner.call('veriBelge.turSec', { tur: 'banka_ekstresi' });
  core.shell.picks.push([]);
  expect(await open()).toEqual({ status: 'iptal' });

  // The cancelled attempt did not use up the document, so it opens after being bound anew. The
  // second opening finds nothing waiting and asks again.
  await owner.call('veriBelge.turSec', { tur: 'mizan' });
  expect(await open()).toMatchObject({ status: 'ok', session: { fileName: '2025.csv', lineCount: 2 } });
  core.shell.picks.push([]);
  expect(await open()).toEqual({ status: 'iptal' });
});

test('a document that turns out to be of another type goes on to that flow', async () => {
  const { core, companyId, owner, pick, open } = await scene();
  const upload = () => owner.call('musteri.ledgerUpload', { companyId, kind: 'muavin' });
  await pick('ilk.csv', 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;5;0\n500;Sermaye;0;5');
  await owner.call('veriBelge.turSec', { tur: 'mizan' });
  // Uses up the first document, so the next opening must take its file from the dialog.
  await open();
  const ledger = join(testFolder(), 'muavin.csv');
  writeFileSync(ledger, 'Tarih;Hesap Kodu;Açıklama;Borç;Alacak\n01.02.2025;120.01;Satış;5;0');
  core.shell.picks.push([ledger]);
  await open();
  // The file opened last, not the one picked first, is now bound to the customer flow. No dialog
  // answer is queued for the upload, so its file name shows that it was handed over.
  await owner.call('veriBelge.turSec', { tur: 'musteri_ekstresi' });
  expect(await upload()).toMatchObject({ fileName: 'muavin.csv' });
});

test('a document waits a while, for who picked it, until another is asked for', async () => {
  const { core, companyId, owner, pick } = await scene();
  const bind = () => owner.call('veriBelge.turSec', { tur: 'mizan' });
  // An empty file has no content to judge by, so the type can be suggested from its name alone.
  expect(await pick('bos-mizan.csv', '')).toMatchObject({ icerikOkundu: false, oneri: 'mizan' });
  // Asking for another document gives up the waiting one, even when the new dialog is cancelled.
  core.shell.picks.push([]);
  expect(await owner.call('veriBelge.sec', { companyId })).toEqual({ status: 'iptal' });
  await expect(bind()).rejects.toThrow(EXPIRED);

  await pick('mizan.csv', 'a;b');
  // A second user with access to all companies still cannot bind what the first one picked.
  const other = await core.signedIn('yonetici', { allCompanies: true });
  await expect(other.call('veriBelge.turSec', { tur: 'mizan' })).rejects.toThrow(EXPIRED);

  await pick('mizan.csv', 'a;b');
  // Between this pick and the binding nothing but the clock changes, so the refusal comes from the
  // time passed.
  core.setNow('2026-01-15T10:00:00.000Z');
  await expect(bind()).rejects.toThrow(EXPIRED);
});

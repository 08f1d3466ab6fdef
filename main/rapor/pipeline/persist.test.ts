/*
 * Checks that persistReport keeps a report's record and its file in step, on success, on replacing
 * a file and on a failed write. Each test takes a database and helpers from setting: save runs
 * persistReport inside a transaction, as it requires, and saved reads the records back.
 */
import fs, { linkSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { withTransaction } from '../../db/connection.ts';
import { findReplacedReports, listGeneratedReports } from '../../db/stores/rapor/generated-reports.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testDatabase, testFolder } from '../../testing/test-core.ts';
import { type ProducedReport, persistReport } from './persist.ts';

function setting() {
  const database = testDatabase();
  const books = testBooks(database);
  const [ada, bora] = [books.company('ADA').id, books.company('BORA').id];
  const save = (filePath: string, content: string) => {
    // companyId and companyIds name different companies, so that the test can see them merged. The
    // hash is just 64 letters: persistReport records it without computing it.
    const produced: ProducedReport = {
      code: 'deneme',
      moduleId: 'analiz',
      title: 'Deneme',
      format: 'html',
      buffer: Buffer.from(content),
      sha256: 'a'.repeat(64),
      fileName: 'Deneme.html',
      params: { sirket: ada },
      companyId: ada,
      needs: [],
      companyIds: [bora],
      periodId: null,
      runId: null,
      books: [],
      templateId: 'varsayilan',
    };
    // The rollback of this transaction is what removes the record when the write throws.
    return withTransaction(database, () => persistReport(books.repo, { produced, filePath }));
  };
  return { db: books.db, ada, bora, save, saved: () => listGeneratedReports(books.db, { limit: 9 }) };
}

test('a report is recorded and written, into a new folder or over an older file', () => {
  const { ada, bora, save } = setting();
  // The folders '2025' and 'Ocak' aren't there yet, so the first save has to make them. The file
  // name also differs from the 'Deneme.html' of the produced report, to show that the path decides
  // the recorded name.
  const path = join(testFolder(), '2025', 'Ocak', 'Özet.html');
  save(path, 'eski rapor');
  // The size counts bytes and not letters: 'özet' has four letters, but ö takes two bytes in
  // UTF-8, which makes 5.
  expect(save(path, 'özet')).toMatchObject({
    fileName: 'Özet.html',
    sizeBytes: 5,
    companyIdsJson: JSON.stringify([ada, bora]),
    filtersJson: JSON.stringify({ sirket: ada }),
  });
  expect(readFileSync(path, 'utf8')).toBe('özet');
});

test('where capitals don’t count, a report saved over another’s file takes over its name', () => {
  const { db, save, saved } = setting();
  const folder = testFolder();
  const [path, typed] = [join(folder, 'Mizan.html'), join(folder, 'mizan.html')];
  const { id } = save(path, 'Ada');
  // Both names lead to one file, as on Windows.
  linkSync(path, typed);
  // Resolving the typed path now answers with the first spelling, so the second record must hold
  // 'Mizan.html' although 'mizan.html' was asked for.
  const native = vi.spyOn(fs.realpathSync, 'native').mockReturnValue(path);
  onTestFinished(() => native.mockRestore());
  expect(save(typed, 'Bora')).toMatchObject({ filePath: path, fileName: 'Mizan.html' });
  expect(readFileSync(path, 'utf8')).toBe('Bora');
  // Both records hold the same path, and only the older one counts as replaced.
  const ids = saved().map((report) => report.id);
  expect([...findReplacedReports(db, ids)]).toEqual([id]);
});

test('a write that breaks off leaves the older file, no piece of the new one and no record', () => {
  const { save, saved } = setting();
  const folder = testFolder();
  const path = join(folder, 'Özet.html');
  // Written directly and not through save, so the list of records has to be empty at the end.
  writeFileSync(path, 'imzalı rapor');
  // Test files share their modules, so the writer may hold the real function already.
  const write = vi.spyOn(fs, 'writeFileSync').mockImplementationOnce((target) => {
    // Leaves a piece of the file behind before failing, to show that it gets cleared away.
    writeFileSync(target, 'ye');
    throw new Error('ENOSPC');
  });
  // Named imports of a built-in module see a replaced function only after this call, so it is
  // needed again once the spy is restored.
  syncBuiltinESMExports();
  onTestFinished(() => {
    write.mockRestore();
    syncBuiltinESMExports();
  });
  // This error has no code, so its message goes into the brackets; the next one carries the code
  // ENOSPC and gets the sentence about disk space.
  expect(() => save(path, 'yeni')).toThrow(/^Rapor dosyası yazılamadı \(ENOSPC\)\. Aynı adlı dosya/);
  write.mockImplementationOnce(() => {
    throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
  });
  expect(() => save(path, 'yeni')).toThrow('Rapor dosyası yazılamadı. Diskte yeterli boş yer yok.');
  // Listing the whole folder also shows that no temporary file stays under another name.
  expect(readdirSync(folder)).toEqual(['Özet.html']);
  expect(readFileSync(path, 'utf8')).toBe('imzalı rapor');
  expect(saved()).toEqual([]);
});

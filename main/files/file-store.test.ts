/*
 * Tests the file store on a real temporary folder and database: equal content is shared, unfit
 * files are refused, a failed write is cleaned up, and a database can have its own folder. A last
 * table checks how file kinds are told from the bytes alone.
 */
import fs, { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { companies } from '../db/schema/index.ts';
import { TEST_TIME, testDatabase, testFolder } from '../testing/test-core.ts';
import { FileStore, type NewFile } from './file-store.ts';
import { sniffFile } from './sniff.ts';

const pdf = Buffer.from('%PDF-1.7 içerik');
const file = (fields: Partial<NewFile> = {}): NewFile => ({
  buffer: pdf,
  originalName: 'C:\\Belgeler\\levha.pdf',
  purpose: 'belge',
  allowedKinds: ['pdf', 'text'],
  maxBytes: 1.5 * 1024 * 1024,
  ...fields,
});

/**
 * The 'Dosyalar' folder isn't created here, so a test can tell from its absence that nothing was
 * ever saved.
 */
function scene() {
  const handle = testDatabase();
  const repo = systemContext(handle.db, TEST_TIME);
  const companyId = saveWithHistory(companies, { code: 'A', name: 'Ada' }, repo).id;
  return { handle, repo, companyId, store: new FileStore(join(testFolder(), 'Dosyalar')) };
}

test('the same content is kept once for each purpose and company', () => {
  const { store, repo, companyId } = scene();
  const first = store.save(repo, file());
  expect(first).toMatchObject({ originalName: 'levha.pdf', mime: 'application/pdf', sizeBytes: pdf.length });
  // The other name is ignored: the row of the first save comes back, with its original name.
  expect(store.save(repo, file({ originalName: 'başka.pdf' }))).toEqual(first);
  const others = [store.save(repo, file({ companyId })), store.save(repo, file({ purpose: 'muavin' }))];
  expect(readdirSync(store.rootDir).sort()).toEqual([first, ...others].map((row) => row.storageKey).sort());
  // Its copy was lost or damaged, and the user brings the file again.
  const path = join(store.rootDir, first.storageKey);
  // A missing copy and an emptied one both make read fail. Saving the same content again restores
  // the file under the same row.
  for (const harm of [() => rmSync(path), () => writeFileSync(path, '')]) {
    harm();
    expect(() => store.read(first)).toThrow('yeniden yükleyin');
    expect(store.save(repo, file())).toEqual(first);
    expect(store.read(first)).toEqual(pdf);
  }
});

// The second buffer is 1.572.865 bytes, one over the limit. A limit of 5 bytes rounds to 0 MB in
// the message. The last case shows that a PDF isn't accepted as text, although its bytes are
// readable.
test.each<[Partial<NewFile>, string]>([
  [{ buffer: Buffer.alloc(0) }, 'Seçilen dosya boş.'],
  [{ buffer: Buffer.alloc(1.5 * 1024 * 1024 + 1, 'a') }, 'Dosya boyutu 1,5 MB sınırını aşıyor.'],
  [{ maxBytes: 5 }, 'Dosya boyutu 0 MB sınırını aşıyor.'],
  [{ allowedKinds: ['zip', 'ole', 'text'] }, 'Dosyanın içeriği beklenen türde değil.'],
])('an unfit file is refused and nothing is kept', (fields, message) => {
  const { store, repo } = scene();
  expect(() => store.save(repo, file(fields))).toThrow(message);
  expect(() => readdirSync(store.rootDir)).toThrow();
});

test('a file that doesn’t fit on the disk leaves no piece behind', () => {
  const { store, repo } = scene();
  // Test files share their modules, so the store may hold the real function already.
  const write = vi.spyOn(fs, 'writeFileSync').mockImplementationOnce((target) => {
    // The mock applies once, so this inner call reaches the real function and leaves a partial
    // file before the error.
    writeFileSync(target, 'ya');
    throw new Error('ENOSPC');
  });
  // Named imports of a built-in module keep the old function until they are synced, which is also
  // why the clean-up syncs again after restoring.
  syncBuiltinESMExports();
  onTestFinished(() => {
    write.mockRestore();
    syncBuiltinESMExports();
  });
  expect(() => store.save(repo, file())).toThrow('ENOSPC');
  expect(readdirSync(store.rootDir)).toEqual([]);
});

test('a database with a folder of its own keeps its files there, and they are still found', () => {
  const { store, repo, handle } = scene();
  const folder = testFolder();
  store.attach(handle, folder);
  const row = store.save(repo, file());
  expect(readdirSync(folder)).toEqual([row.storageKey]);
  expect(store.read(row)).toEqual(pdf);
  // After detaching, the store looks in its own root folder, where this file never was.
  store.detach(handle);
  expect(() => store.read(row)).toThrow('dosyası diskte yok');
  expect(() => store.read({ ...row, storageKey: `../${row.storageKey}` })).toThrow(
    'Dosya deposu anahtarı geçersiz.',
  );
});

// RIFF alone doesn't decide: with WEBP after the size it is an image, otherwise the readable bytes
// count as text. Some control bytes are allowed in text. The latin1 encoding makes one byte of
// each character, so the escapes arrive as written.
test.each([
  ['RIFF0000WEBP', 'webp'],
  ['RIFF0000AVI ', 'text'],
  ['GIF87a', 'gif'],
  ['hesap;borç\r\n100;5\x1a', 'text'],
  ['\x1bx\0\x0fhesap;borç\x12', 'text'],
  ['\x09\x08\x08\x00\x00', 'ole'],
  ['\x00\x01\x02', undefined],
  ['', undefined],
])('%j is %s', (content, kind) => {
  expect(sniffFile(Buffer.from(content, 'latin1'))?.kind).toBe(kind);
});

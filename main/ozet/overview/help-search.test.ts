/*
 * Checks the help search through its public function, with small index files written to temporary
 * folders. Going through real files brings the reading, the cache and the error answers under test
 * along with the ranking and the snippets.
 */
import { utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../../testing/test-core.ts';
import { searchHelp } from './help-search.ts';

/**
 * Level 2 makes an entry a section by default; level 1 marks a chapter.
 */
const entry = (id: string, title: string, more: { text?: string; path?: string; level?: number } = {}) => ({
  id,
  title,
  path: '',
  text: '',
  level: 2,
  ...more,
});

function booklet(entries: unknown, folder = testFolder(), modified = 1) {
  writeFileSync(join(folder, 'search-index.json'), JSON.stringify({ entries }));
  // The time is set by hand because two quick writes could share one, and the cache would then
  // keep the old entries.
  utimesSync(join(folder, 'search-index.json'), modified, modified);
  return folder;
}

const found = (query: string, folder: string) => searchHelp(query, folder).results.map(({ id }) => id);

test('sections come before chapters, titles before texts, and every word must occur', () => {
  const folder = booklet([
    entry('metin', 'Raporlar', { text: 'Şirket kartı ve mizan' }),
    entry('bolum', 'Şirketler', { level: 1 }),
    entry('alt', 'Şirket açma'),
    entry('yol', 'Açma', { path: 'Yönetim > Şirketler' }),
  ]);
  // The scores are 0 for a section title that begins with the word, 1 for such a chapter, 6 for a
  // match in the path and 8 for one in the text.
  expect(found('ŞİRKET', folder)).toEqual(['alt', 'bolum', 'yol', 'metin']);
  expect(found('sirket mizan', folder)).toEqual(['metin']);
  expect(found('  ', folder)).toEqual([]);
});

test('the snippet begins just before a match far into the text', () => {
  // The match lies at position 100 and the cut 30 characters earlier, which leaves fifteen pairs
  // of "a ".
  const text = `${'a '.repeat(50)}kurul ${'b '.repeat(100)}`;
  const [result] = searchHelp('kurul', booklet([entry('x', 'X', { text })])).results;
  expect(result?.snippet).toMatch(/^…(a ){15}kurul b .*…$/);
});

test('a booklet built anew is found by the next search; a broken one says so', () => {
  const folder = booklet([entry('eski', 'Ayar')]);
  expect(found('ayar', folder)).toEqual(['eski']);
  booklet([entry('yeni', 'Ayar')], folder, 2);
  expect(found('ayar', folder)).toEqual(['yeni']);
  // This write sets the current time, so the cache is passed over and the broken JSON is really
  // read.
  writeFileSync(join(folder, 'search-index.json'), '{');
  expect(searchHelp('ayar', folder)).toMatchObject({
    available: false,
    note: expect.stringMatching(/okunamadı/),
  });
  expect(searchHelp('ayar', testFolder()).note).toMatch(/^Kullanım kitapçığı bu kurulumda bulunamadı/);
});

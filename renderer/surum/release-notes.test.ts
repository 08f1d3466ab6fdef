/*
 * Checks the parsing of release notes, their inline marks and the choice of what to show after an
 * update. One sample text with awkward lines serves both the parsing and the choice, so a change
 * to it affects both.
 */
import { expect, test } from 'vitest';
import { notesToShow, parseInline, parseReleaseNotes } from './release-notes.ts';
import { RELEASE_NOTES_MARKDOWN } from './surum-notlari.ts';

/**
 * The \r gives one heading a Windows line ending. '## 1.2' has too few numbers for a version, so
 * it closes the section before it and its text is dropped.
 */
const NOTES = `Önsöz
## 1.5.0
- yeni
# 1.4.0 (2026-03-01)\r
İlk satır
ikinci satır
(Notlar hazırlanıyor.)
-eksi işareti
* yıldızlı
### Alt başlık
son
## 1.2
atlanır
## 1.3.0
- **Kur** ve \`kod\`
## 1.3.0-rc.1
## 1.2.0
eski
`;

test('each version has its paragraphs and items; other sections are left out', () => {
  const entries = parseReleaseNotes(NOTES);
  expect(entries.map(({ version }) => version)).toEqual(['1.5.0', '1.4.0', '1.3.0', '1.3.0-rc.1', '1.2.0']);
  // The placeholder line vanishes but still ends the paragraph before it. '-eksi' has no space
  // after its dash and so is no item.
  expect(entries[1]).toEqual({
    version: '1.4.0',
    date: '2026-03-01',
    blocks: [
      { type: 'paragraph', text: 'İlk satır ikinci satır' },
      { type: 'paragraph', text: '-eksi işareti' },
      { type: 'item', text: 'yıldızlı' },
      { type: 'paragraph', text: 'Alt başlık' },
      { type: 'paragraph', text: 'son' },
    ],
  });
  expect(parseReleaseNotes(RELEASE_NOTES_MARKDOWN).length).toBeGreaterThan(0);
});

test('marks make a text bold or code, each with its partner only', () => {
  const marked = (text: string) =>
    parseInline(text).map((part) => [part.text, part.bold ? 'bold' : part.code ? 'code' : '']);
  expect(marked('**Kur** ve `kod`')).toEqual([
    ['Kur', 'bold'],
    [' ve ', ''],
    ['kod', 'code'],
  ]);
  // The single star inside keeps the bold pattern from matching and the backtick has no partner,
  // so the text stays one plain segment.
  expect(marked('**a*b** `c')).toEqual([['**a*b** `c', '']]);
});

// 1.5.0 is newer than the installed 1.4.0, and 1.3.0-rc.1 has no text, so neither is told.
test.each<[string | null, string, string[]]>([
  ['1.2.0', '1.4.0', ['1.4.0', '1.3.0']],
  [null, '1.4.0', ['1.4.0']],
  ['1.4.0', '1.4.1', []],
  ['1.2.0', 'geliştirme', []],
])('who saw %s last and has %s is told of %j', (lastSeen, installed, versions) => {
  expect(notesToShow(parseReleaseNotes(NOTES), lastSeen, installed).map(({ version }) => version)).toEqual(
    versions,
  );
});

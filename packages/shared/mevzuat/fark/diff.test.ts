/*
 * Checks the comparison from the smallest unit up: words, paragraphs, then articles and their
 * totals. States are mostly written as short strings, such as '-yirmisinci ' or 'degisti 2', so a
 * failure shows at once which piece went wrong. The last test passes the output of diffMaddeler on
 * to maddeFarkOzeti.
 */
import { expect, test } from 'vitest';
import { diffMaddeler, type FarkMaddesi, maddeFarkOzeti } from './article-diff.ts';
import { fikraFarklari, fikralaraBol } from './paragraphs.ts';
import { diffWords, farkKelimeSayilari } from './word-diff.ts';

const MARKS = { ayni: '', cikarildi: '-', eklendi: '+' };
const shown = (eski: string, yeni: string) =>
  diffWords(eski, yeni).map(({ kind, text }) => MARKS[kind] + text);

// Kept stretches carry the whitespace of the new text, so a line break turned into spaces is no
// change. Two empty texts give no piece at all.
test.each([
  [
    'Beyanname ayın yirmisinci günü verilir.',
    'Beyanname ayın yirmialtıncı günü akşamına kadar verilir.',
    ['Beyanname ayın ', '-yirmisinci ', '+yirmialtıncı ', 'günü ', '+akşamına kadar ', 'verilir.'],
  ],
  ['Oran\n% 25,49’dur', 'Oran  % 25,50’dir', ['Oran  % ', '-25,49’dur', '+25,50’dir']],
  ['a  b', ' a\nb ', [' a\nb ']],
  ['', 'Yeni', ['+Yeni']],
  ['Eski', '', ['-Eski']],
  ['', '', []],
])('"%s" became "%s"', (eski, yeni, expected) => {
  expect(shown(eski, yeni)).toEqual(expected);
});

test('stretches too long to compare word by word are told as one removal and one addition', () => {
  const words = (prefix: string) =>
    Array.from({ length: 2000 }, (_, index) => `${prefix}${index % 7}`).join(' ');
  // a1 occurs on both sides, yet counts as added: the 2000 words with b and this one make 2001. A
  // comparison word by word could have kept it.
  const parcalar = diffWords(`Baş ${words('a')} son`, `Baş ${words('b')} a1 son`);
  expect(parcalar.map(({ kind }) => kind)).toEqual(['ayni', 'cikarildi', 'eklendi', 'ayni']);
  expect(farkKelimeSayilari(parcalar)).toEqual({ cikarilan: 2000, eklenen: 2001 });
});

test('a paragraph begins with its number or after the end of a sentence, never with a clause', () => {
  const metin = `Kazanç şunlardır:
a) Ücretler.
b) İratlar.
Bu kazançlar beyan
edilir.12
Ancak istisnalar saklıdır.
(2) Oran yüzde
(3) sıfırdır.`;
  // Clause b) stays in its paragraph although the line before it ends in a full stop, while (3)
  // starts a new one although 'yüzde' has none.
  expect(fikralaraBol(metin)).toEqual([
    'Kazanç şunlardır: a) Ücretler. b) İratlar.',
    'Bu kazançlar beyan edilir.12',
    'Ancak istisnalar saklıdır.',
    '(2) Oran yüzde',
    '(3) sıfırdır.',
  ]);
});

test('changed paragraphs are paired in order between those that stayed', () => {
  const states = (eski: string[], yeni: string[]) =>
    fikraFarklari(eski, yeni).map(({ durum, sira }) => `${durum} ${sira}`);
  expect(states(['A', 'B', 'C'], ['A', 'B2', 'C', 'D'])).toEqual([
    'ayni 1',
    'degisti 2',
    'ayni 3',
    'eklendi 4',
  ]);
  // B is paired with X, and C is left over. Its 3 is its place in the old text, D's 3 the place in
  // the new one.
  expect(states(['A', 'B', 'C', 'D'], ['A', 'X', 'D'])).toEqual([
    'ayni 1',
    'degisti 2',
    'cikarildi 3',
    'ayni 3',
  ]);
});

test('a version is compared article by article; what was removed stands where it stood', () => {
  const madde = (no: string, metin: string, rest: Partial<FarkMaddesi> = {}): FarkMaddesi => ({
    anahtar: `madde:${no}`,
    no,
    tur: 'madde',
    baslik: null,
    yururluk: 'yururlukte',
    metin,
    ...rest,
  });
  const note = '(Değişik: 1/2/2020-7194/5 md.)';
  const farklar = diffMaddeler(
    [
      madde('0', 'Baştaki kalktı.'),
      madde('1', 'Aynı kalan.'),
      madde('2', 'Üç kelime gitti.'),
      madde('3', 'Oran ondur.', { yururluk: 'mulga' }),
      madde('4', 'Başlığı değişen.', { baslik: 'Eski' }),
    ],
    [
      madde('1', 'Aynı\nkalan.', { yururluk: 'mulga' }),
      madde('3', `${note} Oran yirmidir.`),
      madde('4', 'Başlığı değişen.', { baslik: 'Yeni' }),
      madde('5', 'Yeni gelen.'),
    ],
  );
  expect(farklar.map(({ no, durum }) => `${no} ${durum}`)).toEqual([
    '0 cikarildi',
    '1 ayni',
    '2 cikarildi',
    '3 degisti',
    '4 degisti',
    '5 eklendi',
  ]);
  expect(farklar[1]).toMatchObject({ mulgaOldu: true, fikralar: [], eklenenKelime: 0 });
  expect(farklar[3]).toMatchObject({ yenidenYururluge: true, yeniIbareler: [{ kanunNo: '7194' }] });
  expect(farklar[4]).toMatchObject({ oncekiBaslik: 'Eski', fikralar: [{ durum: 'ayni' }], eklenenKelime: 0 });
  // Removed are 2 words of article 0, 3 of article 2 and 'ondur' of article 3. Article 5 adds 2,
  // which leaves 8 for article 3: its note and 'yirmidir'.
  expect(maddeFarkOzeti(farklar)).toEqual({
    toplam: 6,
    ayni: 1,
    degisti: 2,
    eklendi: 1,
    cikarildi: 2,
    mulgaOlan: 1,
    eklenenKelime: 10,
    cikarilanKelime: 6,
  });
});

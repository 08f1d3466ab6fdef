/*
 * Checks the shortening of summary texts, from single sentences up to a whole audit summary.
 * `kisalt` parts a paragraph from its end, `ilkCumleler` picks what a folded strip can hold, and
 * `denetimOzetiniSadelestir` ranks the points, shortens what stays and sends the rest to the
 * details.
 */
import { expect, test } from 'vitest';
import { denetimOzetiniSadelestir, ilkCumleler, kisalt } from './sade-ozet.ts';

/**
 * 319 characters, one below the limit of 320 in `kisalt`, so a sentence that adds a word or two to
 * it is too long.
 */
const LONG = 'çok '.repeat(80).trim();

// Up to two sentences stay if they fit, otherwise the first alone. A sentence that is too long by
// itself is cut at its first semicolon, but only beyond the 40th character: after "Erken" it comes
// too early, so that text stays whole.
test.each([
  ['Tek cümle; kısa.', 'Tek cümle; kısa.', null],
  ['Bir. İki. Üç.', 'Bir. İki.', 'Üç.'],
  [
    '3. hafta 1.234,56 ₺ (md. 32) açık. Ada A.Ş. Kasası boş. Son.',
    '3. hafta 1.234,56 ₺ (md. 32) açık. Ada A.Ş. Kasası boş.',
    'Son.',
  ],
  [`Kısa. 9 madde ${LONG}.`, 'Kısa.', `9 madde ${LONG}.`],
  [`${LONG} uzun; devamı. Sonraki cümle.`, `${LONG} uzun.`, 'devamı. Sonraki cümle.'],
  [`Erken; ${LONG}.`, `Erken; ${LONG}.`, null],
])('the short form of "%s"', (metin, kisa, kalan) => {
  expect(kisalt(metin)).toEqual({ kisa, kalan });
});

const FAIZ = 'Ortak cari hesabı faizi';

// A step loses its subject only if the first point begins with the same 20 characters and a letter
// follows the colon. "%30,5" would say nothing alone, so the second row stays whole. In the third
// row the matching point comes second and doesn't count.
test.each([
  [`${FAIZ} yok.`, `${FAIZ}: adat hesaplayın.`, 'Adat hesaplayın.'],
  [`${FAIZ} yok.`, `${FAIZ}: %30,5 olan değeri artırın.`, `${FAIZ}: %30,5 olan değeri artırın.`],
  ['Kasa eksi.', `${FAIZ}: adat hesaplayın.`, `${FAIZ}: adat hesaplayın.`],
])('below "%s" the step "%s" reads "%s"', (first, step, shown) => {
  const dikkat = [first, `${FAIZ} yok.`].map((metin) => ({ onem: 'kritik' as const, metin }));
  expect(denetimOzetiniSadelestir({ neOluyor: [], dikkat, bekliyor: [step] }).bekliyor).toEqual([
    { metin: shown },
  ]);
});

test('urgent points stay in the strip, and a step does not repeat their subject', () => {
  const sade = denetimOzetiniSadelestir({
    neOluyor: ['Durum zayıf (2 madde).'],
    dikkat: [
      { onem: 'orta', metin: 'Cari oran (CARI_ORAN) düşük.' },
      { onem: 'yuksek', metin: 'Kasa eksi.' },
      { onem: 'kritik', metin: 'Ortak cari hesabı faizi yok (KVK md. 13).' },
    ],
    bekliyor: ['Ortak cari hesabı faizi: ilk iş adat hesaplayın.', 'Sonra kasayı sayın.'],
  });
  // Two urgent points stay and the medium one moves, without its code. "(2 madde)" holds no code
  // or law and stays in place, while "KVK md. 13" goes to the details beside the point it
  // supports. The capital of "İlk" needs Turkish casing.
  expect(sade).toEqual({
    neOluyor: [{ metin: 'Durum zayıf (2 madde).' }],
    dikkat: [
      { onem: 'kritik', metin: 'Ortak cari hesabı faizi yok.' },
      { onem: 'yuksek', metin: 'Kasa eksi.' },
    ],
    bekliyor: [{ metin: 'İlk iş adat hesaplayın.' }],
    ayrinti: ['Teknik dayanak (Ortak cari hesabı faizi yok.…): KVK md. 13'],
    ayrintiDikkat: [{ onem: 'orta', metin: 'Cari oran düşük.' }],
    ayrintiBekliyor: [{ metin: 'Sonra kasayı sayın.' }],
    kompakt: true,
  });
});

test('the end of a long point keeps its subject', () => {
  const dikkat = [
    { onem: 'yuksek' as const, metin: 'Satışlar %10 düşer: Nakit Oranı iner. Asit-Test iner. Borç artar.' },
  ];
  const { ayrinti } = denetimOzetiniSadelestir({ neOluyor: ['Bir. İki. Üç.'], dikkat });
  // The end of a point gets its subject back, while plain text such as "Üç." has none to add.
  // Points are shortened before `neOluyor`, hence this order.
  expect(ayrinti).toEqual(['Satışlar %10 düşer: Borç artar.', 'Üç.']);
});

test('a folded strip tells whole sentences, the first whatever its length', () => {
  expect(ilkCumleler('Yüksek düzey. 2 madde var. Dosya okundu.')).toBe(
    'Yüksek düzey. 2 madde var. Dosya okundu.',
  );
  // 13 characters and the 324 of the next sentence pass the limit of 130, so only the first is
  // told.
  expect(ilkCumleler(`Yüksek düzey. Çok ${LONG}.`)).toBe('Yüksek düzey.');
  expect(ilkCumleler(`Çok ${LONG}. Son.`)).toBe(`Çok ${LONG}.`);
});

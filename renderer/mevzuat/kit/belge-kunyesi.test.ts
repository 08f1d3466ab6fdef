/*
 * Checks the one-line identity text that belgeKunyesi builds for a repealed law: its parts, their
 * order, the date format and the word for the repeal.
 */
import { expect, test } from 'vitest';
import { belgeKunyesi } from './belge-kunyesi.ts';

test('a repealed law is told with its dates and as repealed', () => {
  // as const keeps 'mulga' a literal type, where a plain object would widen it to string.
  const law = {
    id: 'b',
    tur: 'kanun',
    turAdi: 'Kanun',
    numara: '5422',
    ad: 'Kurumlar Vergisi Kanunu',
    kurum: null,
    yayimTarihi: '1949-06-03',
    resmiGazeteTarihi: '1949-06-10',
    resmiGazeteSayisi: '7229',
    yururlukDurumu: 'mulga',
    erisimTarihi: '2026-01-01T00:00:00.000Z',
    kaynakBaglantisiVar: true,
    kaynakAdi: 'Mevzuat Bilgi Sistemi',
  } as const;
  expect(belgeKunyesi(law)).toBe(
    'Kanun · No 5422 · 03.06.1949 tarihli · Resmî Gazete: 10.06.1949, 7229 sayılı · Mülga · Mevzuat Bilgi Sistemi',
  );
});

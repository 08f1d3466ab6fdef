/*
 * Checks how digests, heads, notes and names come out of the record builders. Laws and rulings are
 * made through the shared test helpers, while reports of the former panel go straight to
 * eskiRaporKaydi.
 */
import { expect, test } from 'vitest';
import { ozelgeKunyesiniOku } from '#shared/mevzuat/kayit/ruling-head.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { testLaw, testRuling } from '../../testing/test-legislation.ts';
import { eskiRaporKaydi, sha256Metin } from './records.ts';

test('the same law read again is the same text, whatever its file; another heading, state or word is another', () => {
  const digest = (...law: Parameters<typeof testLaw>) => testLaw(...law).surum.sha256;
  const same = digest('193', { 'madde:1': 'Metin' });
  expect(digest('193', { 'madde:1': 'Metin' }, { erisimTarihi: '2027-01-01', ustBilgi: 'Üst' })).toBe(same);
  // Each law departs from the first in one point: the key, the case of a letter, the heading, the
  // state.
  const others = [
    digest('193', { 'madde:2': 'Metin' }),
    digest('193', { 'madde:1': 'metin' }),
    digest('193', { 'madde:1': { metin: 'Metin', baslik: 'Başlık' } }),
    digest('193', { 'madde:1': { metin: 'Metin', yururluk: 'mulga' } }),
  ];
  // A set drops equal digests, so any two alike would leave fewer than five.
  expect(new Set([same, ...others]).size).toBe(5);
});

test('a ruling keeps what is known of it in its head, from which it is read back', () => {
  // The line break and the square brackets put the written form of the head to the test; only the
  // break is lost, becoming a space.
  const known = {
    kanunNo: '193',
    kanunAdi: 'GELİR VERGİSİ\nKANUNU',
    ozelgeNo: 'E-1[61-2024]',
    tarih: '2025-05-05',
  };
  const { surum } = testRuling(7, known);
  expect(ozelgeKunyesiniOku(surum.ustBilgi)).toEqual({ ...known, kanunAdi: 'GELİR VERGİSİ KANUNU' });
  // A blank text is replaced by the heading, so the expected digest holds the heading twice.
  const empty = testRuling(7, { kanunNo: null, ozelgeNo: null, tarih: null, metin: ' \n', kisaltildi: true });
  expect(empty.surum).toMatchObject({
    ustBilgi: null,
    sha256: sha256Metin('Özelge 7\u241eÖzelge 7'),
    note: 'Özelge metni saklama sınırı nedeniyle kısaltıldı.',
  });
  expect(empty.maddeler).toMatchObject([{ anahtar: 'metin:1', metin: 'Özelge 7', aramaMetin: 'ozelge 7' }]);
});

test('a report of the former panel is stored when it holds text, under its title or its file', () => {
  const report = (html: string) =>
    eskiRaporKaydi({
      html,
      dosyaAdi: 'rapor.html',
      kaynakAnahtari: 'eski-rapor:rapor',
      kaynakSha256: 'a',
      erisimTarihi: TEST_TIME,
      bayt: html.length,
    });
  // The limit is met exactly at 40 characters: 39 give no record, 40 give one.
  expect(report(`<p>${'a'.repeat(39)}</p>`)).toBeNull();
  expect(report(`<p>${'a'.repeat(40)}</p>`)).toMatchObject({
    belge: { ad: 'rapor.html' },
    surum: { note: 'Eski panel dosyası: rapor.html' },
  });
  // The title wins over the file name, freed of its tags and its line break.
  expect(report(`<title>Günlük\n<b>rapor</b></title>${'a '.repeat(40)}`)?.belge.ad).toBe('Günlük rapor');
});

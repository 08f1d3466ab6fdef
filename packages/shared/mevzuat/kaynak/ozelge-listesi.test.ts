/*
 * Feeds hand-written JSON to the two list parsers and the date reader, with no network involved.
 * The helper below wraps records in the envelope that both parsers open first, so the malformed
 * answers can be run through both in one table. Expected values cover what is kept, what is
 * dropped and when an answer is refused as a whole.
 */
import { expect, test } from 'vitest';
import { isoGun, OZELGE_METIN_SINIRI, parseKanunListesi, parseOzelgeSayfasi } from './ozelge-listesi.ts';

const answer = (content: unknown, more = {}) => JSON.stringify({ resultContainer: { content, ...more } });

test('a page of rulings is read record by record', () => {
  const ruling = {
    id: 39070,
    title: ' <b>KİRA</b> GELİRİ ',
    description: '<p>Kira\n geliri</p>',
    kanunNo: '193',
    ozelgeTarih: '2025-05-05T00:00:00',
    ozelgeNo: '',
  };
  const page = parseOzelgeSayfasi(
    answer(
      [ruling, { id: 5 }, null, { ...ruling, id: 1, description: 'a'.repeat(OZELGE_METIN_SINIRI.value + 1) }],
      {
        totalPages: 4,
      },
    ),
  );
  // Two of the four records are skipped: one has no title, one is null. The missing total gives
  // null, not 0.
  expect(page).toMatchObject({ sayfa: 0, toplamSayfa: 4, toplamKayit: null, sonSayfa: false, atlanan: 2 });
  expect(page.ozelgeler[0]).toEqual({
    id: 39070,
    kanunNo: '193',
    kanunAdi: null,
    tarih: '2025-05-05',
    ozelgeNo: null,
    baslik: 'KİRA GELİRİ',
    url: null,
    metin: 'Kira geliri',
    kisaltildi: false,
  });
  // One character over the limit is enough to set the flag.
  expect(page.ozelgeler[1]?.kisaltildi).toBe(true);
  expect(page.ozelgeler[1]?.metin.length).toBe(OZELGE_METIN_SINIRI.value);
  // An empty list is a valid last page, not an error.
  expect(parseOzelgeSayfasi(answer([], { last: true }))).toMatchObject({ ozelgeler: [], sonSayfa: true });
});

// 21:00 UTC on 4 May is midnight of 5 May in Turkey, hence the later day.
test.each([
  ['2025-05-05', '2025-05-05'],
  ['2025-05-04T21:00:00.000+00:00', '2025-05-05'],
  ['2025-05-05T00:00:00.000+0300', '2025-05-05'],
  ['05.05.2025', '2025-05-05'],
  ['2025-02-30', null],
  [null, null],
])('the day of %s', (value, expected) => {
  expect(isoGun(value)).toBe(expected);
});

// The last row's id is a string, which isn't converted; as its only record fails, the whole answer
// does.
test.each([
  ['<html>', 'Yanıt JSON değil'],
  ['[]', 'Yanıtta "resultContainer" alanı yok.'],
  [answer({}), 'Yanıtta kayıt listesi ("content") yok.'],
  [answer([{ id: '5', title: 'x' }]), 'Listedeki hiçbir kayıtta beklenen alanlar'],
])('an answer of another form is refused: %s', (json, message) => {
  expect(() => parseOzelgeSayfasi(json)).toThrow(message);
  expect(() => parseKanunListesi(json)).toThrow(message);
});

test('laws without a number are no laws to ask for', () => {
  const law = { id: 433, kanunNo: '193', title: 'GELİR VERGİSİ KANUNU', kanunKabulTarihi: '1960-12-31' };
  expect(parseKanunListesi(answer([law, { ...law, kanunNo: null }]))).toEqual([
    {
      id: 433,
      no: '193',
      ad: 'GELİR VERGİSİ KANUNU',
      kabulTarihi: '1960-12-31',
      resmiGazeteTarihi: null,
      resmiGazeteSayisi: null,
    },
  ]);
});

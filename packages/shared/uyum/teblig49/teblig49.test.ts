/*
 * Pins the rules of the check with small tables of input and expected outcome. The reader and the
 * evaluation are tested separately, each with its own figures: the evaluation gets round limits
 * that make sums easy to follow, the reader gets lines as they stand in a return. The remaining
 * tests cover typed amounts, deadlines, penalties and the choice of thresholds by date. The tests
 * share no state, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { tutarMetniniCoz } from './amount-text.ts';
import { kalanGunMetni, sonGunMetni, teblig49CezaCoz, teblig49Sureleri } from './deadlines.ts';
import { degerlendir } from './evaluate.ts';
import { donemSonuCikar, donemYiliCikar } from './identity.ts';
import { beyannameOku } from './reader.ts';
import { ESIK_KODLARI, esikleriCoz, TEBLIG49_PARAMETRE_KODLARI } from './thresholds.ts';

// The year comes from the start of the period even when it ends in the next one. A last day needs
// a second date: with a bare year there is nothing behind the first three numbers, so the result
// is null.
test.each([
  ['01/01/2025 – 31/12/2025', 2025, '2025-12-31'],
  ['01.07.2025 – 30.06.2026', 2025, '2026-06-30'],
  ['2025', 2025, null],
  ['', null, null],
])('the return of %j begins in %j and ends on %j', (donem, yil, sonGun) =>
  expect([donemYiliCikar(donem), donemSonuCikar(donem)]).toEqual([yil, sonGun]),
);

// With limits of 500, 1000 and 200, the first row sits exactly on all three and needs nothing, and
// x1 isn't counted. In the second, a9 exceeds 500 alone, while 501 + 400 + 80 = 981 stays below
// 1000 and the negative a1 is ignored. In the third, 450 + 400 + 151 = 1001 draws in all three
// items. In the fourth, 300 + 701 = 1001 exceeds only as a grand total. In the last, u1 passes 200
// and u2 needs no limit, but d1 at 900 stays free.
test.each<[Record<string, number>, string[]]>([
  [{ a9: 500, b2: 500, u1: 200, x1: 9000 }, []],
  [{ a9: 501, b2: 400, d1: 80, a1: -700 }, ['a9']],
  [{ a9: 450, b2: 400, b4: 151 }, ['a9', 'b2', 'b4']],
  [{ a9: 300, d1: 701 }, ['a9', 'd1']],
  [{ d1: 900, u1: 201, u2: 1 }, ['u1', 'u2']],
])('%j needs certification of %j', (amounts, ids) => {
  const tutarlar = Object.fromEntries(Object.entries(amounts).map(([id, amount]) => [id, D(amount)]));
  const { sonucMustakil, sonucDiger, sonucUyg } = degerlendir(tutarlar, false, {
    tekil: D(500),
    toplam: D(1000),
    oto32: D(200),
  });
  expect(
    [...sonucMustakil, ...sonucDiger, ...sonucUyg].filter(({ zorunlu }) => zorunlu).map(({ id }) => id),
  ).toEqual(ids);
});

test('the reader joins wrapped labels, checks each total, lists strangers and gives the tax saved', () => {
  // The wrapped free-zone label surrounds its amount. The income line "Kar ve İlaveler" ends the
  // first section, and the second prints a total 10,000 above its only row, so its check has to
  // fail.
  const reading = beyannameOku(
    [
      'Vergi Kimlik Numarası',
      '1234567890',
      'Soyadı (Unvanı) ADA MAKİNE',
      'Adı (Unvanın Devamı) SANAYİ A.Ş.',
      '01/01/2025-31/12/2025',
      'ZARAR OLSA DAHİ İNDİRİLECEK İSTİSNA VE İNDİRİMLER',
      'Türü Açıklama Tutarı',
      'Serbest Bölgelerde Elde',
      '750.000,00',
      'Edilen Kazançlar',
      'Diğer İndirimler ve İstisnalar 80.000,50',
      'Kur korumalı hesap 7,00',
      'Toplam 830.007,50',
      'Kar ve İlaveler Toplamı 9.000.000,00',
      'KAZANCIN BULUNMASI HALİNDE İNDİRİLECEK İSTİSNA VE İNDİRİMLER',
      'Ar-Ge İndirimi (5746 sayılı Kanun) 400.000,00',
      'Toplam 410.000,00',
      'KVK 32/7 Kapsamında İndirimli Orana Tabi Matrah 2.000.000,00',
      'KVK 32/7 Kapsamında Hesaplanan Vergi 400.000,00',
      'KVK 32/8 Kapsamında İndirimli Orana Tabi Matrah 20.000.000,00',
      'KVK 32/8 Kapsamında Hesaplanan Vergi 4.800.000,00',
    ],
    false,
    { genel: D(25) },
  );
  expect(reading.kimlik).toEqual({
    vkn: '1234567890',
    unvan: 'ADA MAKİNE SANAYİ A.Ş.',
    donem: '01/01/2025 – 31/12/2025',
  });
  // Sections come first and applications last, in order of reading. u1 is the sum of two clauses
  // at a general rate of 25%: 500,000 − 400,000 and 5,000,000 − 4,800,000 give 100,000 + 200,000.
  expect([...reading.bulunan].map(([id, { tutar }]) => `${id} ${tutar}`)).toEqual([
    'a9 750000',
    'd1 80000.5',
    'b2 400000',
    'u1 300000',
  ]);
  expect(reading.bilinmeyenler).toMatchObject([{ label: 'Kur korumalı hesap' }]);
  // The first total holds only because the unknown row is counted: 750,000 + 80,000.50 + 7 =
  // 830,007.50.
  expect(reading.saglamalar.map(({ ok }) => ok)).toEqual([true, false]);
});

// Clause before wording: the third label would match the pattern of a4 by its words, but 5/1-a
// makes it x1. The last one has no such clause and depends on the order of the patterns, as b6 is
// tried before the technology zones of a10.
test.each([
  ['Taşınmaz ve İştirak Hissesi Satış Kazancı İstisnası (KVK 5/1-e)', 'a5'],
  ['Bankalara Borçlu Kurumların Taşınmaz Satış Kazancı İstisnası (KVK 5/1-f)', undefined],
  ['GİRİŞİM SERMAYESİ YATIRIM FONU VE ORTAKLIKLARI KÂR PAYI (KVK 5/1-A)', 'x1'],
  ['EMİSYON PRİMİ KAZANCI (KVK 5/1-Ç)', 'a3'],
  ['Teknoloji Geliştirme Bölgelerindeki Girişimcilere Sermaye Desteği (4691 S.K. Geç. 4)', 'b6'],
])('the line "%s" is the item %s', (label, id) => {
  // The section has no printed total, which raises a doubt but doesn't keep the row from being
  // read.
  const lines = ['Zarar olsa dahi indirilecek istisna ve indirimler', `${label} 900.000,00`];
  expect([...beyannameOku(lines, false, { genel: null }).bulunan.keys()]).toEqual(id ? [id] : []);
});

// Results are in hundredths of a lira. A single dot before three digits groups thousands, before
// two digits it marks decimals. Zero and empty text both count as no amount, whereas misplaced
// separators, a minus sign and 15 digits are reported as unreadable.
test.each([
  ['1.234,56', 123456],
  ['1234.56', 123456],
  ['1.234', 123400],
  ['₺ 12,5 TL', 1250],
  ['0,00', null],
  ['', null],
  ['1.2345', 'okunamadi'],
  ['1,2,3', 'okunamadi'],
  ['1.25,50', 'okunamadi'],
  ['-5', 'okunamadi'],
  ['9'.repeat(15), 'okunamadi'],
])('typed %j is %j', (text, minor) => expect(tutarMetniniCoz(text)).toBe(minor));

// The deadline moves to Monday, so days are counted from there: Monday is still "today" and
// Tuesday is one day late.
test('a last day on a Sunday has not passed on the Monday behind it', () => {
  expect(sonGunMetni('2026-05-31')).toBe('31.05.2026, tatil nedeniyle 01.06.2026');
  expect(['2026-06-01', '2026-06-02'].map((today) => kalanGunMetni('2026-05-31', today))).toEqual([
    'bugün',
    '1 gün geçti',
  ]);
});

test('one threshold of an earlier year makes the result provisional', () => {
  // Only the first code keeps its 2025 value; one such threshold is enough for the warning.
  const versions = Object.values(ESIK_KODLARI).map(
    (code, index) =>
      ({
        code,
        value: '5',
        basis: '',
        status: 'ONAYLI',
        validFrom: index ? '2026-01-01' : '2025-01-01',
      }) as const,
  );
  expect(esikleriCoz(versions, '2026-12-31', 2026)).toMatchObject({
    guncelDegil: true,
    uyari: expect.stringContaining('(2025)'),
    figures: { tekil: { status: 'tahmini' } },
  });
  // Named 2026, but begun in 2025.
  expect(
    esikleriCoz(
      [...versions, ...versions.map((version) => ({ ...version, validFrom: '2025-01-01' }))],
      '2025-12-31',
      2026,
    ),
  ).toMatchObject({ guncelDegil: false });
});

// A single figure serves as both ends, and an unreadable upper end falls back to the lower. An
// unreadable lower end stays null and isn't filled from the upper.
test.each([
  ['400000|4000000', 400_000, 4_000_000],
  ['400.000|4.000.000,50', 400_000, 4_000_000.5],
  ['400.000', 400_000, 400_000],
  ['400000|?', 400_000, 400_000],
  ['?|700', null, 700],
])('the penalty %j lies between %d and %d', (value, least, most) => {
  const version = { value, basis: '', status: 'ONAYLI', validFrom: '2026-01-01' } as const;
  const { alt, ust } = teblig49CezaCoz([{ ...version, code: TEBLIG49_PARAMETRE_KODLARI.ceza }], '2026-06-30');
  // Keeps null as it is, since Number(null) would turn it into 0.
  expect([alt.value, ust.value].map((amount) => amount && Number(amount))).toEqual([least, most]);
});

// The longer period applies only when a4 stands alone; together with another item the earlier day
// counts, as it does for an empty list.
test.each([
  [['a4'], '2026-07-31'],
  [['a4', 'a5'], '2026-06-30'],
  [[], '2026-06-30'],
])('the report on %j is due on %s', (ids, day) =>
  expect(teblig49Sureleri(false, '2025-12-31', ids).uygulananSonGun).toBe(day),
);

// Both year ends lie in 2025 and lead to the same day, so a fiscal year ending in June gets no
// earlier date.
test.each([
  ['2025-12-31', '2026-03-31'],
  ['2025-06-30', '2026-03-31'],
])('income of a fiscal year that ends on %s is declared until %s', (yearEnd, day) =>
  expect(teblig49Sureleri(true, yearEnd).beyannameSonGunu).toBe(day),
);

import { expect, test } from 'vitest';
import { addDays } from '../../../../dates/iso-date.ts';
import { typedBeside } from './typed-beside.ts';

/** "31 Kira 200+20": the day, what for, how many lira and their VAT. */
const entryOf = (kind: 'gelir' | 'gider' | 'demirbas') => (told: string) => {
  const [, day = '', description = '', lira, vat = 0] = /^(\d+) (.+) (\d+)(?:\+(\d+))?$/.exec(told) ?? [];
  const amountMinor = Number(lira) * 100;
  return {
    // The third day of the next month is the 33rd.
    entryDate: addDays('2024-12-31', Number(day)),
    kind,
    description,
    amountMinor,
    vatRate: '0',
    vatMinor: Number(vat) * 100,
  };
};

test.each([
  [
    'gider',
    '28 Personel ücretleri 26005;28 SGK primi 9800;05 Dükkan kirası 15000',
    '05 Mal alımı 84000+8400',
    '',
    0,
  ],
  // A payment of the 26th has the tax of the month before.
  ['gider', '31 Kira stopajı 4500', '26 Kira stopajı 4500;31 Brüt ücretler 39000', '', 0],
  ['gider', '26 Kira stopajı 4500', '26 Kira stopajı 4500', '', 1],
  // What December's premium has had taken off, beside November's that was paid on the year's last day.
  ['gelir', '365 Asgari ücret desteği 1999', '365 Asgari ücret desteği 1999', '', 0],
  ['gelir', '365 Aralık asgari ücret desteği 1270', '364 Hasılat 90000', '', 0],
  ['gider', '365 Aralık muhtasarı: damga ve kira stopajı 3939', '360 Vergi 4100;364 Kira 15000', '', 0],
  ['gider', '28 Maaş ödemesi 28000', '31 Brüt ücretler 39000', '', 1],
  // The payment that was cancelled for its payroll is another month's of the same sum.
  ['gider', '31 SGK primi 7776', '31 Brüt ücret ve işveren payı 30881', '31 SGK PRİM ÖDEMESİ 7776', 1],
  ['gider', '31 SGK işveren payı 27529', '31 Brüt ücretler 126570;31 Kira 30000', '', 0],
  ['gider', '31 Personel gideri 154099', '28 Maaş ödemesi 99590', '', 1],
  ['gider', '07 Ekmek 540;14 Ekmek 540;20 Otopark 300', '31 Fırın faturası 1080', '', 2],
  ['gider', '18 Mazot 5300', '33 Ocak ayı motorin 52340', '', 1],
  ['gider', '28 Benzin fişi 1200+240', '27 Benzin 4375+875;31 Muhasebe ücreti 2500+500', '', 0],
  ['gider', '28 Benzin fişi 1200+240', '31 Sahil Petrol 4375+875', '', 1],
  ['gider', '28 Petrolcüye ödendi 1200', '27 Benzin 4375+875', '', 1],
  ['gelir', '10 Haftalık hasılat 4120', '31 Z raporu 9000', '', 1],
  ['gelir', '07 5 numaranın aidatı 2750', '05 Daire 6 aidat 2750;09 Daire 15 aidat 2750', '', 0],
  ['gelir', '07 Daire 5 ve 6 aidatı 5500', '05 Daire 5 aidat 2750;05 Daire 6 aidat 2750', '', 1],
  ['gelir', '07 5 numaranın aidatı 2750', '31 Toplanan aidatlar 44000', '', 1],
  ['gider', '08 Tamir 5000+1000', '31 Bakım 9000', '08 Tamir 6000', 0],
  ['demirbas', '23 Soğutma dolabı 38000+7600', '31 Çiçek 84000', '', 0],
  ['demirbas', '23 Soğutma dolabı 38000+7600', '25 Dolap 38000+7600', '', 1],
] as const)('of a %s typed as “%s” beside a list’s “%s” and cancelled “%s” %i are named', (...told) => {
  const [kind, typed, listed, cancelled, named] = told;
  const rowsOf = (all: string) => all.split(';').filter(Boolean).map(entryOf(kind));
  expect(typedBeside(rowsOf(typed), rowsOf(listed), rowsOf(cancelled))).toHaveLength(named);
});

test('eggs from a farmer, with a receipt of their own, are in no supplier’s invoice', () => {
  const [eggs, invoice] = ['14 Yumurta 4200', '31 Gıda 61000'].map(entryOf('gider'));
  const named = (documentType: 'diger' | 'mustahsil_makbuzu') =>
    eggs && invoice ? typedBeside([{ ...eggs, documentType }], [invoice], []).length : null;
  expect([named('diger'), named('mustahsil_makbuzu')]).toEqual([1, 0]);
});

/*
 * Checks how deadlines from a parameter package and those listed by the tax authority are
 * recognised as the same duty and reduced to one day. Some tests build rows with the sources
 * "paket" and "GIB" and compare which rows survive or which day they are moved to. The others feed
 * single texts to the functions that read a tax, an instalment or a deferral out of free wording.
 * Rows carry the package's short names and periods such as 2025-12, or the authority's long titles
 * and month names, and the matching has to bridge the two.
 */
import { expect, test } from 'vitest';
import {
  calendarEndNote,
  instalmentNamedIn,
  isDeferredTax,
  ofisTaxKey,
  onDaysThatHold,
  onListedDays,
  repeatedDeadlines,
  returnKey,
  type TaxDeadline,
  taxesNamedIn,
  withoutPutOff,
  withoutRepeats,
} from './tax-deadline.ts';

/**
 * Tax type, title and period in the authority's wording, in the order in which the tests spread or
 * destructure them.
 */
const VAT = ['Katma Değer Vergisi', 'Katma Değer Vergisinin Beyan ve Ödemesi', 'Aralık 2025 Dönemi'] as const;

// A case holds its name, the package's day, tax and period, the authority's day, type, title,
// period and optional note, and the id of the row that stays. Null means two separate deadlines.
// In the second case the "same month" is the period, December 2025; the day itself moves from 28
// January to 2 February.
test.each<
  [
    string,
    [string, string, string],
    readonly [string, string, string, string, string?],
    'paket' | 'GIB' | null,
  ]
>([
  ['the same day', ['2026-01-28', 'KDV', '2025-12'], ['2026-01-28', ...VAT], 'paket'],
  ['a later day of the same month', ['2026-01-28', 'KDV', '2025-12'], ['2026-02-02', ...VAT], 'GIB'],
  ['another month', ['2026-02-26', 'KDV', '2026-01'], ['2026-01-28', ...VAT], null],
  [
    'a return listed under its taxes',
    ['2026-01-26', 'Muhtasar', '2025-12'],
    [
      '2026-01-26',
      'Gelir Vergisi,Kurumlar Vergisi',
      'Tevkifatların Beyan ve Ödemesi',
      'Aralık 2025 Dönemi',
      'Muhtasar ve Prim Hizmet Beyannamesi ile Beyanı',
    ],
    'paket',
  ],
  [
    'a quarter by its months',
    ['2026-05-18', 'Geçici vergi', '2026-Ç1'],
    ['2026-05-20', 'Kurumlar Vergisi', 'Geçici Vergi Beyanı', 'Ocak-Şubat-Mart 2026 Dönemi'],
    'GIB',
  ],
  [
    'a year’s return that was put off',
    ['2026-04-30', 'Kurumlar vergisi', '2025'],
    ['2026-05-05', 'Kurumlar Vergisi', 'Kurumlar Vergisinin Beyan ve Ödemesi', '2025 Yılı'],
    'GIB',
  ],
  [
    'a year’s last quarter that was put off',
    ['2026-02-17', 'Geçici vergi', '2025'],
    ['2026-02-20', 'Kurumlar Vergisi', 'Geçici Vergi Beyanı', 'Ekim-Kasım-Aralık 2025 Dönemi'],
    'GIB',
  ],
  [
    'a year’s second instalment',
    ['2026-03-31', 'Gelir vergisi', '2025'],
    ['2026-06-30', 'Gelir Vergisi', 'Gelir Vergisi 2. Taksit Ödemesi', '2025 Yılı'],
    null,
  ],
])('two calendars tell of one deadline: %s', (_, [ownDay, ownTax, ownPeriod], listed, stays) => {
  const [dueDate, taxType, title, periodLabel, note = null] = listed;
  const rows: TaxDeadline[] = [
    {
      id: 'paket',
      source: 'paket',
      dueDate: ownDay,
      taxType: ownTax,
      title: ownTax,
      periodLabel: ownPeriod,
      note: null,
    },
    { id: 'GIB', source: 'GIB', dueDate, taxType, title, periodLabel, note },
  ];
  // The map leads from the id of the package row to the ids of the listed rows that repeat it. The
  // fallback lets a missing entry pass as no repeats.
  expect(repeatedDeadlines(rows).get('paket') ?? []).toEqual(stays ? ['GIB'] : []);
  // On equal days the package row stays, and a later listed day makes the authority's row win.
  // Unrelated rows both stay in their order.
  expect(withoutRepeats(rows).map(({ id }) => id)).toEqual(stays ? [stays] : ['paket', 'GIB']);
});

test.each([
  ['Gelir Vergisi,Kurumlar Vergisi', 'Muhtasar'],
  ['Muhtasar ve Prim Hizmet Beyannamesi', 'Muhtasar'],
  ['Katma Değer Vergisi', 'KDV'],
  ['Geçici vergi', 'Kurum Geçici Vergi'],
  ['Kurumlar Vergisi', 'Yıllık Kurumlar'],
])('"%s" and "%s" are one duty of a client', (listed, own) => {
  // Compares two keys with each other, so the spelling of a key can change without touching this
  // test.
  expect(ofisTaxKey(listed)).toBe(ofisTaxKey(own));
});

// Neighbouring cases mark the limits of a match. "KDV 2" is the second VAT return, but in "KDV 2.
// kısım" the number belongs to the part and the tax is plain VAT. "Geçici" needs more than itself:
// with "4. dönem" it is the advance tax, with "teminat" it is nothing. Premiums count as social
// security with 5510 or a month's "sigorta primleri", but not when an insurer collects them.
test.each([
  ['KDV Kasım 2025', 'kdv'],
  ['2 No.lu KDV', 'kdv2'],
  ['KDV 2 KDV Beyannamesi ve ödemesi', 'kdv2'],
  ['KDV 2 ödemesi', 'kdv2'],
  ['Ocak KDV 2. kısım', 'kdv'],
  ['Ocak KDV 2. ödeme', 'kdv'],
  ['Tevkif edilen KDV Kasım', 'kdv2'],
  ['Sorumlu KDV', 'kdv2'],
  ['Kira stopajı', 'muhtasar'],
  ['Kurumlar geçici vergi', 'gecicivergi'],
  ['Geçici 4. dönem', 'gecicivergi'],
  ['Geçici teminat', ''],
  ['Muhtasar ve SGK', 'muhtasar,sgkprimi'],
  ['SGKya ödenen', 'sgkprimi'],
  ['Bağkura ödenen', 'sgkprimi'],
  ['Bağ Kur primi', 'sgkprimi'],
  ['5510 PRİM TAHSİLATI', 'sgkprimi'],
  ['Kasım vergileri', ''],
  ['Ocak ayı sigorta primleri', 'sgkprimi'],
  ['ANADOLU SİGORTA PRİM TAHSİLATI', ''],
])('"%s" names the taxes "%s"', (text, taxes) => {
  // The result may hold several taxes or none; joining makes the order part of the check, as in
  // "muhtasar,sgkprimi".
  expect([...taxesNamedIn(text)].join()).toBe(taxes);
});

test('a text is searched for taxes once, not again from each of its letters', () => {
  const started = performance.now();
  expect([...taxesNamedIn('a'.repeat(200_000))]).toEqual([]);
  // Starting anew from each of the 200000 letters would take about 20 billion steps. The bound is
  // wide, so a slow machine passes while quadratic work does not.
  expect(performance.now() - started).toBeLessThan(10_000);
});

// The number is returned as text and has to belong to "taksit". The year in "2026/1." is skipped
// and the Roman II becomes 2. "12. taksit" must give nothing, not its last digit 2.
test.each([
  ['GV 1. taksit', '1'],
  ['MTV 2026/1. taksit', '1'],
  ['MTV II. taksit', '2'],
  ['2/2 taksit', '2'],
  ['12. taksit', undefined],
  ['KDV 2', undefined],
])('"%s" names instalment %s', (text, instalment) => {
  expect(instalmentNamedIn(text)).toBe(instalment);
});

// Three wordings that mark a payment plan: a law number with an instalment, a tax base increase,
// and a deferral with its count.
test.each(['7440 5. taksit', 'Matrah artırımı', 'KDV tecil 3/12'])('"%s" was due long before', (title) => {
  expect(isDeferredTax(title)).toBe(true);
});

test('a list that was fetched again after an extension moves the deadline too', () => {
  const [taxType, title, periodLabel] = VAT;
  const row = { taxType, title, periodLabel, note: null, basis: 'GİB' };
  // The first row overrides the shared tax type and period after the spread, so it speaks the
  // package's language while the other three repeat the authority's.
  const rows = [
    { ...row, id: 'own', source: 'paket', dueDate: '2026-01-28', taxType: 'KDV', periodLabel: '2025-12' },
    { ...row, id: 'first', source: 'GIB', dueDate: '2026-01-28' },
    { ...row, id: 'moved', source: 'GIB', dueDate: '2026-02-02' },
    { ...row, id: 'again', source: 'GIB', dueDate: '2026-02-05' },
  ];
  expect(withoutRepeats(rows).map(({ id }) => id)).toEqual(['again']);
  // Unlike withoutRepeats, onListedDays drops nothing: all four rows remain and take the day
  // listed last.
  expect(onListedDays(rows).map(({ dueDate }) => dueDate)).toEqual(Array(4).fill('2026-02-05'));
});

// No package row is involved here. A second day from a later list replaces the first, while two
// days in one list are two deadlines. The first row keeps its id either way, and its day becomes
// 16 February in one case and stays 10 February in the other.
test.each([
  ['a later list', 'Şubat', ['2026-02-16']],
  ['the same list', 'Ocak', ['2026-02-10', '2026-02-16']],
])('what only the authority lists stands on another day of %s: %s', (_, fetchedAt, days) => {
  const row = {
    source: 'GIB',
    taxType: 'Vergi Usul Kanunu',
    title: 'Elektronik Defter Beratları',
    periodLabel: 'Ekim 2025 Dönemi',
    note: 'Aylık',
    basis: 'GİB',
  };
  const rows = [
    { ...row, id: 'first', dueDate: '2026-02-10', fetchedAt: 'Ocak' },
    { ...row, id: 'moved', dueDate: '2026-02-16', fetchedAt },
  ];
  expect(withoutRepeats(rows).map(({ dueDate }) => dueDate)).toEqual(days);
  // The exported event is the same one, on its new day.
  expect(onDaysThatHold(rows)[0]).toMatchObject({ id: 'first', dueDate: days[0] });
});

test.each(['2026-02-02', '2026-01-26'])('the day of the package that came last holds, also %s', (dueDate) => {
  const row = {
    source: 'paket',
    taxType: 'KDV',
    title: 'KDV',
    periodLabel: '2025-12',
    note: null,
    basis: null,
  };
  // The newest package has neither the lowest nor the highest id, and its day is the latest in one
  // run and the earliest in the other, so neither ids nor days can pick the winner.
  const rows = [
    { ...row, id: '2', dueDate: '2026-01-28', packageVersion: 'yerlesik-2026.1' },
    { ...row, id: '0', dueDate: '2026-01-30', packageVersion: '2026.1' },
    { ...row, id: '1', dueDate, packageVersion: '2026.2' },
  ];
  expect(withoutPutOff(rows)).toEqual([rows[2]]);
  expect(withoutRepeats(rows)).toEqual([rows[2]]);
  // Rows of older packages are kept here and moved to the day that holds, even when that day is
  // earlier than their own.
  expect(onListedDays(rows).map((moved) => moved.dueDate)).toEqual([dueDate, dueDate, dueDate]);
});

// Two rules meet: the newer package replaces the older one, and the authority's day wins when it
// is later. Against a listed 28 January, a package day of 26 January gives the 28th, and one of 30
// January stays the 30th.
test.each([
  ['2026-01-26', '2026-01-28'],
  ['2026-01-30', '2026-01-30'],
])(
  'a package’s day %s beside an older one and the authority’s list leaves one deadline, on %s',
  (dueDate, day) => {
    const [taxType, title, periodLabel] = VAT;
    const own = {
      source: 'paket',
      taxType: 'KDV',
      title: 'KDV',
      periodLabel: '2025-12',
      note: null,
      basis: null,
    };
    // The last row spreads the package's fields first and then replaces source and wording, which
    // turns it into the authority's entry.
    const rows = [
      { ...own, id: '1', dueDate: '2026-01-28', packageVersion: 'yerlesik-2026.1' },
      { ...own, id: '2', dueDate, packageVersion: '2026.1' },
      { ...own, id: '3', dueDate: '2026-01-28', source: 'GIB', taxType, title, periodLabel },
    ];
    expect(withoutRepeats(rows).map((row) => row.dueDate)).toEqual([day]);
    expect(onListedDays(rows).map((row) => row.dueDate)).toEqual([day, day, day]);
  },
);

test('a calendar tells where it ends, instead of letting later days look free', () => {
  // The first argument is the last day the calendar knows, the second the day asked about. The
  // last day itself still needs no note.
  expect(calendarEndNote('2027-12-31', '2027-12-31')).toBeNull();
  expect(calendarEndNote('2027-12-31', '2028-01-03')).toContain('31.12.2027 gününe kadar biliniyor');
});

// ofisTaxKey settles on one duty where taxesNamedIn can give several: "Muhtasar ve SGK" is the
// withholding return here, but names two taxes there. A leading "1 No.lu" is plain VAT, and the 3
// in "3 aylık" does not change the tax.
test.each([
  ['MUHSGK', 'Muhtasar'],
  ['SGK', 'SGK primi'],
  ['Kurumlar', 'Kurumlar vergisi'],
  ['1 No.lu KDV', 'KDV'],
  ['2 No.lu KDV', 'KDV 2'],
  ['KDV beyannamesi', 'KDV'],
  ['SGK bildirgesi', 'SGK primi'],
  ['3 aylık muhtasar', 'Muhtasar'],
  ['Sorumlu sıfatıyla KDV', 'KDV 2'],
  ['Kurumlar Geçici Vergi', 'Geçici vergi'],
  ['Muhtasar ve SGK', 'Muhtasar'],
])('%s is what the calendar calls %s', (said, named) => expect(ofisTaxKey(said)).toBe(ofisTaxKey(named)));

// The title alone is not enough: "Tevkifatların Beyan ve Ödemesi" is the withholding return under
// income tax but the second VAT return under VAT. An instalment keeps the key of its tax.
test.each([
  ['Gelir Vergisi', 'Üçer Aylık Tevkifatların Beyan ve Ödemesi', 'muhtasar'],
  ['Katma Değer Vergisi', 'Tevkifatların Beyan ve Ödemesi', 'kdv2'],
  ['Gelir Vergisi', 'Yıllık Gelir Vergisinin 2. Taksit Ödemesi', 'gelirvergisi'],
])('what the authority lists under “%s” as “%s” is %s', (taxType, title, tax) =>
  expect(returnKey({ taxType, title, note: null })).toBe(tax),
);

/*
 * Checks when a filed return is told that the book no longer fits it, and with what figures. The
 * tests that start from haulier write entries, file a return and read the warnings of the book's
 * summary. Their order matters: what is added after the filing is what the return can't know. The
 * last two tests hand returns and entries straight to the comparing functions, without a database.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import { D } from '#shared/money/decimal.ts';
import { testCore } from '../../testing/test-core.ts';
import { differingWithholdings, differingYear } from './filed-income.ts';
import type { KeptEntry } from './former-books.ts';

/**
 * Takes lira and gives kuruş: 100 lira become 10.000, with 2.000 of VAT at 20 percent. Day and
 * amount make up the document number, so rows that differ in either have different numbers. There
 * is no collection day, so documents may be dated later than the core's clock.
 */
const entryOf = (entryDate: string, kind: BookEntryKind, lira: number, withheld = 0) => ({
  entryDate,
  kind,
  description: kind === 'gelir' ? 'Navlun' : 'Motorin',
  documentNo: `${entryDate} ${lira}`,
  documentType: 'fatura' as const,
  amountMinor: lira * 100,
  vatRate: '0.20',
  vatMinor: lira * 20,
  withholdingMinor: withheld * 100,
  collected: true,
});

/**
 * The book starts with a profit of 150.000 lira in the first quarter, 200.000 of sales less 50.000
 * of costs; the figures of the tests build on it.
 */
async function haulier() {
  const core = await testCore({ now: '2026-05-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'K1',
    name: 'Şahin',
    companyType: 'SAHIS',
    bookType: 'isletme',
    naceCode: '49.41.01',
  });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const add = (...rows: ReturnType<typeof entryOf>[]) =>
    owner.call('defter.kayitEkle', { companyId, periodId, rows });
  const file = (kind: 'gecici' | 'diger' | 'muhtasar', periodLabel: string, totals: Record<string, number>) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel,
      status: 'verildi',
      note: kind === 'diger' ? 'Yıllık gelir vergisi' : null,
      totals,
    });
  // Keeps only the warnings about returns that don't fit, since the summary may warn of other
  // things.
  const told = async (span: '3ay' | 'yil') =>
    (await owner.call('defter.ozet', { companyId, periodId, span })).summary?.warnings.filter((text) =>
      text.includes('deftere uymuyor'),
    );
  await add(entryOf('2026-01-10', 'gelir', 200_000), entryOf('2026-02-10', 'gider', 50_000));
  return { add, file, told };
}

// A sale of 100.000 leaves 15.000 of tax missing and a cost of 60.000 makes it 9.000 too much,
// both 15 percent. The sale of 16.000 stays untold: it is less than a tenth of the 166.000 that
// the book then shows.
test.each([
  ['a sale of 100.000', entryOf('2026-03-20', 'gelir', 100_000), 150_000, /15\.000,00 ₺ eksik/],
  ['a sale within a tenth', entryOf('2026-03-20', 'gelir', 16_000), 150_000, null],
  [
    'a sale of goods, of which nobody counted the stock,',
    entryOf('2026-03-20', 'emtia_satis', 100_000),
    150_000,
    /15\.000,00 ₺ eksik/,
  ],
  ['a cost of 60.000', entryOf('2026-03-20', 'gider', 60_000), 150_000, /9\.000,00 ₺ fazla/],
  ['a sale that a correction tells', entryOf('2026-03-20', 'gelir', 100_000), 250_000, null],
])('%s that came after a provisional return', async (_, late, lira, expected) => {
  const { add, file, told } = await haulier();
  await file('gecici', '2026-Q1', { matrahMinor: lira * 100 });
  // The return of 250.000 counts the late sale already, so it can't fit the book before that sale
  // is added.
  expect(lira === 150_000 ? await told('3ay') : []).toEqual([]);
  await add(late);
  expect(await told('3ay')).toEqual(expected ? [expect.stringMatching(expected)] : []);
});

test('an annual and a withholding return hear of what came after them', async () => {
  const { add, file, told } = await haulier();
  // Gives every quarter an entry; a year with an empty quarter isn't taken as fully known.
  const quarters = ['2026-05-10', '2026-08-10', '2026-11-10'].map((day) => entryOf(day, 'gelir', 10_000));
  await add(...quarters, entryOf('2026-03-05', 'gider', 10_000, 2_000));
  // Of a profit of 170.000 he has deducted 5.000 for his insurance.
  await file('diger', '2026', { matrahMinor: 165_000_00 });
  await file('muhtasar', '2026-03', { toplamMinor: 2_000_00 });
  expect(await told('yil')).toEqual([]);
  // The profit rises by 100.000 less 5.000, and the tax withheld in March from 2.000 to 3.000.
  await add(entryOf('2026-12-05', 'gelir', 100_000), entryOf('2026-03-06', 'gider', 5_000, 1_000));
  expect(await told('yil')).toEqual([
    expect.stringMatching(/^2026 yıllık .*95\.000,00 ₺ artırdı/),
    expect.stringMatching(/^Mart 2026 muhtasar .*2\.000,00 ₺, defterde 3\.000,00 ₺/),
  ]);
});

// With costs the book's profit is 800.000 less 200.000, so 450.000 falls 150.000 short, while
// 545.000 lacks only 55.000, under a tenth. The row without costs reaches the same 600.000, but
// its later quarters have sales alone, which looks like a list loaded in part.
test.each([
  ['a quarter of the profit', { ticariKarMinor: 450_000_00 }, 'gider', /150\.000,00 ₺ eksik/],
  ['less than a tenth of it', { ticariKarMinor: 545_000_00 }, 'gider', null],
  ['what a young owner is exempt of', { ticariKarMinor: 200_000_00 }, 'gider', null],
  ['what a person may deduct', { ticariKarMinor: 600_000_00, matrahMinor: 450_000_00 }, 'gider', null],
  ['costs that some months of the book lack', { ticariKarMinor: 450_000_00 }, null, null],
  ['goods that nobody has counted', { ticariKarMinor: 450_000_00 }, 'emtia_alis', null],
] as const)('an annual return that leaves out %s', async (_, totals, cost, expected) => {
  const { add, file, told } = await haulier();
  const quarters = ['2026-05-10', '2026-08-10', '2026-11-10'];
  await add(...quarters.map((day) => entryOf(day, 'gelir', cost ? 200_000 : 150_000)));
  if (cost) await add(...quarters.map((day) => entryOf(day, cost, 50_000)));
  const { outdated } = await file('diger', '2026', totals);
  // Filing answers at once with the text that the summary shows later; null stays null where
  // nothing is expected.
  expect(outdated).toEqual(expected && expect.stringMatching(expected));
  expect(await told('yil')).toEqual(expected ? [expect.stringMatching(expected)] : []);
});

test.each([
  ['profit', 'ticariKarMinor'],
  ['tax alone', 'odenecekMinor'],
])(
  'a sale that came after an annual return with its %s is told though nobody knows the stock',
  async (_, key) => {
    const { add, file, told } = await haulier();
    // Sales less costs and purchases make 140.000, yet the return of 171.500 raises no warning
    // while the stock is unknown.
    await add(entryOf('2026-01-15', 'emtia_alis', 90_000), entryOf('2026-12-10', 'emtia_satis', 80_000));
    await file('diger', '2026', { [key]: 171_500_00 });
    expect(await told('yil')).toEqual([]);
    await add(entryOf('2026-12-05', 'emtia_satis', 20_000));
    expect(await told('yil')).toEqual([expect.stringMatching(/20\.000,00 ₺ artırdı: beyannamede yoklarsa/)]);
    // The second figure is the first plus the late sale of 20.000, so nothing is left to tell.
    await file('diger', '2026', { [key]: 191_500_00 });
    expect(await told('yil')).toEqual([]);
  },
);

test('what came after a provisional return is told by a tenth of it, whatever stock the return counted', async () => {
  const { add, file, told } = await haulier();
  await add(entryOf('2026-01-15', 'emtia_alis', 90_000), entryOf('2026-03-10', 'emtia_satis', 80_000));
  await file('gecici', '2026-Q1', { matrahMinor: 171_500_00 });
  // A tenth of the filed 171.500 is 17.150: the first 10.000 stay below it, and with the next
  // 20.000 the sum of 30.000 is told.
  await add(entryOf('2026-03-05', 'emtia_satis', 10_000));
  expect(await told('3ay')).toEqual([]);
  await add(entryOf('2026-03-06', 'emtia_satis', 20_000));
  expect(await told('3ay')).toEqual([expect.stringMatching(/^2026-Q1 geçici .*30\.000,00 ₺ artırdı/)]);
});

test('where withheld tax covers the whole, another base changes nothing that is to be paid', async () => {
  const { add, file, told } = await haulier();
  // At 15 percent the later profit of 260.000 owes 39.000, which the 40.000 withheld here cover
  // already.
  await add(entryOf('2026-03-05', 'gelir', 50_000, 40_000));
  await file('gecici', '2026-Q1', { matrahMinor: 200_000_00 });
  await add(entryOf('2026-03-06', 'gelir', 60_000, 12_000));
  expect(await told('3ay')).toEqual([
    expect.stringMatching(/defterde 260\.000,00 ₺\. Ödenecek vergi .*değişmiyor/),
  ]);
});

/**
 * Each test fills in the one figure that its return tells; the others stay null.
 */
const made = {
  id: '5',
  filedOn: '2026-02-26',
  notedAt: '2026-02-26',
  periodId: null,
  profit: null,
  base: null,
  tax: null,
};

test('an annual return is held against the profit that it fits best', () => {
  // The return's 128.000 is the second of these, so the drop to 92.000 is told as 36.000 and not
  // as the 40.000 that the first would give.
  const formers = [132_000, 128_000].map((lira) => ({ profit: D(lira), withheld: D(0), hasLost: true }));
  const filed = { ...made, kind: 'yillik' as const, periodLabel: '2026', base: D(128_000) };
  expect(differingYear(filed, D(92_000), true, formers)).toMatch(/36\.000,00 ₺ azalttı/);
});

test('a withholding return hears of a rent that was changed after it', () => {
  // The id is set above or below the return's 5 by the day of writing, so that it agrees with the
  // dates.
  const rentOf = (withheld: number, written: string, changedAt = written) =>
    ({
      id: written > made.filedOn ? '9' : '1',
      date: '2026-01-03',
      kind: 'gider',
      withholding: D(withheld),
      writtenAt: written,
      changedAt,
    }) as KeptEntry;
  // The cancelled rent bore 2.000 and the one in its place bears what is passed as rent.
  // February's return has wages alone and shows what January's may hold beside the rent.
  const told = (tax: number, wagesBeside = 0, rent = 1000) => {
    const filed = { ...made, kind: 'muhtasar' as const, periodLabel: '2026-01', tax: D(tax) };
    return differingWithholdings(
      [filed, { ...filed, periodLabel: '2026-02', tax: D(wagesBeside) }],
      [rentOf(rent, '2026-03-03')],
      [rentOf(2000, '2026-02-05', '2026-03-03')],
      () => true,
    );
  };
  expect(told(2000)).toEqual([expect.stringMatching(/2\.000,00 ₺, defterde 1\.000,00 ₺/)]);
  // The rest was withheld from wages, with the lower rent or the higher.
  expect(told(2500, 1500)).toEqual([]);
  // With 500 for wages the 2.500 fit the former rent of 2.000, not the present 1.000.
  expect(told(2500, 500)).toHaveLength(1);
  // A present rent of 2.400 would leave 100 for wages, but the 500 of February point to the former
  // rent again.
  expect(told(2500, 500, 2400)).toHaveLength(1);
});

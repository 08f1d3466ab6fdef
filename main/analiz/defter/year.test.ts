/*
 * Drives a book from end to end through the server's own calls: each test opens a fresh company
 * with office(), gives it periods, adds entries and compares what the summary then says. The
 * answers looked at are mostly the profit with its status, the VAT and the warnings, and in some
 * tests what the tax forms are offered from the same book. Order matters, since a summary is read
 * again after each added entry to show which one changed it. The clock of the test core is shared
 * state too: core.setNow decides whether a year is over and which of two rows is the later one.
 */
import { expect, test } from 'vitest';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

/**
 * Takes lira and stores kuruş, so 300_000 becomes 30_000_000. What a test gives in values is
 * spread last and wins over each default, also over amountMinor, which is how sums with odd kuruş
 * get in. Without a description the text is kind and sum, such as "gelir 24000", and one test
 * below matches exactly that. By default an entry is collected and carries neither VAT nor
 * withholding.
 */
const entry = (
  entryDate: string,
  kind: BookEntryInput['kind'],
  lira: number,
  values: Partial<BookEntryInput> = {},
): BookEntryInput => ({
  entryDate,
  documentNo: null,
  documentType: 'diger',
  kind,
  description: `${kind} ${lira}`,
  amountMinor: lira * 100,
  vatRate: '0',
  vatMinor: 0,
  withholdingMinor: 0,
  collected: true,
  ...values,
});

/**
 * The beginning of the warning as the summary words it. read() takes it out by this prefix, so a
 * change of the wording would let it through and break the tests that expect an empty list of
 * warnings.
 */
const NO_VAT = 'Satışların hiçbirinde KDV yok';

/**
 * Each call starts a core of its own, so nothing leaks from one test to the next. The defaults
 * make a self-employed person's book, in which a fee counts when it is collected; tests about
 * shops and landlords pass 'isletme'. The name matters as well, because some warnings look for the
 * owner's name in the entries.
 */
async function office(
  bookType: BookType = 'serbest_meslek',
  companyType: CompanyType = 'SERBEST_MESLEK',
  name = 'Ada',
) {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name,
    companyType,
    bookType,
  });
  // Gives back both ids in the shape that the other calls expect, so that a place can be spread
  // into their input. The days are needed where a period doesn't begin with its year, such as a
  // second quarter or a book opened in September.
  const period = async (
    year: number,
    interimMonths: number,
    days: { startDate?: string; endDate?: string } = {},
  ) => {
    const { id } = await owner.call('periods.create', { companyId, year, interimMonths, ...days });
    return { companyId, periodId: id };
  };
  type Place = Awaited<ReturnType<typeof period>>;
  // Duplicates are accepted because several tests add equal rows on purpose, to see whether both
  // count. The answer holds the created rows, whose ids are needed to cancel an entry later.
  const add = (place: Place, ...rows: BookEntryInput[]) =>
    owner.call('defter.kayitEkle', { ...place, rows, acceptDuplicates: true });
  // Without a span the server picks one, and the answer tells which it was. A missing summary
  // throws at once, so that no test goes on to compare undefined values.
  const read = async (place: Place, span?: '3ay' | '6ay' | 'yil') => {
    const { summary, span: shown } = await owner.call('defter.ozet', { ...place, span });
    if (!summary) throw new Error('Özet yok.');
    // Few of these entries need VAT; that it lacks has a test of its own.
    const warnings = summary.warnings.filter((text) => !text.startsWith(NO_VAT));
    // The warning about missing VAT is turned into a flag: withoutVat is true if the filter took
    // something away. The profit becomes a pair of number and status, so that [350_000, 'kesin']
    // checks both in one comparison.
    return {
      ...summary,
      warnings,
      withoutVat: warnings.length < summary.warnings.length,
      span: shown,
      profit: [Number(summary.profit.value), summary.profit.status],
    };
  };
  // Writes the status straight into the table with a system context instead of asking the server
  // as the owner, so the tests depend on no call that archives.
  const archive = ({ periodId: id }: Place) =>
    saveWithHistory(
      fiscalPeriods,
      { id, version: 1, status: 'arsiv' },
      systemContext(core.database.db, TEST_TIME),
    );
  return { core, owner, period, add, read, archive };
}

/**
 * Two quarters with round results: 300.000 − 100.000 = 200.000 in the first and 200.000 − 50.000 =
 * 150.000 in the second. Together they make the 350.000 of the half-year.
 */
const FIRST = [entry('2026-02-10', 'gelir', 300_000), entry('2026-03-10', 'gider', 100_000)];
const SECOND = [entry('2026-04-10', 'gelir', 200_000), entry('2026-05-10', 'gider', 50_000)];
/**
 * One entry in each of the last three quarters. Beside an entry of February no quarter is empty,
 * and the warning about quarters without entries stays away from tests of something else.
 */
const MONTHS_OF_2025 = ['05', '08', '11'].map((month) => entry(`2025-${month}-10`, 'gelir', 100_000));

// The second row has a period that begins on 1 April and meets the first one without overlap. In
// the first row the half-year's period covers January to March again, which makes double counting
// possible.
test.each([
  ['a half-year', 6, undefined],
  ['a quarter', 3, { startDate: '2026-04-01', endDate: '2026-06-30' }],
])(
  'the half-year’s profit has both quarters, also where the second is kept in %s',
  async (_, months, days) => {
    const { period, add, read, archive } = await office();
    const first = await period(2026, 3);
    const second = await period(2026, months, days);
    await add(first, ...FIRST);
    await add(second, ...SECOND);
    const half = await read(second, '6ay');
    // 200.000 of the first period and 150.000 of the second are added, although the call asks for
    // the second alone. The provisional tax is 15% of that: 52.500.
    expect([half.profit, half.provisionalTax?.estimate.value]).toEqual([[350_000, 'kesin'], '52500']);
    // What follows needs two periods that overlap, so the row with its own days ends here.
    if (days) return;
    // The first quarter again, and one more of its entries: that of one period count.
    await add(second, ...FIRST, ...FIRST.slice(1));
    // The second period now has the first quarter itself, with its cost twice: 300.000 − 200.000 +
    // 150.000 = 250.000. Adding the first period's 200.000 on top would give 450.000. The repeated
    // cost isn't dropped as a duplicate, since both rows stand in the same period.
    expect((await read(second, '6ay')).profit).toEqual([250_000, 'kesin']);
    archive(first);
    // The first period gave nothing to the sum any more, so archiving it must leave the profit as
    // it was.
    expect((await read(second, '6ay')).profit).toEqual([250_000, 'kesin']);
  },
);

// The typed 300.000 and 100.000 belong to a quarter without entries of its own. They aren't added
// to the 150.000, yet they show that more was earned than the entries tell, so the same number
// goes from 'kesin' to 'kismi'.
test('a quarter of which only sums were typed makes the half-year partial', async () => {
  const { owner, period, add, read } = await office();
  const [first, second] = [await period(2026, 3), await period(2026, 6)];
  await add(second, ...SECOND);
  expect((await read(second)).profit).toEqual([150_000, 'kesin']);
  await owner.call('defter.ozetKaydet', {
    ...first,
    span: '3ay',
    collectedIncomeMinor: 300_000_00,
    expensesMinor: 100_000_00,
  });
  expect((await read(second)).profit).toEqual([150_000, 'kismi']);
});

test('a fee counts on the day of its collection, its VAT on that of its document', async () => {
  const { owner, period, add, read, archive } = await office();
  const [before, year] = [await period(2025, 12), await period(2026, 12)];
  const fee = { documentNo: 'SMM-9', vatRate: '0.2', vatMinor: 16_000_00, withholdingMinor: 16_000_00 };
  const { created } = await add(
    before,
    entry('2025-12-20', 'gelir', 80_000, { ...fee, collected: false }),
    entry('2025-11-20', 'emtia_satis', 50_000, { withholdingMinor: 10_000_00 }),
  );
  // Reads both years each time, because a collection must leave the old year alone and change the
  // new one. Each row holds profit, calculated VAT, tax withheld from income and the warning about
  // withholding, in this order.
  const told = async () => {
    const [then, now] = [await read(before), await read(year)];
    return [then, now].map(({ profit, vat, withholding }) => [
      profit[0],
      Number(vat.calculated.value),
      Number(withholding.onIncome.value),
      withholding.warning,
    ]);
  };
  // The VAT of 16.000 belongs to the unpaid fee and already counts in 2025. Its withholding of
  // 16.000 doesn't: the 10.000 come from the other document alone.
  expect(await told()).toEqual([
    [50_000, 16_000, 10_000, null],
    [0, 0, 0, null],
  ]);
  expect((await read(year)).warnings.join()).toContain('SMM-9');
  // The list of 2026 also brings the fee that 2025 left unpaid, with the id it was created with.
  // From there it can be marked as collected.
  const [owed] = await owner.call('defter.kayitlar', year);
  expect(owed).toMatchObject({ id: created[0]?.id, collected: false });
  const { companyId } = year;
  // A collection dated in the closed December is refused by a code of its own. The refused
  // attempts leave the entry untouched, so version 1 still fits at the third try.
  await owner.call('periods.closeMonth', { companyId, month: '2025-12', reason: 'Beyan edildi' });
  const collect = { id: owed?.id ?? '', version: 1 };
  await expect(
    owner.call('defter.kayitTahsil', { ...collect, collectedOn: '2025-12-30' }),
  ).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // The clock of the test core stands on 15 January 2026: the 16th is refused as later than today,
  // the 15th is accepted below.
  await expect(owner.call('defter.kayitTahsil', { ...collect, collectedOn: '2026-01-16' })).rejects.toThrow(
    'bugünden sonra olamaz',
  );
  await owner.call('defter.kayitTahsil', { ...collect, collectedOn: '2026-01-15' });
  // The collection moves 80.000 of profit and 16.000 of withholding into 2026, while the VAT
  // remains where its document is dated. The row of 2025 is the same as before.
  expect(await told()).toEqual([
    [50_000, 16_000, 10_000, null],
    [80_000, 0, 16_000, null],
  ]);
  expect((await read(year)).warnings).toEqual([]);
  // Last year's book is put away: what was paid since stays earned.
  archive(before);
  expect((await read(year)).profit[0]).toBe(80_000);
  // Another took its place.
  await period(2025, 3, { startDate: '2025-10-01', endDate: '2025-12-31' });
  // The new period covers October to December 2025 and has no entries, so the fee of 20 December
  // is no longer in the book that stands for those days. With the archived period alone it still
  // counted; with a successor it falls to 0.
  expect((await read(year)).profit[0]).toBe(0);
});

// The only entry is of August, so the first two quarters are named together in one warning, which
// also speaks of the founding date. The view of the first quarter alone has one warning as well.
test('a year whose first quarters have no entry says so: another office may have kept them', async () => {
  const { period, add, read } = await office();
  const year = await period(2025, 12);
  await add(year, entry('2025-08-04', 'gelir', 1_000));
  expect((await read(year)).warnings).toEqual([
    expect.stringMatching(/Ocak–Mart, Nisan–Haziran.*kuruluş tarihini/),
  ]);
  expect((await read(year, '3ay')).warnings).toHaveLength(1);
});

test('books that begin amid a year tell the tax forms that another office may have kept its first months', async () => {
  const { owner, period, add, read } = await office();
  const days = { startDate: '2025-09-01', endDate: '2025-12-31' };
  const place = await period(2025, 4, days);
  await add(place, entry('2025-10-04', 'gelir', 90_000), entry('2025-12-04', 'gelir', 10_000));
  // All entries are there, but the book can't vouch for January to August, so the 100.000 are
  // 'tahmini' rather than 'kesin'.
  expect((await read(place)).profit).toEqual([100_000, 'tahmini']);
  // Asks for the reason shown beside the suggestion in two forms, income tax and provisional tax.
  // Both must name the day on which the book begins, or their user would take the profit of four
  // months for that of a year.
  const reasonOf = async (arac: 'gelir' | 'geciciVergi') =>
    (await owner.call('vergiHesap.oneriler', { companyId: place.companyId, arac, yil: 2025 })).reason;
  const said = expect.stringContaining('01.09.2025 gününde başlıyor');
  expect([await reasonOf('gelir'), await reasonOf('geciciVergi')]).toEqual([said, said]);
});

// Returns that were filed are held against the months of the book. A declared sum in a month
// without entries shows that somebody else kept those months.
test('the months that another office has declared are missing from the profit, and no tax is offered for it', async () => {
  const { owner, period, add, read } = await office();
  const year = await period(2025, 12);
  await add(year, entry('2025-09-04', 'gelir', 90_000), entry('2025-12-04', 'gelir', 10_000));
  const declare = (kind: 'kdv1' | 'gecici', periodLabel: string, matrahMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId: year.companyId,
      kind,
      periodLabel,
      status: 'verildi',
      filedAt: '2025-10-20',
      totals: { matrahMinor },
    });
  // Neither of these two returns says more than the book. That of March declares 0, and that of
  // September declares the 90.000 that are entered there, so the profit stays 'kesin'.
  await declare('kdv1', '2025-03', 0);
  await declare('kdv1', '2025-09', 90_000_00);
  expect((await read(year)).profit).toEqual([100_000, 'kesin']);

  // Now 400.000 are declared up to June and 60.000 for August, months in which the book has
  // nothing. The sum remains 100.000 but becomes 'kismi'.
  await declare('gecici', '2025-Q2', 400_000_00);
  await declare('kdv1', '2025-08', 60_000_00);
  expect((await read(year)).profit).toEqual([100_000, 'kismi']);
  const { defterKazanci, reason } = await owner.call('vergiHesap.oneriler', {
    companyId: year.companyId,
    arac: 'gelir',
    yil: 2025,
  });
  // No profit is offered to the form at all, since a partial one would be taxed as if it were
  // whole. The reason names the span up to the last declared month that the book lacks, January to
  // August.
  expect([defterKazanci, reason]).toEqual([undefined, expect.stringContaining('Ocak–Ağustos beyan edilmiş')]);
});

// The document is of December 2025 and its money came on 10 January 2026. The company has balance
// sheets by then, and the collection would be lost between both ways of counting if the reason
// didn't name it.
test('a fee that is paid after the change to balance sheets is named to that year’s income tax', async () => {
  const { owner, period, add } = await office();
  const [before, { companyId }] = [await period(2025, 12), await period(2026, 12)];
  await add(before, entry('2025-12-20', 'gelir', 40_000, { collectedOn: '2026-01-10' }));
  const card = await owner.call('companies.get', { id: companyId });
  // The whole card goes back with the changed fields on top, and the change of the book type comes
  // with a reason in words.
  await owner.call('companies.update', { ...card, bookType: 'bilanco', bookTypeReason: 'Ticarete geçti' });
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'gelir', yil: 2026 });
  expect(reason).toContain('40.000,00 ₺ 2026 yılında tahsil edildi');
});

// Goes through two years of one asset of 120.000 and moves the clock between the readings, since a
// share that is still missing isn't lost before the year ends.
test('a year that deducts no depreciation of what it bought says that it is lost', async () => {
  const { core, period, add, read } = await office();
  const [year, next] = [await period(2025, 12), await period(2026, 12)];
  await add(year, entry('2025-02-10', 'demirbas', 120_000), ...MONTHS_OF_2025);
  // On 20 December 2025 the year still runs and its share can yet be written, so nothing is said.
  core.setNow('2025-12-20T09:00:00.000Z');
  expect((await read(year)).warnings).toEqual([]);
  core.setNow('2026-01-10T09:00:00.000Z');
  // After the year's end the half-year's view stays silent and the view of the whole book speaks,
  // with the full price of what was bought.
  expect((await read(year, '6ay')).warnings).toEqual([]);
  expect((await read(year)).warnings).toEqual([expect.stringContaining('120.000,00 ₺')]);
  const share = { description: 'Amortisman payı' };
  // 24.000 is a fifth of the 120.000. The entry has no category: its description alone tells that
  // it is depreciation.
  await add(year, entry('2025-12-31', 'gider', 24_000, share));
  expect((await read(year)).warnings).toEqual([]);
  // The years after it have their shares, too.
  await add(next, ...FIRST);
  // Entries that reach no further than March don't yet call for a share of 2026.
  expect((await read(next)).warnings).toEqual([]);
  // With entries up to December the book has reached the year's end, though the clock still stands
  // on 10 January 2026. So it is the entries that make the share of the earlier purchase due.
  await add(next, ...['05', '08', '12'].map((month) => entry(`2026-${month}-10`, 'gelir', 1000)));
  expect((await read(next)).warnings).toEqual([expect.stringContaining('Önceki yıllarda alınan')]);
  await add(next, entry('2026-03-31', 'gider', 24_000, share));
  expect((await read(next)).warnings).toEqual([]);
  // The share of 31 March is older than this purchase of 10 April and can't cover it. The warning
  // now speaks of what was bought this year.
  await add(next, entry('2026-04-10', 'demirbas', 200_000));
  expect((await read(next)).warnings).toEqual([expect.stringMatching(/^Bu yıl alınan .*200\.000,00/)]);
});

// The first two names tell by themselves that a fixed asset was sold, a licence plate being one.
// The machines are known by their thing, while the coffee of the baseline below must stay an
// ordinary sale.
test.each([
  'Demirbaş satışı',
  'Hatlı minibüs plakası satışı',
  'Kahve makinesi satışı',
  'Kullanılmış makine satışı',
])('the whole price of a "%s" is no profit while something was left of its value', async (description) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-01-10', 'demirbas', 40_000, { description: 'Kahve makinesi alımı' }),
    entry('2025-02-10', 'gelir', 5_000, { description: 'Demirbaş satışı kârı' }),
    entry('2025-02-10', 'gelir', 8_000, { description: 'Kahve satışı' }),
  );
  // Neither row may cause a warning: the first already calls itself the profit of the sale, the
  // second shares just the word for coffee with the machine that was bought.
  expect((await read(year, '3ay')).warnings).toEqual([]);
  await add(year, entry('2025-03-10', 'gelir', 30_000, { description }));
  expect((await read(year, '3ay')).warnings).toEqual([expect.stringContaining('VUK md. 328')]);
  // The remaining value, written as a cost of the same day, settles the sale: 30.000 − 20.000 is
  // what was earned. Its name speaks of a cupboard, so the wording needn't repeat that of the
  // sale.
  await add(year, entry('2025-03-10', 'gider', 20_000, { description: 'Satılan dolabın kalan değeri' }));
  expect((await read(year, '3ay')).warnings).toEqual([]);
  await add(year, entry('2025-04-10', 'gelir', 90_000, { description: 'Demirbaş satışı' }));
  // A later sale needs a remaining value of its own. The date stands right after the colon in the
  // pattern, which shows that the settled sale of March isn't listed again before it.
  expect((await read(year, '6ay')).warnings).toEqual([expect.stringMatching(/: 10\.04\.2025 .*VUK md. 328/)]);
});

// A device of 150.000 loses a fifth a year, 30.000, or 7.500 a quarter. Who deducts by quarters is
// reminded when the next share is due: a book that ends on 20 June isn't late yet, one that
// reaches 26 June is. The whole 30.000 in September leaves nothing open, and neither do 7.500 in
// March with 22.500 in December.
test.each([
  [[['03-31', 7500]], '06-20', 0],
  [[['03-31', 7500]], '06-26', 1],
  [[['09-30', 30_000]], '12-28', 0],
  [
    [
      ['03-31', 7500],
      ['06-30', 7500],
      ['09-30', 7500],
    ],
    '12-28',
    1,
  ],
  [
    [
      ['03-31', 7500],
      ['12-31', 22_500],
    ],
    '12-28',
    0,
  ],
] as const)(
  'of 30.000 of depreciation a year, %j in a book until %s leaves %i reminder',
  async (shares, last, told) => {
    const { core, period, add, read } = await office();
    const [year, next] = [await period(2025, 12), await period(2026, 12)];
    await add(year, entry('2025-12-09', 'demirbas', 150_000, { description: 'Lazer cihazı' }));
    const typed = shares.map(([day, lira]) =>
      entry(`2026-${day}`, 'gider', lira, { description: 'Amortisman' }),
    );
    // The income serves to mark how far the book has been kept; its day is the "until" of the
    // title. The shares themselves are dated at the ends of quarters.
    await add(next, ...typed, entry(`2026-${last}`, 'gelir', 90_000));
    const reminders = async () =>
      (await read(next)).warnings.filter((text) => text.includes('VUK md. 320')).length;
    expect(await reminders()).toBe(told);
    core.setNow('2027-01-10T09:00:00.000Z');
    const deducted = shares.reduce((sum, [, lira]) => sum + lira, 0);
    // Once 2026 is over, the rhythm no longer matters and the sum decides. Three shares of 7.500
    // make 22.500, below 30.000, so one reminder remains; 7.500 and 22.500 make the whole and
    // leave none.
    expect(await reminders()).toBe(deducted < 30_000 ? 1 : 0);
  },
);

// A used bed is a practitioner's own thing but may be the goods of a shop, so the same words give
// different answers by book type. The other rows guard against chance likeness: a sale by
// instalments and one in Taksim begin like a taxi, a sale from a lorry sells no lorry, and an old
// patient is nothing that was sold.
test.each([
  ['serbest_meslek', 'Kullanılmış tedavi yatağı satışı', 30_000, 1],
  ['serbest_meslek', 'Eski gazete satışı', 300, 0],
  ['serbest_meslek', 'Eski hasta, seans', 30_000, 0],
  ['isletme', 'Kullanılmış yatak satışı', 30_000, 0],
  ['isletme', 'Taksitli satış', 30_000, 0],
  ['isletme', 'Taksim satışları', 30_000, 0],
  ['isletme', 'Kamyondan satış', 30_000, 0],
  ['isletme', 'Taksi satışı', 30_000, 1],
] as const)(
  'in a book of %s “%s” for %i is %i times a thing of one’s own',
  async (type, description, lira, told) => {
    const { period, add, read } = await office(type, 'SAHIS');
    const year = await period(2025, 12);
    await add(year, entry('2025-02-10', 'gelir', lira, { description }));
    expect((await read(year)).warnings.filter((text) => text.includes('VUK md. 328'))).toHaveLength(told);
  },
);

test('an old van among the sales is told by its buyer', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const sale = (lira: number, buyer: string) =>
    entry('2025-03-10', 'gelir', lira, { description: buyer, counterparty: buyer });
  await add(year, sale(4000, 'Ece Ar'), sale(1000, 'Can Su'), sale(210_000, 'Umut Oto Galeri'));
  expect((await read(year, '3ay')).warnings).toEqual([expect.stringMatching(/Umut Oto Galeri.*VUK md. 328/)]);
});

// One cooler is bought in 2024 and sold in March 2025, and another of the same name is bought two
// days later. The two must be kept apart: the sale ends the depreciation of the old one and not
// that of its successor.
test('no depreciation is asked for of a thing that was sold, this year or before', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const years = [await period(2024, 12), await period(2025, 12), await period(2026, 12)] as const;
  const cooler = (day: string) => entry(day, 'demirbas', 40_000, { description: 'Çiçek soğutma dolabı' });
  await add(years[0], cooler('2024-10-10'));
  const sale = { description: 'Eski soğutma dolabı' };
  await add(years[1], entry('2025-03-10', 'emtia_satis', 30_000, sale), cooler('2025-03-12'));
  // An entry of December takes the book of 2026 to where a year's share is due.
  await add(years[2], entry('2026-12-10', 'gelir', 9000));
  const told = async (year: (typeof years)[number]) =>
    (await read(year)).warnings.filter((text) => /VUK md. 3[12]/.test(text));
  // In the year of the sale there are two warnings in this order: the share of the cooler bought
  // on 12 March, and the remaining value missing beside the price of 30.000.
  expect(await told(years[1])).toEqual([
    expect.stringMatching(/^Bu yıl alınan .*: 12\.03\.2025 /),
    expect.stringMatching(/^Satılan demirbaşın .*30\.000/),
  ]);
  // The pattern lets no comma come between the date and the kuruş of the price, so exactly one
  // thing can be listed. The cooler that was sold would make it two.
  expect(await told(years[2])).toEqual([expect.stringMatching(/: 12\.03\.2025 [^,]*,00 ₺\)\. Kullanılıyor/)]);
});

// Nine months and a last quarter are two periods that fill 2025 together: 500.000 + 100.000 =
// 600.000. One person is offered this sum. A partnership is offered nothing, because each partner
// declares a share, and the reason says so.
test('a partnership’s profit isn’t offered as one person’s, and a year kept in quarters is whole', async () => {
  const offered = async (companyType: 'SAHIS' | 'ADI_ORTAKLIK') => {
    const { owner, period, add } = await office('serbest_meslek', companyType);
    const first = await period(2025, 9);
    const last = await period(2025, 3, { startDate: '2025-10-01', endDate: '2025-12-31' });
    await add(first, entry('2025-02-10', 'gelir', 500_000));
    await add(last, entry('2025-11-10', 'gelir', 100_000));
    const { defterKazanci, reason } = await owner.call('vergiHesap.oneriler', {
      companyId: first.companyId,
      arac: 'gelir',
      yil: 2025,
    });
    return [defterKazanci?.kazanc.value, reason];
  };
  expect(await offered('SAHIS')).toEqual(['600000', expect.any(String)]);
  expect(await offered('ADI_ORTAKLIK')).toEqual([undefined, expect.stringContaining('her ortak')]);
});

// The change on 1 July falls either inside one period or between two. Both rows must give the same
// result, so the day of the change has to divide the entries, not the borders of the periods.
test.each([
  ['one period', 12],
  ['two periods', 6],
])('who leaves the simple method amid a year kept in %s is taxed on the rest alone', async (_, months) => {
  const { core, owner, period, add, read } = await office('basit_usul', 'SAHIS');
  const first = await period(2026, months);
  // With twelve months both names stand for the same place, and the entries of both halves land in
  // one book.
  const last =
    months === 12 ? first : await period(2026, 6, { startDate: '2026-07-01', endDate: '2026-12-31' });
  const vat = { vatRate: '0.2', vatMinor: 2_000_00 };
  await add(first, entry('2026-01-15', 'gelir', 60_000), entry('2026-02-15', 'gider', 10_000, vat));
  const card = await owner.call('companies.get', { id: first.companyId });
  // The day since which the new type holds is given apart from the type itself. Without it nothing
  // would tell which of the entries fall under the simple method.
  const change = { bookType: 'isletme', bookTypeSince: '2026-07-01', bookTypeReason: 'Dilekçe' } as const;
  await owner.call('companies.update', { ...card, ...change });
  await add(last, entry('2026-07-15', 'gelir', 90_000, { vatRate: '0.2', vatMinor: 18_000_00 }));
  const summary = await read(last);
  // The 50.000 and more of the first half is left out of the profit and pointed to in a warning.
  // The VAT of 2.000 paid in February can't be deducted afterwards, so the deductible VAT is 0.
  expect([summary.profit[0], summary.vat.deductible.value, summary.warnings]).toEqual([
    90_000,
    '0',
    [expect.stringContaining('Basit usuldeki kazanç')],
  ]);
  // This half can be read by itself where it has its own period. Under the simple method the VAT
  // is part of the cost: 60.000 − 10.000 − 2.000 = 48.000.
  if (first !== last) expect((await read(first)).profit[0]).toBe(48_000);
  const payable = async () => {
    const { value, status } = (await read(last)).vat.payable;
    return [value, status];
  };
  // He had sold without VAT, so nothing was left over from then; a return says otherwise.
  expect(await payable()).toEqual(['18000', 'kesin']);
  core.setNow('2026-08-03T09:00:00.000Z');
  await owner.call('beyanname.kaydet', {
    companyId: first.companyId,
    kind: 'kdv1',
    periodLabel: '2026-Q2',
    status: 'verildi',
    totals: { devredenMinor: 3_000_00 },
  });
  // The return of the second quarter carries 3.000 forward, and 18.000 − 3.000 = 15.000. A filed
  // return outweighs the assumption that nothing was left over. The clock was first moved to
  // August, past the end of that quarter.
  expect(await payable()).toEqual(['15000', 'kesin']);
});

// The same documents stand in two periods that overlap. Whichever of the two is read, each
// document has to count once, and in the state that was written last.
test('of a document in the quarter’s and in the year’s book the newest state counts, once', async () => {
  const { core, owner, period, add, read } = await office('isletme', 'SAHIS');
  const [quarter, year] = [await period(2025, 3), await period(2025, 12)];
  const sale = (documentNo: string | null, lira: number) =>
    entry('2025-02-10', 'emtia_satis', lira, { documentNo, description: 'Satış' });
  // The two rows without a number are equal in everything, yet they are two sales. They must not
  // be merged into one only because the other book holds them as well.
  const rows = [sale('A1', 1000), sale('A2', 200), sale(null, 30), sale(null, 30)];
  const { created } = await add(quarter, ...rows);
  await add(year, ...rows);
  const sales = async () => {
    const both = [await read(quarter, '3ay'), await read(year, 'yil')];
    return both.map(({ monthly }) => monthly.reduce((sum, { income }) => sum + Number(income.value), 0));
  };
  // 1000 + 200 + 30 + 30 = 1260 in both views. Adding up the two books would give 2520, and
  // treating equal rows as one would give 1230.
  expect(await sales()).toEqual([1260, 1260]);
  // Cancels the 1000 and one of the two sales of 30 in the quarter's book alone. 1260 − 1030 = 230
  // must then show in the year's book too, although its own copies are still active: the
  // cancellation is the newer state.
  for (const entry of created.filter(({ documentNo }) => documentNo !== 'A2').slice(0, 2))
    await owner.call('defter.kayitIptal', { id: entry.id, version: 1, reason: 'İptal edildi' });
  expect(await sales()).toEqual([230, 230]);
  // The year's list comes later, with a corrected invoice.
  await add(quarter, sale('A3', 500));
  // The clock has to move before the corrected invoice is added, or nothing would make the year's
  // row the later one. The 450 then replaces the 500: 230 + 450 = 680.
  core.setNow('2026-03-01T09:00:00.000Z');
  await add(year, sale('A3', 450));
  expect(await sales()).toEqual([680, 680]);
});

// February of the book has a taxed base of 600 + 400 = 1000 with 200 of VAT; a further sale of 50
// has none. Returns that say the same are no difference, for the month or for its quarter. Either
// the base or the VAT alone can give a difference away. More VAT in the return than in the book,
// 230 against 200, has a harmless explanation and stays untold.
test.each([
  ['2025-02', { matrahMinor: 1000_00, hesaplananMinor: 200_00 }, 0],
  ['2025-02', { matrahMinor: 600_00, hesaplananMinor: 120_00 }, 1],
  ['2025-Q1', { matrahMinor: 1000_00 }, 0],
  ['2025-02', { hesaplananMinor: 150_00 }, 1],
  // VAT that was deducted before and is added again.
  ['2025-02', { matrahMinor: 1000_00, hesaplananMinor: 230_00 }, 0],
  // Of a month that nobody has entered, the book tells nothing.
  ['2025-04', { matrahMinor: 600_00, hesaplananMinor: 120_00 }, 0],
] as const)(
  'a book that differs from the VAT return of %s says so: %j',
  async (periodLabel, totals, told) => {
    const { owner, period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const vat = { vatRate: '0.2' };
    await add(
      year,
      entry('2025-02-10', 'emtia_satis', 600, { ...vat, vatMinor: 120_00 }),
      entry('2025-02-20', 'emtia_satis', 400, { ...vat, vatMinor: 80_00 }),
      entry('2025-02-21', 'emtia_satis', 50),
    );
    const { companyId } = year;
    await owner.call('beyanname.kaydet', { companyId, kind: 'kdv1', periodLabel, status: 'verildi', totals });
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.includes('KDV beyannamesi'))).toHaveLength(told);
  },
);

// Three moments matter here: the entries are written and the return is filed on 5 February, and
// another invoice of January arrives on 5 March. It is later than the return, so its VAT isn't in
// it.
test('an invoice that came after its month’s return is told to the next months’ VAT, also where one lies between', async () => {
  const { core, owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2026, 12);
  const { companyId } = year;
  // lira * 20 is 20% in kuruş: 14.800 lira give 296.000 kuruş, which are the 2.960,00 lira that
  // the last check looks for.
  const taxed = (day: string, kind: BookEntryInput['kind'], lira: number) =>
    entry(day, kind, lira, { vatRate: '0.2', vatMinor: lira * 20 });
  core.setNow('2026-02-05T09:00:00.000Z');
  await add(year, taxed('2026-01-20', 'gelir', 100_000), taxed('2026-01-21', 'gider', 10_000));
  // The return agrees with the book as it was then: 20.000 of calculated VAT less 2.000 of the
  // January cost leaves 18.000 to pay.
  const totals = { matrahMinor: 100_000_00, hesaplananMinor: 20_000_00, odenecekMinor: 18_000_00 };
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-02-05', totals });
  core.setNow('2026-03-05T09:00:00.000Z');
  await add(year, taxed('2026-01-25', 'gider', 14_800));
  const asked = { companyId, arac: 'kdv', yil: 2026, periodId: year.periodId } as const;
  const reasonOf = async (donem: string) =>
    (await owner.call('vergiHesap.oneriler', { ...asked, donem })).reason;
  // January itself is declared and gets no hint. March does, with February lying between, and the
  // summary of the year tells the same.
  expect(await reasonOf('2026-01')).toBeNull();
  for (const told of [await reasonOf('2026-03'), (await read(year)).warnings.join()])
    expect(told).toContain('indirilmeyen 2.960,00 ₺ KDV');
});

test('a book reminds of what can’t be deducted of a car, but not whoever drives passengers', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  // Its category was left open.
  const petrol = entry('2025-03-10', 'gider', 10_000, { description: 'Benzin' });
  // A car brings a limit of its own: the VAT paid for it isn't deductible, whereas of its running
  // costs 70% is.
  const car = entry('2025-04-10', 'demirbas', 900_000, {
    description: 'Binek otomobil',
    vatRate: '0.2',
    vatMinor: 180_000_00,
  });
  const generator = entry('2025-03-10', 'gider', 500, { description: 'Jeneratör yakıtı' });
  await add(
    year,
    petrol,
    generator,
    car,
    entry('2025-05-10', 'gider', 225_000, { expenseCategory: 'amortisman' }),
  );
  // Read anew after each change. Both warnings hold at first, for the fuel and for the VAT of the
  // car. The 500 for a generator isn't in the sum of the fuel, and the depreciation entry brings
  // no warning of its own.
  const warnings = async () => (await read(year)).warnings;
  expect(await warnings()).toEqual([
    expect.stringMatching(/10\.000,00.*en çok %70/),
    expect.stringMatching(/180\.000,00.*md\. 30\/b/),
  ]);
  // Beside the whole cost it changes nothing; a part of March says nothing of April.
  await add(year, entry('2025-03-10', 'kkeg', 3000, { description: 'Akaryakıtın %30’u' }));
  // 3.000 is set aside as not deductible, but the full 10.000 is still deducted beside it, so the
  // reminder must stay.
  expect(await warnings()).toHaveLength(2);
  // The entry is looked up by its description, for its id and its current version, which the
  // cancellation needs.
  const whole = (await owner.call('defter.kayitlar', year)).find((one) => one.description === 'Benzin');
  const items = [{ id: whole?.id ?? '', version: whole?.version ?? 0 }];
  await owner.call('defter.kayitlariIptal', { items, reason: 'bölündü' });
  // Now 7.000 is deducted and 3.000 set aside, which is the split of 70 to 30 that the law allows.
  // The warning about the car's VAT is the one that remains.
  await add(year, { ...petrol, amountMinor: 7000_00 });
  expect(await warnings()).toHaveLength(1);
  // A van's fuel beside that of a car, whose rest is one sum.
  await add(
    year,
    ...[2100, 2800, 5000].map((lira) => entry('2025-02-10', 'gider', lira, { description: 'Motorin' })),
    entry('2025-02-28', 'kkeg', 2100, { description: 'Akaryakıtın %30’u' }),
  );
  // Of the three sums, 2.100 + 2.800 = 4.900 is 70% of 7.000, and the 2.100 set aside is its 30%.
  // The 5.000 left over can be the van's, so February gives no reminder, even though the total of
  // 9.900 doesn't fit.
  expect(await warnings()).toHaveLength(1);
  await add(year, entry('2025-04-10', 'gider', 5000, { description: 'Benzin' }));
  // The fuel of April has nothing set aside in its month. The pattern names April alone, so the
  // months that were split correctly aren't dragged in again.
  expect((await warnings())[0]).toMatch(/\(5\.000,00 ₺, Nisan\)/);
  const card = await owner.call('companies.get', { id: year.companyId });
  await owner.call('companies.update', { ...card, naceCode: '49.32.01' });
  // The activity code switches off both warnings, since for carrying passengers the car is the
  // trade itself.
  expect(await warnings()).toEqual([]);
  // A taxi's tax, too.
  await add(year, entry('2025-01-31', 'gider', 4834, { description: 'MTV 1. taksit' }));
  expect(await warnings()).toEqual([expect.stringMatching(/4\.834,00.*MTVK md\. 14/)]);
  // A lorry's is deducted, the VAT of a car isn't.
  await owner.call('companies.update', { ...card, version: card.version + 1, naceCode: '49.41.01' });
  // The card was read once and is reused, so its version is counted up by hand for each further
  // update; the stale number would no longer fit. The tax of 4.834 goes untold here, while the VAT
  // is told again.
  expect(await warnings()).toEqual([expect.stringMatching(/180\.000,00.*md\. 30\/b/)]);
  // So is that of a minibus.
  await owner.call('companies.update', { ...card, version: card.version + 2, naceCode: '49.31.06' });
  expect(await warnings()).toEqual([]);
});

// Both purchases are told or not by what the shop sells. Cigarettes from a distributor are goods
// for who sells cigarettes, and furniture is goods for who sells armchairs. Beside sales of bread
// the same purchase can be something that lasts.
test.each([
  ['Sigara', 'Sigara dağıtıcısı', 300_000, 0],
  ['Ekmek', 'Sigara dağıtıcısı', 300_000, 1],
  ['Koltuk takımı', 'Fabrika mobilya alışı', 80_000, 0],
  ['Ekmek', 'Fabrika mobilya alışı', 80_000, 1],
])('beside sales of “%s” a “%s” of %i is told %i times to last', async (sold, bought, lira, told) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  // Three equal sales make plain what the shop trades in, 90.000 in all, before the purchase in
  // question comes.
  const sales = ['03', '04', '05'].map((day) =>
    entry(`2025-03-${day}`, 'gelir', 30_000, { description: sold }),
  );
  await add(year, ...sales, entry('2025-03-10', 'gider', lira, { description: bought }));
  const { warnings } = await read(year);
  expect(warnings.filter((text) => text.includes('demirbaş olabilir'))).toHaveLength(told);
});

// The limit is 37.000 a month, and of 42.000 the 5.000 above it can't be deducted. A description
// that speaks of three months, of January to March or of a whole year spreads the sum, so no month
// exceeds it. Vans, staff buses, car parks and car washes aren't passenger cars, whatever word
// they share with one.
test.each([
  ['Renault Megane aylık kirası', 42_000, 1],
  ['Mart 2025 araç kirası', 42_000, 1],
  ['Araç kirası', 37_000, 0],
  ['Araç kirası', 74_000, 0],
  ['3 aylık araç kirası', 42_000, 0],
  ['Ocak-Mart araç kirası', 42_000, 0],
  ['2025 yılı araç kirası', 42_000, 0],
  ['Kamyonet kirası', 42_000, 0],
  ['Hafif ticari araç kirası', 42_000, 0],
  ['Personel servis aracı kirası', 42_000, 0],
  ['Otopark kirası', 42_000, 0],
  ['Oto yıkama yeri kirası', 42_000, 0],
])(
  'a month’s “%s” of %i is told %i times to be above what a car’s may be',
  async (description, amount, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(year, entry('2025-03-10', 'gider', amount, { description }));
    const { warnings } = await read(year);
    expect(warnings.filter((text) => /37\.000,00.*aşan 5\.000,00/.test(text))).toHaveLength(told);
  },
);

// Who deducts VAT on purchases is expected to charge it on sales. The rows that stay silent each
// have a reason to lack it: it was charged, the goods or the buyer are abroad, or interest, a book
// and the rent of a flat bear none.
test.each([
  ['Elden satış', {}, 1],
  ['Satış', { vatRate: '0.1', vatMinor: 100_00 }, 0],
  ['Mal ihracatı', {}, 0],
  ['Yazılım', { counterparty: 'Baum GmbH' }, 0],
  ['Banka faizi', {}, 0],
  ['Roman kitabı', {}, 0],
  ['Moda daire kirası', {}, 0],
] as const)(
  'where the VAT of purchases is deducted, “%s” with %j is told %i times',
  async (description, vat, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const bought = { vatRate: '0.1', vatMinor: 80_00 };
    await add(
      year,
      entry('2025-03-10', 'gelir', 1000, { description, ...vat }),
      entry('2025-03-11', 'emtia_alis', 800, bought),
    );
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.startsWith('KDV’siz yazılmış satışlar'))).toHaveLength(told);
  },
);

// Looks at the flag that read() splits off. An export or an insurance commission explains a book
// without VAT, and so do flats or an association's dues. Ten sales of cherries beside one line of
// interest don't: a single exempt line must not excuse the others.
test.each([
  ['SAHIS', ['Satış'], true],
  ['SERBEST_MESLEK', ['Kaya Ltd. Şti.'], true],
  ['SAHIS', ['Satış', 'Yazılım ihracatı'], false],
  ['SAHIS', [...Array<string>(10).fill('Kiraz'), 'Mevduat faizi'], true],
  ['SAHIS', ['Komisyon - Ege Sigorta'], false],
  ['SAHIS', ['Daire 1', 'Daire 2'], false],
  ['DERNEK', ['Aidat'], false],
] as const)(
  '%s with sales %j and no VAT in the whole book is asked about it: %s',
  async (type, names, told) => {
    const { period, add, read } = await office(
      type === 'SERBEST_MESLEK' ? 'serbest_meslek' : 'isletme',
      type,
    );
    const year = await period(2025, 12);
    await add(year, ...names.map((description) => entry('2025-03-10', 'gelir', 1000, { description })));
    expect((await read(year)).withoutVat).toBe(told);
  },
);

// A rent is known here by its flat or shop, by a payer whose name returns, or by the bare word for
// rent with a month. What can be hired out as a trade, such as a digger, a minibus, a hall, a
// wedding dress or a sound system, rules the note out. So does ordinary turnover beside the rent,
// a sale, or a commission on somebody else's rent.
test.each([
  [['Daire 1 kirası', 'Dükkan'], '', 1],
  [['Daire 1 kirası', 'Hasılat'], '', 0],
  [['Dükkan'], '', 0],
  [['Dükkan satışı'], '', 0],
  [['Daire kirası', 'Atölye kirası - Demir Makina Ltd. Şti.'], '', 1],
  [['Ahmet Er kira', 'Ahmet Er kira'], '', 1],
  [['Ocak kirası', 'Şubat 2025 kirası - Ahmet Er'], '', 1],
  [['Ocak salon kirası', 'Şubat salon kirası'], '', 0],
  [['Ahmet Er Ocak kirası', 'Daire 3 Şubat'], '', 1],
  [['Daire kirası', 'Göztepe kirası', 'Göztepe kirası', 'Göztepe kirası'], '', 1],
  [['Minibüs kirası', 'Minibüs kirası', 'Minibüs kirası'], '', 0],
  [['Ofis - Ada Ltd. Şti.', 'Ofis - Ada Ltd. Şti.', 'Ofis - Ada Ltd. Şti.', 'Moda 2+1'], '', 1],
  [['Ece Su · Kira Geliri'], '', 1],
  [['Ofis çay servisi', 'Ofis çay servisi', 'Ofis çay servisi'], '', 0],
  [['Kepçe Ocak kirası'], '', 0],
  [['Kadıköy daire kira', 'Üsküdar 3 nolu daire', 'Bostancı kiracı Elif'], '', 1],
  [['Kadıköy daire', 'Üsküdar 3 nolu daire', 'Kadıköy daire'], '', 1],
  [['Satılan daire'], '', 0],
  [['Boya badana daire', 'Boya badana daire'], '', 0],
  [['Ahmet Er kira', 'Salon kirası'], '', 0],
  [['Ses sistemi kirası', 'Ses sistemi kirası'], '', 0],
  [['Daire kirası', 'Gelinlik kirası'], '', 0],
  [['Depo kirası', 'Günlük satış dükkan'], '', 0],
  [['Kira'], '77.39.99', 0],
  [['Daire 4 kira komisyonu'], '', 0],
])(
  'who lives of %j with the activity “%s” is told %i times that rent is no commercial profit',
  async (names, naceCode, told) => {
    const { owner, period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    // The code is set before the entries are added. In one row it is an activity of hiring things
    // out, and then even the plain word "Kira" is trade.
    const card = await owner.call('companies.get', { id: year.companyId });
    await owner.call('companies.update', { ...card, naceCode });
    // Each name gets a month of its own, beginning with January, because payers who return are
    // recognised over several months. The single digit after the 0 would hold for nine names at
    // most.
    await add(
      year,
      ...names.map((description, at) => entry(`2025-0${at + 1}-10`, 'gelir', 1000, { description })),
    );
    expect((await read(year)).warnings.filter((text) => text.includes('GVK md. 70'))).toHaveLength(told);
  },
);

// Small things that a landlord receives beside the rent don't make him a trader: shares of bills,
// a payment for damage, dividends, interest, an old fridge that was sold. Work does, even for 900,
// and so does a charge with VAT. The dues show a bound as well: they pass beside a rent of 16.500,
// but not when they are 20.000.
test.each([
  ['Aidat ve su payı', 1250, {}, 1],
  ['Elektrik faturası payı', 900, {}, 1],
  ['Su baskını hasar ödemesi', 8000, {}, 1],
  ['Temettü', 90_000, {}, 1],
  ['Vadeli hesap faizi', 90_000, {}, 1],
  ['Konut kredisi aracılığı', 90_000, {}, 0],
  ['Koray Tan', 500, {}, 1],
  ['Eski buzdolabı satışı', 1500, {}, 1],
  ['Özel ders', 9000, {}, 0],
  ['Günlük hasılat', 900, {}, 0],
  ['Elektrik tamiri', 900, {}, 0],
  ['Kira komisyonu', 900, {}, 0],
  ['Aidat', 900, { vatRate: '0.2', vatMinor: 180_00 }, 0],
  ['Aidat', 20_000, {}, 0],
] as const)(
  'beside rents of 16.500, “%s” of %i with %j leaves them %i times no commercial profit',
  async (description, amount, vat, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(
      year,
      entry('2025-01-10', 'gelir', 16_500, { description: 'Daire 5 kirası' }),
      entry('2025-01-11', 'gelir', amount, { description, ...vat }),
    );
    const rentNotes = async () => (await read(year)).warnings.filter((text) => text.includes('GVK md. 70'));
    // Builds an array with as many matchers as notes are expected, so 0 becomes an empty list. The
    // note has to name the rent and, in quotes, the other payment, so that the owner can
    // contradict it.
    expect(await rentNotes()).toEqual(
      Array<unknown>(told).fill(expect.stringMatching(`16\\.500,00.*“${description}”`)),
    );
    // Who buys goods has a shop.
    await add(year, entry('2025-01-12', 'emtia_alis', 100));
    // One purchase of goods for 100 is enough to withdraw the note, whatever the rows before it
    // said.
    expect(await rentNotes()).toEqual([]);
  },
);

// The repair cost 5.200 + 1.040 of VAT = 6.240. A co-owner or tenant who pays half brings 3.120,
// one who pays a third 2.080. 9.000 is more than the repair itself and must have been earned. The
// fourth row has the right sum but speaks of painting, which nobody shared.
test.each([
  ['Kombi tamirinin yarısı', 3120, 1],
  ['Selin kombi tamiri', 2080, 1],
  ['Kombi tamiri', 9000, 0],
  ['Boya badana', 3120, 0],
] as const)(
  'beside a rent that is shared and a repair of 6.240, “%s” of %i leaves %i times no commercial profit',
  async (description, amount, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const vat = { vatRate: '0.2', vatMinor: 1040_00 };
    await add(
      year,
      entry('2025-01-06', 'gelir', 24_000, { description: 'Daire kirası' }),
      entry('2025-01-08', 'gider', 12_000, { description: 'Daire kirasından kardeşimin payı' }),
      entry('2025-01-16', 'gider', 5200, { description: 'Daire kombi tamiri', ...vat }),
      entry('2025-01-19', 'gelir', amount, { description }),
    );
    const { warnings } = await read(year);
    // When the note comes, it tells the rent of 24.000 together with the 12.000 that was passed on
    // to the co-owner. That share must not be listed among the costs that may be none.
    expect(warnings.filter((text) => /\(24\.000,00.*verilen pay \(12\.000,00/.test(text))).toHaveLength(told);
    expect(warnings.filter((text) => text.startsWith('Gider olmayabilecek'))).toEqual([]);
  },
);

// The price of a home isn't income from its rent, so a flat for 4.000.000 leaves the profit at
// 20.000, in either wording. 40.000 for a "Dükkan satışı" is what a shop took, and home cooking is
// no home: there the profit is 20.000 + 40.000 = 60.000.
test.each([
  ['Üsküdar daire satışı', 4_000_000, 20_000],
  ['Satılan daire', 4_000_000, 20_000],
  ['Dükkan satışı', 40_000, 60_000],
  ['Ev yemeği satışı', 40_000, 60_000],
])('beside a rent of 20.000, “%s” of %i makes a profit of %i', async (description, amount, profit) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(year, entry('2025-01-10', 'gelir', 20_000, { description: 'Daire kirası' }));
  await add(year, entry('2025-05-10', 'gelir', amount, { description }));
  expect((await read(year)).profit[0]).toBe(profit);
});

// The first two payers bring 17.500 + 19.000 = 36.500 a month, in three months 109.500. With
// turnover beside them the text changes from "looks like rent" to "rent was mixed in". Where one
// line names a flat among strangers and no code helps, that line alone counts: 3 × 19.000 =
// 57.000.
test.each([
  ['68.20.02', ['Onur Akın', 'Pelin Soy kira'], 'görünüyor (109.500,00'],
  ['68.20.02', ['Onur Akın', 'Akın Ltd. Şti.'], 'görünüyor (109.500,00'],
  ['68.20.02', ['Gelen FAST', 'Gelen FAST'], 'görünüyor (109.500,00'],
  ['68.20.02', ['Onur Akın', 'Pelin Soy kira', 'Günlük hasılat'], 'katıldı (109.500,00'],
  ['', ['Onur Akın', 'Pelin Soy kira'], 'görünüyor (109.500,00'],
  ['', ['Onur Akın', 'Daire kirası', 'Akın Er', 'Can Su'], 'katıldı (57.000,00'],
  ['68.20.02', ['% Akın', '% Soy'], null],
  ['68.31.01', ['Onur Akın', 'Pelin Soy'], null],
] as const)(
  'with the activity “%s”, %j who pay each month (others as %) pay rents: %s',
  async (naceCode, names, told) => {
    const { owner, period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const card = await owner.call('companies.get', { id: year.companyId });
    await owner.call('companies.update', { ...card, naceCode });
    const sums = [17_500, 19_000, 90_000, 15_000];
    // Three months are filled, and % stands for another first name in each. Guests who change
    // every month are no tenants, even with a code for letting, while a name without % comes back
    // each time.
    for (const [month, guest] of ['Ali', 'Can', 'Ece'].entries())
      await add(
        year,
        ...names.map((name, at) =>
          entry(`2025-0${month + 1}-0${at + 1}`, 'gelir', sums[at] ?? 0, {
            description: name.replace('%', guest),
          }),
        ),
      );
    // An expected null means that no such warning may be there at all, not that its sum is empty.
    const ofRents = (await read(year)).warnings.filter((text) => text.includes('aşınmaz kirası'));
    expect(ofRents).toEqual(told ? [expect.stringContaining(told)] : []);
  },
);

// The clock moves along with the months here. A second rent like the first brings no new note, so
// the owner isn't told the same every month. Dues that appear for the first time raise the
// question again.
test('that rents are no commercial profit is told in the month in which they are first written', async () => {
  const { core, period, add, read } = await office('isletme', 'SAHIS');
  core.setNow('2025-02-03');
  const year = await period(2025, 12);
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('GVK md. 70')).length;
  await add(year, entry('2025-01-10', 'gelir', 1000, { description: 'Daire kirası' }));
  expect(await told()).toBe(1);
  core.setNow('2025-03-03');
  await add(year, entry('2025-02-10', 'gelir', 1000, { description: 'Daire kirası' }));
  expect(await told()).toBe(0);
  await add(year, entry('2025-02-11', 'gelir', 90, { description: 'Aidat' }));
  expect(await told()).toBe(1);
});

// Four months of 20.000 set the pattern and one more payment tests it. Another month's rent, a
// share of a repair or the sale of gold leaves the owner a landlord; turnover or lessons don't.
// Who hires out a digger or a tow truck isn't made a landlord by the word for rent, not even with
// a flat beside it.
test.each([
  ['Moda kirası', 'Mayıs Moda kirası', 20_000, 1],
  ['Moda kirası', 'Kombi tamirinin yarısı', 3000, 1],
  ['Moda kirası', 'Günlük hasılat', 3000, 0],
  ['Moda kirası', 'Altın bozdurma', 50_000, 1],
  ['Moda kirası', 'Özel ders', 90_000, 0],
  ['Kepçe kirası', 'Daire kirası', 20_000, 0],
  ['Çekici kirası', 'Mayıs çekici kirası', 20_000, 0],
])(
  'who is paid “%s” for four months and once “%s” of %i is told %i times to live of rents',
  async (description, other, amount, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const days = ['2025-01-10', '2025-02-10', '2025-03-10', '2025-04-10'];
    await add(year, ...days.map((day) => entry(day, 'gelir', 20_000, { description })));
    await add(year, entry('2025-04-30', 'gelir', amount, { description: other }));
    expect((await read(year)).warnings.filter((text) => text.includes('GVK md. 70'))).toHaveLength(told);
  },
);

// The rents make 3 × 20.000 = 60.000. A deposit of 20.000 for a summer house counts as rent and
// makes 80.000. The 50.000 for a flat could be the down payment of a sale, and the third row names
// no home at all, so both stay out of the sum.
test.each([
  ['Yazlık kaporası', 20_000, '80.000,00'],
  ['Daire kaporası', 50_000, '60.000,00'],
  ['Ali Tan kaporası', 15_000, '60.000,00'],
])('beside rents of 60.000, “%s” of %i makes rents of %s', async (description, amount, rents) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const days = ['2025-01-10', '2025-02-10', '2025-03-10'];
  await add(year, ...days.map((day) => entry(day, 'gelir', 20_000, { description: 'Moda kirası' })));
  await add(year, entry('2025-04-12', 'gelir', amount, { description }));
  expect((await read(year)).warnings.join()).toContain(`taşınmaz kirası görünüyor (${rents}`);
});

// The first sale carries VAT and shows a running trade, so the question is which line doesn't
// belong to it. Rent of private property doesn't, even with tax withheld. Rent that was billed
// with VAT does, and so do commissions, a client's flat and a hired minibus.
test.each([
  ['Yazlık kirası', {}, 1],
  ['ATM yeri kirası', { withholdingMinor: 3000_00 }, 1],
  ['Depo kirası', { vatRate: '0.2', vatMinor: 3000_00 }, 0],
  ['Daire kira komisyonu', {}, 0],
  ['Ev kirası tespit davası', {}, 0],
  ['Müşteri dairesi kirası', {}, 0],
  ['Minibüs kirası', {}, 0],
] as const)(
  'beside what a hairdresser earns, “%s” with %j is told %i times to be none of it',
  async (description, values, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(year, entry('2025-01-10', 'gelir', 20_000, { vatRate: '0.2', vatMinor: 4000_00 }));
    await add(year, entry('2025-01-11', 'gelir', 15_000, { description, ...values }));
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.startsWith('Taşınmaz kirası'))).toHaveLength(told);
  },
);

// A home sold for millions is left out of the shop's profit, unless the sale was billed with VAT:
// then 90.000 + 4.000.000 is earned. A large order is trade at any size. "Dükkan satışı" can mean
// both, and the sum decides: 4.000.000 is the premises, 120.000 is what the shop sold.
test.each([
  ['Üsküdar daire satışı', 4_000_000, {}, 90_000],
  ['Üsküdar daire satışı', 4_000_000, { vatRate: '0.2', vatMinor: 800_000_00 }, 4_090_000],
  ['Büyük sipariş satışı', 4_000_000, {}, 4_090_000],
  ['Dükkan satışı', 4_000_000, {}, 90_000],
  ['Dükkan satışı', 120_000, {}, 210_000],
])(
  'beside a shop’s 90.000, “%s” of %i with %j makes a profit of %i',
  async (description, lira, vat, profit) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(year, entry('2025-01-10', 'gelir', 90_000, { vatRate: '0.2', vatMinor: 18_000_00 }));
    await add(year, entry('2025-05-10', 'gelir', lira, { description, ...vat }));
    expect((await read(year)).profit[0]).toBe(profit);
  },
);

// "Ev satışı" is ambiguous too. Three times 60.000 may be turnover and counts: 50.000 + 180.000 =
// 230.000. Three times 200.000 or 900.000 is read as the price of a home paid in parts, and the
// profit stays at the shop's 50.000.
test.each([
  [60_000, 230_000],
  [900_000, 50_000],
  [200_000, 50_000],
])('“Ev satışı” of %i in three months makes a shop’s profit %i', async (lira, profit) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(year, entry('2025-01-10', 'gelir', 50_000, { vatRate: '0.2', vatMinor: 10_000_00 }));
  const days = ['2025-01-28', '2025-02-28', '2025-03-28'];
  await add(year, ...days.map((day) => entry(day, 'gelir', lira, { description: 'Ev satışı' })));
  expect((await read(year)).profit[0]).toBe(profit);
});

// 50.000 alone would be small enough for a shop's sale. The down payment of 1.000.000 before it
// shows what the instalment belongs to, so both are left out. The 700 names no home and counts:
// 90.000 + 700 = 90.700.
test('a small instalment of a home’s price is no trade either, but a shop’s own is', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const earned = (day: string, lira: number, description: string) =>
    entry(day, 'gelir', lira, { description });
  await add(
    year,
    entry('2025-01-10', 'gelir', 90_000, { vatRate: '0.2', vatMinor: 18_000_00 }),
    earned('2025-01-11', 1_000_000, 'Ev satışı peşinatı'),
    earned('2025-02-11', 50_000, 'Ev satışı taksiti'),
    earned('2025-02-12', 700, 'Satış taksiti'),
  );
  expect((await read(year)).profit[0]).toBe(90_700);
});

// The book is the same kind in both years, but what is in it decides how a rent counts. As long as
// it holds rents alone, the day of payment matters; a commercial sale makes the day of the
// document count instead.
test('a landlord’s rent is income of the year that pays it, a shop’s that of its document', async () => {
  const { core, owner, period, add, read } = await office('isletme', 'SAHIS');
  core.setNow('2026-02-01');
  const [before, year] = [await period(2025, 12), await period(2026, 12)];
  const rent = (day: string, values: Partial<BookEntryInput> = {}) =>
    entry(day, 'gelir', 20_000, { description: 'Daire kirası', ...values });
  await add(before, rent('2025-11-05'), rent('2025-12-05', { collected: false }));
  await add(year, rent('2026-01-05'));
  const told = async () =>
    Promise.all(
      [before, year].map(async (place) => {
        const { profit, warnings } = await read(place);
        return [profit[0], warnings.filter((text) => text.includes('GVK md. 72')).length];
      }),
    );
  // Of 2025 just the collected rent of November counts, and both years tell that one rent is still
  // open.
  expect(await told()).toEqual([
    [20_000, 1],
    [20_000, 1],
  ]);
  const [owed] = await owner.call('defter.kayitlar', year);
  await owner.call('defter.kayitTahsil', { id: owed?.id ?? '', version: 1, collectedOn: '2026-01-12' });
  // The late payment of 12 January goes to 2026, which now has 20.000 + 20.000. Nothing is open
  // any more, so both notes are gone.
  expect(await told()).toEqual([
    [20_000, 0],
    [40_000, 0],
  ]);
  // This one sale makes 2025 a trader's year. The rent of December returns to its document's year,
  // 20.000 + 20.000 + 5.000 = 45.000, and it must leave 2026 at the same time, or it would be
  // taxed twice.
  await add(before, entry('2025-12-10', 'emtia_satis', 5000));
  expect(await told()).toEqual([
    [45_000, 0],
    [20_000, 0],
  ]);
});

test.each([
  ['Umut Bey', 28_500, 1],
  ['4 numara', 22_000, 1],
  ['4 numara', 23_000, 0],
  ['Umut Kara özel ders', 900, 0],
  ['Umut Kara badana', 22_000, 0],
  ['Gelinlik kirası', 22_000, 0],
  ['Günlük hasılat', 22_000, 0],
])(
  'after a year in which Umut Kara paid 22.000 for a flat, “%s” of %i is %i times his rent',
  async (description, amount, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const rent = { description: 'Erenköy daire kirası', counterparty: 'Umut Kara' };
    const paid = ['2024-11-04', '2024-12-04'].map((day) => entry(day, 'gelir', 22_000, rent));
    await add(await period(2024, 12), ...paid);
    const year = await period(2025, 12);
    await add(year, entry('2025-01-04', 'gelir', amount, { description }));
    expect((await read(year)).warnings.filter((text) => text.includes('GVK md. 70'))).toHaveLength(told);
  },
);

test('a rent that is paid two years later is income of that year', async () => {
  const { core, owner, period, add, read } = await office('isletme', 'SAHIS');
  core.setNow('2026-02-01');
  // The year in between is created and left without a name, because the rent has to be found
  // across a whole period that holds nothing.
  const [before, , year] = [await period(2024, 12), await period(2025, 12), await period(2026, 12)];
  const rent = (day: string, values: Partial<BookEntryInput> = {}) =>
    entry(day, 'gelir', 20_000, { description: 'Daire kirası', ...values });
  await add(before, rent('2024-11-05'), rent('2024-12-05', { collected: false }));
  await add(year, rent('2026-01-05'));
  const owed = (await owner.call('defter.kayitlar', before)).find(({ collected }) => !collected);
  await owner.call('defter.kayitTahsil', { id: owed?.id ?? '', version: 1, collectedOn: '2026-01-12' });
  // The unpaid rent of December 2024 adds nothing to its own year, which keeps 20.000. Paid in
  // January 2026, it joins that month's rent there: 40.000.
  expect([(await read(before)).profit[0], (await read(year)).profit[0]]).toEqual([20_000, 40_000]);
});

test('a company’s rent without the tax that it has withheld is told with what it comes to', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const rent = (lira: number, counterparty: string, values: Partial<BookEntryInput> = {}) =>
    entry('2025-01-10', 'gelir', lira, { description: 'Dükkan kirası', counterparty, ...values });
  // Neither line is a problem: the first has its 8.200, a fifth of 41.000, written down, and the
  // second comes from a private person, who withholds nothing.
  await add(year, rent(41_000, 'Lokum Ltd. Şti.', { withholdingMinor: 8200_00 }), rent(9000, 'Ece Su'));
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('GVK md. 94'));
  expect(await told()).toEqual([]);
  await add(year, rent(32_800, 'Ak Ltd. Şti.'));
  // What arrived is the net sum. 32.800 / 0,8 = 41.000 is the gross rent, and 8.200 of it was
  // withheld. The same hint has to reach the income tax form, where the tax could be set off.
  expect(await told()).toEqual([expect.stringMatching(/: Ak Ltd\. Şti\. \(32\.800,.*41\.000,.* 8\.200,/)]);
  const asked = { companyId: year.companyId, arac: 'gelir', yil: 2025 } as const;
  expect((await owner.call('vergiHesap.oneriler', asked)).reason).toContain('GVK md. 94');
});

// Each row puts one line beside the rent of a flat and expects that line, in quotes, in exactly
// one warning. For a private landlord the question is where the line belongs in his own tax
// return; for an association, whether the canteen makes it a business.
test.each([
  ['SAHIS', 'gelir', 'Dükkan kirası', 'İşyeri kirasından kesilen vergi'],
  ['SAHIS', 'gider', 'Ev kirası', 'Oturduğunuz evin kirası'],
  ['SAHIS', 'gider', 'Kredi faizi', 'Konut kredisinin faizi'],
  ['SAHIS', 'gider', 'Kira stopajı', 'Kiracının kestiği vergi'],
  ['DERNEK', 'gelir', 'Kantin satışları', 'İktisadi işletme görünüyor'],
] as const)(
  'in the book of a %s who lets a flat, %s of “%s” is told as %s',
  async (type, kind, description, told) => {
    const { period, add, read } = await office('isletme', type);
    const year = await period(2025, 12);
    await add(
      year,
      entry('2025-01-10', 'gelir', 20_000, { description: 'Moda daire kirası' }),
      entry('2025-01-12', kind, 9000, { description }),
    );
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.includes(`“${description}” (`))).toEqual([
      expect.stringContaining(told),
    ]);
  },
);

test('a company’s fee without the tax that it has withheld is told with what it comes to, also to the annual tax', async () => {
  const { owner, period, add, read } = await office();
  const year = await period(2025, 12);
  const fee = (lira: number, counterparty: string, values: Partial<BookEntryInput> = {}) =>
    entry('2025-01-10', 'gelir', lira, {
      description: 'Fizik tedavi',
      counterparty,
      vatRate: '0.1',
      vatMinor: lira * 10,
      ...values,
    });
  // Five fees that must stay silent: one with its tax written down, one from a private person,
  // card takings that came through a bank, the sale of an old stretcher, and one without VAT.
  await add(
    year,
    fee(50_000, 'Mavi Tıp A.Ş.', { withholdingMinor: 10_000_00 }),
    fee(8000, 'Ece Su'),
    fee(9000, 'Ege Bankası A.Ş.', { description: 'POS tahsilatı' }),
    fee(7000, 'Bandaj Ltd. Şti.', { description: 'Eski sedye satışı' }),
    fee(6000, 'Acme Ltd', { vatRate: '0', vatMinor: 0 }),
  );
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('GVK md. 94'));
  expect(await told()).toEqual([]);
  await add(year, fee(20_000, 'Akasya Huzurevi Ltd. Şti.'), fee(5000, 'Gül Konut Yapı Kooperatifi'));
  // The two new payers are named together: 20.000 + 5.000 = 25.000, of which a fifth, 5.000,
  // should have been withheld. A cooperative counts like a company here.
  expect(await told()).toEqual([expect.stringMatching(/: Akasya.*Kooperatifi \(25\.000,.* 5\.000,/)]);
  const asked = { companyId: year.companyId, arac: 'gelir', yil: 2025 } as const;
  expect((await owner.call('vergiHesap.oneriler', asked)).reason).toContain('GVK md. 94');
});

// A landlord can't deduct VAT, so 1.000 − 100 − 20 = 880 and nothing is carried on. The taxed sale
// of April lies outside the quarter that is read, but it makes the owner a trader for the year.
// Then the 20 is deductible, the cost is 100 and the profit 900.
test('the VAT of a landlord’s repair is part of what it cost him, unless he opens a shop later in the year', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-01-10', 'gelir', 1000, { description: 'Ocak kirası' }),
    entry('2025-01-11', 'gider', 100, { description: 'Daire boyası', vatRate: '0.2', vatMinor: 20_00 }),
  );
  const told = async () => {
    const { profit, vat } = await read(year, '3ay');
    return [profit[0], Number(vat.carriedForward.value)];
  };
  expect(await told()).toEqual([880, 0]);
  await add(year, entry('2025-04-10', 'emtia_satis', 500, { vatRate: '0.2', vatMinor: 100_00 }));
  expect(await told()).toEqual([900, 20]);
});

// All three costs carry the same 1.000 of VAT, so the name alone decides. A hairdresser's chair or
// the fitting out of a shop points to a business that is being prepared; the repair of a boiler
// belongs to the flat.
test.each([
  ['Kuaför koltuğu', 1],
  ['Dükkan tadilatı', 1],
  ['Kombi tamiri', 0],
])(
  'a landlord is told %s’s lost VAT %i times: it may be for a shop that he is about to open',
  async (description, times) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(
      year,
      entry('2025-01-10', 'gelir', 9000, { description: 'Daire kirası' }),
      entry('2025-01-11', 'gider', 5000, { description, vatRate: '0.2', vatMinor: 1000_00 }),
    );
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.includes('KDV indirilmedi'))).toHaveLength(times);
  },
);

test('rents are no commercial earnings in the summary, nor in the forms of income and provisional tax', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(year, entry('2025-01-10', 'gelir', 1000, { description: 'Ocak kirası' }));
  // The status is 'kesin' although no stock was typed, which a shop's book would need. Provisional
  // tax doesn't apply to rents.
  const { profit, provisionalTax } = await read(year, '3ay');
  // Nor has a landlord goods to count.
  expect([profit, provisionalTax?.applicable]).toEqual([[1000, 'kesin'], false]);
  const offered = (arac: 'gelir' | 'geciciVergi') =>
    owner.call('vergiHesap.oneriler', { companyId: year.companyId, arac, yil: 2025 });
  const { defterKazanci, reason } = await offered('gelir');
  // The income tax form gets no commercial profit, and the provisional one gets no fields at all.
  // Both tell the same reason, that the book holds income from property.
  expect([defterKazanci, reason]).toEqual([undefined, expect.stringContaining('iradı (kira)')]);
  const provisional = await offered('geciciVergi');
  expect([provisional.alanlar, provisional.reason]).toEqual([[], expect.stringContaining('iradı (kira)')]);
});

// October has taxed sales of 31.000, so a November with next to none stands out. Exports, a small
// tip and a public grant are no sales that lack VAT. Only the last row gives a fourth value, which
// adds taxed sales to its November; in the others it is 0.
test.each([
  ['Günlük satış hasılatı', 24_000, 1],
  ['Masa ihracatı', 24_000, 0],
  ['Bahşiş', 300, 0],
  ['KOSGEB ödemesi', 320_000, 0, 31_000],
])(
  'a month of “%s” of %i without VAT is told %i times beside a month of taxed sales',
  async (description, lira, told, taxed = 0) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    await add(
      year,
      entry('2025-10-31', 'emtia_satis', 31_000, { vatRate: '0.2', vatMinor: 6200_00 }),
      entry('2025-11-29', 'emtia_satis', taxed + 100, { vatRate: '0.2', vatMinor: (taxed + 100) * 20 }),
      entry('2025-11-30', 'gelir', lira, { description }),
    );
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.startsWith('Kasım 2025 satışlarında KDV yok'))).toHaveLength(told);
  },
);

test('a stationer without any VAT is asked for it, a bookseller isn’t', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(year, entry('2025-11-15', 'gelir', 13_200, { description: 'Günlük satış hasılatı' }));
  const asked = [];
  // The card is fetched again in each round, because the update before it has changed its version.
  // The entry stays the same, so the activity code alone turns the answer: books are sold without
  // VAT, stationery isn't.
  for (const naceCode of ['47.62.02', '47.61.01']) {
    const card = await owner.call('companies.get', { id: year.companyId });
    await owner.call('companies.update', { ...card, naceCode });
    asked.push((await read(year)).withoutVat);
  }
  expect(asked).toEqual([true, false]);
});

// Scrap is sold without VAT by rule, so the 90 gives no warning beside the taxed sale and
// purchase.
test('a marketplace’s prices without VAT are told beside taxed sales, but no exempt ones', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const taxed = { vatRate: '0.2', vatMinor: 100_00 };
  await add(
    year,
    entry('2025-03-10', 'emtia_satis', 500, { description: 'Derya Ak', ...taxed }),
    entry('2025-03-10', 'emtia_alis', 500, taxed),
    entry('2025-03-11', 'emtia_satis', 90, { description: 'Hurda' }),
  );
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('KDV’siz yazılmış'));
  expect(await told()).toEqual([]);
  await add(
    year,
    entry('2025-03-12', 'emtia_satis', 1200, { description: 'Kupa · Satış Tutarı' }),
    entry('2025-03-12', 'gider', 180, { description: 'Kupa · Komisyon Tutarı' }),
    entry('2025-03-13', 'emtia_satis', 800, { description: 'Satış Tutarı' }),
    entry('2025-03-13', 'gider', 120, { description: 'Komisyon' }),
    entry('2025-03-13', 'emtia_satis', 50, { description: 'Hurda satışı' }),
  );
  // 1.200 + 800 = 2.000 are the two sales known by the wording of a marketplace's report, with or
  // without a product in front. The 50 of scrap is left out; with it the sum would be 2.050.
  expect(await told()).toEqual([expect.stringContaining('2.000,00')]);
});

// Without an activity code the income has to show whether vehicles are the trade. For transfers
// and car hire the share matters: 9.000 beside 1.000 is enough, 900 isn't. Cleaning a driving
// school, washing taxis or a commission is no driving, and the names of Taksim and of an
// instalment merely begin like a taxi.
test.each([
  ['Direksiyon eğitimi', 1000, 0],
  ['Vinç kirası', 1000, 0],
  ['Haftalık taksi hasılatı', 900, 0],
  ['Sürücü kursu temizliği', 90, 1],
  ['Ticari taksi', 9000, 0],
  ['Taksi Ocak', 9000, 0],
  ['Havalimanı transferleri', 9000, 0],
  ['Araç kiralama', 9000, 0],
  ['Öğrenci servisi', 9000, 0],
  ['Havalimanı transferleri', 900, 1],
  ['Araç kiralama', 900, 1],
  ['Araç kiralama komisyonu', 9000, 1],
  ['Taksi yıkama geliri', 9000, 1],
  ['Taksim şubesi hasılatı', 9000, 1],
  ['Taksit geliri', 9000, 1],
])(
  'who earns without a code by “%s” of %i beside 1.000 is reminded %i times of the limits of a car',
  async (description, lira, told) => {
    const { period, add, read } = await office('isletme', 'SAHIS');
    const year = await period(2025, 12);
    const taxed = { vatRate: '0.2', vatMinor: 200_00 };
    await add(
      year,
      entry('2025-03-10', 'gider', 1000, { description: 'Benzin' }),
      entry('2025-03-10', 'gelir', 1000, { description: 'Direksiyon tamiri', ...taxed }),
    );
    // First makes sure that the reminder is there while the repairs alone are known, so that its
    // absence below is the doing of the added income.
    expect((await read(year)).warnings).toEqual([expect.stringContaining('en çok %70')]);
    await add(year, entry('2025-03-11', 'gelir', lira, { description, ...taxed }));
    const { warnings } = await read(year);
    expect(warnings.filter((text) => text.includes('en çok %70'))).toHaveLength(told);
  },
);

// Each line costs 1.000, so the sum tells how many were recognised: 6.000 means all six of the
// first list and none of the second. Those five share a word or a part of one with cars, like a
// market trolley or an agency's fee.
test('what names a car’s insurance, tyres or the seller of its fuel is a car’s cost', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const costs = [
    'Opet Petrolcülük A.Ş.',
    'TotalEnergies',
    'Otomobil lastiği',
    'Araba sigortası',
    'Kasko',
    'Oto tamir',
  ];
  const others = [
    'İşyeri sigortası',
    'Motosiklet benzini',
    'Klima bakımı',
    'Market arabası tamiri',
    'Aracılık hizmet bedeli',
  ];
  await add(
    year,
    ...[...costs, ...others].map((description) => entry('2025-03-10', 'gider', 1000, { description })),
  );
  const told = (await read(year)).warnings.filter((text) => text.startsWith('Taşıt giderlerinin'));
  expect(told).toEqual([expect.stringContaining('(6.000,00')]);
});

// 700 + 80 = 780 is asked about: the fuel without a vehicle and the line that names a car beside a
// van. The 6.000 of the van and the 90 of the tractor are left out although the user's category is
// the same. No second warning may come, so the van's tax of 3.000 isn't told either.
test('a van’s fuel and tax are no car’s', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-03-10', 'gider', 6000, { expenseCategory: 'tasit', description: 'Kamyonet yakıtı' }),
    entry('2025-03-11', 'gider', 700, { expenseCategory: 'tasit', description: 'Yakıt' }),
    entry('2025-03-11', 'gider', 80, { expenseCategory: 'tasit', description: 'Otomobil, kamyonet yakıtı' }),
    entry('2025-03-11', 'gider', 90, { expenseCategory: 'tasit', description: 'Traktörün yakıtı' }),
    entry('2025-03-12', 'gider', 3000, { description: 'Kamyonet MTV' }),
  );
  const told = (await read(year)).warnings.filter((text) => /taşıt/i.test(text));
  expect(told).toEqual([expect.stringContaining('(780,00')]);
});

// The vehicle was bought in the year before, and this year's lines don't say what they are for. A
// van among the assets explains fuel and tax alike. A vehicle of unknown kind doesn't, and a drill
// says nothing about driving.
test.each([
  ['Ford Transit kamyonet 2021', 0],
  ['Araç alımı', 1],
  ['Matkap', 1],
])('the fuel and tax of who owns “%s” are told %i times as a car’s', async (asset, told) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  await add(await period(2024, 12), entry('2024-12-23', 'demirbas', 480_000, { description: asset }));
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-03-11', 'gider', 1100, { description: 'Yakıt fişi' }),
    entry('2025-03-11', 'gider', 3000, { description: 'MTV 1. taksit' }),
  );
  const warnings = (await read(year)).warnings;
  expect(warnings.filter((text) => text.startsWith('Taşıt giderlerinin'))).toHaveLength(told);
  expect(warnings.filter((text) => text.startsWith('Motorlu taşıtlar'))).toHaveLength(told);
});

// Tyres or depreciation show that the van is the owner's, and diesel is then taken for its fuel.
// Petrol isn't. Paying for a van's freight or a bus ticket shows no vehicle of one's own. Of the
// two amounts of vehicle tax, one points to something other than a car and one doesn't, whatever
// the fuel.
test.each([
  ['Kamyonet lastiği', 6000, 'Motorin', 0],
  ['Kamyonet amortismanı', 6000, 'Motorin', 0],
  ['Kamyonet lastiği', 6000, 'Benzin', 1],
  ['Kamyonet nakliye ücreti', 6000, 'Motorin', 1],
  ['Otobüs bileti', 900, 'Motorin', 1],
  ['MTV 1. taksit', 3853.5, 'Benzin', 0],
  ['MTV 1. taksit', 4210.5, 'Motorin', 1],
])('beside “%s” of %d, “%s” is told %i times as a car’s cost', async (description, lira, fuel, told) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-01-20', 'gider', lira, { description }),
    ...['02', '03'].map((month) => entry(`2025-${month}-11`, 'gider', 9000, { description: fuel })),
  );
  const { warnings } = await read(year);
  expect(warnings.filter((text) => text.startsWith('Taşıt giderlerinin'))).toHaveLength(told);
});

// In January this year's book has nothing yet that speaks of a van, so the fuel of last July has
// to answer for the diesel.
test('whose book told of a van last year isn’t reminded of cars in January', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  await add(await period(2024, 12), entry('2024-07-20', 'gider', 900, { description: 'Kamyonet yakıtı' }));
  const year = await period(2025, 12);
  await add(year, entry('2025-01-11', 'gider', 9000, { description: 'Motorin' }));
  expect((await read(year)).warnings.filter((text) => text.startsWith('Taşıt giderlerinin'))).toEqual([]);
});

test('a vehicle that nothing tells from a car is asked about, for its VAT', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const bought = (description: string, vatMinor: number) =>
    entry('2025-03-10', 'demirbas', 900_000, { description, vatRate: '0.2', vatMinor });
  // Each purchase has its own VAT, so the sums reveal which were counted. 180.000 + 20.000 + 5.000
  // + 30.000 = 235.000 belongs to the four whose words leave it open. The small sums of 1 to 8
  // lira belong to vans, a tractor unit, a generator, a handcart and a lift, and would show at
  // once if they slipped in.
  await add(
    year,
    bought('Araç alımı', 180_000_00),
    bought('2. el araba', 20_000_00),
    bought('34 ABC 123 araç alım bedeli', 5_000_00),
    bought('Fiat Egea', 30_000_00),
    bought('Kamyonet alımı', 1_00),
    bought('Ford kamyonet', 4_00),
    bought('Honda jeneratör', 6_00),
    bought('Ford Transit', 7_00),
    bought('Mercedes çekici', 8_00),
    bought('Renault Clio otomobil', 9_00),
    bought('2 el arabası', 2_00),
    bought('Araç lifti', 3_00),
  );
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('md. 30/b'));
  // Two warnings in this order: first the one that calls itself a car, with its 9,00, then the
  // open ones together.
  expect(await told()).toEqual([expect.stringContaining('(9,00'), expect.stringContaining('(235.000,00')]);
  // A driving school deducts it.
  const card = await owner.call('companies.get', { id: year.companyId });
  await owner.call('companies.update', { ...card, naceCode: '85.53.01' });
  expect(await told()).toEqual([]);
});

// Both lines have the same category from the user. For a garage the parts of 9.000 are material
// for its customers' cars, but its own fuel of 2.000 remains a car's cost, so the code must not
// silence the warning as a whole.
test('the parts that a garage buys are no costs of its own car', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const ofCars = { expenseCategory: 'tasit' } as const;
  await add(
    year,
    entry('2025-03-10', 'gider', 9000, { ...ofCars, description: 'Araç yedek parça' }),
    entry('2025-03-11', 'gider', 2000, { ...ofCars, description: 'Akaryakıt' }),
  );
  const card = await owner.call('companies.get', { id: year.companyId });
  await owner.call('companies.update', { ...card, naceCode: '45.20.02' });
  const told = (await read(year)).warnings.filter((text) => text.includes('Taşıt'));
  expect(told).toEqual([expect.stringContaining('(2.000,00')]);
});

// The limit that the warning names is 9.900, and a printer for exactly that sum isn't above it.
// Upkeep of a device isn't the device. The names of two suppliers contain a machine and an air
// conditioner, but a name in place of a description tells nothing of what was bought.
test('a book reminds of a dear thing that lasts and was deducted at once, but not of what its use costs', async () => {
  const { period, add, read } = await office('serbest_meslek', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-03-10', 'gider', 134_000, { description: 'Ultrason cihazı' }),
    entry('2025-03-11', 'gider', 9_900, { description: 'Yazıcı' }),
    entry('2025-03-12', 'gider', 30_000, { description: 'Ultrason cihazı bakımı' }),
    entry('2025-03-13', 'gider', 30_000, { description: 'Öz Makine San. Tic. Ltd. Şti.' }),
    entry('2025-03-14', 'gider', 30_000, { description: 'Ege Klima', counterparty: 'Ege Klima' }),
  );
  const told = (await read(year)).warnings.filter((text) => text.includes('md. 313'));
  expect(told).toEqual([expect.stringMatching(/olabilir: [^,]*Ultrason cihazı \(134\.000,00[^,]*9\.900,00/)]);
});

// The best month brought 160.000, and this is the measure: the report for 150.000 stays below it.
// Rent, a subcontractor's work, fabric and the overhaul of an engine are dearer but named as
// something that doesn't last. What remains are the two vehicles.
test('what costs more than the best month earns may last, whatever its name, unless it runs on or is often bought', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const spent = (description: string, lira: number, values: Partial<BookEntryInput> = {}) =>
    entry('2025-04-10', 'gider', lira, { description, ...values });
  await add(
    year,
    entry('2025-03-31', 'gelir', 160_000),
    entry('2025-04-30', 'gelir', 150_000),
    spent('Fiat Egea', 1_350_000),
    spent('Araç satın alma bedeli', 900_000, { expenseCategory: 'tasit' }),
    spent('Bilirkişi raporu', 150_000),
    spent('Bir yıllık kira', 700_000),
    spent('Taşeron kalıp işi', 700_000),
    spent('Yazlık kumaş', 450_000),
    spent('Kamyon motor revizyonu', 700_000),
  );
  const warnings = async () => (await read(year)).warnings.filter((text) => /313|GVK md. 40/.test(text));
  const asked = expect.stringMatching(
    /olabilir: [^,]*Fiat Egea \(1\.350\.000,00[^,]*,[^,]*satın alma bedeli \(900\.000,00[^,]*9\.900,00/,
  );
  expect(await warnings()).toEqual([asked]);
  // A dealer’s goods.
  await add(year, spent('Fiat Doblo', 800_000), spent('Opel Corsa', 950_000));
  // With three car models in the book the cars look like goods, so the question about fixed assets
  // goes away. The filter still finds one warning, that of the other article, and it no longer
  // speaks of article 313.
  expect(await warnings()).toEqual([expect.not.stringContaining('313')]);
});

// A month of 3.000.000 makes the price of 1.200.000 look small, so here the model's name has to
// tell that it is a car. The bodywork for the same model, the exhaust and a line that says no more
// than "Araç" aren't asked about.
test('a car lasts for him, too, who earns more than its price in a month, but not its repair', async () => {
  const { period, add, read } = await office('serbest_meslek', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-03-31', 'gelir', 3_000_000),
    entry('2025-04-10', 'gider', 1_200_000, { description: 'Toyota Corolla' }),
    entry('2025-04-10', 'gider', 90_000, { description: 'Toyota Corolla kaporta' }),
    entry('2025-04-10', 'gider', 80_000, { description: 'Araç' }),
    entry('2025-04-11', 'gider', 60_000, { description: 'Volvo egzoz' }),
  );
  const asked = (await read(year)).warnings.filter((text) => text.includes('md. 313'));
  expect(asked).toEqual([expect.stringMatching(/olabilir: [^,]*Toyota Corolla \(1\.200\.000,00[^,]*9\.900/)]);
});

// The model name says nothing by itself. It is asked about because the book sells no goods, the
// sum is high and nothing like it was bought again. The blocks were bought twice from one supplier
// and are material, and the rest is work done by others, a rent or a congress.
test('who sells no goods is asked about what was dear and bought once, but not about others’ work', async () => {
  const { period, add, read } = await office('serbest_meslek', 'SERBEST_MESLEK');
  const year = await period(2025, 12);
  const spent = (day: string, description: string, lira: number, counterparty: string | null = null) =>
    entry(`2025-${day}`, 'gider', lira, { description, counterparty, vatRate: '0.2', vatMinor: lira * 20 });
  await add(
    year,
    entry('2025-03-31', 'gelir', 900_000),
    spent('03-10', 'HP Designjet T650', 78_000, 'Dental Market'),
    spent('03-11', 'Diş dolgusu', 20_000, 'Dental Market'),
    spent('03-12', 'Statik proje', 90_000),
    spent('03-13', 'Protez yapımı', 80_000),
    spent('03-13', 'Halihazır harita', 60_000),
    spent('03-14', 'Büro kirası', 70_000),
    spent('03-15', 'Zirkonyum', 60_000, 'Ege Diş'),
    spent('04-15', 'Zirkonyum blok', 55_000, 'Ege Diş'),
    spent('03-16', 'Kongre katılımı', 65_000),
  );
  const asked = (await read(year)).warnings.filter((text) => text.includes('md. 313'));
  expect(asked).toEqual([expect.stringMatching(/olabilir: [^,]*HP Designjet T650 \(78\.000,00[^,]*9\.900/)]);
});

// Three of the many lines are expected: the shelf, the small table and the basketball hoop. The
// others are material, work, services or things for sale, or come from somebody whose trade tells
// more than the sum. For a shop a high price alone isn't a reason to ask.
test('a shop is asked about what lasts by its name or is depreciated, too, but not about whatever was dear and bought once', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  // All lines share one day and 20% of VAT, so what sets them apart is the description, the sum
  // and the supplier.
  const spent = (description: string, lira: number, counterparty: string | null = null) =>
    entry('2025-10-14', 'gider', lira, { description, counterparty, vatRate: '0.2', vatMinor: lira * 20 });
  await add(
    year,
    entry('2025-10-31', 'gelir', 400_000),
    spent('Kitap rafı', 48_000),
    spent('Müzik kutusu', 29_000),
    spent('Oyun sehpası', 28_000),
    spent('Yılbaşı hediye sepeti', 45_000),
    spent('Dükkan boyası', 45_000),
    spent('Web sitesi tasarımı', 45_000),
    spent('Karton bardak', 60_000),
    spent('Şanzıman', 85_000),
    spent('Cam kavanoz', 48_000),
    spent('Pencere süsü', 45_000, 'Süs Dünyası'),
    { ...spent('Süs', 80_000, 'Süs Dünyası'), kind: 'emtia_alis' },
    spent('Basketbol potası', 48_000, 'Spor Ekipman A.Ş.'),
    spent('Kompresör tamiri', 48_000, 'Kuzey Soğutma A.Ş.'),
    spent('Marka başvurusu', 46_000, 'Terazi Hukuk Bürosu'),
    spent('Çekmece rayı', 46_000, 'Deniz Mobilya'),
    spent('Yılbaşı eğlencesi', 46_000, 'Bizim Mutfak'),
    entry('2025-10-01', 'demirbas', 420_000, { description: 'Panelvan' }),
    entry('2025-12-31', 'gider', 89_600, {
      description: 'Panelvan ve sehpa amortismanı',
      expenseCategory: 'amortisman',
    }),
    spent('Araç', 12_000),
    spent('Sehpa giderleri', 48_000),
    entry('2025-12-31', 'gider', 90_000, { description: 'Araç amortismanı', expenseCategory: 'amortisman' }),
  );
  const asked = (await read(year)).warnings.filter((text) => text.includes('md. 313'));
  // The three are matched in the order of the book, each with its sum. The last part allows no
  // comma between the third price and the limit of 9.900, so nothing else follows it.
  expect(asked).toEqual([
    expect.stringMatching(/olabilir: .*rafı \(48\.000.*sehpası \(28\.000.*potası \(48\.000,00[^,]*9\.900/),
  ]);
});

// The best month has 30.000, which both 45.000 for a floor and 38.000 for a congress exceed. In a
// small business this alone says little. 190.000 is more than six times that month and is asked
// about, though its name is just as unknown.
test('who earns little in a month isn’t asked about a course or a painter', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-03-31', 'gelir', 30_000),
    entry('2025-03-10', 'gider', 45_000, { description: 'Parke ve cila' }),
    entry('2025-04-10', 'gider', 38_000, { description: 'Kongre katılımı' }),
  );
  const asked = async () => (await read(year)).warnings.filter((text) => text.includes('md. 313'));
  expect(await asked()).toEqual([]);
  await add(year, entry('2025-05-10', 'gider', 190_000, { description: 'Simültane kabin' }));
  expect(await asked()).toEqual([
    expect.stringMatching(/olabilir: [^,]*Simültane kabin \(190\.000,00[^,]*9\.900/),
  ]);
});

// Of the two penalties one is from the state and not deductible, the other is owed under a
// contract and is a cost. The third line is already typed as not deductible and needs no reminder.
test('a book reminds of a fine that was typed as an expense, and leaves it one', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const fine = { description: 'Trafik cezası' };
  const taxed = { vatRate: '0.2', vatMinor: 4000_00 };
  await add(year, entry('2025-03-10', 'gelir', 20_000, taxed), entry('2025-04-10', 'gider', 5000, fine));
  await add(year, entry('2025-04-11', 'gider', 70, { description: 'Sözleşme cezası' }));
  await add(year, entry('2025-04-12', 'kkeg', 80, fine));
  const { profit, warnings } = await read(year);
  // 20.000 − 5.000 − 70 = 14.930. The fine is still deducted, because the book warns and doesn't
  // change what was typed. The 80 never lowered the profit.
  expect(profit[0]).toBe(14_930);
  expect(warnings).toEqual([expect.stringMatching(/Trafik cezası \(5\.000,00.*GVK md\. 90/)]);
  // The empty stock has to be typed first, or the profit would be partial for another reason and
  // the form would be told of that.
  await owner.call('defter.ozetKaydet', { ...year, span: 'yil', openingStockMinor: 0, closingStockMinor: 0 });
  // Whoever takes the profit over hears of it, too.
  const asked = { companyId: year.companyId, arac: 'gelir', yil: 2025 } as const;
  expect((await owner.call('vergiHesap.oneriler', asked)).reason).toContain('değiştirebilecek 1 uyarı var');
});

// In a shop's book the profit is partial until the stock is known. Zeros typed for the first
// quarter show a trade without goods, and they hold for the whole year. A single purchase of 100
// refutes that and makes the profit partial again.
test('who has counted no goods once is asked for none in the other parts of the year, unless he buys some', async () => {
  const { owner, period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(year, entry('2025-03-10', 'gelir', 900, { description: 'Badana' }));
  const status = async () => (await read(year, 'yil')).profit[1];
  expect(await status()).toBe('kismi');
  await owner.call('defter.ozetKaydet', { ...year, span: '3ay', openingStockMinor: 0, closingStockMinor: 0 });
  expect(await status()).toBe('kesin');
  const { rows } = await owner.call('veriMerkezi.durum', year);
  expect(rows.find(({ key }) => key === 'donem_ozeti')?.detail).not.toContain('emtia');
  await add(year, entry('2025-04-10', 'emtia_alis', 100));
  expect(await status()).toBe('kismi');
});

// The bill for electricity is no matter as long as nothing tells where the work is done. The rent
// of the home reveals it, and the electricity entered before is then judged anew.
test('who works at home is told to deduct half of the heating and light, and the whole rent', async () => {
  const { period, add, read } = await office('serbest_meslek', 'SERBEST_MESLEK');
  const year = await period(2025, 12);
  const spent = (description: string, lira: number) => entry('2025-03-10', 'gider', lira, { description });
  await add(year, spent('Elektrik faturası', 1000), spent('Telefon faturası', 700));
  expect((await read(year)).warnings).toEqual([]);
  await add(year, spent('Ev kirası (home ofis)', 9000));
  // 1.000 is the electricity alone; the telephone's 700 isn't in the sum. The second warning
  // belongs to the rent, of which no withheld tax was written.
  expect((await read(year)).warnings).toEqual([
    expect.stringMatching(/tamamı \(1\.000,00.*GVK md\. 68\/1/),
    expect.stringContaining('kirada stopaj ayrı yazmıyor'),
  ]);
});

// The 16.000 paid is taken for a net sum: 16.000 / 0,8 = 20.000 gross, of which 4.000 is the tax.
// Some payers needn't withhold, and the table shows two of them: who is taxed by the simple method
// and a block of flats. An association has to.
test.each([
  ['isletme', 'SAHIS', ['brütü 20.000,00 ₺, stopajı 4.000,00 ₺']],
  ['basit_usul', 'SAHIS', []],
  ['isletme', 'DERNEK', ['brütü 20.000,00 ₺, stopajı 4.000,00 ₺']],
  ['isletme', 'APARTMAN', []],
] as const)('the summary of a book (%s, %s) tells which tax the rent lacks', async (bookType, type, told) => {
  const { period, add, read } = await office(bookType, type);
  const year = await period(2025, 12);
  await add(year, entry('2025-03-05', 'gider', 16_000, { description: 'DÜKKAN KİRASI HALİL TUNA' }));
  const { warnings } = await read(year);
  expect(warnings.filter((warning) => warning.includes('stopaj'))).toEqual(
    told.map((tax) => expect.stringContaining(tax)),
  );
});

// The rent of 27.500 is gross and already contains the 5.500 withheld. Paying that tax and typing
// it as a cost deducts it twice.
test('the tax withheld from a rent is told where its payment was typed as a cost again', async () => {
  const { period, add, read } = await office('serbest_meslek', 'SERBEST_MESLEK');
  const year = await period(2025, 12);
  const rent = (day: string) =>
    entry(day, 'gider', 27_500, { description: 'Büro kirası', withholdingMinor: 5500_00 });
  await add(
    year,
    rent('2025-01-02'),
    rent('2025-02-02'),
    entry('2025-02-26', 'gider', 5500, { description: 'Muhtasar ödemesi' }),
    entry('2025-02-26', 'gider', 5400, { description: 'Muhtasar farkı' }),
    entry('2025-01-26', 'gider', 5500, { description: 'Stopaj' }),
    entry('2025-02-27', 'gider', 5500, { description: 'Temizlik' }),
  );
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('brüt tutarında'));
  // The February payment fits the tax of January's rent exactly. 5.400 doesn't fit, and cleaning
  // for the same sum is no tax. The "Stopaj" of January has no rent before it yet, so it stays
  // untold.
  expect(await told()).toEqual([
    expect.stringMatching(/görünüyor: [^,]*Muhtasar ödemesi \(5\.500,00 ₺\)\. /),
  ]);
  // The rent of December 2024 stands in another period. With it the payment of January 2025 has
  // its counterpart, too, since the tax is paid in the month after.
  await add(await period(2024, 12), rent('2024-12-02'));
  expect(await told()).toEqual([expect.stringContaining('Stopaj (5.500,00 ₺)')]);
});

// The worker's share is 15% of the gross wage, here 3.900,83, and a premium paid in whole contains
// it: 8.776,86 − 4.876,03. Beside a gross wage it counts twice. Beside the net wage of 22.104,67
// it doesn't, as 26.005,50 − 3.900,83 is just that. The state's support lowers the payment, not
// the share.
test.each([
  ['whole premium beside a gross wage', 26_005_50, 8776_86, '3.900,83'],
  ['same less the state’s support', 26_005_50, 7776_96, '3.900,83'],
  ['employer’s share of it', 26_005_50, 4876_03, undefined],
  ['whole premium beside a net wage', 22_104_67, 8776_86, undefined],
  ['owner’s own premium', 26_005_50, 8971_90, undefined],
])('of the %s what counts twice is told', async (_, wage, premium, twice) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-10-31', 'gider', 0, { description: 'Tezgahtar ücreti', amountMinor: wage }),
    entry('2025-10-31', 'gider', 4000, { description: 'Personel yemeği', expenseCategory: 'personel' }),
    entry('2025-11-28', 'gider', 0, { description: 'SGK prim ödemesi', amountMinor: premium }),
  );
  const told = (await read(year)).warnings.find((text) => text.includes('işveren payı'));
  expect(told?.match(/([\d.,]+) ₺ iki kez/)?.[1]).toBe(twice);
});

// "Kredi" is the till's word for cards where "Nakit" stands beside it on the same day. Alone, on
// 10 February, it is a loan. What a customer owed and paid is income, what a brother lent isn't.
test('a loan that was typed as income is told, but not what a till took by cards', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const received = (day: string, description: string) => entry(day, 'gelir', 5000, { description });
  await add(year, received('2025-01-10', 'Kredi'), received('2025-01-10', 'Nakit'));
  expect((await read(year)).warnings).toEqual([]);
  await add(year, received('2025-02-10', 'Kredi'), received('2025-02-11', 'Müşteriden alınan borç'));
  await add(year, received('2025-02-12', 'Abimden borç'));
  // The loan of 10 March has cash takings on its day as well, but its name says clearly what it
  // is, so the rule of the till must not hide it.
  const loan = entry('2025-03-10', 'gelir', 150_000, { description: 'KOBİ kredisi' });
  await add(year, received('2025-03-10', 'Nakit'), loan);
  expect((await read(year)).warnings).toEqual([
    expect.stringMatching(
      /gelir sayıldı: 10\.02\.2025 · Kredi \(5\.000,00 ₺\), 12\.02\.2025 · Abimden borç \(5.*KOBİ kredisi/,
    ),
  ]);
  await add(year, received('2025-04-10', 'Ali’den borç'), received('2025-04-11', 'Veli’den borç'));
  // Three people with the same wording look like customers who pay their debts. The lines with
  // "borç" leave the list, while the warning itself remains for the others.
  expect((await read(year)).warnings).toEqual([expect.not.stringContaining('borç (')]);
});

// The probe of 12.000 equals an invoice of 10.000 with its 2.000 of VAT, so it may be the payment
// of what is already in the book. Interest, wages or fees have the same sum by chance and must be
// told by their words. What was spent in somebody's name is told if that name is a customer of the
// book.
test.each([
  ['gelir', 'Müşteri ödemesi', 'yeniden gelir'],
  ['gelir', 'Pazaryeri hakedişi', 'yeniden gelir'],
  ['gelir', 'Mevduat faizi', null],
  ['gelir', 'Banka promosyon ödemesi', null],
  ['gelir', 'Babamdan gelen', 'Borç, depozito'],
  ['gider', 'Ege Gıda ödemesi', 'yeniden gelir'],
  ['gider', 'Toptancıya çek', 'yeniden gelir'],
  ['gider', 'Personel maaş ödemesi', null],
  ['gider', 'Gelir vergisi taksiti', 'Gider olmayabilecek'],
  ['gider', 'Kredi taksiti', 'Gider olmayabilecek'],
  ['gider', 'Kredi faizi', null],
  ['gider', 'Ali Can adına ruhsat harcı', 'Gider olmayabilecek'],
  ['gider', 'Veli Tan adına ruhsat harcı', null],
  ['gider', 'Ali Can adına teminat mektubu komisyonu', null],
  ['gider', 'Ticaret odası aidatı 2. taksit', null],
  ['gider', 'Kurban bayramı ikramiyesi', null],
  ['gider', 'Ücret stopajı (muhtasar)', null],
] as const)('a %s typed without VAT as “%s” is told with %s', async (kind, description, told) => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const invoice = { vatRate: '0.2', vatMinor: 2000_00, documentType: 'fatura' } as const;
  await add(
    year,
    entry('2025-01-10', 'gelir', 10_000, { ...invoice, counterparty: 'Ali Can' }),
    entry('2025-01-10', 'emtia_alis', 10_000, { ...invoice, counterparty: 'Ege Gıda A.Ş.' }),
    entry('2025-01-20', kind, 12_000, { description, documentType: 'fatura' }),
  );
  expect((await read(year)).warnings).toEqual(told ? [expect.stringContaining(told)] : []);
});

// In a block of flats the word for wages on the income side tells what the money is collected for.
// It must not be turned into a cost or left out.
test('what flats pay for their gardener is their building’s income', async () => {
  const { period, add, read } = await office('isletme', 'APARTMAN');
  const year = await period(2025, 12);
  await add(year, entry('2025-01-10', 'gelir', 5000, { description: 'Bahçıvan maaşı' }));
  expect((await read(year)).profit[0]).toBe(5000);
});

test.each([
  ['Köşe yazısı', 1700, 0],
  ['Danışmanlık ücreti', 2000, 1],
])(
  '“%s” without VAT, of which %i were withheld, pays an owed fee %i times',
  async (description, tax, told) => {
    const { period, add, read } = await office();
    const year = await period(2025, 12);
    const owed = { vatRate: '0.2', vatMinor: 2000_00, withholdingMinor: 2000_00, collected: false };
    await add(
      year,
      entry('2025-10-20', 'gelir', 10_000, owed),
      entry('2025-11-20', 'gelir', 10_000, { description, withholdingMinor: tax * 100 }),
    );
    expect((await read(year)).warnings.filter((text) => text.includes('yeniden gelir'))).toHaveLength(told);
  },
);

test.each(['Beyaz Yelken', null])(
  'money typed in January from “%s” for last December’s fee is told, but not a fee of the new year',
  async (counterparty) => {
    const { period, add, read } = await office();
    const [before, year] = [await period(2025, 12), await period(2026, 12)];
    const fee = {
      counterparty: 'Beyaz Yelken Ltd. Şti.',
      vatRate: '0.2',
      vatMinor: 4800_00,
      collected: false,
    };
    await add(before, entry('2025-12-24', 'gelir', 24_000, { ...fee, withholdingMinor: 4800_00 }));
    const received = (lira: number) => entry('2026-01-14', 'gelir', lira, { counterparty });
    await add(year, received(24_000), received(9000));
    // Looks for the default description "gelir 24000" with the sum, and for the full stop after
    // it, so the other payment can't be listed as well.
    expect((await read(year)).warnings.filter((text) => text.includes('yeniden gelir'))).toEqual([
      expect.stringMatching(/olabilir: 14\.01\.2026 · gelir 24000 \(24\.000,00 ₺\)\./),
    ]);
  },
);

// 3.600 is 3.000 + 600, so each later bill looks like the payment of January's. But a service that
// comes every month with the same sum is a new cost each time.
test('a lift’s monthly bill that was typed with its VAT in it pays none of the other months', async () => {
  const { period, add, read } = await office('isletme', 'APARTMAN');
  const year = await period(2025, 12);
  const bill = { counterparty: 'Ak Asansör Ltd. Şti.', description: 'Asansör bakımı' };
  await add(
    year,
    entry('2025-01-15', 'gider', 3000, { ...bill, vatRate: '0.2', vatMinor: 600_00 }),
    ...['2025-02-15', '2025-03-15'].map((day) => entry(day, 'gider', 3600, bill)),
  );
  expect((await read(year)).warnings).toEqual([]);
});

// Both payments are 30.000, the same as the invoice of 25.000 + 5.000 from the year before. The
// payee decides: the roofer's name fits without its legal form, the porter's doesn't.
test('a building is told that it pays last December’s invoice, but not of its porter’s equal wage', async () => {
  const { period, add, read } = await office('isletme', 'APARTMAN');
  const [before, year] = [await period(2025, 12), await period(2026, 12)];
  const invoice = { counterparty: 'Doğan Çatı Ltd. Şti.', vatRate: '0.2', vatMinor: 5000_00 };
  await add(before, entry('2025-12-15', 'gider', 25_000, invoice));
  const paid = (counterparty: string, description: string) =>
    entry('2026-01-30', 'gider', 30_000, { counterparty, description });
  await add(year, paid('Doğan Çatı', 'Çatıcıya ödeme'), paid('Kadir Yılmaz', 'Kapıcı maaşı'));
  expect((await read(year)).warnings).toEqual([
    expect.stringMatching(/olabilir: 30\.01\.2026 · Çatıcıya ödeme \(30\.000,00 ₺\)\./),
  ]);
});

// The name says that this is the association's business, although the company type is that of an
// association. For its profit the tax is 25%: 50.000 − 8.000 − 2.000 = 40.000, so 10.000.
test('an association’s business pays corporate tax, and what it hands over is no cost', async () => {
  const { owner, period, add, read } = await office('isletme', 'DERNEK', 'Ada Derneği İktisadi İşletmesi');
  const year = await period(2026, 12);
  const spent = (lira: number, description: string) =>
    entry('2026-03-10', 'gider', lira, { description, counterparty: 'Ada Derneği' });
  await add(
    year,
    entry('2026-03-10', 'gelir', 50_000, { vatRate: '0.1', vatMinor: 5000_00 }),
    spent(8000, 'Aktarılan kâr'),
    spent(2000, 'Elektrik payı'),
  );
  const { provisionalTax, warnings } = await read(year, '3ay');
  // Of two payments to the same association just the one that hands over profit is listed; a share
  // of the electricity is a real cost.
  expect([provisionalTax?.estimate.value, warnings]).toEqual([
    '10000',
    [
      expect.stringMatching(
        /aktarılan kâr gider sayılmış olabilir: 10\.03\.2026 · Aktarılan kâr \(8\.000,00 ₺\)\./,
      ),
    ],
  ]);
  const before = await period(2025, 12);
  // A cost in each quarter makes 2025 a complete year with a loss of 4 × 1.000 = 4.000. Both years
  // also get their empty stock, or neither result would be final.
  await add(before, ...['02', '05', '08', '11'].map((month) => entry(`2025-${month}-10`, 'gider', 1000)));
  for (const place of [before, year])
    await owner.call('defter.ozetKaydet', {
      ...place,
      span: 'yil',
      openingStockMinor: 0,
      closingStockMinor: 0,
    });
  const { alanlar } = await owner.call('vergiHesap.oneriler', {
    ...year,
    arac: 'kurumlar',
    yil: 2026,
    donem: null,
  });
  // The corporate tax form takes both sums from the books, the profit of 2026 and the loss of the
  // year before, as separate fields.
  expect(alanlar).toMatchObject([
    { key: 'ticariBilancoKari', figure: { value: '40000' } },
    { key: 'gecmisYilZararlari', figure: { value: '4000' } },
  ]);
});

// The first four contain a word for home or for one's own, but as a shop's name, as paper, as
// material or beside a shop. None may be told.
test('the gas of one’s own home is told with its VAT, too, but not what a shop buys for homes', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const year = await period(2025, 12);
  const spent = (description: string) =>
    entry('2025-02-10', 'gider', 1900, { description, vatRate: '0.2', vatMinor: 380_00 });
  await add(
    year,
    ...['Evim Mobilya faturası', 'Kendi evrakımız', 'Evin elektrik malzemesi', 'Dükkan doğalgazı'].map(spent),
  );
  const told = async () => (await read(year)).warnings.filter((text) => text.includes('Gider olmayabilecek'));
  expect(await told()).toEqual([]);
  await add(year, spent('Kendi evimin doğalgazı'));
  // Here the line says whose home it is. The 380 of VAT doesn't make it a business cost.
  expect(await told()).toEqual([expect.stringContaining('evimin doğalgazı (1.900,00')]);
});

// The partners are read from the company's name. An employee who shares their surname isn't one of
// them, so the 2.000 stays untold, while the 3.000 to a partner is listed with the household's
// bill.
test('a partner’s wage and a household’s bill are told, but not the wage of a namesake’s employee', async () => {
  const { period, add, read } = await office('isletme', 'ADI_ORTAKLIK', 'Ali Tan ve Oya Tan Ortaklığı');
  const year = await period(2025, 12);
  const wage = { description: 'Maaş', expenseCategory: 'personel' } as const;
  const bill = { description: 'Evin elektrik faturası', vatRate: '0.2', vatMinor: 200_00 };
  await add(year, entry('2025-02-10', 'gider', 2000, { ...wage, counterparty: 'Can Tan' }));
  await add(year, entry('2025-02-11', 'gider', 3000, { ...wage, counterparty: 'Oya Tan' }));
  await add(year, entry('2025-02-12', 'gider', 1000, bill));
  expect((await read(year)).warnings).toEqual([
    expect.stringMatching(/düşüldü: 11\.02\.2025 · Maaş \(3\.000,00 ₺\), 12\.02\.2025 · Evin/),
  ]);
});

// The owner may be named in the description or as the payee, and what is paid must be a wage.
// Premiums for the owner's own insurance aren't one. The business's full name may mean the payer
// rather than the one paid, and a journeyman's wage remains his even with the owner as payee.
test.each([
  ['Oya Tan Eczanesi', 'Oya Tan maaşı', null, 1],
  ['Oya Tan Eczanesi', 'Oya Tan Bağ-Kur primi', null, 0],
  ['Oya Tan Eczanesi', 'SGK primi', 'Oya Tan', 0],
  ['Oya Tan Eczanesi', 'Oya Tan Eczanesi personel maaşı', null, 0],
  ['Oya Tan Eczanesi', 'Maaş', 'Oya Tan Eczanesi', 0],
  ['Oya Tan', 'Oya Tan net maaş', null, 1],
  ['Oya Tan', 'Kalfa maaşı', 'Oya Tan', 0],
  ['Oya Tan Eczanesi', 'Haftalık', 'Oya Tan', 1],
  ['Oya Tan Eczanesi', 'Haftalık', 'Ece Tan', 0],
  ['Oya Tan Eczanesi', 'Oya Tan mart aylığı', null, 1],
  ['Oya Tan Eczanesi', 'Aylık Bağ-Kur primi', 'Oya Tan', 0],
  ['Ada Eczanesi - Oya Tan', 'Ada Eczanesi maaş ödemesi', null, 0],
])('of “%s” “%s” to %s is %i times its owner’s wage', async (name, description, counterparty, told) => {
  const { period, add, read } = await office('isletme', 'SAHIS', name);
  const year = await period(2025, 12);
  await add(
    year,
    entry('2025-02-10', 'gider', 3000, { description, counterparty, expenseCategory: 'personel' }),
  );
  expect((await read(year)).warnings).toHaveLength(told);
});

// The carried VAT is worked out month by month, not from the year's totals. In November 2025 the
// tax of 2.000 is paid and leaves nothing. December then has 1.500 to deduct and no sales, so
// 1.500 goes on and January owes 2.000 − 1.500 = 500. Over the whole year the 1.500 would vanish
// in November's tax.
test('last year’s book tells what VAT it carries on where no return does, and nothing where it had tax to pay', async () => {
  const { period, add, read } = await office('isletme', 'SAHIS');
  const [before, year] = [await period(2025, 12), await period(2026, 12)];
  const taxed = (day: string, kind: BookEntryInput['kind'], vat: number) =>
    entry(day, kind, 10_000, { vatRate: '0.2', vatMinor: vat * 100 });
  await add(year, taxed('2026-01-10', 'gelir', 2_000));
  const told = async () => {
    const { payable, carriedForward } = (await read(year, '3ay')).vat;
    return [payable.value, payable.status, carriedForward.value];
  };
  await add(before, taxed('2025-11-10', 'gelir', 2_000));
  // The status is 'kismi' in both readings, since the carried sum comes from a book and not from a
  // filed return.
  expect(await told()).toEqual(['2000', 'kismi', '0']);
  await add(before, taxed('2025-12-10', 'gider', 1_500));
  expect(await told()).toEqual(['500', 'kismi', '0']);
});

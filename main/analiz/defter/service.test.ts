/*
 * Drives the book's handlers through a signed-in owner, from entries and period summaries to runs,
 * VAT carried over from returns, changes of book type and table discovery. Each test starts with
 * book(), which sets up its own core, an 'isletme' company and a 2025 period. Amounts go in as
 * whole minor units, while figures come back as strings in lira, so 100_00 reads as '100'. Steps
 * within a test build on the records and versions left by the earlier ones, so their order
 * matters.
 */
import { expect, test } from 'vitest';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { countCompletedAnalysisRuns } from '../../db/stores/analiz/analysis-runs.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { replaceTablesCache } from '../../db/stores/kaynak/source-tables.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

/**
 * A collected sale of 100 lira plus 20 lira VAT in February 2025. The VAT amount isn't derived
 * from the rate, so a test that changes one has to think of the other. Overrides are spread last
 * and win.
 */
const sale = (documentNo: string | null, values: Partial<BookEntryInput> = {}): BookEntryInput => ({
  entryDate: '2025-02-10',
  documentNo,
  documentType: 'fatura',
  kind: 'emtia_satis',
  description: 'Satış',
  amountMinor: 100_00,
  vatRate: '0.2',
  vatMinor: 20_00,
  withholdingMinor: 0,
  collected: true,
  ...values,
});

/**
 * Gives the core for clock and database access, the owner for calls, and the ids of company and
 * period as one object to spread into inputs. Six interim months make a half-year period.
 */
async function book(interimMonths = 12) {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'SAHIS',
    bookType: 'isletme',
  });
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths });
  const place = { companyId, periodId: period.id };
  // Without explicit consent a repeated entry is refused, so a plain add() that succeeds also
  // proves that nothing was taken for a duplicate.
  const add = (rows: BookEntryInput[], acceptDuplicates = false) =>
    owner.call('defter.kayitEkle', { ...place, rows, acceptDuplicates });
  return { core, owner, place, add };
}

test('a repeated document number of a kind is stored only with consent, however it is written', async () => {
  const { owner, place, add } = await book();
  // 'A-1' and 'a 1' count as one number despite case and punctuation. The third row has the same
  // number but another kind, so the reported duplicate names rows 1 and 2 only.
  const rows = [sale('A-1'), sale('a 1'), sale('A-1', { kind: 'gelir', expenseCategory: 'kira' })];
  await expect(add(rows)).rejects.toMatchObject({
    message: expect.stringContaining('(A-1).'),
    details: {
      requiresConfirmation: true,
      duplicates: [{ documentNo: 'A-1', rowNos: [1, 2], existing: false }],
    },
  });
  // A refused batch stores nothing, not even the third row, which clashed with no other.
  expect(await owner.call('defter.kayitlar', place)).toEqual([]);

  const { created, duplicates } = await add(rows, true);
  expect(duplicates).toHaveLength(1);
  // The category given with an income row is dropped, and the rate comes back with six decimals.
  expect(created[2]).toMatchObject({ expenseCategory: null, vatRate: '0.200000', source: 'elle' });
  // The single new row clashes with a stored entry this time, which existing: true tells apart
  // from a clash within the batch.
  await expect(add([sale('a 1')])).rejects.toMatchObject({
    details: { duplicates: [{ rowNos: [1], existing: true }] },
  });
  // An expense may bear the number of a sale, so this passes without consent.
  await add([sale('A-1', { kind: 'gider' })]);
  // The remainder by 7 gives each of B0 to B6 twice, hence seven repeated numbers. The message
  // names five of them and shortens the rest to an ellipsis.
  const seven = Array.from({ length: 14 }, (_, index) => sale(`B${index % 7}`));
  await expect(add(seven)).rejects.toThrow('(B0, B1, B2, B3, B4, …).');
});

test('equal fees of a day are asked about until the book has such a day', async () => {
  const { add } = await book();
  // Without a document number, an entry can only be recognised by its other values.
  const fee = sale(null);
  await add([fee]);
  await expect(add([fee])).rejects.toMatchObject({ details: { requiresConfirmation: true } });
  await add([fee], true);
  // The book now has a day with two equal entries that were accepted, so the same pair on the next
  // day raises no question and isn't reported as a duplicate either.
  const next = sale(null, { entryDate: '2025-02-11' });
  await add([next]);
  expect((await add([next])).duplicates).toEqual([]);
});

test('entries keep to their period and to open months; a cancelled one no longer counts', async () => {
  const { owner, place, add } = await book();
  // The path counts rows from 0, so rows.1 is the second one, dated after the period. The valid
  // first row isn't stored either; otherwise adding number 1 below would be refused as a
  // duplicate.
  await expect(add([sale('1'), sale('2', { entryDate: '2026-01-01' })])).rejects.toMatchObject({
    details: { issues: [{ path: 'rows.1.entryDate' }] },
  });
  const { created } = await add([sale('1')]);
  const [entry] = created;
  if (!entry) throw new Error('Kayıt yok.');
  const cancel = { id: entry.id, version: 1, reason: 'Mükerrer kayıt' };
  const month = { companyId: place.companyId, month: '2025-02', reason: 'Beyanname verildi' };
  await owner.call('periods.closeMonth', month);
  // One row in the closed February is enough to refuse the batch, although the other falls in the
  // open March.
  await expect(add([sale('2', { entryDate: '2025-03-01' }), sale('3')])).rejects.toMatchObject({
    code: 'AY_KAPALI',
  });
  await expect(owner.call('defter.kayitIptal', cancel)).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // The refused cancellation didn't touch the entry, so the same input with version 1 works once
  // the month is open again.
  await owner.call('periods.reopenMonth', month);
  expect(await owner.call('defter.kayitIptal', cancel)).toMatchObject({ status: 'iptal', version: 2 });
  // With its one entry cancelled, the book counts as having nothing to sum up.
  expect((await owner.call('defter.ozet', place)).summary).toMatchObject({ basedOn: 'yok', entryCount: 0 });
  // Number 1 is free again, as a cancelled entry is no longer compared with new ones.
  await add([sale('1')]);
  // Its document's month is open, but it was earned in the closed one.
  const fee = await add([sale('4', { entryDate: '2025-01-10', collectedOn: '2025-02-10' })]);
  await owner.call('periods.closeMonth', month);
  // February is closed and the entry is dated in January, so the refusal can only come from its
  // collection date. Version and reason are those of the earlier cancellation.
  await expect(
    owner.call('defter.kayitIptal', { ...cancel, id: fee.created[0]?.id ?? '' }),
  ).rejects.toMatchObject({ code: 'AY_KAPALI' });
});

test('a period summary is changed only by who has seen it; its profit is kept once nothing is missing', async () => {
  // The period covers six months, so a summary of the whole year doesn't fit into it.
  const { owner, place, add } = await book(6);
  const half = { ...place, span: '6ay' } as const;
  await expect(owner.call('defter.ozetKaydet', { ...place, span: 'yil' })).rejects.toThrow(
    'Seçilen özet aralığı bu mali dönemin ayları içinde değil.',
  );
  // Cash alone doesn't give a profit: it stays null and the summary counts as typed by hand.
  const first = await owner.call('defter.ozetKaydet', { ...half, cashMinor: 5 });
  expect(first).toMatchObject({ source: 'elle', profitMinor: null, cashMinor: 5, bankMinor: null });
  // Leaving out the id claims that no summary exists yet, which is a version conflict once there
  // is one. An id without its version is refused as invalid input instead.
  await expect(owner.call('defter.ozetKaydet', half)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(owner.call('defter.ozetKaydet', { ...half, id: first.id })).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
  await add([sale('1')]);
  const stocks = { openingStockMinor: 30_00, closingStockMinor: 10_00 };
  // Sales of 100 less goods used, 30 opening stock − 10 closing stock = 20, give a profit of 80
  // lira. The VAT of the sale is no part of it. The source turns to 'hesap' because the profit is
  // now calculated.
  const saved = await owner.call('defter.ozetKaydet', { ...half, ...stocks, id: first.id, version: 1 });
  expect(saved).toMatchObject({ source: 'hesap', profitMinor: 80_00, version: 2 });
});

test('the opening stock is offered from last year and from the other parts of the year', async () => {
  const { core, owner, place } = await book();
  const next = await owner.call('periods.create', {
    companyId: place.companyId,
    year: 2026,
    interimMonths: 12,
  });
  const now = { companyId: place.companyId, periodId: next.id };
  // Reads the offer for one span of 2026; undefined means that there is nothing to offer.
  const offered = async (span: '3ay' | 'yil') =>
    (await owner.call('defter.ozet', { ...now, span })).openingStockOffer?.amountMinor;
  expect(await offered('yil')).toBeUndefined();
  const counted = { ...place, span: 'yil' } as const;
  const { id, version } = await owner.call('defter.ozetKaydet', { ...counted, closingStockMinor: 10_00 });
  const quarter = { ...now, span: '3ay' } as const;
  const began = await owner.call('defter.ozetKaydet', { ...quarter, openingStockMinor: 10_00 });
  // Moves the clock on, so that last year's correction is stamped later than the opening stock the
  // quarter was saved with.
  core.setNow('2027-01-05T09:00:00.000Z');
  await owner.call('defter.ozetKaydet', { ...counted, id, version, closingStockMinor: 12_00 });
  // Two amounts are at hand, the 10 lira the quarter began with and last year's corrected 12, and
  // the corrected one is offered.
  expect(await offered('yil')).toBe(12_00);
  const lastYear = { items: [{ id: place.periodId, version: 1 }], reason: 'Yıl bitti' };
  // Archiving last year must not take its closing stock out of the offer.
  await owner.call('periods.bulkArchive', lastYear);
  expect(await offered('yil')).toBe(12_00);
  const corrected = { id: began.id, version: began.version, openingStockMinor: 15_00 };
  await owner.call('defter.ozetKaydet', { ...quarter, ...corrected });
  // The year now follows the quarter's corrected 15 lira. The quarter isn't offered its own amount
  // and still gets the 12 lira of last year.
  expect([await offered('yil'), await offered('3ay')]).toEqual([15_00, 12_00]);
  // A second period of the same year, with six months, gets the quarter's 15 lira too, although
  // that quarter belongs to the other period.
  const half = await owner.call('periods.create', { companyId: now.companyId, year: 2026, interimMonths: 6 });
  const view = await owner.call('defter.ozet', { companyId: now.companyId, periodId: half.id });
  expect(view.openingStockOffer?.amountMinor).toBe(15_00);
});

test('a profit isn’t certain once last year’s closing stock was corrected', async () => {
  const { owner, place } = await book();
  const { companyId } = place;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const before = { ...place, span: 'yil' } as const;
  const closed = await owner.call('defter.ozetKaydet', { ...before, closingStockMinor: 300_000_00 });
  const now = { companyId, periodId, span: 'yil' } as const;
  // Each part of the profit is typed, zeros included, so that nothing counts as missing and the
  // result can be certain.
  await owner.call('defter.ozetKaydet', {
    ...now,
    openingStockMinor: 300_000_00,
    closingStockMinor: 0,
    purchasesMinor: 0,
    expensesMinor: 0,
    salesMinor: 380_000_00,
    otherIncomeMinor: 0,
  });
  await owner.call('defter.calistir', now);
  const read = async () => {
    const { summary, openingStockOffer, lastRunOutdated } = await owner.call('defter.ozet', now);
    return [summary?.profit.value, summary?.profit.status, openingStockOffer?.amountMinor, lastRunOutdated];
  };
  // 380,000 sales − 300,000 opening stock + 0 closing stock = 80,000. No offer is made while the
  // opening stock equals last year's closing stock.
  expect(await read()).toEqual(['80000', 'kesin', undefined, false]);
  const { id, version } = closed;
  await owner.call('defter.ozetKaydet', { ...before, id, version, closingStockMinor: 350_000_00 });
  // The typed opening stock isn't overwritten, so the profit keeps its value and loses only its
  // certainty, while 350,000 is offered. The run counts as outdated although the number is the
  // same, because isOutdatedRun compares '80000 kesin' with '80000 kismi'.
  expect(await read()).toEqual(['80000', 'kismi', 350_000_00, true]);
});

test('a run keeps the summary of its moment and stays out of the lists of analyses', async () => {
  const { core, owner, place, add } = await book();
  const year = { ...place, span: 'yil' } as const;
  // Before the first entry there is nothing to keep, so the run is refused.
  await expect(owner.call('defter.calistir', year)).rejects.toThrow('Önce kayıt girin');
  await add([sale('1')]);
  const run = await owner.call('defter.calistir', year);
  await add([sale('2')]);
  expect(run).toMatchObject({ runNo: 1, span: 'yil', entryCount: 1, startedByName: expect.any(String) });
  // The second entry was added after the run, yet the list returns exactly what the run answered,
  // still with one entry.
  expect(await owner.call('defter.calistirmalar', place)).toEqual([run]);
  // Book runs share a table with the analyses of trial balances, so both the count and the general
  // list have to leave them out.
  expect(countCompletedAnalysisRuns(core.database.db, { companyIds: null, periodId: null })).toBe(0);
  const view = await owner.call('defter.ozet', place);
  expect(view).toMatchObject({ lastRun: { id: run.id }, summary: { entryCount: 2 } });
  expect(await owner.call('analiz.calistirmalar', { companyId: place.companyId })).toEqual([]);

  // Cuts the stored JSON short behind the store's back. The run must still be listed, with the
  // fallback note in place of its profit.
  core.database.sqlite.exec("UPDATE analysis_runs SET result_json = '{'");
  const [unreadable] = await owner.call('defter.calistirmalar', place);
  expect(unreadable?.profit.note).toBe('Çalıştırmanın kâr bilgisi okunamadı.');

  // The direct SQL didn't raise the run's version, so 1 is still right here.
  await owner.call('analiz.geriCek', { runId: run.id, version: 1, reason: 'Yanlış kayıtlar' });
  expect(await owner.call('defter.calistirmalar', place)).toEqual([]);
  // Withdrawing the run takes it out of the list and the view but leaves the two entries alone.
  expect(await owner.call('defter.ozet', place)).toMatchObject({ lastRun: null, summary: { entryCount: 2 } });
});

test('a company with balance-sheet books has no summary and takes no entries', async () => {
  const { owner } = await book();
  // No book type is named here, and the company gets balance-sheet books. Reading its summary
  // gives null without an error, whereas adding an entry is refused with an explanation.
  const { id: companyId } = await owner.call('companies.create', { code: 'BLN', name: 'Bilanço A.Ş.' });
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const place = { companyId, periodId: period.id };
  expect((await owner.call('defter.ozet', place)).summary).toBe(null);
  await expect(owner.call('defter.kayitEkle', { ...place, rows: [sale('1')] })).rejects.toThrow(
    'Bu şirket bilanço esasına göre defter tutar',
  );
});

test('the year begins with the VAT that the return before it carries on', async () => {
  const { owner, place, add } = await book();
  // February owes 20 lira VAT on the sale; March has only the expense, whose 15 lira can be
  // deducted.
  await add([sale('1'), sale('2', { entryDate: '2025-03-05', kind: 'gider', vatMinor: 15_00 })]);
  const vat = async () => {
    const { summary } = await owner.call('defter.ozet', { ...place, span: '3ay' });
    const { payable, carriedForward } = summary?.vat ?? {};
    return [payable?.value, payable?.status, carriedForward?.value];
  };
  // Payable is February's 20 and carried forward is March's 15. The payable stays 'kismi' while no
  // return tells what came into the year.
  expect(await vat()).toEqual(['20', 'kismi', '15']);
  const filed = { kind: 'kdv1', periodLabel: '2024-12', status: 'verildi' } as const;
  const { companyId } = place;
  await owner.call('beyanname.kaydet', { ...filed, companyId, totals: { devredenMinor: 5_00 } });
  // The December return carries 5 lira into the year, so February owes 20 − 5 = 15, and now for
  // certain. March is unchanged.
  expect(await vat()).toEqual(['15', 'kesin', '15']);
  // Of a year whose first months another office has kept, only the last return before the book may be here.
  await owner.call('beyanname.kaydet', {
    ...filed,
    companyId,
    periodLabel: '2025-01',
    totals: { devredenMinor: 8_00 },
  });
  // The later January return replaces the December one instead of adding to it: 20 − 8 = 12.
  expect(await vat()).toEqual(['12', 'kesin', '15']);
});

test('VAT of a December invoice that came after its return isn’t forgotten in January', async () => {
  const { core, owner, place, add } = await book();
  const { companyId } = place;
  const bought = (no: string, entryDate: string, vatMinor: number) =>
    sale(no, { entryDate, kind: 'gider', vatMinor });
  const car = { entryDate: '2025-12-06', kind: 'demirbas', description: 'Binek otomobil' } as const;
  // December has 20 lira VAT on the sale and 50 on the expense, which gives the 30 lira carried on
  // by the return below. The passenger car bears 20 lira more, which that return doesn't deduct.
  await add([sale('1', { entryDate: '2025-12-05' }), bought('2', '2025-12-06', 50_00), sale('5', car)]);
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-12',
    status: 'verildi',
    totals: { devredenMinor: 30_00 },
  });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const carried = async () => {
    const { summary } = await owner.call('defter.ozet', { companyId, periodId });
    return summary?.vat.carriedForward;
  };
  await owner.call('defter.kayitEkle', {
    companyId,
    periodId,
    rows: [sale('3', { entryDate: '2026-01-05' })],
  });
  // 30 carried over − 20 on the January sale = 10. The result is certain, so the car's VAT isn't
  // taken for something the return forgot.
  expect(await carried()).toMatchObject({ value: '10', status: 'kesin' });
  // Entered once the December return is on record, so its 8 lira can't be part of the 30 carried
  // on. The value stays at 10, but becomes uncertain and names the amount.
  await add([bought('4', '2025-12-30', 8_00)]);
  expect(await carried()).toMatchObject({
    value: '10',
    status: 'kismi',
    note: expect.stringContaining('8,00 ₺ KDV'),
  });
  // January's return deducts it.
  core.setNow('2026-02-20T09:00:00.000Z');
  // 30 carried over + 8 from the late invoice − 20 on the sale = 18, so this return has taken up
  // what December's lacked.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-01',
    status: 'verildi',
    totals: { hesaplananMinor: 20_00, odenecekMinor: 0, devredenMinor: 18_00 },
  });
  expect(await carried()).toMatchObject({ value: '18', status: 'kesin' });
});

test('a sale that last year’s return lacks makes what it carries on uncertain until it is corrected', async () => {
  const { core, owner, place, add } = await book();
  const { companyId } = place;
  core.setNow('2026-01-28T09:00:00.000Z');
  const december = { entryDate: '2025-12-05' };
  await add([sale('1', december), sale('2', { ...december, kind: 'gider', vatMinor: 50_00 })]);
  // Saves the December return with its calculated and its carried VAT. The second call below names
  // the same month and takes the place of the first.
  const file = (hesaplananMinor: number, devredenMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: '2025-12',
      status: 'verildi',
      totals: { hesaplananMinor, devredenMinor },
    });
  await file(20_00, 30_00);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const rows = [sale('3', { entryDate: '2026-01-05', vatMinor: 100_00 })];
  await owner.call('defter.kayitEkle', { companyId, periodId, rows });
  const payable = async () => (await owner.call('defter.ozet', { companyId, periodId })).summary?.vat.payable;
  // 100 lira VAT on the January sale − 30 carried over = 70.
  expect(await payable()).toMatchObject({ value: '70', status: 'kesin' });
  // The return was filed with 20 lira calculated VAT, and this sale adds 5 that it doesn't know
  // of. The payable keeps following the return as filed and only turns uncertain.
  await add([sale('4', { entryDate: '2025-12-30', vatMinor: 5_00 })]);
  expect(await payable()).toMatchObject({
    value: '70',
    status: 'kismi',
    note: expect.stringContaining('5,00 ₺ azalır'),
  });
  // The corrected return has 20 + 5 = 25 calculated and 50 − 25 = 25 carried, so January owes 100
  // − 25 = 75.
  await file(25_00, 25_00);
  expect(await payable()).toMatchObject({ value: '75', status: 'kesin' });
});

test('a year stays a book’s after the company has changed to balance sheets', async () => {
  const { owner, place, add } = await book();
  const { companyId } = place;
  const next = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  // Only 2025 gets an entry before the change; 2026 stays empty, and that decides which of the two
  // remains a book.
  await add([sale('1')]);
  const card = await owner.call('companies.get', { id: companyId });
  await owner.call('companies.update', { ...card, bookType: 'bilanco', bookTypeReason: 'Had aşıldı' });
  // The company has balance sheets by now, yet its 2025 book still takes entries.
  await add([sale('2')]);
  const { bookType, summary } = await owner.call('defter.ozet', place);
  expect([bookType, summary?.entryCount]).toEqual(['isletme', 2]);
  const years = await owner.call('periods.list', { companyId });
  // The year that was kept names its own book type; 2026 has none and goes by the company's, so
  // its summary below is null.
  expect(years.map((period) => [period.year, period.bookType])).toEqual([
    [2026, undefined],
    [2025, 'isletme'],
  ]);
  expect((await owner.call('defter.ozet', { companyId, periodId: next.id })).summary).toBeNull();
});

test('a year that has entries already says why it stays a book’s after the change to balance sheets', async () => {
  const { owner, place, add } = await book();
  const { companyId } = place;
  await add([sale('1')]);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  // Unlike in the test before, 2026 has an entry when the company changes, so it stays a book as
  // well.
  await owner.call('defter.kayitEkle', {
    companyId,
    periodId,
    rows: [sale('2', { entryDate: '2026-01-05' })],
  });
  const card = await owner.call('companies.get', { id: companyId });
  await owner.call('companies.update', { ...card, bookType: 'bilanco', bookTypeReason: 'Had aşıldı' });
  const told = async (of: string) =>
    (await owner.call('defter.ozet', { companyId, periodId: of })).summary?.warnings.join();
  // The warning belongs to 2026 alone; for 2025 the old kind of book needs no explanation.
  expect(await told(periodId)).toContain('bilanço esası seçili');
  expect(await told(place.periodId)).not.toContain('bilanço esası seçili');
});

test('the years before a change of single-entry books keep their kind, unless its user names an earlier day', async () => {
  const { owner, place, add } = await book();
  const { companyId } = place;
  // Changes the company's book type and returns what 2025 then has as its type and profit. The
  // card is read afresh on each call, because the previous change has altered it.
  const change = async (bookType: 'basit_usul' | 'isletme', bookTypeSince?: string) => {
    const card = await owner.call('companies.get', { id: companyId });
    await owner.call('companies.update', {
      ...card,
      bookType,
      bookTypeSince,
      bookTypeReason: 'Usul değişti',
    });
    const { bookType: kept, summary } = await owner.call('defter.ozet', place);
    return [kept, summary?.profit.value];
  };
  await add([
    sale('1', { vatMinor: 0 }),
    sale('2', { kind: 'emtia_alis', amountMinor: 50_00, vatMinor: 10_00 }),
  ]);
  // 100 sales − 50 purchases = 50, with the 10 lira VAT left out of the costs. A change without a
  // starting day leaves 2025 as it was.
  expect(await change('basit_usul')).toEqual(['isletme', '50']);
  expect(await change('isletme')).toEqual(['isletme', '50']);
  // The simple method is exempt, and has the VAT in its costs.
  expect(await change('basit_usul', '2025-01-01')).toEqual(['basit_usul', '40']);
  // Going back without naming a day doesn't reach 2025 either, so the year keeps the type it got
  // last.
  expect(await change('isletme')).toEqual(['basit_usul', '40']);
});

test('tables of an accounting program are offered by name alone and never read', async () => {
  const { core, owner, place } = await book();
  const { companyId } = place;
  const discover = () => owner.call('defter.programKesfi', { companyId });
  expect((await discover()).message).toContain('muhasebe programı bağlantısı yok');
  const { db } = core.database;
  // Saved straight to the database, so the test needs no running accounting program. Until its
  // tables are cached, the message changes but there is still nothing to offer.
  const source = saveWithHistory(
    dataSources,
    { companyId, name: 'Program', program: 'genel_sql', host: 'localhost' },
    systemContext(db, TEST_TIME),
  );
  expect((await discover()).message).toContain('tabloları bulunamadı');
  // CARI is no candidate, which leaves four of the five. The names cover underscores, joined words
  // and the Turkish dotted capital İ.
  const tables = ['CARI', 'GELIR_GIDER_DEFTERI', 'GelirGider', 'İşletmeKayıt', 'SMK_2025'];
  // The column lists are empty, so a role can only come from the table's name. GelirGider alone
  // doesn't say enough and stays 'belirsiz'.
  const seen = tables.map((tableName) => ({
    schemaName: 'dbo',
    tableName,
    columnsJson: '[]',
    rowEstimate: 1,
  }));
  replaceTablesCache(db, source.id, seen, TEST_TIME);
  const { candidates, message } = await discover();
  expect(Object.fromEntries(candidates.map(({ table, role }) => [table, role]))).toEqual({
    GELIR_GIDER_DEFTERI: 'isletme',
    GelirGider: 'belirsiz',
    İşletmeKayıt: 'isletme',
    SMK_2025: 'serbestMeslek',
  });
  expect(message).toMatch(/^4 aday tablo/);
});

test('a list that came into the wrong book is cancelled at once, each entry with the reason', async () => {
  const { core, owner, place, add } = await book();
  const { created } = await add([sale('1'), sale('2')]);
  const items = created.map(({ id, version }) => ({ id, version }));
  const reason = 'Başka mükellefin listesi';
  // The company's id stands for an entry that doesn't exist. It fails the whole call, and the next
  // one succeeds with the same versions, so the two real entries weren't touched.
  await expect(
    owner.call('defter.kayitlariIptal', { items: [...items, { id: place.companyId, version: 1 }], reason }),
  ).rejects.toMatchObject({ code: 'BULUNAMADI' });
  expect(await owner.call('defter.kayitlariIptal', { items, reason })).toEqual({ cancelled: 2 });
  expect((await owner.call('defter.ozet', place)).summary?.entryCount).toBe(0);
  // The reason is given once for the list but must be found in the history of each entry.
  const kept = items.map(({ id }) => listRecordHistory(core.database.db, 'book_entries', id)[0]?.reason);
  expect(kept).toEqual([reason, reason]);
});

/*
 * These tests drive the declaration operations through a signed-in owner's calls and check what
 * comes back: statuses, links between records, refusals, and the `outdated` text that tells what
 * contradicts a return. Plain records are made on `office()`; tests that need a trial balance use
 * `testAnalyses()`, whose `run` loads account balances for a year. The clock is shared state of a
 * test: `core.setNow` decides whether a period has ended and which of two records came later, so
 * its place between the calls matters. Fields ending in `Minor` hold hundredths of a lira, so
 * 7_000_00 is 7.000,00 ₺, while account balances are given to `run` in whole lira.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import { toSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { kdvInputSchema } from '#shared/vergi/kdv/inputs.ts';
import { hesaplaKdv } from '#shared/vergi/kdv/kdv.ts';
import { textPdf } from '#workers/parse/testing/sample-files.ts';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies, taxCalculations, trialBalanceLines } from '../../db/schema/index.ts';
import { replaceDeclarationLines } from '../../db/stores/beyanname/declaration-lines.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { saveDerivedDeclaration } from '../../db/stores/beyanname/estimates.ts';
import { createDeclaration } from '../../db/stores/beyanname/filing.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { beyanAylari } from '../mutabakat/declared-months.ts';
import { aylikKdv1, denetimKdvAylari, yilOzeti } from './coverage.ts';

const reason = 'Yanlış girildi';

/**
 * Each test calls this for itself, and the helpers it returns are bound to the one company created
 * here. Tests compare whole status lists, so a record that a helper made for another company would
 * not show up in them.
 */
async function office() {
  const core = await testCore();
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    taxNo: '1234567890',
  });
  // `fields` is spread last and so wins over every default, but `totals` is replaced as a whole,
  // not merged: `totals: {}` leaves a return without the `matrahMinor` of 5.
  const save = (periodLabel: string, fields: Partial<OperationInput<'beyanname.kaydet'>> = {}) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals: { matrahMinor: 5 },
      ...fields,
    });
  // Writes through the store, not through an operation, because an estimate is derived by the
  // program and not entered by a user. `periodEnd` is fixed, so the label has to be a period that
  // ends on 30 September 2025, such as 2025-09 or 2025-Q3.
  const estimate = (periodLabel: string) =>
    saveDerivedDeclaration(
      books.at(1),
      {
        companyId,
        periodId: null,
        kind: 'kdv1',
        periodLabel,
        periodEnd: '2025-09-30',
        sourceLabel: null,
        totalsJson: '{}',
        detailJson: '{',
        derivedFromJson: null,
      },
      '',
    );
  // Keeps the order of the list operation, in which the return in force stands before the one it
  // replaced and a later month before an earlier one. Archived records are absent from it.
  const statuses = async () =>
    (await owner.call('beyanname.liste', { companyId })).map(({ status }) => status);
  return { core, books, owner, companyId, save, estimate, statuses };
}

test('a second filed return corrects the first, which is in force again once its corrections are archived', async () => {
  const { owner, save, statuses } = await office();
  const lines = [{ code: 'a', description: 'Satış', amountMinor: 7 }];
  const first = await save('Eylül 2025', { lines });
  // Written differently from "Eylül 2025" on purpose: both spellings have to end up as one period,
  // or the second return would find nothing to replace and `replacesId` would be empty.
  const second = await save('09/2025');
  // 'duzeltme' is the status of the return that has been replaced, not of the one that replaces
  // it. The newer record is the one that stands as 'verildi'.
  expect([first.lines, second.replacesId, await statuses()]).toEqual([
    lines,
    first.id,
    ['verildi', 'duzeltme'],
  ]);
  // One operation both archives a record and brings it back, depending on the status asked for. It
  // needs the record's current version, so each call below has to count the changes made so far.
  const sil = (id: string, version: number, status: 'verildi' | 'arsiv') =>
    owner.call('beyanname.sil', { id, version, status, reason });
  // Being replaced has raised the first return from version 1 to 2. Asking for 'verildi' here is
  // refused because a replaced return already counts as filed; it can't be put back in force while
  // its correction stands.
  await expect(sil(first.id, 2, 'verildi')).rejects.toThrow('zaten verilmiş durumda');
  const third = await save('09/2025');
  // Archives the middle of a chain of three. The third stays in force and the first stays
  // replaced, although the record that directly replaced it is gone from the list.
  await sil(second.id, 2, 'arsiv');
  expect(await statuses()).toEqual(['verildi', 'duzeltme']);
  // It was not filed after all, then it was.
  await save('09/2025', { id: third.id, version: 1, status: 'taslak' });
  // With the third a draft and the second archived, nothing filed stands over the first, so it is
  // 'verildi' again. A draft takes no other return out of force.
  expect(await statuses()).toEqual(['taslak', 'verildi']);
  await save('09/2025', { id: third.id, version: 2 });
  expect(await statuses()).toEqual(['verildi', 'duzeltme']);
  // Version 3, since the record was saved as a draft and then as filed after its creation at
  // version 1.
  await sil(third.id, 3, 'arsiv');
  expect(await owner.call('beyanname.liste', { companyId: first.companyId })).toMatchObject([
    { id: first.id, status: 'verildi' },
  ]);
});

test('a corrected return is not in force again when its file is picked again or an earlier one is recorded late', async () => {
  const { save, statuses } = await office();
  // Has the length of a SHA-256 in hex. What matters is that the first and the third save share
  // it, which makes them the same file.
  const sha256 = 'a'.repeat(64);
  await save('2025-09', { sha256, filedAt: '2025-10-24' });
  await save('2025-09', { totals: { matrahMinor: 6 }, filedAt: '2025-11-15' });
  // The file belongs to the October return, which the November one has replaced. Accepting it as a
  // new record would put outdated amounts back in force.
  await expect(save('2025-09', { sha256 })).rejects.toThrow('sonradan düzeltildi');
  // 25 October lies before 15 November, the filing day of the return in force, so this can't be
  // its correction. Neither refused call leaves a record behind, as the unchanged list shows.
  await expect(save('2025-09', { filedAt: '2025-10-25' })).rejects.toThrow('15.11.2025 gününde verilmiş');
  expect(await statuses()).toEqual(['verildi', 'duzeltme']);
});

test('a return that was filed in a closed month stays, but for a later correction; others are recorded late', async () => {
  const { owner, companyId, save, statuses } = await office();
  const { id, version } = await save('2025-09', { filedAt: '2025-10-24' });
  await owner.call('periods.closeMonth', { companyId, month: '2025-10', reason });
  // The three ways to disturb what was filed in the closed October: replacing it with another
  // return of that month, moving its filing day out to November, and archiving it. They are
  // functions and not promises, so that each call starts when its turn comes and no rejection
  // waits unhandled.
  for (const change of [
    () => save('2025-09', { filedAt: '2025-10-25' }),
    () => save('2025-09', { id, version, filedAt: '2025-11-01' }),
    () => owner.call('beyanname.sil', { id, version, status: 'arsiv', reason }),
  ])
    await expect(change()).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // Also dated in the closed month, yet accepted: August had no return, so nothing that was
  // already filed changes.
  await save('2025-08', { filedAt: '2025-10-01' });
  // Filed in November, which is open. That suffices, even though the September return of the
  // closed month becomes 'duzeltme' by it.
  await save('2025-09', { filedAt: '2025-11-15' });
  expect(await statuses()).toEqual(['verildi', 'duzeltme', 'verildi']);
});

test('what is wrong with a record is told at its field', async () => {
  const { books, companyId, save } = await office();
  // The test clock stands on 15 January 2026 unless a test moves it. This day is accepted and the
  // next one, tried below, is refused as lying in the future.
  const { id } = await save('2025-09', { filedAt: '2026-01-15' });
  // Each case breaks one rule while the label is 2025-10. The fourth fails because `id` belongs to
  // the September return, whose period would change; the last because an existing record can't be
  // overwritten without its version.
  for (const [fields, message] of [
    [{ totals: { odenecekMinor: -1 } }, 'Ödenecek KDV eksi olamaz'],
    [{ totals: { ticariKarMinor: 1 } }, 'KDV-1 beyannamesinde bu alan yok'],
    [{ filedAt: '2026-01-16' }, 'bugünden sonra olamaz'],
    [{ id, version: 1 }, 'türü ve dönemi sonradan değiştirilemez'],
    [{ id }, 'sürüm bilgisi'],
  ] as const)
    await expect(save('2025-10', fields)).rejects.toThrow(message);
  // The year has to exist before the return is saved for `periodId` to be filled. The negative
  // amount is legitimate here: commercial profit may be a loss, whereas the tax to be paid above
  // may not be below zero.
  const year = books.period(companyId, 2025);
  expect(await save('2025', { kind: 'kurumlar', totals: { ticariKarMinor: -9 } })).toMatchObject({
    periodId: year.id,
  });
});

test('the returns of the months before a liquidation and of the liquidation stand side by side', async () => {
  const { core, books, companyId, save } = await office();
  // Past the end of 2026, as a return can't count as filed while its period still runs.
  core.setNow('2027-02-20T09:00:00.000Z');
  const before = books.periodOfDays(companyId, '2026-01-01', '2026-05-31');
  const kind = 'kurumlar';
  const totals = { ticariKarMinor: 1 };
  // Saved while 2026 has a single accounting period, so the label alone identifies it. Creating
  // the liquidation period first would make this call fail like the one below.
  const early = await save('2026', { kind, totals });
  const liquidation = books.periodOfDays(companyId, '2026-06-01', '2026-12-31');
  await expect(save('2026', { kind, totals })).rejects.toThrow('2 hesap dönemi var (2026 (5 aylık), 06/2026');
  // The return already recorded for 2026 belongs to the five months before, so the summary of the
  // liquidation has to stay empty even though both periods share the year.
  expect(yilOzeti(core.database.db, liquidation)).toEqual([]);
  const later = await save('2026', { kind, totals, periodId: liquidation.id });
  const correction = await save('2026', { kind, totals, periodId: before.id });
  // Replacement goes by accounting period and not by label: all three returns say 2026, but the
  // liquidation's replaces nothing and the last one replaces `early`.
  expect([later.replacesId, correction.replacesId]).toEqual([null, early.id]);
  expect([later.periodText, correction.periodText]).toEqual(['06/2026–12/2026', '2026 (5 aylık)']);
  const { db } = core.database;
  const returnOf = ({ id }: typeof before) => kurumlarDeclarationOf(db, companyId, id, 2026)?.id;
  expect([returnOf(before), returnOf(liquidation)]).toEqual([correction.id, later.id]);
});

// Columns are today, kind, period, the end of a shortened year if there is one, and whether filing
// is accepted. A period has to be over: January's VAT is refused on 31 January and accepted on 1
// February. 'diger' is accepted before its month ends. Where the year ends on 10 April, the month,
// the quarter and the year are all over on 20 April.
test.each([
  ['2026-01-15', 'kdv1', '2026-01', [], false],
  ['2026-01-31', 'kdv1', '2026-01', [], false],
  ['2026-02-01', 'kdv1', '2026-01', [], true],
  ['2026-02-01', 'gecici', '2026-Q1', [], false],
  ['2026-04-20', 'muhtasar', '2026-Q2', [], false],
  ['2026-04-20', 'kurumlar', '2026', [], false],
  ['2026-04-20', 'diger', '2026-04', [], true],
  // Business was given up on 10 April.
  ['2026-04-20', 'kdv1', '2026-04', ['2026-04-10'], true],
  ['2026-04-20', 'gecici', '2026-Q2', ['2026-04-10'], true],
  ['2026-04-20', 'kurumlar', '2026', ['2026-04-10'], true],
] as const)('on %s the return of %s for %s, whose year ends %j, counts as filed: %s', async (...row) => {
  // For an empty list `yearEnd` is undefined, which selects the ordinary calendar year below.
  const [today, kind, label, [yearEnd], isOver] = row;
  const { core, books, owner, companyId, save } = await office();
  core.setNow(`${today}T09:00:00.000Z`);
  if (yearEnd) {
    const days = { year: 2026, interimMonths: 4, startDate: '2026-01-01', endDate: yearEnd };
    await owner.call('periods.create', { companyId, ...days, fiscalYearEnd: yearEnd });
  } else books.period(companyId, 2026);
  const totals = {};
  // Saved before every filing, also in the refused cases, to show that a draft may be entered
  // while its period still runs.
  await save(label, { kind, totals, status: 'taslak' });
  const filed = save(label, { kind, totals });
  if (isOver) await filed;
  else await expect(filed).rejects.toThrow('gününde biter');
});

test('under "Diğer" a return corrects only one of the same tax', async () => {
  const { core, owner, companyId, save } = await office();
  core.setNow('2026-03-10T09:00:00.000Z');
  // All of these share kind, month and amount, so the note is the one thing by which their taxes
  // can be told apart.
  const other = (note: string) => save('2026-02', { kind: 'diger', totals: { odenecekMinor: 1_00 }, note });
  await other('Damga vergisi beyannamesi');
  await other('Konaklama vergisi beyannamesi');
  await other('Şubat damga vergisi düzeltme beyannamesi');
  await other('BSMV');
  await other('Banka ve sigorta muameleleri vergisi');
  const rows = await owner.call('beyanname.liste', { companyId });
  // Rows are recognised by the first word of their note. "Şubat damga vergisi…" replaces "Damga…"
  // despite the other wording, and the full name of the tax replaces its abbreviation BSMV. The
  // plain sort compares character codes, which puts "BSMV" before "Banka" and "Ş" last.
  expect(rows.map(({ note, status }) => `${note?.split(' ')[0]} ${status}`).sort()).toEqual([
    'BSMV duzeltme',
    'Banka verildi',
    'Damga duzeltme',
    'Konaklama verildi',
    'Şubat verildi',
  ]);
});

test('a quarter isn’t filed beside one of its months, nor a month beside its quarter', async () => {
  const { owner, save } = await office();
  const { id, version } = await save('2025-Q1');
  await expect(save('2025-02')).rejects.toThrow('2025-Q1 beyannamesi kayıtlı');
  // A draft is allowed beside the quarter, because the two would be in conflict as filed returns.
  await save('2025-02', { status: 'taslak' });
  // The answer is kept for its new version, which the attempt to bring the quarter back further
  // down has to send.
  const archived = await owner.call('beyanname.sil', { id, version, status: 'arsiv', reason });
  await save('2025-03');
  // March is filed and blocks the quarter; the message names it. Restoring the archived quarter
  // has to meet the same check, or it would be a way around this one.
  await expect(save('2025-Q1')).rejects.toThrow('2025-03');
  const back = { id, version: archived.version, status: 'verildi', reason } as const;
  await expect(owner.call('beyanname.sil', back)).rejects.toThrow('2025-03');
  // The rule holds within one kind: a filed VAT month doesn't stand in the way of a withholding
  // return for the quarter.
  await save('2025-Q1', { kind: 'muhtasar', totals: {} });
});

test('withheld tax that is paid by the quarter is declared beside months that tell premiums alone', async () => {
  const { save } = await office();
  const file = (label: string, odenecekMinor: number) =>
    save(label, { kind: 'muhtasar', totals: { odenecekMinor } });
  // A month that declares 0 to be paid may stand beside its quarter, in whichever order they are
  // recorded: January comes before the quarter, February after it. February is refused as soon as
  // it declares 5.000,00 ₺, and March, the quarter's last month, is refused even with 0.
  await file('2025-01', 0);
  await file('2025-Q1', 15_000_00);
  await file('2025-02', 0);
  await expect(file('2025-02', 5_000_00)).rejects.toThrow('2025-Q1 beyannamesi kayıtlı');
  await expect(file('2025-03', 0)).rejects.toThrow('2025-Q1 beyannamesi kayıtlı');
});

test('an estimate never counts as filed, and gives way to a record that comes back', async () => {
  const { owner, estimate, save, statuses } = await office();
  const real = await save('2025-09');
  // The real return is archived first to make room for an estimate of the same month.
  await owner.call('beyanname.sil', { id: real.id, version: 1, status: 'arsiv', reason });
  const { row } = estimate('2025-09');
  // The operation that restores an archived return must not turn an estimate into a filed one,
  // since nobody has filed it.
  await expect(
    owner.call('beyanname.sil', { id: row.id, version: 1, status: 'verildi', reason }),
  ).rejects.toThrow('Tahmin,');
  // Version 2 because archiving changed the record once. Bringing it back sets the estimate to
  // 'yerini_aldi', and that raises the estimate's own version to the 2 used below.
  await owner.call('beyanname.sil', { id: real.id, version: 2, status: 'verildi', reason });
  expect(await statuses()).toEqual(['yerini_aldi', 'verildi']);
  await expect(save('2025-09', { id: row.id, version: 2 })).rejects.toThrow(
    'yerini gerçek beyannameye bıraktı',
  );
});

test('a return entered over its estimate keeps none of the estimate’s lines', async () => {
  const { books, estimate, save } = await office();
  const { row } = estimate('2025-09');
  // Puts lines on the estimate directly in the store, which leaves its version at 1. The save
  // below sends no lines, so any that came back would be these.
  replaceDeclarationLines(books.repo, row.id, [{ code: 'a', description: 'Tahmin', amountMinor: 9 }], '');
  expect(await save('2025-09', { id: row.id, version: 1 })).toMatchObject({ status: 'verildi', lines: [] });
});

test('a quarter’s estimate gives way once each of its months is filed, and isn’t derived again', async () => {
  const { estimate, save, statuses } = await office();
  // The estimate covers July to September. Two filed months and a draft leave it in place; it
  // gives way when September is filed as well.
  estimate('2025-Q3');
  for (const [month, status] of [
    ['2025-07', 'verildi'],
    ['2025-08', 'verildi'],
    ['2025-09', 'taslak'],
  ] as const)
    await save(month, { status });
  expect(await statuses()).toContain('turetilmis');
  await save('2025-09');
  expect(await statuses()).toContain('yerini_aldi');
  // Deriving again is not an error: the call reports that real returns exist and leaves them
  // alone.
  expect(estimate('2025-Q3').durum).toBe('gercek_var');
});

test('coverage counts a quarter as its months and a draft only where nothing is filed', async () => {
  const {
    books: { db, repo },
    companyId,
    save,
  } = await office();
  for (const label of ['2025-Q1', '2024-12']) await save(label);
  // Earlier a month could be recorded beside its quarter.
  const beside = {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-02',
    status: 'verildi',
    source: 'elle',
  } as const;
  // Goes straight to the store, because the save operation refuses a month beside its filed
  // quarter.
  createDeclaration(repo, { ...beside, totalsJson: '{"matrahMinor":5}' }, 'Girildi');
  for (const label of ['2025-02', '2025-04']) await save(label, { status: 'taslak' });
  await save('2025-Q1', { kind: 'kdv2' });
  const months = ['2025-01', '2025-02', '2025-04'];
  const filed = aylikKdv1(db, companyId, months);
  // January is covered by the quarter alone, February by its own return, which wins over the
  // quarter. April has just a draft and is in neither map.
  expect([[...filed.aylar.keys()], [...filed.ucAylik.keys()]]).toEqual([['2025-02'], ['2025-01']]);
  const withDrafts = aylikKdv1(db, companyId, months, { includeDraft: true }).aylar;
  // The two values are February and April. February also has a draft, but the filed return is
  // preferred; April's draft appears because nothing is filed there.
  expect([...withDrafts.values()].map(({ row }) => row.status)).toEqual(['verildi', 'taslak']);
  // Counts for one span of days: filed, draft and expected months of the first kind in the
  // summary.
  const filedOf = (startDate: string, endDate: string) => {
    const [vat] = yilOzeti(db, { companyId, year: 2025, startDate, endDate });
    return [vat?.kind, vat?.verilen, vat?.taslak, vat?.beklenen];
  };
  // The quarter counts as January, February and March, and February's own return adds nothing: 3
  // filed, April as 1 draft, 12 expected. For March 2024 to February 2025 the 3 are December,
  // January and February, while March 2025 and the April draft lie outside.
  expect(filedOf('2025-01-01', '2025-12-31')).toEqual(['kdv1', 3, 1, 12]);
  expect(filedOf('2024-03-01', '2025-02-28')).toEqual(['kdv1', 3, 0, 12]);
  const closed = { status: 'kapali', closedFrom: '2025-03-21' } as const;
  db.update(companies).set(closed).where(eq(companies.id, companyId)).run();
  // Closed from 21 March, the company owes January to March, so 3 are expected. April's draft
  // drops out with its month.
  expect(filedOf('2025-01-01', '2025-12-31')).toEqual(['kdv1', 3, 0, 3]);
  // The quarter would count February twice.
  expect(denetimKdvAylari(db, companyId)).toMatchObject({
    aylar: [{ month: '2024-12', totals: { matrahMinor: 5 } }, { month: '2025-02' }],
    kdv2: new Set(['2025-01', '2025-02', '2025-03']),
  });
});

// The first case sets off exactly the 700,00 already declared, so the month's tax is the whole
// 900,00 and not the printed 200,00. In the second 20,00 is some other deduction, which leaves
// 880,00. In the third the tax fell below the 700,00, the offset stops at the 500,00 accrued, and
// those 500,00 are the month's tax.
test.each([
  ['900,00', '700,00', '200,00', 900_00],
  // Not the tax of the return before.
  ['900,00', '20,00', '880,00', 880_00],
  ['500,00', '500,00', '0,00', 500_00],
])(
  'a corrected withholding return of %s asks for the whole month’s tax, not for the difference that it prints',
  async (accrued, offset, rest, asked) => {
    const { core, owner, companyId, save } = await office();
    // The earlier return of the month, against which the offset in the file is compared. Without
    // it the reader couldn't tell a previous declaration from an ordinary deduction.
    await save('2025-05', { kind: 'muhtasar', totals: { odenecekMinor: 700_00 } });
    const lines = [
      'MUHTASAR VE PRIM HIZMET BEYANNAMESI',
      'Donem 2025/5',
      'TAHAKKUKA ESAS ICMAL CETVELI',
      `Tahakkuk Eden ${accrued}`,
      `Mahsup Edilen ${offset}`,
      `Odenecek ${rest}`,
    ];
    const path = join(testFolder(), 'a.pdf');
    // Each text gets its own height, 20 units below the one before, so that label and amount are
    // read back as one line.
    writeFileSync(path, textPdf(lines.map((text, row) => [50, 700 - row * 20, text])));
    // Queues the path that the next read picks in place of the user's file dialog.
    core.shell.picks.push([path]);
    expect(await owner.call('beyanname.ayristir', { companyId })).toMatchObject({
      okuma: {
        totals: { odenecekMinor: asked },
        uyarilar: expect.arrayContaining([expect.stringContaining('mahsup edi')]),
      },
    });
  },
);

test('a file is read for the user to check; what is no readable declaration is refused', async () => {
  const { core, owner, companyId } = await office();
  const read = (name: string, content: string | Uint8Array) => {
    const path = join(testFolder(), name);
    writeFileSync(path, content);
    core.shell.picks.push([path]);
    return owner.call('beyanname.ayristir', { companyId });
  };
  // No path is queued yet, which is the same as a user closing the dialog: an ordinary answer and
  // not an error.
  expect(await owner.call('beyanname.ayristir', { companyId })).toEqual({ status: 'iptal' });
  expect(
    await read(
      'a.pdf',
      textPdf([
        [50, 700, 'MUHTASAR BEYANNAME'],
        [50, 680, 'Donem 2025/5'],
        [50, 660, 'VKN 9876543210'],
        [50, 640, 'Onay Zamani : 24.06.2025 - 15:32:10'],
      ]),
    ),
  ).toMatchObject({
    okuma: { kind: 'muhtasar', donem: '2025-05', filedAt: '2025-06-24' },
    kimlikUyarisi: expect.stringContaining('farklı'),
  });
  // The extension is recognised in capitals. Content that can't be made out is still handed over
  // with low confidence, since the user checks the result.
  expect(await read('BEYAN.XML', 'x')).toMatchObject({ format: 'xml', okuma: { guven: 'dusuk' } });
  // Four different reasons, each with its own message: an empty file, one that is no PDF, one that
  // starts like a PDF but breaks off, and a readable PDF that holds no text.
  await expect(read('a.pdf', '')).rejects.toThrow('boş');
  await expect(read('a.pdf', 'metin')).rejects.toThrow('PDF değil');
  await expect(read('a.pdf', '%PDF-1.4 yarım')).rejects.toThrow('PDF okunamadı. ');
  await expect(read('a.pdf', textPdf([]))).rejects.toThrow('metin bulunamadı');
  // An assessment slip names the declaration it belongs to, so the kind could be read from it. It
  // has to be refused by its own title, and the heading decides whether the tax office's or the
  // SGK's message is shown.
  const slip = (office: string) =>
    textPdf([
      [50, 700, office],
      [50, 680, 'TAHAKKUK FISI'],
      [50, 660, 'Katma Deger Vergisi Beyannamesi'],
    ]);
  await expect(read('a.pdf', slip('T.C.'))).rejects.toThrow('tahakkuk fişi');
  await expect(read('a.pdf', slip('SOSYAL GUVENLIK KURUMU'))).rejects.toThrow('SGK');
  const payslip = textPdf([[50, 700, 'UCRET HESAP PUSULASI']]);
  await expect(read('a.pdf', payslip)).rejects.toThrow('ücret bordrosu');
});

// The year carries the number of the calendar year in which it begins, so July 2025 to June 2026
// is 2025. Its third quarter is January to March 2026, hence 2026-Q1, whether the form prints 2025
// or 2026 as its year.
test.each([
  [['KURUMLAR VERGISI BEYANNAMESI', 'Vergilendirme Donemi 01.07.2025 - 30.06.2026'], '2025'],
  [
    ['GECICI VERGI BEYANNAMESI', 'Yili 2025 Donem 3. Donem', 'Onay Zamani : 15.05.2026 - 10:00:00'],
    '2026-Q1',
  ],
  [
    ['GECICI VERGI BEYANNAMESI', 'Yili 2026 Donem 3. Donem', 'Onay Zamani : 15.05.2026 - 10:00:00'],
    '2026-Q1',
  ],
])('of a company whose fiscal year begins in July, %j declares %s', async (lines, donem) => {
  const { core, owner, companyId } = await office();
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...days });
  const path = join(testFolder(), 'a.pdf');
  writeFileSync(path, textPdf(lines.map((text, row) => [50, 700 - row * 20, text])));
  core.shell.picks.push([path]);
  expect(await owner.call('beyanname.ayristir', { companyId })).toMatchObject({ okuma: { donem } });
});

test('a saved VAT calculation becomes a return with its sales; an incomplete one doesn’t', async () => {
  const { books, owner, companyId, save } = await office();
  // 1.000,00 at the general 20 % bears 200,00 of VAT, of which the withholding code leaves 20,00
  // to the seller. Deductions are 30,00 + 4,00 = 34,00, so nothing is to be paid and 14,00 is
  // carried on. The exempt 70,00 stays out of the base but becomes a line.
  const input = kdvInputSchema.parse({
    mod: 'donem',
    donem: '2025-09',
    indirilecekKdvMinor: 30_00,
    oncekiDonemDevredenMinor: 4_00,
    satislar: [
      { oranTuru: 'genel', matrahMinor: 1000_00, tevkifatKodu: 'ETUT_PLAN_PROJE' },
      { oranTuru: 'istisna', matrahMinor: 70_00, aciklama: 'İhracat' },
    ],
  });
  // Calculates with the given legal parameters, stores the result as a saved calculation and turns
  // that into a draft return. Its warnings are replaced by one known sentence, so that the start
  // of the return's note can be checked.
  const transfer = (defter: ParameterSet) => {
    const result = toSonucDto(hesaplaKdv(inLira(input), { defter }));
    const resultJson = JSON.stringify({ ...result, uyarilar: ['Bu hesap belgeyi bilmez.'] });
    const head = {
      companyId,
      kind: 'kdv',
      title: 'Eylül',
      periodLabel: '2025-09',
      asOf: '2025-09-30',
      summary: '',
    };
    const { id } = saveWithHistory(
      taxCalculations,
      { ...head, inputJson: JSON.stringify(input), resultJson, sourcesJson: '[]', basisJson: '{}' },
      books.repo,
    );
    return owner.call('beyanname.hesaptanTuret', { taxCalculationId: id, status: 'taslak' });
  };
  // Without parameters the calculation lacks its rates. A return with gaps is refused even as a
  // draft.
  await expect(transfer([])).rejects.toThrow('eksik parametre');
  const made = await transfer(DEFAULT_LEGAL_PARAMETERS);
  expect(made).toMatchObject({
    note: expect.stringMatching(/^Bu hesap belgeyi bilmez\. Kayıtlı/),
    totals: {
      matrahMinor: 1000_00,
      hesaplananMinor: 20_00,
      indirilecekMinor: 34_00,
      odenecekMinor: 0,
      devredenMinor: 14_00,
    },
    lines: [{ code: 'satis-1' }, { description: expect.stringMatching(/— İhracat$/), amountMinor: 70_00 }],
  });
  // As long as the return is a draft, the month's figures are taken from the calculation. Once it
  // is filed with 1.200,00 below, the filed amount takes over.
  expect(beyanAylari(books.db, companyId, ['2025-09'])).toMatchObject([
    { matrahMinor: 1000_00, kaynak: { table: 'tax_calculations' } },
  ]);

  // Other amounts than the calculation's have none of its lines.
  const corrected = { id: made.id, version: made.version, totals: { ...made.totals, matrahMinor: 1200_00 } };
  expect(await save('2025-09', corrected)).toMatchObject({ lines: [] });
  expect(beyanAylari(books.db, companyId, ['2025-09'])).toMatchObject([{ matrahMinor: 1200_00 }]);
});

// The second quarter was filed on 17 August against a first-quarter tax of 200,00. A correction to
// 300,00 from September makes it outdated. A return of 10 August was already there when the second
// quarter was filed, however late it is recorded, and an unchanged tax alters nothing.
test.each([
  ['a later correction', 300_00, '2025-09-02', '300,00'],
  ['one that changes no tax', 200_00, '2025-09-02', null],
  ['one that was noted late', 300_00, '2025-08-10', null],
])(
  'a quarter’s return says that an earlier one set off other tax since: %s',
  async (_, tax, filedAt, told) => {
    const { core, owner, companyId, save } = await office();
    const file = (periodLabel: string, hesaplananMinor: number, day: string) =>
      save(periodLabel, { kind: 'gecici', filedAt: day, totals: { hesaplananMinor } });
    await file('2025-Q1', 200_00, '2025-05-17');
    await file('2025-Q2', 500_00, '2025-08-17');
    // Moves on by a day, so that this first-quarter return is recorded after both others while its
    // filing day differs by case.
    core.setNow('2026-01-16T09:00:00.000Z');
    await file('2025-Q1', tax, filedAt);
    const records = await owner.call('beyanname.liste', { companyId });
    const { outdated } = records.find(({ periodLabel }) => periodLabel === '2025-Q2') ?? {};
    expect(outdated ?? null).toEqual(told && expect.stringContaining(told));
  },
);

// In the first three cases 80.000 − 110.000 leaves 30.000 over, which must be carried on or
// refunded: 30.000 is right, 3.000 alone is not, 3.000 with a refund of 27.000 is. The fourth
// should pay 130.000 − 86.000 = 44.000 and says 4.400. The last both pays and carries on, which
// exclude each other.
test.each([
  [{ hesaplananMinor: 8_000_000, indirilecekMinor: 11_000_000, devredenMinor: 3_000_000 }, null, null],
  [
    { hesaplananMinor: 8_000_000, indirilecekMinor: 11_000_000, devredenMinor: 300_000 },
    '30.000,00 ₺ devreden',
    '30.000,00 ₺ devreden',
  ],
  [
    {
      hesaplananMinor: 8_000_000,
      indirilecekMinor: 11_000_000,
      devredenMinor: 300_000,
      iadeMinor: 2_700_000,
    },
    null,
    null,
  ],
  // It carries nothing on, whatever is to be paid.
  [
    { hesaplananMinor: 13_000_000, indirilecekMinor: 8_600_000, odenecekMinor: 440_000 },
    '44.000,00 ₺ ödenecek',
    null,
  ],
  [{ odenecekMinor: 4_400_000, devredenMinor: 4_400_000 }, 'ikisi birlikte', 'ikisi birlikte'],
])(
  'a VAT return says that its own amounts contradict each other, and so does what it carries on: %o',
  async (totals, told, carried) => {
    const { owner, companyId, save } = await office();
    const saved = save('2025-06', { totals });
    // A contradiction is put as a question, not as a final refusal. Sending the same amounts with
    // `acceptDoubts` records them, and the text then stays with the record as `outdated`.
    if (told)
      await expect(saved).rejects.toMatchObject({
        message: expect.stringContaining(told),
        details: { requiresConfirmation: true },
      });
    else await saved;
    const { outdated } = await save('2025-06', { totals, acceptDoubts: true });
    expect(outdated).toEqual(told && expect.stringContaining(told));
    // The calculation for July starts from what June carries on, so it has to pass on a doubt
    // about that amount. A doubt that concerns only the tax to be paid is left out.
    const { oncekiKdv } = await owner.call('vergiHesap.oneriler', {
      companyId,
      arac: 'kdv',
      donem: '2025-07',
    });
    expect(oncekiKdv?.kusur).toEqual(carried && expect.stringContaining(carried));
  },
);

// November calculates 58.000 and deducts 16.000; with the 23.600 from October 18.400 remain, not
// 42.000. Where no deduction is told, it follows from the tax paid. In the third case 17.000 −
// 16.000 − 23.600 would even leave 22.600 to carry on. The last one has already counted 16.000 +
// 23.600 = 39.600 as deducted.
test.each([
  ['forgot it', { indirilecekMinor: 1_600_000, odenecekMinor: 4_200_000 }, '18.400,00 ₺ ödenecek', null],
  ['forgot it and tells no deduction', { odenecekMinor: 4_200_000 }, '18.400,00 ₺ ödenecek', null],
  ['forgot more than it had to pay', { hesaplananMinor: 1_700_000, odenecekMinor: 100_000 }, 'devreden', ''],
  ['has it in its result', { indirilecekMinor: 1_600_000, odenecekMinor: 1_840_000 }, null, null],
  ['deducts all', { indirilecekMinor: 3_960_000, odenecekMinor: 1_840_000 }, null, null],
])(
  'a VAT return after one that carries 23.600 on is held against that: it %s',
  async (_, totals, told, carried) => {
    const { owner, companyId, save } = await office();
    await save('2025-10', { totals: { hesaplananMinor: 1_200_000, devredenMinor: 2_360_000 } });
    // `totals` comes last, so the third case can replace the usual 58.000 with its 17.000.
    const typed = { hesaplananMinor: 5_800_000, ...totals };
    const { outdated } = await save('2025-11', { totals: typed, acceptDoubts: true });
    expect(outdated).toEqual(told && expect.stringContaining(told));
    const december = { companyId, arac: 'kdv', donem: '2025-12' } as const;
    const { oncekiKdv } = await owner.call('vergiHesap.oneriler', december);
    // `carried` is compared with null itself because the empty text is falsy, too: it means that
    // the doubt reaches the next month, with the same wording as in `told`.
    expect(oncekiKdv?.kusur).toEqual(carried === null ? null : expect.stringContaining(told ?? ''));
  },
);

test.each([
  ['in its own time', '2025-07-20', true],
  ['after it, as a correction', '2025-09-01', false],
])('a further return of withheld tax for one month, filed %s', async (_, filedAt, isAsked) => {
  const { core, owner, companyId } = await office();
  // One day after the later filing day, which would otherwise lie in the future.
  core.setNow('2025-09-02T09:00:00.000Z');
  const filed = { companyId, kind: 'muhtasar', periodLabel: '2025-06', status: 'verildi' } as const;
  const save = (lira: number, more: object) =>
    owner.call('beyanname.kaydet', { ...filed, ...more, totals: { odenecekMinor: lira * 100 } });
  await save(5_000, { filedAt: '2025-07-18' });
  // A second June return from 20 July may be one of two that belong together, and saving it would
  // replace 5.000 with 3.000. So the user is asked to enter the sum. One from September is taken
  // as a correction without a question.
  const further = save(3_000, { filedAt });
  if (!isAsked) return void (await further);
  await expect(further).rejects.toMatchObject({
    message: expect.stringContaining('ikisinin toplamını yazın'),
    details: { requiresConfirmation: true },
  });
  await save(3_000, { filedAt, acceptDoubts: true });
});

test('the last return of a company that has ended is recorded while its card is open for that', async () => {
  const { core, owner, companyId, save } = await office();
  core.setNow('2026-03-10T09:00:00.000Z');
  const change = async (status: 'kapali' | 'aktif', lastDay?: string) => {
    // Reads the version before every change, so that closing and reopening can follow one another.
    const { version } = await owner.call('companies.get', { id: companyId });
    await owner.call('companies.setStatus', {
      id: companyId,
      version,
      status,
      lastDay,
      reason: 'Tasfiye bitti',
    });
  };
  const file = () => save('2026', { kind: 'kurumlar', filedAt: '2026-03-10', totals: { odenecekMinor: 5 } });
  // The year still runs until 31 December at this point, which is what makes the return premature.
  await expect(file()).rejects.toThrow('31.12.2026 gününde biter');
  await change('kapali', '2026-02-15');
  // Reopening must keep the last day of 15 February. The return is accepted afterwards because the
  // year counts as ended on that day, not because the card is active.
  await change('aktif');
  expect(await file()).toMatchObject({ status: 'verildi' });
});

test('a quarter’s return that sets off nothing of the earlier ones says so', async () => {
  const { save } = await office();
  const file = async (periodLabel: string, hesaplananMinor: number, odenecekMinor: number) =>
    (await save(periodLabel, { kind: 'gecici', totals: { hesaplananMinor, odenecekMinor } })).outdated;
  expect(await file('2025-Q1', 200_00, 200_00)).toBeNull();
  // Quarterly tax is cumulative: of the 500,00 for the half year 200,00 was paid with the first
  // quarter, so at most 300,00 remains. The return is recorded all the same and merely carries the
  // remark.
  expect(await file('2025-Q2', 500_00, 500_00)).toContain('en çok 300,00 ₺');
  expect(await file('2025-Q2', 500_00, 300_00)).toBeNull();
});

// Columns are the loss of 2023, the base taxed in 2025, what is left for 2026 and what is told. A
// loss has to be used as far as the profit reaches: with 90.000 lost and 50.000 taxed in full,
// 50.000 is forfeited and 40.000 left. With a base of 35.000 only 15.000 of 40.000 was used, so
// the other 25.000 is lost.
test.each([
  [-90_000, 50_000, '40000', '50.000,00 ₺ geçmiş yıl zararı düşülmeden'],
  // All of it could have been taken off.
  [-40_000, 50_000, '0', '40.000,00 ₺ geçmiş yıl zararı düşülmeden'],
  [-40_000, 35_000, '0', '25.000,00 ₺ geçmiş yıl zararı düşülmeden'],
  [-40_000, 10_000, undefined, undefined],
])(
  'of a loss of %i a year with a profit of 50.000 that was taxed on %i leaves %s',
  async (lost, taxed, left, told) => {
    const { core, owner, books, companyId, save } = await office();
    core.setNow('2026-05-05T09:00:00.000Z');
    const { id: periodId } = books.period(companyId, 2026);
    // 2024 is filed with zeros so that no year between the loss and the profit is unknown.
    for (const [year, ticariKarMinor, matrahMinor] of [
      ['2023', lost * 100, 0],
      ['2024', 0, 0],
      ['2025', 5_000_000, taxed * 100],
    ] as const)
      await save(year, { kind: 'kurumlar', totals: { ticariKarMinor, kkegMinor: 0, matrahMinor } });
    const { alanlar } = await owner.call('vergiHesap.oneriler', {
      companyId,
      arac: 'geciciVergi',
      yil: 2026,
      periodId,
    });
    const loss = alanlar.find(({ label }) => label.includes('ticari zarar'))?.figure;
    expect([loss?.value, loss?.missing?.[0]]).toEqual([left, told && expect.stringContaining(told)]);
  },
);

// The books show 240.000 of profit. A tax of 40.000 alone points to a profit of 160.000 at 25 %. A
// loss of 80.000 on 580 explains a base of 160.000. With 80.000 of goods on 153 whose cost isn't
// booked, the profit could fall to 160.000, so 120.000 is still too low. Five months of books
// can't judge a half year.
test.each<[string, Record<string, number>, TestBalance[], number, string | null]>([
  ['a third below them', { ticariKarMinor: 160_000_00 }, [], 6, 'defterde dönem kârı 240.000,00 ₺'],
  ['with a tenth less', { ticariKarMinor: 216_000_00 }, [], 6, null],
  ['whose tax alone is known', { hesaplananMinor: 40_000_00 }, [], 6, 'hesaplanan vergi 40.000,00 ₺'],
  ['whose base took off a past loss', { matrahMinor: 160_000_00 }, [['580', '80000']], 6, null],
  ['without the cost of goods', { ticariKarMinor: 160_000_00 }, [['153', '80000']], 6, null],
  [
    'below what selling all goods leaves',
    { ticariKarMinor: 120_000_00 },
    [['153', '80000']],
    6,
    'en az 160.000,00 ₺',
  ],
  ['of books that lack a month', { ticariKarMinor: 160_000_00 }, [], 5, null],
])(
  'a half year’s return is held against the books of its months: one %s',
  async (_, totals, balances, months, told) => {
    const { core, owner, companyId, run } = await testAnalyses({
      now: '2026-08-20T09:00:00.000Z',
      turetme: true,
    });
    // What the extra accounts hold is taken off the bank balance, so that debits and credits stay
    // equal: 290.000 = 50.000 + 240.000.
    const held = balances.reduce((sum, [, debit]) => sum + Number(debit), 0);
    await run(
      2026,
      [['102', `${290_000 - held}`], ['500', '', '50000'], ['600', '', '240000'], ...balances],
      months,
    );
    const filed = { companyId, kind: 'gecici', periodLabel: '2026-Q2', status: 'verildi' } as const;
    const { outdated } = await owner.call('beyanname.kaydet', { ...filed, totals });
    expect(outdated).toEqual(told && expect.stringContaining(told));
    // Findings are derived in the background, so the queue has to run empty before they are
    // listed; otherwise the list could be read too early.
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] });
    expect(items.map(({ description }) => description)).toEqual(told ? [expect.stringContaining(told)] : []);
  },
);

// The return declared 300.000 and the books loaded a day later show 240.000. What was overpaid
// goes against the next quarter's tax, but after the fourth quarter there is just the annual
// return to take it.
test.each([
  ['2026-Q2', 6, 'sonraki dönemin vergisinden'],
  ['2026-Q4', 12, 'yıllık beyannamenin vergisinden'],
])(
  'what %s paid too much by the books that came after it is set off by the next return',
  async (quarter, months, told) => {
    const { core, owner, companyId, run } = await testAnalyses({
      now: '2027-03-20T09:00:00.000Z',
      turetme: true,
    });
    const filed = { companyId, kind: 'gecici', periodLabel: quarter, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { ticariKarMinor: 300_000_00 } });
    core.setNow('2027-03-21T09:00:00.000Z');
    await run(
      2026,
      [
        ['102', '290000'],
        ['500', '', '50000'],
        ['600', '', '240000'],
      ],
      months,
    );
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] });
    expect(items.map(({ action }) => action)).toEqual([expect.stringContaining(told)]);
  },
);

// The return declares a profit of 812.400, so books of 819.400 are 7.000 higher and 812.200 are
// 200 lower; a difference of 1 passes as rounding. Nothing is told from nine months of books, or
// while goods are held without a cost of sales.
test.each([
  ['open, with an invoice of 7.000 more', 819_400, 'open', '7.000,00 ₺ daha yüksek'],
  ['open, with 200 of costs more', 812_200, 'open', '200,00 ₺ daha düşük'],
  ['open, with rounded amounts', 812_401, 'open', null],
  ['closed, with an invoice of 7.000 more', 819_400, 'closed', '7.000,00 ₺ daha yüksek'],
  ['closed, as declared', 812_400, 'closed', null],
  ['older than the return', 819_400, 'older', 'güncel mizanı yükleyin'],
  ['of nine months', 600_000, 'part', null],
  ['without the cost of goods', 900_000, 'uncosted', null],
] as const)('an annual return hears of the books that came after it: %s', async (_, profit, books, told) => {
  const { core, owner, companyId, run } = await testAnalyses();
  // In closed books the profit is split into the tax provision on 370 and the net result on 590.
  // For 819.400 that is 204.850 and 614.550, which have to be added again to be compared with the
  // return.
  const tax = profit / 4;
  const result: TestBalance[] =
    books === 'closed'
      ? [
          ['370', '', `${tax}`],
          ['590', '', `${profit - tax}`],
        ]
      : [
          ['600', '', `${profit}`],
          ...(books === 'uncosted'
            ? ([
                ['153', '1000'],
                ['320', '', '1000'],
              ] as const)
            : []),
        ];
  // The return is filed on 20 April. Books from 1 April are older than it and can't correct it, so
  // a newer trial balance is asked for; those from 20 May can.
  core.setNow(books === 'older' ? '2027-04-01T09:00:00.000Z' : '2027-05-20T09:00:00.000Z');
  await run(
    2026,
    [['102', `${50_000 + profit}`], ['500', '', '50000'], ...result],
    books === 'part' ? 9 : 12,
  );
  core.setNow('2027-05-21T09:00:00.000Z');
  const { outdated } = await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kurumlar',
    periodLabel: '2026',
    status: 'verildi',
    filedAt: '2027-04-20',
    totals: { ticariKarMinor: 812_400_00, matrahMinor: 825_000_00, hesaplananMinor: 206_250_00 },
  });
  expect(outdated).toEqual(told && expect.stringContaining(told));
});

/**
 * A year with 790.000 of profit after 100.000 of fines and 10.000 that its quarters have added, 260.000 of losses before it and
 * 160.000 of tax paid in advance.
 */
async function yearWithRecords() {
  const { core, books, owner, companyId, run } = await testAnalyses();
  core.setNow('2027-05-20T09:00:00.000Z');
  const file = async (kind: 'kurumlar' | 'gecici', periodLabel: string, lira: Record<string, number>) => {
    const totals = Object.fromEntries(Object.entries(lira).map(([key, one]) => [`${key}Minor`, one * 100]));
    const filed = { companyId, kind, periodLabel, status: 'verildi', acceptDoubts: true } as const;
    return (await owner.call('beyanname.kaydet', { ...filed, totals })).outdated;
  };
  // 900.000 − 10.000 − 100.000 gives the profit of 790.000. The 160.000 on 193 is four quarters of
  // 40.000, and the 350.000 on 580 is the sum of the losses filed below.
  await run(2026, [
    ['102', '530000'],
    ['193', '160000'],
    ['500', '', '250000'],
    ['580', '350000'],
    ['600', '', '900000'],
    ['689', '10000'],
    ['770', '100000'],
  ]);
  const { accountCode } = trialBalanceLines;
  const accountName = 'Trafik cezaları';
  // The name alone marks the 100.000 on 770 as fines, which may not be deducted.
  books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, '770')).run();
  // Of these losses the 90.000 of 2020 is too old to be taken off in 2026, where five years count.
  // 70.000 + 110.000 + the 80.000 of 2025 leave 260.000.
  for (const [year, ticariKar] of Object.entries({ 2020: -90_000, 2021: 0, 2022: -70_000, 2023: -110_000 }))
    await file('kurumlar', year, { ticariKar, kkeg: 0, matrah: 0 });
  await file('kurumlar', '2024', { ticariKar: 0, kkeg: 0, matrah: 0 });
  await file('kurumlar', '2025', { ticariKar: -80_000, kkeg: 0, matrah: 0 });
  // The calculated tax grows from 40.000 to 160.000 over the year while each quarter pays its
  // 40.000. The last one also tells a base of 900.000, which is the profit with 110.000 added: the
  // fines and the 10.000 on 689.
  for (const quarter of [1, 2, 3, 4])
    await file('gecici', `2026-Q${quarter}`, {
      hesaplanan: 40_000 * quarter,
      odenecek: 40_000,
      ...(quarter === 4 && { ticariKar: 790_000, matrah: 900_000 }),
    });
  // By default a return without contradiction: 790.000 + 110.000 − 260.000 = 640.000, of which 25
  // % is 160.000, all paid in advance. Callers change single amounts to break one of these steps.
  const fileYear = (lira: Record<string, number>) =>
    file('kurumlar', '2026', {
      ticariKar: 790_000,
      kkeg: 110_000,
      matrah: 640_000,
      hesaplanan: 160_000,
      odenecek: 0,
      ...lira,
    });
  return { core, owner, companyId, file, fileYear };
}

const TRADER = '46.39.01';

// The base is 416.720. At 25 % the tax is 104.180, at 24 %, accepted for the maker, 100.012,80 and
// at 30 %, for the bank, 125.016. The 20 % of exporters, 83.344, is questioned where sales are on
// 600. With sales on 601 a mixed amount such as 90.000 passes, but 8.334,40 is too little for any
// of the rates.
test.each([
  ['a trader', TRADER, '600', 104_180_00, null],
  ['a trader’s slip', TRADER, '600', 94_180_00, '104.180,00'],
  ['a trader at the exporters’ rate', TRADER, '600', 83_344_00, 'ihracat'],
  ['a trader’s slip upwards', TRADER, '600', 114_180_00, '104.180,00'],
  ['a trader who exports', TRADER, '601', 90_000_00, null],
  ['an exporter’s slip', TRADER, '601', 8_334_40, '104.180,00'],
  ['a maker', '10.71.01', '600', 100_012_80, null],
  ['a bank', '64.19.01', '600', 125_016_00, null],
])(
  'a corporate return’s tax is that of its base: %s',
  async (_who, naceCode, sales, hesaplananMinor, told) => {
    const { books, owner } = await office();
    const { id: companyId } = await owner.call('companies.create', { code: 'TOP', name: 'Toptan', naceCode });
    // Sales are a credit balance and therefore negative here. Whether they stand on 600 or 601 is
    // what tells a domestic seller from an exporter.
    books.lines(books.mizan(books.period(companyId, 2025)).id, [[sales, -1_000_000_00]]);
    for (const [kind, periodLabel] of [
      ['kurumlar', '2025'],
      ['gecici', '2025-Q3'],
    ] as const) {
      const saved = owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        status: 'verildi',
        totals: { matrahMinor: 416_720_00, hesaplananMinor },
      });
      if (told) await expect(saved).rejects.toThrow(told);
      else expect((await saved).totals).toMatchObject({ hesaplananMinor });
    }
  },
);

test('an annual corporate return is held against what the records of its year add, take off and set off', async () => {
  const { core, owner, companyId, file, fileYear } = await yearWithRecords();
  expect(await fileYear({})).toBeNull();
  // Exemptions lower a base, too.
  expect(await fileYear({ matrah: 500_000, hesaplanan: 125_000 })).toBeNull();
  // Each case leaves one step out of the default return. 550.000 is 900.000 − 350.000 and so uses
  // the expired loss of 2020, too; 710.000 is 900.000 − 190.000, which lacks the 70.000 of 2022.
  // Cases that change the base also change the tax to 25 % of it, so that nothing else is remarked
  // on.
  for (const [lira, told] of [
    [{ kkeg: 0, matrah: 530_000, hesaplanan: 132_500 }, 'matrah 110.000,00 ₺ eksik'],
    [{ kkeg: 100_000, matrah: 630_000, hesaplanan: 157_500 }, 'matrah 10.000,00 ₺ eksik'],
    [
      { matrah: 550_000, hesaplanan: 137_500 },
      '350.000,00 ₺ geçmiş yıl zararı düşülmüş görünüyor, en çok 260.000',
    ],
    [{ matrah: 900_000, hesaplanan: 225_000, odenecek: 65_000 }, '260.000,00 ₺ düşülebilir'],
    // The loss of 2022 is forgotten.
    [{ matrah: 710_000, hesaplanan: 177_500, odenecek: 17_500 }, '70.000,00 ₺ düşülebilir'],
    [{ odenecek: 160_000 }, 'en çok 0,00 ₺ ödenir, beyannamede 160.000,00 ₺'],
    [{ hesaplanan: 200_000 }, 'en az 40.000,00 ₺ ödenir, beyannamede 0,00 ₺'],
  ] as const)
    expect(await fileYear(lira)).toContain(told);
  core.setNow('2027-05-21T09:00:00.000Z');
  // Puts the consistent return back in force, since each call in the loop replaced the one before.
  // What is told after this comes from the change to 2025 alone.
  expect(await fileYear({})).toBeNull();
  core.setNow('2027-06-10T09:00:00.000Z');
  // Halves the loss of 2025 to 40.000 after the annual return was recorded: 260.000 − 40.000 =
  // 220.000 may be taken off.
  await file('kurumlar', '2025', { ticariKar: -40_000, kkeg: 0, matrah: 0 });
  const filed = await owner.call('beyanname.liste', { companyId, kinds: ['kurumlar'] });
  // The list holds the replaced returns of 2026 as well, so the one in force has to be picked by
  // its status.
  const { outdated } =
    filed.find(({ periodLabel, status }) => periodLabel === '2026' && status === 'verildi') ?? {};
  expect(outdated).toContain('260.000,00 ₺ yerine 220.000,00 ₺');
});

test('an annual return of the books’ own profit lacks what they name as not deductible, carried over or not', async () => {
  const { books, owner, companyId, run } = await testAnalyses({ now: '2027-05-20T09:00:00.000Z' });
  // Costs of 15.000 + 885.000 equal the sales, so the profit is 0 and a return of zeros agrees
  // with the books. The 710 account has not been carried over to the result, but that must not
  // hide the 15.000 on 689.
  await run(2026, [
    ['102', '50000'],
    ['500', '', '50000'],
    ['600', '', '900000'],
    ['689', '15000'],
    ['710', '885000'],
  ]);
  const { accountCode } = trialBalanceLines;
  const accountName = 'Kanunen kabul edilmeyen giderler';
  books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, '689')).run();
  const filed = { companyId, kind: 'kurumlar', periodLabel: '2026', status: 'verildi' } as const;
  const totals = { ticariKarMinor: 0, kkegMinor: 0, matrahMinor: 0 };
  const { outdated } = await owner.call('beyanname.kaydet', { ...filed, totals });
  expect(outdated).toContain('matrah 15.000,00 ₺ eksik');
});

// A quarter's form has no field for added costs, so they are inferred from the base: 530.000 is
// 790.000 − 260.000 and lacks the fines, 540.000 has the 10.000 but not the fines. 535.000 and
// 500.000 fit no such combination, and nothing is told rather than guessed.
test.each<[matrah: number, told: string | null]>([
  [630_000, null],
  [640_000, null],
  // With its costs, without the losses; then without either.
  [900_000, '260.000,00 ₺ düşülebilir'],
  [790_000, '260.000,00 ₺ düşülebilir'],
  [530_000, '100.000,00 ₺ kanunen kabul edilmeyen gider eklenmemiş'],
  // With the 10.000 on 689, without the fines.
  [540_000, '100.000,00 ₺ kanunen kabul edilmeyen gider eklenmemiş görünüyor, matrah 100.000,00 ₺ eksik'],
  [535_000, null],
  [550_000, '350.000,00 ₺ geçmiş yıl zararı düşülmüş görünüyor, en çok 260.000'],
  [500_000, null],
])(
  'a quarter’s return of 790.000 with a base of %d is held against its costs and losses',
  async (matrah, told) => {
    const { file } = await yearWithRecords();
    const outdated = await file('gecici', '2026-Q4', { ticariKar: 790_000, matrah });
    expect(outdated).toEqual(told && expect.stringContaining(told));
  },
);

// Any addition that could be meant for the premiums ends the remark: 110.000 is enough, although
// 120.000 is owed. The profit is 0, so in a quarter's return the base itself shows how much was
// added.
test.each<[string, kkeg: number, told: boolean]>([
  ['year', 0, true],
  ['year', 110_000, false],
  ['quarter', 0, true],
  ['quarter', 110_000, false],
])(
  'the return of a %s in which 120.000 of premiums weren’t paid, with %d added, hears of them: %s',
  async (kind, kkeg, told) => {
    const { owner, companyId, run } = await testAnalyses({ now: '2027-05-20T09:00:00.000Z' });
    await run(2026, [
      ['102', '170000'],
      ['361', '', '120000'],
      ['500', '', '50000'],
      ['600', '', '900000'],
      ['770', '900000'],
    ]);
    const { outdated } = await owner.call('beyanname.kaydet', {
      companyId,
      ...(kind === 'year'
        ? { kind: 'kurumlar', periodLabel: '2026' }
        : { kind: 'gecici', periodLabel: '2026-Q4' }),
      status: 'verildi',
      totals: {
        ticariKarMinor: 0,
        matrahMinor: kkeg * 100,
        ...(kind === 'year' && { kkegMinor: kkeg * 100 }),
      },
    });
    expect(outdated).toEqual(told ? expect.stringContaining('SGK prim borcu (120.000,00 ₺)') : null);
  },
);

const LOST = { 2024: [-80_000, 0] } as const;

// Before each label are profit, base and added costs of earlier years; after it come the loss on
// 580, the profit and the base. A loss of 80.000 with 36.000 added is worth 44.000 in tax. Of
// 250.000 the profit of 2026 uses 219.000 even though its base is 0, which leaves 31.000: a base
// of 54.750 − 31.000 = 23.750 is right, 0 is not.
test.each<
  [
    string,
    Record<number, readonly [profit: number, base: number, kkeg?: number]>,
    string,
    number[],
    string | null,
  ]
>([
  ['used up since', { ...LOST, 2025: [200_000, 120_000] }, '2026', [80_000, 219_000, 139_000], 'en çok 0,00'],
  [
    'from before a taxed year',
    { 2025: [200_000, 120_000] },
    '2026',
    [80_000, 219_000, 139_000],
    'en çok 0,00',
  ],
  ['that an exempt year left', { ...LOST, 2025: [200_000, 0] }, '2026', [80_000, 219_000, 139_000], null],
  ['as booked', { 2025: [-80_000, 0, 36_000] }, '2026', [80_000, 219_000, 139_000], 'en çok 44.000,00'],
  ['as declared', { 2025: [-80_000, 0, 36_000] }, '2026', [80_000, 219_000, 175_000], null],
  ['beside older ones', { 2025: [-80_000, 0] }, '2026', [200_000, 219_000, 19_000], null],
  [
    'used in part',
    { 2025: [-250_000, 0], 2026: [219_000, 0] },
    '2027-Q1',
    [250_000, 54_750, 0],
    'en çok 31.000,00',
  ],
  [
    'of which a part is left',
    { 2025: [-250_000, 0], 2026: [219_000, 0] },
    '2027-Q1',
    [250_000, 54_750, 23_750],
    null,
  ],
])(
  'a loss %s is taken off once, though the earlier years’ returns are unknown',
  async (_, before, periodLabel, [held = 0, profit = 0, base = 0], told) => {
    const { owner, companyId, run } = await testAnalyses({ now: '2027-05-20T09:00:00.000Z' });
    const isYear = periodLabel.length === 4;
    const file = (kind: 'kurumlar' | 'gecici', label: string, lira: readonly (number | undefined)[]) => {
      // Earlier years may leave out the added costs, which then count as 0. They are sent for
      // annual returns alone, as the quarter's form doesn't have them.
      const [ticariKarMinor, matrahMinor, kkegMinor = 0] = lira.map((one = 0) => one * 100);
      return owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel: label,
        status: 'verildi',
        acceptDoubts: true,
        totals: { ticariKarMinor, matrahMinor, ...(kind === 'kurumlar' && { kkegMinor }) },
      });
    };
    for (const [year, lira] of Object.entries(before)) await file('kurumlar', year, lira);
    await run(
      Number(periodLabel.slice(0, 4)),
      [
        ['102', `${500_000 + profit - held}`],
        ['500', '', '500000'],
        ['580', `${held}`],
        ['600', '', `${profit}`],
      ],
      isYear ? 12 : 3,
    );
    const { outdated } = await file(isYear ? 'kurumlar' : 'gecici', periodLabel, [profit, base]);
    expect(outdated).toEqual(told && expect.stringContaining(told));
  },
);

/** Each quarter calculates 100.000 more, of which a bank has withheld 30.000: the second one takes off 70.000 and 60.000. */
test.each<[what: string, name: string, months: number, held: number, due: number, told: string | null]>([
  ['a bank withheld, beside nothing else', 'Peşin ödenen vergiler', 3, 30_000, 70_000, null],
  ['a bank withheld, on an account of its own', 'Mevduat stopajı', 3, 30_000, 70_000, null],
  ['nobody withheld', 'Mevduat stopajı', 3, 30_000, 50_000, 'en çok 30.000,00 ₺: en az 70.000,00 ₺ ödenir'],
  ['was withheld beside the tax of a quarter', 'Peşin ödenen vergiler', 6, 130_000, 70_000, null],
  ['was withheld before a quarter’s tax is paid', 'Peşin ödenen vergiler', 6, 60_000, 70_000, null],
  [
    'nobody withheld beside a quarter’s tax',
    'Peşin ödenen vergiler',
    6,
    130_000,
    50_000,
    'en çok 130.000,00 ₺',
  ],
  ['was paid already as withheld, too', 'Peşin ödenen vergiler', 6, 70_000, 30_000, 'en çok 100.000,00 ₺'],
])('a quarter’s return that sets off what %s', async (_, accountName, months, held, due, told) => {
  const { core, books, owner, companyId, run } = await testAnalyses();
  core.setNow('2026-08-20T09:00:00.000Z');
  await run(
    2026,
    [
      ['102', '500000'],
      ['193', String(held)],
      ['600', '', String(500_000 + held)],
    ],
    months,
  );
  // Whether 193 holds tax withheld by others can show in its name, so each case sets its own.
  books.db
    .update(trialBalanceLines)
    .set({ accountName })
    .where(eq(trialBalanceLines.accountCode, '193'))
    .run();
  const file = async (quarter: number, odenecek: number) => {
    const totals = { hesaplananMinor: quarter * 100_000_00, odenecekMinor: odenecek * 100 };
    const filed = { companyId, kind: 'gecici', status: 'verildi', acceptDoubts: true } as const;
    return owner.call('beyanname.kaydet', { ...filed, periodLabel: `2026-Q${quarter}`, totals });
  };
  // The half year needs the first quarter's return, with 100.000 calculated and 70.000 paid. The
  // second quarter calculates 200.000 and may take off 60.000 withheld and those 70.000, which
  // leaves 70.000 to pay, even if the 70.000 isn't on 193 yet. Paying 50.000 would set off 150.000
  // against the 130.000 there.
  if (months > 3) await file(1, 70_000);
  const { outdated } = await file(months / 3, due);
  expect(outdated).toEqual(told && expect.stringContaining(told));
});

// The second quarter calculates 80.000. With 60.000 taken off 20.000 is due, so 10.000 contradicts
// it. A form that names no deduction and pays 40.000 is accepted, because the first quarter's
// 40.000 explains the difference.
test.each([
  ['as it is', { indirilecek: 60_000, odenecek: 20_000 }, null],
  ['whose form names only what was withheld', { indirilecek: 0, odenecek: 40_000 }, null],
  [
    'that doesn’t add up',
    { indirilecek: 60_000, odenecek: 10_000 },
    'bu tutarlardan 20.000,00 ₺ ödenecek vergi çıkar',
  ],
])('a quarter’s return %s is asked about where its amounts contradict each other', async (_, lira, asked) => {
  const { save } = await office();
  // Turns both outcomes into a value, null when saved and the message when asked, so one
  // expectation serves all cases.
  const file = (periodLabel: string, tax: number, { indirilecek, odenecek }: typeof lira) =>
    save(periodLabel, {
      kind: 'gecici',
      totals: {
        hesaplananMinor: tax * 100,
        indirilecekMinor: indirilecek * 100,
        odenecekMinor: odenecek * 100,
      },
    }).then(
      () => null,
      (error: Error) => error.message,
    );
  await file('2025-Q1', 40_000, { indirilecek: 0, odenecek: 40_000 });
  const told = await file('2025-Q2', 80_000, lira);
  expect(told).toEqual(asked && expect.stringContaining(asked));
});

// A person's annual return is recorded under 'diger', so its note has to show that it is income
// tax; the abbreviation GV is understood, and a stamp tax return is not compared. In closed books
// the whole profit stands on 590, as no company tax is split off.
test.each([
  ['600', 819_400, 'Yıllık gelir vergisi', '7.000,00 ₺ daha yüksek'],
  ['600', 812_400, 'Yıllık gelir vergisi', null],
  ['590', 819_400, 'GV beyannamesi', '7.000,00 ₺ daha yüksek'],
  ['590', 812_400, 'Gelir vergisi', null],
  ['600', 819_400, 'Damga vergisi', null],
])(
  'a person’s books with a profit of %2$d on %1$s are held against “%3$s”',
  async (account, profit, note, told) => {
    const { core, owner, run } = await testAnalyses({ now: '2027-05-20T09:00:00.000Z' });
    const person = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS', bookType: 'bilanco' } as const;
    const { id: companyId } = await owner.call('companies.create', person);
    // The last argument sends the balances to the person's company, not to the one that
    // `testAnalyses` has set up.
    await run(
      2026,
      [
        ['102', `${50_000 + profit}`],
        ['500', '', '50000'],
        [account, '', `${profit}`],
      ],
      12,
      companyId,
    );
    core.setNow('2027-05-21T09:00:00.000Z');
    const filed = { companyId, kind: 'diger', periodLabel: '2026', status: 'verildi', note } as const;
    const totals = { ticariKarMinor: 812_400_00, odenecekMinor: 190_000_00 };
    const { outdated } = await owner.call('beyanname.kaydet', { ...filed, filedAt: '2027-03-30', totals });
    expect(outdated).toEqual(told && expect.stringContaining(told));
  },
);

// The books of 2025 end with 40.000 − 100.000 = −60.000 and those of 2026 with a profit of
// 100.000. A base of 100.000 ignores the loss, 40.000 has taken it off.
test.each([
  [100_000, '60.000,00 ₺ düşülebilir (GVK md. 88)'],
  [40_000, null],
])(
  'a person’s quarter of 100.000 with a base of %d is held against the loss of the year before',
  async (matrah, told) => {
    const { owner, run } = await testAnalyses({ now: '2027-02-10T09:00:00.000Z' });
    const person = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS', bookType: 'bilanco' } as const;
    const { id: companyId } = await owner.call('companies.create', person);
    // No return is filed for 2025, so the loss can be known from that year's books alone. Both
    // years are loaded before the quarter is saved.
    for (const [year, cash, sales] of [
      [2025, '40000', '40000'],
      [2026, '200000', '200000'],
    ] as const)
      await run(
        year,
        [
          ['102', cash],
          ['500', '', '100000'],
          ['600', '', sales],
          ['770', '100000'],
        ],
        12,
        companyId,
      );
    const filed = { companyId, kind: 'gecici', periodLabel: '2026-Q4', status: 'verildi' } as const;
    const totals = { ticariKarMinor: 100_000_00, matrahMinor: matrah * 100 };
    const { outdated } = await owner.call('beyanname.kaydet', { ...filed, totals });
    expect(outdated).toEqual(told && expect.stringContaining(told));
  },
);

/*
 * Drives the cross-check through the same handlers the screens call, on a live source whose
 * voucher lines the tests rewrite. A test maps the source before it synchronises, enters records,
 * then asks `kaynakCapraz.ozet` and reads the status of a comparison: `uyumlu` for agreement,
 * `farkli` for a proven difference, `karsilastirilamadi` where the records can't prove either.
 * Voucher lines are in lira, while fields ending in `Minor` are in hundredths. Records pile up
 * within a test, so later expectations rest on the earlier steps and the order can't be changed
 * freely.
 */
import { expect, test } from 'vitest';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { accountBalances } from '../../db/schema/index.ts';
import { insertSourceSync } from '../../db/stores/kaynak/source-syncs.ts';
import { jobId, liveSourceCore, voucherLines } from '../../testing/sql/live-source.ts';
import { TEST_TIME } from '../../testing/test-core.ts';

test('the synchronised trial balance is held against the records, by the source’s own codes', async () => {
  const { core, owner, companyId, sourceId, source, map, sync, lines } = await liveSourceCore();
  const overview = () => owner.call('kaynakCapraz.ozet', { companyId });
  // Before the first synchronisation there is no trial balance, and the answer has to say so
  // instead of comparing the records with nothing.
  expect(await overview()).toMatchObject({
    available: false,
    reason: 'Muhasebe programından alınmış mizan yok.',
  });
  // Keeps the first three lines and replaces the rest. Receivables become 300.3 debit less 20.2
  // credit, which is 280.1, and the loans 280.1 on account 303 alone.
  lines().splice(
    3,
    Infinity,
    ['2026-01-02', '2', '120.01', 300.3, 0, 'M', '01'],
    // Dated after the day of the reading.
    ['2026-01-31', '2', '120.010', 0, 20.2, 'M', '01'],
    ['2026-01-02', '2', '303', 0, 280.1, 'M', '01'],
  );
  await map();
  await sync();
  const repo = systemContext(core.database.db, TEST_TIME);
  // More than a week of hourly runs that found nothing new.
  const unchanged = { companyId, dataSourceId: sourceId, kind: 'mizan', status: 'degisiklik_yok' } as const;
  // The run that brought the trial balance now lies 200 runs back. A lookup that read just a few
  // recent runs would lose it, and the expectations below would fail.
  for (let run = 0; run < 200; run++) insertSourceSync(repo, { ...unchanged, startedAt: '2026-02-01' });
  // Neither balance names a bank account, so both belong to the cash side. The 9,998.99 lira
  // leaves a difference of 1.01, and the euros stay outside the total.
  for (const [currency, totalMinor] of [
    ['TRY', 9_998_99],
    ['EUR', 5_00],
  ] as const)
    saveWithHistory(accountBalances, { companyId, balanceDate: '2026-01-15', currency, totalMinor }, repo);

  const { comparisons, warnings } = await overview();
  const of = (wanted: string) => comparisons.find(({ key }) => key === wanted);
  // The euros may be the difference.
  expect(of('cash')).toMatchObject({
    status: 'karsilastirilamadi',
    diff: { value: '1.01' },
    recorded: { status: 'kismi', missing: ['EUR bakiyeleri'] },
  });
  // The books hold 90,000 but the records hold no bank balance. The difference must be null,
  // because 90,000 would present a missing record as a finding.
  expect(of('bank')).toMatchObject({
    status: 'karsilastirilamadi',
    accounting: { value: '90000' },
    diff: { value: null },
  });
  // 280.1 is reached on the recorded side too only if the voucher dated after the reading counts
  // there; without it the ledger would give 300.3.
  expect(of('receivables')).toMatchObject({ status: 'uyumlu', recorded: { value: '280.1' } });
  // Of the loan codes only 303 has an account here. The figure still stands, and the note names
  // the codes that found none.
  expect(of('loansTotal')?.accounting).toMatchObject({
    value: '280.1',
    note: expect.stringContaining('300, 400 hesabı mizanda yok'),
  });
  // Account 120.010 has just its 20.2 credit, the wrong side for a receivable. It lowers the total
  // and is warned about as well.
  expect(warnings).toEqual([expect.stringMatching(/^120.010 hesabı alacak bakiye veriyor/)]);

  const { codes } = await overview();
  // Reads the version anew for each save, since a successful save moves it on. The changes are
  // laid over the codes in force at the start, so a second save doesn't build on the first.
  const save = async (changes: object) =>
    owner.call('kaynakCapraz.kodlar', {
      sourceId,
      version: (await source()).version,
      codes: { ...codes, ...changes },
    });
  // A comma is no separator within a code. The error has to name the set it came from, so that the
  // screen can mark the right field.
  await expect(save({ cash: ['100,01'] })).rejects.toMatchObject({
    details: { issues: [{ path: 'codes.cash' }] },
  });
  // Code 120.01 must match by account level and not by its leading characters: 120.010 begins with
  // the same text but is another account. Were it taken in, both sides would show 280.1 instead of
  // 300.3.
  await save({ receivables: ['120.01'], cash: ['100', '102.01'] });
  const own = await overview();
  // Counts from the end, so this relies on receivables staying second to last among the
  // comparisons.
  expect(own.comparisons.at(-2)).toMatchObject({
    accounting: { value: '300.3' },
    recorded: { value: '300.3' },
  });
  // Bank code 102 also covers 102.01, now listed under cash, so one account would count on two
  // sides. The warning about 120.010 is gone because the account has left the receivables set.
  expect(own.warnings).toEqual([
    expect.stringContaining('102 (Banka bakiyeleri) ve 102.01 (Kasa) kodları çakışıyor'),
  ]);
});

test('the balances of some accounts, or of other days, prove no difference', async () => {
  const { core, owner, companyId, map, sync, lines } = await liveSourceCore();
  await map();
  await sync();
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  const account = { companyId, bankId, currency: 'TRY' };
  const repo = systemContext(core.database.db, TEST_TIME);
  // Saves 5 lira for one account on one day and returns the bank status that follows. Balances
  // from earlier calls stay, so each call adds to what the one before left.
  const statusWith = async (bankAccountId: string, balanceDate: string) => {
    saveWithHistory(accountBalances, { ...account, bankAccountId, balanceDate, totalMinor: 5_00 }, repo);
    const { comparisons } = await owner.call('kaynakCapraz.ozet', { companyId });
    return comparisons.find(({ key }) => key === 'bank')?.status;
  };
  const { id: first } = await owner.call('bankAccounts.create', { ...account, label: 'Ticari' });
  const { id: second } = await owner.call('bankAccounts.create', { ...account, label: 'Maaş' });
  // The second account has no balance yet, and whatever is missing from the total could be lying
  // there.
  expect(await statusWith(first, '2026-01-15')).toBe('karsilastirilamadi');
  // Both accounts have a balance now, but the second one is months old and says nothing of the day
  // compared.
  expect(await statusWith(second, '2025-11-01')).toBe('karsilastirilamadi');
  // With both balances of the day the records are complete, so 10 lira against the books is a
  // proven difference.
  expect(await statusWith(second, '2026-01-15')).toBe('farkli');
  // A balance of the day before differs by what the bank account has moved since.
  core.setNow('2026-01-16T09:00:00.000Z');
  // This voucher is dated before the balances, so the bank account hasn't moved since they were
  // taken and the difference remains proven.
  lines().push(...voucherLines('2026-01-14', '8', 'M', { '102.01': 1, '600': -1 }));
  await sync();
  expect(await statusWith(first, '2026-01-15')).toBe('farkli');
  // This one is dated after the balances. The account has moved in between, so a gap could come
  // from that movement and the status falls back to undecided.
  lines().push(...voucherLines('2026-01-16', '9', 'M', { '102.01': 1, '600': -1 }));
  await sync();
  expect(await statusWith(first, '2026-01-15')).toBe('karsilastirilamadi');
});

test('last year’s books are held against the loans and reports of that year', async () => {
  const { owner, companyId, sourceId, source, map, lines } = await liveSourceCore();
  // Replaces all the lines with a small year of its own: an opening voucher and one loan of 1,000
  // lira credited to 300.01, the amount the loan records are measured against.
  lines().splice(
    0,
    Infinity,
    ['2025-01-01', '1', '100.01', 1, 0, 'ACILIS', '01'],
    ['2025-01-01', '1', '500', 0, 1, 'ACILIS', '01'],
    ['2025-05-02', '1', '102.01', 1_000, 0, 'M', '01'],
    ['2025-05-02', '1', '300.01', 0, 1_000, 'M', '01'],
  );
  await map();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Names the period to be read, because the vouchers belong to last year.
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  const place = { companyId, bankId, currency: 'TRY' };
  // The risk date follows the day of use unless given, so a plain call records a risk already
  // known within the year.
  const loan = (usedDate: string, risk: number, riskDate = usedDate, productType = 'Rotatif kredi') =>
    owner.call('products.create', {
      ...place,
      productType,
      usedDate,
      currentRiskMinor: risk,
      riskDate,
    });
  const status = async (wanted: string) =>
    (await owner.call('kaynakCapraz.ozet', { companyId, sourceId })).comparisons.find(
      ({ key }) => key === wanted,
    )?.status;

  // The books hold what fell due and wasn't paid.
  const due = { ...place, productType: 'Rotatif kredi', usedDate: '2025-05-02', currentRiskMinor: 1_000_00 };
  // The amount equals the 1,000 in the books, but the loan matured before the year ended. Equal
  // amounts aren't enough for agreement here.
  const { id: loanId } = await owner.call('products.create', { ...due, maturityDate: '2025-12-15' });
  expect(await status('loansTotal')).toBe('karsilastirilamadi');
  // An instalment lowers the loan in the books, by a part that isn't known.
  const byMonth = { ...due, currentRiskMinor: 1_200_00, riskDate: '2025-05-02' };
  // Each write to the loan raises its version: the update expects 1, the plan 2 and the archiving
  // 3. Moving one of them breaks the others.
  await owner.call('products.update', { ...byMonth, id: loanId, version: 1, installmentFrequency: 'aylik' });
  // One instalment of 300 was paid within the year and 1,100 falls after it. Together they make
  // 1,400 on a risk of 1,200, so the paid 300 can't simply be taken off the loan.
  const instalments = [
    { dueDate: '2025-11-01', totalMinor: 300_00, paid: true },
    { dueDate: '2026-11-01', totalMinor: 1_100_00 },
  ];
  const plan = { companyId, productId: loanId, productVersion: 2, lines: instalments };
  await owner.call('installments.replacePlan', plan);
  expect(await status('loansTotal')).toBe('karsilastirilamadi');
  const archived = { companyId, id: loanId, version: 3, status: 'arsiv', reason: 'Yanlış kayıt' } as const;
  // Takes the first loan out of the reckoning; the totals below are made up of the loans that
  // follow.
  await owner.call('products.setStatus', archived);
  // 600 and 400 make up the 1,000 of the books. The third loan was first used after the year ended
  // and must stay out, or the total would be 1,400.
  await loan('2025-05-02', 600_00, '2025-05-02', 'BCH');
  await loan('2025-05-02', 400_00, '2025-05-02', 'Yatırım kredisi');
  await loan('2026-01-05', 400_00);
  const report = { ...place, reportDate: '2026-01-10', cashRiskMinor: 900_00 };
  const { id } = await owner.call('bankLimits.create', report);
  // The loans agree, while the Findeks report is dated after the year's end, so its 900 proves
  // nothing against the books of that year.
  expect([await status('loansTotal'), await status('loansFindeks')]).toEqual([
    'uyumlu',
    'karsilastirilamadi',
  ]);
  const open = async () => (await owner.call('bulgu.liste', { companyId })).items.length;
  // A report from the middle of the year is too old to speak for its last day.
  await owner.call('bankLimits.update', { ...report, id, version: 1, reportDate: '2025-06-30' });
  expect(await status('loansFindeks')).toBe('karsilastirilamadi');
  const ofYear = { ...report, id, reportDate: '2025-12-30' };
  await owner.call('bankLimits.update', { ...ofYear, version: 2 });
  // One day before the year's end is near enough, and 900 against 1,000 is a shortfall that counts
  // as a difference.
  expect(await status('loansFindeks')).toBe('farkli');
  // Findeks also counts credit cards.
  await owner.call('bankLimits.update', { ...ofYear, version: 3, cashRiskMinor: 1_100_00 });
  // An excess of 100 may be card debt, so it is undecided. The status is asked first because the
  // overview rewrites the findings; counting afterwards shows that the one from the shortfall is
  // no longer open.
  expect([await status('loansFindeks'), await open()]).toEqual(['karsilastirilamadi', 0]);
  // The loans now come to 1,050 against 1,000, and nothing about their dates can explain the 50.
  await loan('2025-06-01', 50_00);
  expect(await status('loansTotal')).toBe('farkli');

  expect(await open()).toBeGreaterThan(0);
  const { version } = await source();
  await owner.call('kaynak.arsivle', { id: sourceId, version, reason: 'Program değişti' });
  // Asks for the overview again after archiving, since that call is what writes findings; it must
  // not bring any back for this source.
  await owner.call('kaynakCapraz.ozet', { companyId, sourceId });
  expect(await open()).toBe(0);

  // Used within the year, but its risk was read after it. The amount on the last day is unknown,
  // and this one loan makes the whole total undecided.
  await loan('2025-06-01', 50_00, '2026-01-10');
  expect(await status('loansTotal')).toBe('karsilastirilamadi');

  const items = await owner.call('periods.list', { companyId });
  // With the period archived its trial balance no longer counts, even though the source is named
  // outright.
  await owner.call('periods.bulkArchive', { items, reason: 'Yanlış dönem' });
  expect(await owner.call('kaynakCapraz.ozet', { companyId, sourceId })).toMatchObject({ available: false });
});

test('an overdraft in the bank accounts is no difference, nor a cheque that may have come later, nor what books lack without their opening', async () => {
  const { owner, companyId, sourceId, map, lines } = await liveSourceCore();
  // Before the closing voucher the books show 500 in cheques, 1,300 in loans and an overdraft of
  // 200 as a credit on 102.02. The closing voucher brings each of these to zero.
  lines().splice(
    0,
    Infinity,
    ...voucherLines('2025-01-01', '1', 'ACILIS', { '102.01': 1_000, '500': -1_000 }),
    ...voucherLines('2025-12-02', '2', 'M', { '102.01': 1_000, '101': 500, '102.02': -200, '300': -1_300 }),
    ...voucherLines('2025-12-31', '3', 'KAPANIS', {
      '500': 1_000,
      '300': 1_300,
      '102.02': 200,
      '102.01': -2_000,
      '101': -500,
    }),
  );
  await map();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // The vouchers don't change between these readings, only the rules do, so the reading is forced.
  const sync = (rules = {}) =>
    owner.call('kaynak.senkron', { sourceId, periodId, force: true, jobId, ...rules });
  await sync();
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  const loan = (productType: string, currentRiskMinor: number) =>
    owner.call('products.create', {
      companyId,
      bankId,
      currency: 'TRY',
      productType,
      usedDate: '2025-12-02',
      currentRiskMinor,
    });
  const cheque = (chequeNo: string, amountMinor: number, issueDate: string | null) =>
    owner.call('cheques.create', {
      companyId,
      direction: 'alinan',
      bankName: 'Kuzey',
      chequeNo,
      amountMinor,
      currency: 'TRY',
      issueDate,
      dueDate: '2026-05-01',
    });
  const status = async (wanted: string) =>
    (await owner.call('kaynakCapraz.ozet', { companyId })).comparisons.find(({ key }) => key === wanted)
      ?.status;

  await loan('Rotatif kredi', 1_300_00);
  await loan('Kredili mevduat hesabı', 200_00);
  // The records hold 1,500 and account 300 holds 1,300. The gap of 200 is just the overdraft,
  // which the books keep among the bank accounts.
  expect(await status('loansTotal')).toBe('karsilastirilamadi');
  // One hundredth of a lira more makes the gap 200.01, beyond what the overdraft explains. The
  // allowance is exact and has no slack.
  await loan('Spot kredi', 1);
  expect(await status('loansTotal')).toBe('farkli');

  await cheque('1', 600_00, '2025-12-02');
  // The cheque was issued within the year, so its 600 against 500 in the books is a true
  // difference.
  expect(await status('chequesReceived')).toBe('farkli');
  // Without the opening voucher the books may lack cheques carried over from the year before, so
  // the same gap no longer proves anything.
  await sync({ openingRule: 'haric' });
  expect(await status('chequesReceived')).toBe('karsilastirilamadi');
  await sync();
  // Nothing is left of closed books.
  await sync({ closingRule: 'dahil' });
  expect(await status('chequesReceived')).toBe('farkli');
  // A cheque without an issue date may have come in after the day compared, and one such cheque is
  // enough to leave the comparison undecided.
  await cheque('2', 70_00, null);
  expect(await status('chequesReceived')).toBe('karsilastirilamadi');
});

test('what customers owed since last year is in the ledger too before the new year’s opening voucher', async () => {
  const { owner, companyId, map, sync, lines } = await liveSourceCore();
  await map();
  // The new year has no opening voucher yet: 400 was billed last year and 150 was collected in
  // January.
  lines().splice(
    0,
    Infinity,
    ...voucherLines('2025-01-01', '1', 'ACILIS', { '102': 900, '500': -900 }),
    ...voucherLines('2025-05-01', '2', 'M', { '120.01': 400, '600': -400 }),
    ...voucherLines('2026-01-10', '1', 'M', { '102': 150, '120.01': -150 }),
  );
  await sync();
  const { comparisons } = await owner.call('kaynakCapraz.ozet', { companyId });
  // 400 less 150 leaves 250. Read from the new year's vouchers alone, the account would stand at
  // 150 in credit.
  expect(comparisons.find(({ key }) => key === 'receivables')).toMatchObject({
    recorded: { value: '250' },
    status: 'uyumlu',
  });
});

/*
 * Checks how sure the deduction base is allowed to look once grants, shares, claims, copies and
 * archived records come into play. The tests act through the core's own calls as a signed-in
 * owner, then read the base with `argeInd.harcama`. Its `value` is in lira, while amounts go in as
 * kuruş, so `1_000_00` comes back as '1000'. Its `status` is the point of most tests: `kesin` is
 * sure, and `kismi`, `tahmini` and `eksik` are less. `supported` gives every test a fresh company
 * and the helpers that they chain: make a project, spend, grant support, share it out, read the
 * base.
 */
import { expect, test } from 'vitest';
import type { InputOf } from '#shared/contracts/define.ts';
import type { destekDestekKaydet } from '#shared/contracts/tesvik/destek/supports.ts';
import { testCore } from '../../testing/test-core.ts';
import { researchProject } from '../../testing/test-research.ts';

/** Projects that others support, whose expenses are all classified. */
async function supported() {
  // The clock stands in March 2027, later than the expense dates of 2025 and 2026 that the tests
  // use, so neither year is still running.
  const core = await testCore({ now: '2027-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // The project is written straight to the database and then linked through a call. Its record
  // stays at version 1, which is why tests can archive or save it with `version: 1`.
  async function project(code: string, activityKind: 'arge' | 'tasarim' = 'arge') {
    const { project: record, expense, grant } = researchProject(core.database.db, companyId, code);
    const projectId = record.id;
    const path = { beneficiaryPath: 'destekli_proje', activityKind } as const;
    await owner.call('argeInd.projeBagiKaydet', { companyId, projectId, ...path });
    // Records an expense and classifies it at once, so that a missing class is never the reason
    // for an unsure base. `values` overrides date, paper, kind or party. Without a date the
    // expense falls into 2025. The returned id is what `share` needs.
    const spend = async (amountMinor: number, values: Parameters<typeof expense>[1] = {}) => {
      const { id: expenseId } = expense(amountMinor, values);
      const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
      await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId, ...basis });
      return expenseId;
    };
    return { record, projectId, spend, grant };
  }
  // Asks for the `arge` kind whatever kind the projects have, and for 2025 unless told otherwise.
  const view = (year = 2025) => owner.call('argeInd.harcama', { companyId, year, kind: 'arge' });
  const base = async (year?: number) => (await view(year)).summary.base;
  // An approved grant of a final amount. It has no project by default, and creating it shares
  // nothing out: its amount stays open until `share` is called.
  const support = (values: Partial<InputOf<typeof destekDestekKaydet>>) =>
    owner.call('destek.destekKaydet', {
      companyId,
      title: 'Hibe',
      benefitKind: 'hibe',
      decision: 'onaylandi',
      amountState: 'kesin',
      ...values,
    });
  /** A share of an expense that is taken out of the base. */
  const share = async (supportId: string, sourceId: string, amountMinor: number) => {
    // The allocation ties part of the grant to one expense. Its id is then used to record the
    // effect `dusulur`, which marks that part as one to be taken out of the base.
    const { id: allocationId } = await owner.call('destek.tahsisKaydet', {
      companyId,
      supportId,
      sourceKind: 'gider',
      sourceId,
      amountMinor,
    });
    await owner.call('argeInd.hibeEtkisiKaydet', {
      companyId,
      allocationId,
      effect: 'dusulur',
      basisRef: 'md. 3/7',
    });
  };
  return { owner, companyId, project, view, base, support, share };
}

test('who looks for a design deduction is led to it, and to the earnings that it lacks', async () => {
  const { owner, companyId, project, view } = await supported();
  // The only project is a design one, while `view` asks for `arge`. So the asked kind has no row
  // and no period, and the answer is the single hint that names the other kind.
  const { spend } = await project('P-1', 'tasarim');
  await spend(1_000_00);
  expect((await view()).next).toEqual([expect.stringContaining('Tasarım indirimi kolunda')]);
  const days = { fiscalYear: 2025, periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // No profit is given here. The period can still be finalised, but the tax form gets no figure
  // from it and is told in `reason` that the earnings are lacking.
  const period = { companyId, deductionKind: 'tasarim', carryInManualMinor: 0, ...days } as const;
  const { id, version } = await owner.call('argeInd.donemKaydet', period);
  await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(reason).toContain('Tasarım indirimi hesabında indirim öncesi kazanç yok');
});

test('a tax form is offered a finalised deduction no surer than it was', async () => {
  const { owner, companyId, project, support } = await supported();
  const { spend, projectId } = await project('P-1');
  await spend(1_000_00);
  // The 400 lira are granted to the project but shared with no expense, so nobody can tell how
  // much of the 1.000 they take away.
  await support({ projectId, amountMinor: 400_00 });
  const days = { fiscalYear: 2025, periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  // The profit of 9.000 lira is well above the base of 1.000, so it doesn't limit the deduction,
  // and the typed zeros answer the questions about earlier years.
  const typed = { profitMinor: 9_000_00, carryInManualMinor: 0, priorSpendManualMinor: 0 };
  const period = { companyId, deductionKind: 'arge', ...days, ...typed } as const;
  const { id, version } = await owner.call('argeInd.donemKaydet', period);
  await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  // Finalising fixes the figure but doesn't make it surer: the full 1.000 is offered as `kismi`,
  // with the grant named in the note.
  expect(alanlar[0]?.figure).toMatchObject({
    value: '1000',
    status: 'kismi',
    note: expect.stringContaining('hibesi'),
  });
});

test('a purchase that was sent back lowers the base, and no grant is shared with it', async () => {
  const { owner, companyId, project, base, support, share } = await supported();
  const { spend, projectId } = await project('P-1');
  const bought = await spend(200_00);
  const values = { kind: 'malzeme', expenseDate: '2025-06-02', description: 'İade' } as const;
  // The return is an expense of its own with a negative amount. It is recorded without the `spend`
  // helper, so it has to be given its class by hand below.
  const back = await owner.call('destek.giderKaydet', {
    companyId,
    projectId,
    ...values,
    amountMinor: -40_00,
  });
  const basis = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
  await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId: back.id, ...basis });
  const { id: grantId } = await support({ projectId, amountMinor: 96_00 });
  const whole = { supportId: grantId, sourceKind: 'gider', mode: 'yuzde', percent: '60' } as const;
  // A grant can't be shared with a negative expense, not even by percentage. The call is refused
  // as invalid input.
  await expect(
    owner.call('destek.tahsisKaydet', { companyId, sourceId: back.id, ...whole }),
  ).rejects.toMatchObject({ code: 'DOGRULAMA' });
  // The whole grant goes on the purchase instead. 200 − 40 leaves 160 spent, of which 96 is 60 %,
  // and 160 − 96 gives the expected 64.
  await share(grantId, bought, 96_00);
  expect(await base()).toMatchObject({ value: '64', status: 'kesin' });
});

test('an archived project and a second record of an invoice don’t pass for sure', async () => {
  const { owner, companyId, project, view, base } = await supported();
  // Two projects with one invoice each: 800.000 + 300.000 make the sure 1.100.000 below.
  const [first, second] = [await project('P-1'), await project('P-2')];
  await first.spend(800_000_00, { documentNo: 'GIB 1' });
  await second.spend(300_000_00, { documentNo: 'GIB-2' });
  expect(await base()).toMatchObject({ value: '1100000', status: 'kesin' });
  // 'gib1' is taken for the same paper as 'GIB 1', since case and spacing don't count. 'GIB-2'
  // stays a different one.
  const copy = await second.spend(800_000_00, { documentNo: 'gib1' });
  // The copy is still counted, so the base rises to 1.900.000, but only as an estimate. Both
  // records of the pair are named, each with the other one's project.
  expect(await view()).toMatchObject({
    summary: { base: { value: '1900000', status: 'tahmini' } },
    attention: [expect.stringContaining('P-1 projesi'), expect.stringContaining('P-2 projesi')],
  });
  // The copy is archived first, then the whole project P-1 with its 800.000. Only the 300.000 of
  // P-2 remain.
  const archive = { companyId, status: 'arsiv', reason: 'Yanlış kayıt' } as const;
  await owner.call('destek.durumDegistir', { ...archive, target: 'gider', id: copy, version: 1 });
  await owner.call('destek.durumDegistir', { ...archive, target: 'proje', id: first.projectId, version: 1 });
  // The rest is sure again, as neither the copy nor the archived project casts doubt on it. The
  // put-away amount is told as a warning and leaves the status alone.
  expect(await base()).toMatchObject({ value: '300000', status: 'kesin' });
  // Whoever only put a finished project away learns what he has lost.
  expect((await view()).attention).toEqual([expect.stringMatching(/P-1: arşivdeki .*800\.000,00 ₺/)]);
});

test('an expense that comes from a merged project without its grant is no sure deduction', async () => {
  const { owner, companyId, project, base, support, share } = await supported();
  const [first, second] = [await project('P-1'), await project('P-2')];
  const { id: supportId } = await support({ projectId: second.projectId, amountMinor: 300_00 });
  // This expense bears 300 of the grant and the one of P-1 bears nothing, so the base starts at
  // 300 + 600 = 900.
  await share(supportId, await second.spend(600_00, { expenseDate: '2025-10-31' }), 300_00);
  await first.spend(600_00, { expenseDate: '2025-10-30' });
  expect(await base()).toMatchObject({ value: '900', status: 'kesin' });
  // Archiving P-2 takes its expense and the share on it out of the base, which leaves the 600 of
  // P-1.
  const put = { companyId, target: 'proje', status: 'arsiv', reason: 'P-1 ile birleşti' } as const;
  await owner.call('destek.durumDegistir', { ...put, id: second.projectId, version: 1 });
  expect(await base()).toMatchObject({ value: '600', status: 'kesin' });
  // The archived expense is entered again in P-1 with the same amount and day. It looks like the
  // old one without its grant, so the 1.200 are only an estimate, and the note names the 300 lira
  // that are lacking. The expense of the day before has the same amount but raises no doubt by
  // itself.
  const moved = await first.spend(600_00, { expenseDate: '2025-10-31' });
  expect(await base()).toMatchObject({
    value: '1200',
    status: 'tahmini',
    note: expect.stringContaining('300,00 ₺ "Hibe" hibesi'),
  });
  // Once the entered expense bears the grant too, the base is back at the 900 from before the
  // merger, and sure.
  await share(supportId, moved, 300_00);
  expect(await base()).toMatchObject({ value: '900', status: 'kesin' });
});

test('a paper with another number comes from no merged project', async () => {
  const { owner, companyId, project, base, support, share } = await supported();
  const [first, second] = [await project('P-1'), await project('P-2')];
  const { id: supportId } = await support({ projectId: second.projectId, amountMinor: 300_00 });
  // The expense that goes into the archive bears a share and has the paper number 'B 7', which is
  // what later expenses are compared with.
  await share(supportId, await second.spend(600_00, { documentNo: 'B 7' }), 300_00);
  const put = { companyId, target: 'proje', status: 'arsiv', reason: 'Bitti' } as const;
  await owner.call('destek.durumDegistir', { ...put, id: second.projectId, version: 1 });
  // Amount and day are those of the archived expense, but the paper number differs. That alone
  // rules out a move, so the base stays sure.
  await first.spend(600_00, { documentNo: 'B 8' });
  expect(await base()).toMatchObject({ value: '600', status: 'kesin' });
  // 'b7' reads as 'B 7', so this one does count as the archived expense without its grant. 600 +
  // 600 are shown as an estimate.
  await first.spend(600_00, { documentNo: 'b7' });
  expect(await base()).toMatchObject({ value: '1200', status: 'tahmini' });
});

test('an invoice that projects share by percentages is no copy, and they take no more than all of it', async () => {
  const { owner, companyId, project, view } = await supported();
  const rent = { documentNo: 'KIRA 7', kind: 'genel_gider' } as const;
  const [first, second] = [await project('P-1'), await project('P-2')];
  // Both projects record the invoice with its full 100.000, as if each had paid it alone. Only the
  // percentages set below tell that they share it.
  const expenses = [await first.spend(100_000_00, rent), await second.spend(100_000_00, rent)];
  // Saving a class needs the id and version of its current row. They are read anew on each run,
  // because the first run raises the versions that the second one has to send.
  const shareOut = async (...percents: string[]) => {
    const { rows } = await view();
    for (const [index, expenseId] of expenses.entries()) {
      const { id, version } = rows.find((row) => row.expenseId === expenseId)?.classRow ?? {};
      const basis = { expenseClass: 'genel_gider', deductionBasis: 'esas' } as const;
      const projectSharePercent = percents[index];
      await owner.call('argeInd.giderSinifiKaydet', {
        companyId,
        expenseId,
        id,
        version,
        ...basis,
        projectSharePercent,
      });
    }
    // Value, status and number of warnings are returned together, so that one line can check that
    // a proper split is silent.
    const { summary, attention } = await view();
    return [summary.base.value, summary.base.status, attention.length];
  };
  // 25 % and 30 % of 100.000 make 55.000. The same paper in two projects is no doubt here, as the
  // shares stay within 100 %.
  expect(await shareOut('25', '30')).toEqual(['55000', 'kesin', 0]);
  // 25 % and 90 % make 115 %, more than the invoice. No base is given at all, and there are two
  // warnings.
  expect(await shareOut('25', '90')).toEqual([null, 'eksik', 2]);
});

test('a project that nobody supports and a partner’s spending are no sure deduction', async () => {
  const { owner, companyId, project, base } = await supported();
  const { record, projectId, spend } = await project('P-1');
  // The role is a partner's unless `values` overrides it, as it does for the supplier.
  const party = (name: string, values: object) =>
    owner.call('destek.tarafKaydet', { companyId, projectId, name, role: 'ortak', ...values });
  const partner = await party('Ortak A.Ş.', {});
  const supplier = await party('Satıcı', { role: 'tedarikci' });
  await spend(200_000_00, { partyId: supplier.id });
  await spend(100_000_00);
  // Spent by a partner, so it isn't the company's own. The 200.000 from a supplier and the 100.000
  // without a party are, which makes 300.000.
  await spend(700_000_00, { partyId: partner.id });
  expect(await base()).toMatchObject({ value: '300000', status: 'kismi' });
  // As long as no party is marked as the company itself, the split between the partners stays
  // open. This record closes it: the value is the same, but now it is sure.
  await party('Ada', { isOwn: true });
  expect(await base()).toMatchObject({ value: '300000', status: 'kesin' });

  const { code, title } = record;
  // Puts the project back to a mere application. Nobody supports it then, and the base drops to 0
  // without being sure.
  const applied = { companyId, id: projectId, version: 1, code, title, phase: 'basvuruldu' } as const;
  await owner.call('destek.projeKaydet', applied);
  expect(await base()).toMatchObject({ value: '0', status: 'kismi' });
});

test('spending after its contract was ended is no sure deduction, unless somebody else supports the project', async () => {
  const { owner, companyId, project, base, support } = await supported();
  const { projectId, spend } = await project('P-1');
  await spend(100_000_00);
  await spend(50_000_00, { expenseDate: '2025-10-02' });
  // The contract ends between the two expenses, on 30 June. The 50.000 of October fall after it
  // and are left out, which leaves 100.000 as a partial figure.
  const ended = { stage: 'sonlandirildi', closedOn: '2025-06-30' } as const;
  await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...ended });
  expect(await base()).toMatchObject({ value: '100000', status: 'kismi' });
  // It is granted for what 2026 spends.
  await support({ projectId, amountMinor: 1, periodFrom: '2026-01-01', periodTo: '2026-12-31' });
  // One kuruş from another supporter is enough to bring the October spending back in, even though
  // that grant is meant for 2026. Only the value is checked, since the new grant is shared with
  // nothing.
  expect(await base()).toMatchObject({ value: '150000' });
});

test('a grant leaves a year sure only with its share of that year’s expenses', async () => {
  const { owner, companyId, project, base, support, share } = await supported();
  const { projectId, spend } = await project('P-1');
  // One expense falls on the last day of 2025 and the other into 2026, both under a single grant,
  // so the years can be told apart.
  const [first, second] = [
    await spend(900_000_00, { kind: 'personel', expenseDate: '2025-12-31' }),
    await spend(800_000_00, { expenseDate: '2026-05-01' }),
  ];
  const grant = await support({ projectId, amountMinor: 1_200_000_00 });
  await share(grant.id, first, 600_000_00);
  // 2025 bears 600.000 of its 900.000 and is sure. 2026 bears nothing yet while half of the grant
  // is still open, so its 800.000 are partial.
  expect([await base(2025), await base(2026)]).toMatchObject([
    { value: '300000', status: 'kesin' },
    { value: '800000', status: 'kismi' },
  ]);
  // 800.000 − 480.000 leaves 320.000. The year is sure although 120.000 of the grant remain open,
  // because its expense now bears a share.
  await share(grant.id, second, 480_000_00);
  expect(await base(2026)).toMatchObject({ value: '320000', status: 'kesin' });

  // Shares of the staff's time say nothing of the wages among the expenses.
  const worked = { personRef: 'M-1', workDate: '2025-12-01', minutes: 480, costMinor: 100_000_00 };
  const { id: sourceId } = await owner.call('destek.zamanKaydet', { companyId, projectId, ...worked });
  const other = await support({ projectId, amountMinor: 100_000_00, title: 'Ücret hibesi' });
  // This grant is shared out in full, but with working time and not with an expense.
  const ofTime = { companyId, supportId: other.id, sourceKind: 'zaman', amountMinor: 100_000_00 } as const;
  await owner.call('destek.tahsisKaydet', { ...ofTime, sourceId });
  // 2025 was sure before and no longer is: the wages among its expenses may be paid by this grant,
  // and no share of theirs says so. `missing` names the wage grant alone.
  expect(await base(2025)).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('"Ücret hibesi"')],
  });
});

// The three shares below always come to 750.000,00, and the cases set grants around that sum.
// Falling 1 kuruş short is put down to rounding, since three times 249.999,9975 is 749.999,9925. A
// gap of 10.000 in either direction is not.
test.each([
  ['an amount in kuruş', 749_999_99, 'kesin'],
  ['less than its shares', 740_000_00, 'kismi'],
  ['more than its shares', 760_000_00, 'kismi'],
] as const)('percentages of expenses come to a grant of %s', async (_, amountMinor, status) => {
  const { project, base, support, share } = await supported();
  const { projectId, spend } = await project('P-1');
  // The grant ends with 2025, so what is left of it can't be explained by spending of a later
  // year.
  const grant = await support({ projectId, amountMinor, periodTo: '2025-12-31' });
  // 75 % of 333.333,33 are 249.999,9975.
  for (let month = 1; month <= 3; month++) await share(grant.id, await spend(333_333_33), 250_000_00);
  // The shares are taken off as they were entered, whatever the grant comes to: 999.999,99 −
  // 750.000 = 249.999,99 in all three cases.
  expect(await base()).toMatchObject({ value: '249999.99', status });
});

test('the depreciation of a machine that a grant has paid in part is no sure deduction as a whole', async () => {
  const { owner, companyId, project, base, support } = await supported();
  const { projectId } = await project('P-1');
  // Returns the saved class row, which carries the expense's id as well as its own id and version.
  // The last step needs these to save the same row again.
  const write = async (kind: 'varlik' | 'diger', expenseDate: string, amountMinor: number, values = {}) => {
    const expense = { companyId, projectId, kind, expenseDate, description: 'Lazer', amountMinor };
    const { id: expenseId } = await owner.call('destek.giderKaydet', expense);
    const whole = { expenseClass: 'amortisman', deductionBasis: 'esas', projectSharePercent: '100' } as const;
    return owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId, ...whole, ...values });
  };
  // Of the price of 1.000.000, only the 200.000 of depreciation can enter the base of 2025.
  const { expenseId: sourceId } = await write('varlik', '2025-10-05', 1_000_000_00, {
    depreciationMinor: 200_000_00,
  });
  const { id: supportId } = await support({ projectId, amountMinor: 750_000_00 });
  // The grant is shared with the machine as an asset (`varlik`) and not as an ordinary expense,
  // and it covers 750.000 of 1.000.000, which is 75 %.
  const ofMachine = {
    companyId,
    supportId,
    sourceKind: 'varlik',
    sourceId,
    amountMinor: 750_000_00,
  } as const;
  const { id: allocationId } = await owner.call('destek.tahsisKaydet', ofMachine);
  const taken = { effect: 'dusulur', basisRef: 'md. 3/7' } as const;
  await owner.call('argeInd.hibeEtkisiKaydet', { companyId, allocationId, ...taken });
  const written = await write('diger', '2026-12-30', 200_000_00);
  // In 2025 the depreciation loses the same 75 %: 200.000 − 150.000 = 50.000. The next year's
  // depreciation is an expense of its own that bears no share, so its 200.000 stand in full but
  // are marked as partial.
  expect([await base(2025), await base(2026)]).toMatchObject([
    { value: '50000', status: 'kesin' },
    { value: '200000', status: 'kismi', missing: [expect.stringContaining('düşülecek hibe payı')] },
  ]);
  // The project's percentage may leave the grant out, too.
  await owner.call('argeInd.giderSinifiKaydet', { ...written, projectSharePercent: '25' });
  // 25 % of 200.000 is the same 50.000 that the grant would have left, so the figure is accepted
  // as sure without an allocation.
  expect(await base(2026)).toMatchObject({ value: '50000', status: 'kesin' });
});

test('a project that TÜBİTAK has extended is no surer without the grant that goes on with it', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const { record, projectId, spend } = await project('P-1');
  const { code, title } = record;
  const runs = { companyId, id: projectId, code, title, phase: 'yurutuluyor' } as const;
  const approved = { ...runs, approvalRef: 'K-1', approvalDate: '2024-12-20' };
  // Saves the project with an end date of 31 December 2025 before its support record is made, so
  // that record is made while the project still ends with the year.
  await owner.call('destek.projeKaydet', { ...approved, version: 1, endDate: '2025-12-31' });
  const contract = { stage: 'yurutme', contractNo: 'S-1' } as const;
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
  // Makes or updates the support record from the contract file. It isn't called again after the
  // extension below.
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  await share(supportId, await spend(300_000_00), 180_000_00);
  await spend(200_000_00, { expenseDate: '2026-01-15' });
  // The first save raised the version to 2. The new end date takes in the expense of January 2026,
  // which lay outside the project until now.
  await owner.call('destek.projeKaydet', { ...approved, version: 2, endDate: '2026-06-30' });
  // The finished year keeps its sure 300.000 − 180.000 = 120.000. For 2026 the grant is expected
  // to go on, and no share of it stands against the 200.000, so that figure is partial.
  expect([await base(2025), await base(2026)]).toMatchObject([
    { value: '120000', status: 'kesin' },
    { value: '200000', status: 'kismi' },
  ]);
});

test('a grant that grows after a year was finalised is told with it', async () => {
  const { owner, companyId, project, base, support, share } = await supported();
  const { projectId, spend } = await project('P-1');
  // An amount that is still on preliminary account (`on_hesap`) can give a sure base too, as long
  // as it is shared out in full.
  const grant = { projectId, amountMinor: 180_000_00, amountState: 'on_hesap' } as const;
  const { id, version } = await support(grant);
  await share(id, await spend(900_000_00), 180_000_00);
  const period = await owner.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2025,
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    profitMinor: 2_000_000_00,
    priorSpendManualMinor: 0,
    carryInManualMinor: 0,
  });
  const ofPeriod = { companyId, id: period.id, version: period.version, finalize: true };
  await owner.call('argeInd.donemKesinlestir', ofPeriod);
  // Reads the warnings stored with the finalised period. Without any it gives an empty text, so
  // both checks can compare plain strings.
  const saved = async () =>
    (await owner.call('argeInd.hesap', { companyId, periodId: period.id })).saved?.attention.join() ?? '';
  expect([(await base()).status, await saved()]).toEqual(['kesin', expect.not.stringContaining('artık')]);
  // The grant grows from 180.000 to 240.000 while its share stays at 180.000, so 60.000 are now
  // borne by no expense. The version from its creation is still valid, because sharing a grant
  // doesn't raise it.
  await support({ ...grant, id, version, amountMinor: 240_000_00, reason: 'Ek karar' });
  // The live base turns partial, and the finalised period says that it is no longer sure instead
  // of keeping its old state silently.
  expect([(await base()).status, await saved()]).toEqual([
    'kismi',
    expect.stringContaining('artık kesin değil'),
  ]);
});

test('a grant that went back in part leaves the deduction unsure until its shares follow', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const contract = { stage: 'yurutme', contractNo: 'S-1' } as const;
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
  // One helper for money in and money back. The payments are dated 2026 although the expenses are
  // of 2025, so what decides is the expense and not the day of payment.
  const pay = (kind: 'donem_odemesi' | 'iade', amountMinor: number) => {
    const moved = { kind, label: 'Ödeme', state: 'gerceklesti', paidOn: '2026-05-04' } as const;
    return owner.call('tkd.odemeKaydet', { companyId, fileId, amountMinor, ...moved });
  };
  await pay('donem_odemesi', 276_000_00);
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  await share(supportId, await spend(552_000_00), 226_000_00);
  // The two shares of 226.000 and 50.000 use up the 276.000 that were paid. Of 642.000 spent,
  // 366.000 remain.
  await share(supportId, await spend(90_000_00), 50_000_00);
  expect(await base()).toMatchObject({ value: '366000', status: 'kesin' });
  // The shares now stand 50.000 above what the company kept. The base is unsure until they are
  // lowered, and `missing` names the returned amount.
  await pay('iade', 50_000_00);
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('iade edilen 50.000,00')],
  });
});

test('neither a payment that was booked in the cash plan nor an unused advance that went back is a lost grant', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const contract = { companyId, projectId, contractNo: 'S-1' } as const;
  const file = await owner.call('tkd.dosyaKaydet', { ...contract, stage: 'yurutme' });
  const payment = { companyId, fileId: file.id, label: 'Ödeme' } as const;
  const moved = { state: 'gerceklesti', paidOn: '2026-01-05' } as const;
  // An advance of 500.000, of which the next call sets off 400.000. The remaining 100.000 were
  // never used, and they are what goes back near the end.
  await owner.call('tkd.odemeKaydet', { ...payment, ...moved, kind: 'avans', amountMinor: 500_000_00 });
  const setOff = { kind: 'avans_mahsubu', amountMinor: 400_000_00 } as const;
  await owner.call('tkd.odemeKaydet', { ...payment, ...moved, ...setOff });
  // This payment is only due. It has no state of being paid, and the test never changes it on the
  // file itself.
  const due = { kind: 'donem_odemesi', amountMinor: 400_000_00, dueOn: '2026-01-09' } as const;
  await owner.call('tkd.odemeKaydet', { ...payment, ...due });
  await owner.call('tkd.nakitPlaninaAktar', { companyId, fileId: file.id });
  const [item] = await owner.call('cashflowItems.list', { companyId });
  if (!item) throw new Error('The payment is in the cash plan.');
  const booked = { companyId, id: item.id, version: item.version, status: 'gerceklesti' } as const;
  // The payment is marked as made in the cash plan alone, and that has to count as paid.
  await owner.call('cashflowItems.setStatus', { ...booked, settledOn: '2026-01-09' });
  const ended = { ...contract, id: file.id, version: file.version, stage: 'sonlandirildi' } as const;
  await owner.call('tkd.dosyaKaydet', { ...ended, closedOn: '2026-01-10' });
  await owner.call('tkd.odemeKaydet', { ...payment, ...moved, kind: 'iade', amountMinor: 100_000_00 });
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId: file.id });
  // The company keeps 500.000 + 400.000 − 100.000 = 800.000, which this share matches. So the
  // return isn't taken for a lost grant, and 200.000 are sure.
  await share(supportId, await spend(1_000_000_00), 800_000_00);
  expect(await base()).toMatchObject({ value: '200000', status: 'kesin' });
});

test('a research grant of KOSGEB asks for its project, another one doesn’t', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const expenseId = await spend(1_000_000_00);
  const paid = { state: 'odendi', officialAmountMinor: 400_000_00, paidMinor: 400_000_00 } as const;
  // Runs one file through to a paid support line of 400.000 and makes its support record, which
  // has no project. `asks` tells whether the file's page wants one to be chosen.
  async function granted(subprogram: 'arge_urge' | 'kobigel') {
    const file = { companyId, title: 'KOSGEB', subprogram, stage: 'odeme', decisionRef: 'K-1' } as const;
    const { id: fileId } = await owner.call('kos.dosyaKaydet', file);
    const line = { companyId, fileId, element: 'Makine', ...paid, paidOn: '2025-08-01' };
    const { id: lineId } = await owner.call('kos.destekSatiriKaydet', line);
    const { supportId } = await owner.call('kos.destekKaydiEsitle', { companyId, lineId });
    const { attention } = await owner.call('kos.dosyaDetay', { companyId, fileId });
    return { fileId, lineId, supportId, asks: attention.join().includes('projesini seçin') };
  }
  // A grant of a programme other than research may have nothing to do with the project's expenses,
  // so it neither asks for a project nor unsettles the base.
  expect((await granted('kobigel')).asks).toBe(false);
  expect((await base()).status).toBe('kesin');
  const { fileId, lineId, supportId, asks } = await granted('arge_urge');
  expect(asks).toBe(true);
  // The research grant does unsettle it: 400.000 were paid and it isn't known for which project.
  // The value stays whole until a share is recorded.
  expect(await base()).toMatchObject({ value: '1000000', status: 'kismi' });
  const known = (await owner.call('destek.destekler', { companyId })).supports.find(
    ({ id }) => id === supportId,
  );
  if (!known) throw new Error('The support has a record.');
  // Choosing the project answers one question only. The base stays partial until the expense bears
  // the 400.000, and then 600.000 are left.
  await owner.call('destek.destekKaydet', { ...known, projectId, reason: 'Proje seçildi' });
  expect((await base()).status).toBe('kismi');
  await share(supportId, expenseId, 400_000_00);
  expect(await base()).toMatchObject({ value: '600000', status: 'kesin' });
  // A part that goes back is no grant without a project.
  const back = { element: 'Kısmi iade', returnsLineId: lineId, officialAmountMinor: 30_000_00 };
  // The return is entered as a line that points to the paid one through `returnsLineId`. Without a
  // state it is merely planned, so nothing changes yet.
  const due = await owner.call('kos.destekSatiriKaydet', { companyId, fileId, ...back });
  expect((await base()).status).toBe('kesin');
  const gone = { ...due, ...back, state: 'odendi', paidMinor: 30_000_00, paidOn: '2026-02-02' } as const;
  await owner.call('kos.destekSatiriKaydet', gone);
  // Once the return is paid, the share of 400.000 is 30.000 too high, and this is the one thing
  // reported.
  expect((await base()).missing).toEqual([expect.stringContaining('iade edilen 30.000,00')]);
  await owner.call('kos.destekKaydiEsitle', { companyId, lineId });
  const [held] = (await owner.call('destek.tahsisler', { companyId, supportId })).allocations;
  if (!held) throw new Error('The support takes its share.');
  // Saves the existing allocation again with 370.000. It keeps its effect on the base, which
  // therefore rises by 30.000 to 630.000.
  await owner.call('destek.tahsisKaydet', { ...held, companyId, amountMinor: 370_000_00 });
  expect(await base()).toMatchObject({ value: '630000', status: 'kesin' });
});

// What money has moved decides, not the stage of the file. The value is 1.000.000 in all three
// cases, since no share is recorded; only the status differs. A grant that was paid and returned
// in full counts as none.
test.each([
  ['has paid', { state: 'odendi', paidMinor: 400_000_00, paidOn: '2025-08-01' }, 'kismi'],
  ['has got back', { state: 'odendi', paidMinor: 400_000_00, paidOn: '2025-08-01' }, 'kesin', 400_000_00],
  ['hasn’t decided on', {}, 'kesin'],
] as const)(
  'a research grant that KOSGEB %s counts as that while its file still stands at the application',
  async (_, paid, status, returnedMinor?: number) => {
    const { owner, companyId, project, base } = await supported();
    await (await project('P-1')).spend(1_000_000_00);
    const file = { companyId, title: 'KOSGEB', subprogram: 'arge_urge' } as const;
    const { id: fileId } = await owner.call('kos.dosyaKaydet', file);
    const line = { companyId, fileId, element: 'Makine', officialAmountMinor: 400_000_00, ...paid };
    const { id: returnsLineId } = await owner.call('kos.destekSatiriKaydet', line);
    // The return copies the state and day of the paid line and points to it. It is saved only in
    // the case that gives a returned amount.
    const back = { ...line, element: 'İade', returnsLineId, paidMinor: returnedMinor };
    if (returnedMinor) await owner.call('kos.destekSatiriKaydet', back);
    expect(await base()).toMatchObject({ value: '1000000', status });
  },
);

test('a research grant of KOSGEB that expenses bear as a whole needs no project of its own', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const expenseId = await (await project('P-1')).spend(200_000_00);
  const approved = { title: 'KOSGEB', subprogram: 'arge_urge', stage: 'izleme', decisionRef: 'K-1' } as const;
  const { id: fileId } = await owner.call('kos.dosyaKaydet', { companyId, ...approved });
  const paid = { state: 'odendi', paidOn: '2025-10-05' } as const;
  const granted = { companyId, fileId, element: 'Makine', officialAmountMinor: 100_000_00, ...paid };
  const line = await owner.call('kos.destekSatiriKaydet', { ...granted, paidMinor: 100_000_00 });
  const { supportId } = await owner.call('kos.destekKaydiEsitle', { companyId, lineId: line.id });
  // The grant has neither a project nor a share at this point, and either lack would leave the
  // base open.
  expect(await base()).toMatchObject({ status: 'kismi' });
  // The expense bears all of the 100.000, so the share itself shows where the grant belongs. The
  // base is sure though no project was ever chosen.
  await share(supportId, expenseId, 100_000_00);
  expect(await base()).toMatchObject({ value: '100000', status: 'kesin' });
  // Making the support record has raised the line to version 2. Now 80.000 were paid against a
  // share of 100.000, so the share no longer matches the grant.
  await owner.call('kos.destekSatiriKaydet', { ...granted, id: line.id, version: 2, paidMinor: 80_000_00 });
  expect(await base()).toMatchObject({ status: 'kismi' });
});

// Four ways in which an agreed 100.000 is not paid after all. The last column is the part that the
// shares claim in excess: all of it, or 20.000 if 80.000 were paid. 'arsiv' stands for archiving
// the line, while an object is saved into it.
test.each([
  ['has nothing of it in its file', 'arsiv', {}, '100.000,00'],
  ['pays less of it', { state: 'odendi', paidMinor: 80_000_00, paidOn: '2025-10-05' }, {}, '20.000,00'],
  ['refuses it later', { state: 'iptal' }, {}, '100.000,00'],
  ['ends the support', {}, { stage: 'sonlandirildi' }, '100.000,00'],
] as const)('a grant’s shares are no sure deduction once KOSGEB %s', async (_, paid, ended, lost) => {
  const { owner, companyId, project, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const expenseId = await spend(200_000_00);
  const approved = { title: 'KOSGEB', subprogram: 'arge_urge', stage: 'izleme', decisionRef: 'K-1' } as const;
  const file = await owner.call('kos.dosyaKaydet', { companyId, ...approved });
  const granted = { companyId, fileId: file.id, element: 'Makine', officialAmountMinor: 100_000_00 };
  const { id: lineId } = await owner.call('kos.destekSatiriKaydet', granted);
  const { supportId } = await owner.call('kos.destekKaydiEsitle', { companyId, lineId });
  const [record] = (await owner.call('destek.destekler', { companyId })).supports;
  if (!record) throw new Error('The support has a record.');
  await owner.call('destek.destekKaydet', { ...record, projectId, reason: 'Proje seçildi' });
  await share(supportId, expenseId, 100_000_00);
  // An agreed line gives a sure base before anything is paid, so the change below is what breaks
  // it.
  expect(await base()).toMatchObject({ value: '100000', status: 'kesin' });
  const own = { id: lineId, version: 2 };
  const archived = { companyId, target: 'destek-satiri', status: 'arsiv', reason: 'Yanlış satır' } as const;
  // Archiving goes through a call of its own. In the last case the line is saved unchanged, and
  // only the stage of the file ends the support.
  if (paid === 'arsiv') await owner.call('kos.durumDegistir', { ...archived, ...own });
  else await owner.call('kos.destekSatiriKaydet', { ...granted, ...own, ...paid });
  await owner.call('kos.dosyaKaydet', { ...file, ...approved, ...ended });
  // The status is partial and `missing` names exactly the amount that is not given, which shows
  // that a partial payment is not treated as a full refusal.
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining(`verilmeyen ${lost}`)],
  });
});

// In both cases the share stays deducted, 1.000 − 600 = 400. Only the stage at archiving matters:
// at `kapanis` the figure stays sure, while at `odeme` it falls back to an estimate.
test.each([
  ['odeme', 'tahmini'],
  ['kapanis', 'kesin'],
] as const)(
  'the grant of a file that was archived while in “%s” leaves the base %s',
  async (stage, status) => {
    const { owner, companyId, project, base, share } = await supported();
    const expenseId = await (await project('P-1')).spend(1_000_00);
    const file = { companyId, title: 'Prototip', subprogram: 'isletme_gelistirme', stage } as const;
    const { id, version } = await owner.call('kos.dosyaKaydet', file);
    const paid = { state: 'odendi', paidMinor: 600_00, paidOn: '2025-10-01' } as const;
    const line = await owner.call('kos.destekSatiriKaydet', {
      companyId,
      fileId: id,
      element: 'Kalıp',
      ...paid,
    });
    const { supportId } = await owner.call('kos.destekKaydiEsitle', { companyId, lineId: line.id });
    await share(supportId, expenseId, 600_00);
    expect(await base()).toMatchObject({ value: '400', status: 'kesin' });
    const archived = { companyId, id, version, status: 'arsiv', reason: 'Yanlış şirket' } as const;
    // The support record and its share are left as they are. Only the file from which they came
    // goes into the archive.
    await owner.call('kos.durumDegistir', { ...archived, target: 'dosya' });
    expect(await base()).toMatchObject({ value: '400', status });
  },
);

test('that nothing of a granted claim is shared out is told before what TÜBİTAK still decides', async () => {
  const { owner, companyId, project, base } = await supported();
  const { projectId, spend } = await project('P-1');
  await spend(200_000_00, { expenseDate: '2025-03-10' });
  // This expense lies after the period that the claim covers, so a decision on it is still to
  // come. That is the second open point, which must not be told first.
  await spend(50_000_00, { expenseDate: '2025-09-10' });
  const contract = { stage: 'yurutme', contractNo: 'S-1' } as const;
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
  const days = { periodNo: 1, startOn: '2025-01-01', endOn: '2025-06-30' };
  const { id: periodId } = await owner.call('tkd.donemKaydet', { companyId, fileId, ...days });
  const claim = { periodId, claimNo: 'T-1', claimStatus: 'odendi', entitledMinor: 120_000_00 } as const;
  await owner.call('tkd.talepKaydet', { companyId, fileId, ...claim, decisionOn: '2025-11-10' });
  await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  // The 120.000 that were granted come first, as sharing them out is something the company can do
  // now. The list has exactly one entry, so the pending decision isn't mentioned beside it.
  expect((await base()).missing).toEqual([expect.stringContaining('giderlere paylaştırılmamış')]);
});

test('what TÜBİTAK still decides, or has refused after its grant was shared out, is no sure deduction', async () => {
  const { owner, companyId, project, view, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const [first, second] = [await spend(200_000_00), await spend(200_000_00)];
  // The rate of 0.6 explains the shares used below: 60 % of 200.000 is 120.000.
  const contract = { stage: 'yurutme', contractNo: 'S-1', decisionRateText: '0.6' } as const;
  const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
  const budget = { revisionNo: 0, expenseClass: 'Malzeme', boardAcceptedMinor: 900_000_00 };
  await owner.call('tkd.butceKaydet', { companyId, fileId, ...budget });
  const claim = await owner.call('tkd.talepKaydet', { companyId, fileId, claimNo: 'T-1' });
  // Both expenses are named in the claim, which has no entitled amount yet and so counts as
  // undecided.
  for (const expenseId of [first, second]) {
    const line = { companyId, claimId: claim.id, expenseId, expenseClass: 'Malzeme' };
    await owner.call('tkd.talepSatiriKaydet', { ...line, amountMinor: 200_000_00 });
  }
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  await share(supportId, first, 120_000_00);
  // Nobody knows what the decision will take of the other one.
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('kararı beklenen taleplerdeki 200.000,00')],
  });
  // Now both expenses bear the expected 60 %, and 400.000 − 240.000 = 160.000 is sure even before
  // the decision.
  await share(supportId, second, 120_000_00);
  expect(await base()).toMatchObject({ value: '160000', status: 'kesin' });
  // The decision grants 180.000 where 240.000 were shared out, so 60.000 of the shares have no
  // grant behind them.
  await owner.call('tkd.talepKaydet', { ...claim, entitledMinor: 180_000_00 });
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('kabul edilmeyen 60.000,00')],
  });
  const { allocations } = await owner.call('destek.tahsisler', { companyId, supportId });
  const held = allocations.find(({ sourceId }) => sourceId === second);
  if (!held) throw new Error('The support takes its share.');
  // Lowers the second share from 120.000 to 60.000, so that both together match the 180.000. The
  // base rises to 220.000.
  await owner.call('destek.tahsisKaydet', { ...held, companyId, amountMinor: 60_000_00 });
  expect(await base()).toMatchObject({ value: '220000', status: 'kesin' });
  // The contract goes on, and so does the spending.
  const later = await spend(50_000_00, { expenseDate: '2025-07-01' });
  // The new expense is in no claim. While the contract runs, a decision on it may still come, so
  // its 50.000 make the base unsure.
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('henüz karara bağlanmamış 50.000,00')],
  });
  const { rows } = await view();
  const known = rows.find(({ expenseId }) => expenseId === later)?.classRow;
  if (!known) throw new Error('The expense has its class.');
  const outside = { ...known, expenseClass: 'kapsam_disi', deductionReason: 'Pazarlama' } as const;
  // An expense outside the scope of the deduction adds nothing to the base, so it no longer
  // matters whether a grant will cover it.
  const { version } = await owner.call('argeInd.giderSinifiKaydet', outside);
  expect(await base()).toMatchObject({ value: '220000', status: 'kesin' });
  const refusal = { grantEligibility: 'uygun_degil', grantReason: 'Bütçede yok' } as const;
  // Spreading `known` brings the earlier class back under the current version. The expense counts
  // again, and as it is marked as not eligible for the grant no decision is awaited: 220.000 +
  // 50.000 = 270.000.
  await owner.call('argeInd.giderSinifiKaydet', { ...known, version, ...refusal });
  expect(await base()).toMatchObject({ value: '270000', status: 'kesin' });
});

test.each([
  ['names its period', true],
  ['tells no more than its days', false],
])(
  'spending of which TÜBİTAK hasn’t decided is no sure deduction where a claim %s',
  async (_, hasPeriods) => {
    const { owner, companyId, project, base, share } = await supported();
    const { projectId, spend } = await project('P-1');
    const contract = { stage: 'yurutme', contractNo: 'S-1' } as const;
    const { id: fileId } = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
    // Creates a claim that reaches up to `endOn`, either through a period record or through its
    // request day alone. Null as the entitled amount leaves it undecided.
    const claim = async (no: number, endOn: string, entitledMinor: number | null) => {
      const period = { companyId, fileId, periodNo: no, endOn };
      const { id: periodId } = hasPeriods ? await owner.call('tkd.donemKaydet', period) : { id: null };
      const days = { requestedOn: endOn, entitledMinor };
      await owner.call('tkd.talepKaydet', { companyId, fileId, claimNo: `T-${no}`, periodId, ...days });
    };
    await claim(1, '2025-06-30', 300_000_00);
    const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
    // Of 400.000 the expense bears the 300.000 that the first claim granted, so nothing is open
    // for the first half of the year.
    await share(supportId, await spend(400_000_00), 300_000_00);
    expect(await base()).toMatchObject({ value: '100000', status: 'kesin' });
    await spend(600_000_00, { expenseDate: '2025-09-30' });
    await claim(2, '2025-12-31', null);
    // The September expense falls under the second claim, which has no decision. It is counted in
    // full, 100.000 + 600.000, but not as sure, and the result is the same with and without period
    // records.
    expect(await base()).toMatchObject({ value: '700000', status: 'kismi' });
  },
);

test('until TÜBİTAK has decided on a first claim that names no expenses, what has no share of the grant is no sure deduction', async () => {
  const { owner, companyId, project, base, share } = await supported();
  const { projectId, spend } = await project('P-1');
  const contract = { stage: 'yurutme', contractNo: 'S-1' } as const;
  const file = await owner.call('tkd.dosyaKaydet', { companyId, projectId, ...contract });
  const { id: fileId } = file;
  // The claim has a request day but neither lines nor an entitled amount, so it can't be told from
  // it which expenses it means.
  const claim = { companyId, fileId, claimNo: 'T-1', requestedOn: '2025-06-30' };
  const asked = await owner.call('tkd.talepKaydet', claim);
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  await share(supportId, await spend(400_000_00), 250_000_00);
  // The share is taken as the answer for this expense, although the claim is undecided.
  expect(await base()).toMatchObject({ value: '150000', status: 'kesin' });
  await spend(300_000_00, { expenseDate: '2025-08-01' });
  // The August expense bears no share, and a running contract may still grant one. 150.000 +
  // 300.000 are therefore partial.
  expect(await base()).toMatchObject({ value: '450000', status: 'kismi' });
  // A finished project's claim still waits.
  const { version } = (await owner.call('tkd.dosyaDetay', { companyId, fileId })).file;
  // The file has moved on since it was made, so the version read just before replaces the one in
  // `file`.
  await owner.call('tkd.dosyaKaydet', { ...file, ...contract, version, stage: 'tamamlandi' });
  expect((await base()).status).toBe('kismi');
  // The decision grants exactly the 250.000 that are shared out, and the project is finished.
  // Nothing more can be granted for the August expense, so it no longer needs a share for the base
  // to be sure.
  await owner.call('tkd.talepKaydet', { ...asked, ...claim, entitledMinor: 250_000_00 });
  expect((await base()).status).toBe('kesin');
});

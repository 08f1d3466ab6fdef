/*
 * Checks that a cost, an invoice or a working day that two supports, projects or screens could
 * each count is noticed. Except for the last, the tests set up a company of their own, enter
 * records through the router as its owner and read the messages that come back; the last calls
 * `repeatedInvoices` directly. Many steps build on earlier ones: a record is saved, the warnings
 * are read, the record is changed and they are read again, so the order of calls matters. Amounts
 * are in minor units, so 180_000_00 stands for 180.000,00 ₺.
 */
import { expect, test } from 'vitest';
import { testCore } from '../testing/test-core.ts';
import { researchProject } from '../testing/test-research.ts';
import { repeatedInvoices } from './uses.ts';

/**
 * The clock stands at 20 March 2026, so the January entries lie in the past and 2025 is a finished
 * year. `research` binds the company, which puts the projects of a test under one owner.
 */
async function company() {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const research = (code: string) => researchProject(core.database.db, companyId, code);
  return { owner, companyId, research };
}

test('an expense that one support pays in full can’t be claimed from another', async () => {
  const { owner, companyId, research } = await company();
  const { project, expense, grant } = research('P-1');
  const { id: expenseId } = expense(180_000_00, { documentNo: 'F-1' });
  // The same invoice in a second project, written differently: neither the case nor the space in
  // place of the hyphen may hide it, as the P-2 warning below shows.
  research('P-2').expense(180_000_00, { documentNo: 'f 1' });
  // The grant takes the whole cost, so whatever a claim asks for on top is surplus.
  grant(expenseId, 180_000_00, { title: 'KOSGEB hibesi' });
  const file = await owner.call('tkd.dosyaKaydet', {
    companyId,
    projectId: project.id,
    stage: 'yurutme',
    contractNo: '1',
  });
  const claim = await owner.call('tkd.talepKaydet', { companyId, fileId: file.id, claimNo: '1' });
  const line = { companyId, claimId: claim.id, expenseClass: 'Hizmet', expenseId, amountMinor: 180_000_00 };
  const saved = await owner.call('tkd.talepSatiriKaydet', line);
  // Asks two screens for the same conflict: the claim's own issue in the file, then the blocking
  // issue among the allocations. Null means that the screen has nothing to tell.
  const told = async () => {
    const { claims } = await owner.call('tkd.dosyaDetay', { companyId, fileId: file.id });
    const { issues } = await owner.call('destek.tahsisler', { companyId, withIssues: true });
    return [
      claims[0]?.issues.find(({ code }) => code === 'baska_destek')?.message ?? null,
      issues.find(({ severity }) => severity === 'engel')?.message ?? null,
    ];
  };
  // Granted 180.000,00 and claimed 180.000,00 make 360.000,00 against a cost of 180.000,00, which
  // leaves exactly the surplus named here.
  expect(await told()).toEqual([
    expect.stringContaining('"KOSGEB hibesi"'),
    expect.stringContaining('180.000,00 ₺ fazla'),
  ]);
  const { claims, attention } = await owner.call('tkd.dosyaDetay', { companyId, fileId: file.id });
  expect(claims[0]?.issues.find(({ code }) => code === 'fatura_tekrari')?.message).toContain('P-2 projesi');
  expect(attention).toContainEqual(expect.stringMatching(/uyarı var.*P-2 projesi/));
  // What the institution refused is nobody's any more.
  await owner.call('tkd.talepSatiriKaydet', { ...saved, reviewOutcome: 'ret' });
  // With the refused line asking for nothing, the grant alone remains, and it equals the cost.
  expect(await told()).toEqual([null, null]);

  // The file's own support record and its claims are one support.
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId: file.id });
  const other = expense(50_000_00);
  const whole = { companyId, amountMinor: 50_000_00 };
  // A new line, as `line` carries no id; the later spreads replace its amount and its expense.
  await owner.call('tkd.talepSatiriKaydet', { ...line, ...whole, expenseId: other.id });
  await owner.call('destek.tahsisKaydet', { ...whole, supportId, sourceKind: 'gider', sourceId: other.id });
  // `usesOfExpenses` files a claim under its file's support record once there is one, so claim and
  // allocation meet in a single use. Taken as two supports they would come to 100.000,00 against a
  // cost of 50.000,00.
  expect(await told()).toEqual([null, null]);
});

// The other record is held against 240,00. With 160,00 the difference of 80,00 is half of the
// smaller amount and no VAT, so the two pass as parts. 288,00 exceeds 240,00 by 48,00, which is
// 20% VAT, so both may be the whole invoice.
test.each([
  ['the rest of it', 160_00, false],
  ['all of it', 240_00, true],
  ['all of it with its VAT', 288_00, true],
])('an invoice’s record beside one with %s', async (_, other, isAsked) => {
  const { owner, companyId, research } = await company();
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  // Both projects are linked to the deduction in the same way, which leaves the amount as the only
  // thing that differs between the cases.
  for (const [code, amount] of Object.entries({ 'P-1': 240_00, 'P-2': other })) {
    const { project, expense } = research(code);
    expense(amount, { documentNo: 'F-1' });
    await owner.call('argeInd.projeBagiKaydet', { companyId, projectId: project.id, ...path });
  }
  const asked = { companyId, year: 2025, kind: 'arge' } as const;
  const { attention } = await owner.call('argeInd.harcama', asked);
  expect(attention.some((text) => text.includes('aynı numaralı'))).toBe(isAsked);
});

test('a person’s day is one, whichever project or screen its hours come from', async () => {
  const { owner, companyId, research } = await company();
  const [first, second] = [research('P-1').project, research('P-2').project];
  const work = (projectId: string, minutes: number, values: object = {}) =>
    owner.call('destek.zamanKaydet', {
      companyId,
      projectId,
      personRef: 'M-12',
      workDate: '2026-01-12',
      minutes,
      costMinor: 900_00,
      ...values,
    });
  const long = await work(first.id, 1_200);
  // The lower-case code is still the same person. Together the entries would make 2,400 minutes,
  // more than a day has, and the refusal names the project that already holds the time.
  await expect(work(second.id, 1_200, { personRef: 'm-12' })).rejects.toThrow('P-1 1200 dakika');
  // 1,200 and 240 make 1,440 minutes, exactly a full day, which is still accepted.
  await work(second.id, 240);
  // Given the id and version, this shortens the first entry instead of adding one, so the day now
  // holds 480 and 240 minutes.
  await work(first.id, 480, { id: long.id, version: 1 });
  const person = { companyId, personRef: 'M-12', pathway: '5746', dailyNormalMinutes: 480 } as const;
  const { id: personnelId } = await owner.call('argeBordro.personelKaydet', person);
  const day = { companyId, personnelId, projectId: second.id, category: 'merkez_ici', minutes: 480 } as const;
  // The payroll screen must see hours that were entered on the project screen, so its refusal
  // cites them.
  await expect(owner.call('argeBordro.gunKaydet', { ...day, workDate: '2026-01-12' })).rejects.toThrow(
    'P-2 240 dakika',
  );
  // The day's entry in the project is the same time, and takes its cost.
  await owner.call('argeBordro.gunKaydet', { ...day, workDate: '2026-01-13' });
  const { items } = await owner.call('destek.zamanlar', { companyId, projectId: second.id });
  const mirrored = items.find(({ workDate }) => workDate === '2026-01-13');
  if (!mirrored) throw new Error('The day has its entry.');
  // Saving the mirrored entry with a cost has to pass: `timesOfPerson` leaves out an entry that a
  // staff day points to, so its 480 minutes don't stand against themselves.
  await owner.call('destek.zamanKaydet', { ...mirrored, costMinor: 500_00 });
  // The staff day already fills the 480 normal minutes, so even one minute in another project is
  // refused.
  await expect(work(first.id, 1, { workDate: '2026-01-13' })).rejects.toThrow('480 dakikadır');
});

test('wages that two supports take, one as an expense and one as time, are named', async () => {
  const { owner, companyId, research } = await company();
  const { project, expense, grant } = research('P-1');
  // Booked on the last day of the month in which the work below was done, so this expense bears
  // the cost of that time.
  const wages = expense(600_000_00, { kind: 'personel', expenseDate: '2026-01-31' });
  grant(wages.id, 600_000_00, { title: 'Ücret hibesi' });
  const worked = { companyId, projectId: project.id, personRef: 'M-1', workDate: '2026-01-12', minutes: 480 };
  const time = await owner.call('destek.zamanKaydet', { ...worked, costMinor: 90_000_00 });
  const values = { title: 'Zaman hibesi', benefitKind: 'hibe', decision: 'onaylandi' } as const;
  const { id: supportId } = await owner.call('destek.destekKaydet', { companyId, ...values });
  const share = { companyId, supportId, sourceKind: 'zaman', sourceId: time.id } as const;
  await owner.call('destek.tahsisKaydet', { ...share, amountMinor: 90_000_00 });
  const { issues } = await owner.call('destek.tahsisler', { companyId, withIssues: true });
  // The expense gives 600.000,00 to one support and the time 90.000,00 to another, while the wages
  // cost 600.000,00 in all: 90.000,00 too much. The order of the two messages is part of the
  // check.
  expect(issues.map(({ message }) => message)).toEqual([
    expect.stringMatching(/Personel ücretleri: P-1.*90\.000,00 ₺ fazla/),
    expect.stringContaining('"Ücret hibesi" ve "Zaman hibesi"'),
  ]);
});

test('an invoice that two projects hold can’t be paid by the supports of both', async () => {
  const { owner, companyId, research } = await company();
  const [first, second] = [research('P-1'), research('P-2')];
  const invoice = { documentNo: 'F-1' };
  // Equal in amount to the shared invoice but with another number, so support for it mustn't raise
  // a warning.
  const share = second.expense(100_000_00, { documentNo: 'F-2' });
  first.grant(first.expense(100_000_00, invoice).id, 60_000_00, { title: '1501' });
  const told = async () =>
    (await owner.call('destek.tahsisler', { companyId })).issues.map(({ message }) => message);
  second.grant(share.id, 75_000_00, { title: 'Ar-Ge Ür-Ge' });
  expect(await told()).toEqual([]);
  const copy = second.expense(100_000_00, invoice);
  second.grant(copy.id, 75_000_00, { title: 'Ar-Ge Ür-Ge' });
  // 60.000,00 and 75.000,00 are taken from one invoice of 100.000,00, which is 35.000,00 too much,
  // although each support alone stays below its own record's amount.
  expect(await told()).toEqual([
    expect.stringMatching(/P-1 ve P-2 projelerinde yazılı aynı fatura.*35\.000,00 ₺ fazla/),
    expect.stringContaining('"1501" ve "Ar-Ge Ür-Ge"'),
  ]);
  // An invoice of twice the amount that they share.
  await owner.call('destek.giderKaydet', { ...copy, documentNo: 'F-1/2' });
  // The slash makes `F-1/2` another number than `F-1`, and each project again takes less than its
  // own record costs.
  expect(await told()).toEqual([]);
});

test('research deducts of a company’s cost only what a technopark’s exemption leaves', async () => {
  const { owner, companyId, research } = await company();
  const { project, expense } = research('P-1');
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, projectId: project.id, ...path });
  // Spread into both the expense and the technopark's pool line, because `zoneShares` recognises
  // an invoice by its number together with its amount; a change in only one of them would break
  // the link.
  const rent = { documentNo: 'KRA-1', amountMinor: 600_00 };
  const { id: expenseId } = expense(rent.amountMinor, { ...rent, kind: 'genel_gider' });
  const days = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };
  const { id: calculationId } = await owner.call('teknokent.hesapKaydet', {
    companyId,
    title: '2025',
    ...days,
  });
  // The key of 60 to 100 gives the exempt activity 360,00 of the rent, so 40% is left for the
  // research deduction.
  await owner.call('teknokent.havuzKaydet', {
    companyId,
    calculationId,
    ...rent,
    description: 'Kira',
    costClass: 'ortak_gider',
    treatment: 'ortak',
    keyKind: 'alan',
    keyNumerator: '60',
    keyDenominator: '100',
    keyRationale: 'Kullanılan alana göre',
  });
  const counted = { companyId, expenseId, expenseClass: 'genel_gider', deductionBasis: 'esas' } as const;
  const base = async () =>
    (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).summary.base;
  const saved = await owner.call('argeInd.giderSinifiKaydet', { ...counted, projectSharePercent: '60' });
  // 60% in the technopark and 60% here make 120% of one invoice, so no base is given, only a note
  // with the total.
  expect(await base()).toMatchObject({ value: null, note: expect.stringContaining('toplam %120,0') });
  await owner.call('argeInd.giderSinifiKaydet', { ...saved, projectSharePercent: '40' });
  // 60% and 40% use up the invoice exactly: 40% of 600,00 is 240, and the figure is certain.
  expect(await base()).toMatchObject({ value: '240', status: 'kesin' });
});

test('one invoice in two export files or in two certificates’ lists is named', async () => {
  const { owner, companyId } = await company();
  for (const label of ['Fuar 2025', 'Fuar 2026']) {
    const kind = { scheme: 'fuar', regime: 'mal' } as const;
    const { id: supportId } = await owner.call('ihrac.destekKaydet', { companyId, label, ...kind });
    const used = { companyId, supportId, usedOn: '2026-01-05', amountMinor: 50_000_00 };
    await owner.call('ihrac.kullanimKaydet', { ...used, documentRef: 'FR-9' });
  }
  const { attention } = await owner.call('ihrac.destekler', { companyId });
  // Each of the two supports gets its own warning about the other, hence two texts for one
  // document.
  expect(attention.filter((text) => text.includes('FR-9'))).toHaveLength(2);

  for (const certificateNo of ['11', '12']) {
    const rates = { investmentMinor: 9_000_000_00, contributionRate: '0.3', discountRate: '0.6' };
    const certificate = { companyId, certificateNo, ...rates, issueDate: '2025-08-01' };
    const { id: certificateId } = await owner.call('tesvik.certificateAdd', certificate);
    const machine = { companyId, certificateId, origin: 'yerli', description: 'Pres' } as const;
    const invoice = { invoiceNo: 'M 7', invoiceDate: '2026-01-05', amountMinor: 700_000_00 };
    await owner.call('tesvikYasam.machineSave', { ...machine, ...invoice });
    // Read within the loop, right after each save: certificate 11 is asked while it alone holds
    // the invoice and has nothing to tell, and 12 then finds the copy under 11.
    const { risks } = await owner.call('tesvikYasam.detail', { companyId, certificateId });
    const copied = risks.find(({ code }) => code === 'fatura_tekrari')?.message;
    if (certificateNo === '12') expect(copied).toContain('11 numaralı teşvik belgesi');
    else expect(copied).toBeUndefined();
  }
});

// The columns are the number, whether it is a wage, the second line's project and the expected
// answer. Across projects an invoice is a repeat, but a payroll is taken as each project's own
// part. Within one project the same description makes it a repeat. `Dekont` has no digit, so it
// identifies no paper and gives null.
test.each([
  ['an invoice of two projects', 'F-1', false, 'P-2', 'F-1'],
  ['two projects’ parts of a payroll', 'Bordro 2025/3', true, 'P-2', null],
  ['wages that one project has twice', 'Bordro 2025/3', true, 'P-1', 'Bordro 2025/3'],
  ['what bank receipts prove', 'Dekont', false, 'P-1', null],
])('a number tells whether a cost stands twice: %s', (_, documentNo, isWage, projectId, told) => {
  // Day, description and amount stay equal, so only the number, the wage flag and the project
  // decide.
  const line = { documentNo, isWage, day: '2025-03-31', description: 'Mart', amountMinor: 150_000_00 };
  const repeats = repeatedInvoices();
  // The reader remembers the lines it was given, so order counts: the first finds nothing before
  // it and gives null, the second is judged against the first.
  expect([repeats({ ...line, projectId: 'P-1' }), repeats({ ...line, projectId })]).toEqual([null, told]);
});

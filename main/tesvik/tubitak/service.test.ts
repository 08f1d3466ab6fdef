/*
 * Runs the TÜBİTAK files through the calls that a signed-in owner makes, against a test core with
 * a set clock. Each test starts from support, which creates a company, a programme with its call
 * and two rate tiers, and the helpers that open files and read them back. From there the tests
 * follow a file into the cash plan, the alerts, the report, the support record and the deduction
 * base. Records carry versions that the tests count by hand, so a step put in between can shift
 * the numbers in the steps after it.
 */
import { expect, test } from 'vitest';
import type { InputOf } from '#shared/contracts/define.ts';
import type { tkdDosyaKaydet } from '#shared/contracts/tesvik/tubitak/files.ts';
import type { tkdOdemeKaydet } from '#shared/contracts/tesvik/tubitak/records.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '#shared/tesvik/dosya/report-code.ts';
import type { TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { findById } from '../../db/history/save.ts';
import { cashflowItems, destekSupports } from '../../db/schema/index.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { researchProject } from '../../testing/test-research.ts';

const reason = 'Kurum yazısı geldi';

/** A programme that supports the first two projects of a company with 75 % and the next with 60 %. */
async function support() {
  // Today is 2026-03-20 for all that follows. The days in the tests are chosen around it: what is
  // overdue, what falls due soon and what can't have been paid yet.
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z' });
  const { db } = core.database;
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const program = await owner.call('destek.programKaydet', {
    code: '1501',
    name: 'Sanayi Ar-Ge',
    institution: 'TÜBİTAK',
  });
  // The expense types become the list of valid classes. Lines for "Malzeme" pass, and "Seyahat" is
  // refused in a later test.
  const { id: versionId } = await owner.call('destek.surumKaydet', {
    programId: program.id,
    versionLabel: '2025',
    callNo: '2025/1',
    officialUrl: 'https://example.org',
    documentVersion: '1',
    documentHash: 'ab'.repeat(32),
    checkedOn: '2026-01-10',
    expenseTypes: 'Personel; Malzeme',
    verification: 'dogrulandi',
  });
  const { id: callId } = await owner.call('destek.cagriKaydet', {
    programId: program.id,
    versionId,
    title: 'Birinci çağrı',
    callStatus: 'acik',
    opensOn: '2025-01-01',
  });
  const source = { sourceRef: 'Esaslar md. 9', verification: 'dogrulandi' } as const;
  await owner.call('destekKatalog.ekKaydet', {
    target: 'kademe',
    versionId,
    ...source,
    documentVersion: '3',
    accessedOn: '2026-01-09',
  });
  const tier = { target: 'kademe-satiri', versionId } as const;
  // This tier holds for the first project alone, with 75 % and a cap of 600.000,00 ₺.
  await owner.call('destekKatalog.ekKaydet', {
    ...tier,
    tierNo: 1,
    fromCount: 1,
    toCount: 1,
    rateText: '0.75',
    capMinor: 600_000_00,
  });
  // Without a toCount the tier is open at its end, so from the second project on the rate is 60 %.
  // It has no cap.
  await owner.call('destekKatalog.ekKaydet', { ...tier, tierNo: 2, fromCount: 2, rateText: '0.6' });
  const programme = { programId: program.id, versionId, callId };
  // Creates the project at once but hands the save back as a promise. A test can thus await the
  // saved file, send the same input again as a correction, or just use the expenses of the
  // project.
  const file = (code: string, values: Partial<InputOf<typeof tkdDosyaKaydet>> = {}) => {
    const { project, expense } = researchProject(db, companyId, code);
    const input = { companyId, projectId: project.id, ...programme, ...values };
    return { project, expense, input, saved: owner.call('tkd.dosyaKaydet', input) };
  };
  const detail = (fileId: string) => owner.call('tkd.dosyaDetay', { companyId, fileId });
  // The version is the one the record has by then; a change that goes through raises it by one.
  const setStatus = (target: TkdTarget, id: string, version: number, status: 'aktif' | 'arsiv') =>
    owner.call('tkd.durumDegistir', { companyId, target, id, version, status, reason });
  return { core, db, owner, companyId, versionId, programme, file, detail, setStatus };
}

/**
 * The day doubles as the contract number, which just has to be there.
 */
const contracted = (contractDate: string) =>
  ({ stage: 'sozlesme', contractDate, contractNo: contractDate }) as const;

test('a contract freezes the rate of its own place among the company’s projects, once', async () => {
  const { owner, companyId, file, detail } = await support();
  // Takes a saved row as it is, so the version in it has to be the current one.
  const freeze = ({ id, version }: { id: string; version: number }) =>
    owner.call('tkd.oranDondur', { companyId, id, version, reason });
  // Entered in the wrong order: the second contract stands first in the list.
  const second = await file('P-2', contracted('2026-02-02')).saved;
  const first = await file('P-1', contracted('2025-09-01')).saved;
  const sameDay = await file('P-3', contracted('2026-02-02')).saved;
  const applying = await file('P-4').saved;
  // P-1 was entered after P-2, but its contract is the oldest. It therefore counts as the first
  // project and gets the 75 % tier with its cap.
  expect(await freeze(first)).toMatchObject({
    frozenRateText: '0.750000',
    frozenCapMinor: 600_000_00,
    frozenOrdinal: 1,
    frozenOrigin: 'katalog_kademe',
    frozenOn: '2026-03-20',
  });
  expect(await freeze(second)).toMatchObject({ frozenRateText: '0.600000', frozenOrdinal: 2 });
  // Has the same contract day as P-2 and is shown in third place, behind it.
  expect((await detail(sameDay.id)).tier).toMatchObject({ ordinal: 3, ruleLabel: '2025' });
  await expect(freeze(applying)).rejects.toThrow('yalnız sözleşme aşamasında');
  // Version 2 is the current one after the first freeze, so the refusal is about the frozen rate
  // and not about a stale version.
  await expect(freeze({ ...first, version: 2 })).rejects.toThrow('zaten dondurulmuş');

  // At the contract stage, but without the day that would give it a place in the order.
  const undated = await file('P-5', { stage: 'sozlesme' }).saved;
  // A doubtful project stays within the tier, which is good for an estimate and no more.
  expect((await detail(applying.id)).rate).toMatchObject({ origin: 'katalog_kademe', rateText: '0.600000' });
  // P-3 shares its day with P-2, and P-5 has no day at all. The place of P-3 isn't certain enough
  // to be fixed for good.
  await expect(freeze(sameDay)).rejects.toThrow('kademesi kesin değil');
  await expect(freeze(undated)).rejects.toThrow('Önce sözleşme tarihini girin');
  // A rate from the decision letter needs no place among the projects. It can be frozen though the
  // contract day is still missing, keeps its text "0.4" and leaves the ordinal null.
  const decided = await owner.call('tkd.dosyaKaydet', { ...undated, decisionRateText: '0.4' });
  expect(await freeze(decided)).toMatchObject({
    frozenRateText: '0.4',
    frozenOrigin: 'karar',
    frozenOrdinal: null,
  });
});

test('a frozen rate says so once an older contract shows that the project wasn’t the company’s first', async () => {
  const { owner, companyId, file, detail } = await support();
  const own = await file('P-2', contracted('2026-02-02')).saved;
  // At this moment P-2 is the only contract, so it is frozen as the first project with 75 %.
  const frozen = { companyId, id: own.id, version: own.version, reason };
  const { version } = await owner.call('tkd.oranDondur', frozen);
  const told = async () => (await detail(own.id)).attention.filter((text) => text.includes('dondurulmuştu'));
  // A later contract doesn't touch the place of P-2, so nothing is said.
  await file('P-3', contracted('2026-03-03')).saved;
  expect(await told()).toEqual([]);
  // The older contract makes P-2 the second project, for which the tiers give 60 %. The message
  // names both places and both rates.
  await file('P-1', contracted('2025-09-01')).saved;
  expect(await told()).toEqual([expect.stringMatching(/%75.* 1\. projesi .* 2\. projesidir .*%60/)]);
  // The saved row is from before the freeze, so its version is replaced by the one that the freeze
  // returned. Once the decision itself says 60 %, the warning has no ground any more.
  await owner.call('tkd.dosyaKaydet', { ...own, version, decisionRateText: '0.6' });
  expect(await told()).toEqual([]);
});

test('payments enter the cash plan once, and their items follow them', async () => {
  const { core, db, owner, companyId, file, setStatus, detail } = await support();
  // This file has a decisionRef, and its planned advance is expected as "kesin". The file of the
  // next test has none and starts with "olasi".
  const { id: fileId } = await file('P-1', { ...contracted('2026-02-02'), decisionRef: 'K-7' }).saved;
  // Adds an advance of 120.000,00 ₺ due in May unless told otherwise. With an id it corrects, and
  // what isn't named falls back to these defaults, the due day included.
  const save = (values: Partial<InputOf<typeof tkdOdemeKaydet>>) =>
    owner.call('tkd.odemeKaydet', {
      companyId,
      fileId,
      kind: 'avans',
      label: 'Ön ödeme',
      amountMinor: 120_000_00,
      dueOn: '2026-05-04',
      ...values,
    });
  const transfer = () => owner.call('tkd.nakitPlaninaAktar', { companyId, fileId });
  const advance = await save({});
  await save({ kind: 'iade', label: 'Fazla ödeme', amountMinor: 3_500_00, dueOn: '2026-06-01' });
  // Setting off an advance moves no money, so the payment gets "nakitsiz" by itself and can't be
  // entered as incoming.
  expect(await save({ kind: 'avans_mahsubu', label: 'Mahsup' })).toMatchObject({ direction: 'nakitsiz' });
  await expect(save({ kind: 'avans_mahsubu', direction: 'giris' })).rejects.toThrow('bu yönde olamaz');
  // Plain objects inherit a member of this name, so a careless lookup by kind would find
  // something.
  await expect(save({ kind: 'toString' })).rejects.toThrow('tanınmıyor');
  // The advance and the refund become items; the set-off is reported as skipped. A second run
  // finds both already linked and creates nothing.
  expect(await transfer()).toMatchObject({ created: 2, skipped: [expect.stringContaining('Mahsup: ')] });
  expect((await transfer()).created).toBe(0);

  const { payments } = await detail(fileId);
  const linked = payments.find(({ id }) => id === advance.id);
  // Reads the item anew at each call, so the expectations below see what the last step has left.
  const item = () => findById({ db }, cashflowItems, linked?.cashflowItemId ?? '');
  expect(item()).toMatchObject({
    kind: 'tahsilat',
    amountMinor: 120_000_00,
    dueDate: '2026-05-04',
    probability: 'kesin',
    counterparty: 'TÜBİTAK',
    title: 'Avans · Ön ödeme',
    status: 'bekliyor',
  });
  const own = { id: advance.id };
  // Version 2, because the transfer has linked the payment to its item and so changed the row.
  await save({ ...own, version: 2, amountMinor: 90_000_00, dueOn: '2026-07-01' });
  expect(item()).toMatchObject({ amountMinor: 90_000_00, dueDate: '2026-07-01', status: 'bekliyor' });
  // Archiving the payment cancels its item, and activating it opens the item again.
  await setStatus('odeme', advance.id, 3, 'arsiv');
  expect(item()?.status).toBe('iptal');
  await setStatus('odeme', advance.id, 4, 'aktif');
  expect(item()?.status).toBe('bekliyor');
  await save({ ...own, version: 5, state: 'iptal' });
  expect(item()?.status).toBe('iptal');
  // No state is sent, and the cancelled payment is awaited again. The due day falls back to
  // 2026-05-04, which matters once May is closed.
  await save({ ...own, version: 6, amountMinor: 88_000_00 });
  expect(item()).toMatchObject({ status: 'bekliyor', amountMinor: 88_000_00 });
  // Changed in the cash plan alone: the item now has 80.000,00 while the payment keeps 88.000,00.
  const planned = item();
  // Less came than was expected.
  if (planned) await owner.call('cashflowItems.update', { ...planned, amountMinor: 80_000_00 });
  // Settles or reopens the item in the cash plan and returns what the file then shows of the
  // payment.
  const book = async (status: 'gerceklesti' | 'bekliyor') => {
    const { id = '', version = 0 } = item() ?? {};
    await owner.call('cashflowItems.setStatus', { companyId, id, version, status, reason: 'Banka' });
    const shown = (await detail(fileId)).payments.find((payment) => payment.id === advance.id);
    return [shown?.state, shown?.amountMinor];
  };
  // The two calls run in order. While the item is settled the file shows the 80.000,00 that came;
  // once it is open again, the payment's own 88.000,00 returns.
  expect([await book('gerceklesti'), await book('bekliyor')]).toEqual([
    ['gerceklesti', 80_000_00],
    ['beklenen', 88_000_00],
  ]);
  // Still version 7, since the bookings changed the item and not the payment.
  const august = { ...own, version: 7, amountMinor: 88_000_00, dueOn: '2026-08-03' };
  await owner.call('periods.closeMonth', { companyId, month: '2026-05', reason: 'Ay kapandı' });
  // The item is due on 2026-05-04, in the month just closed, so it can't be moved to August.
  await expect(save(august)).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // What came is what the plan has received, also once it is corrected.
  const came = {
    ...own,
    version: 7,
    state: 'gerceklesti',
    amountMinor: 85_000_00,
    paidOn: '2026-07-03',
  } as const;
  // For the clock it is still March, so a payment on 2026-07-03 lies ahead. The same input passes
  // once the clock stands at 2026-07-06.
  await expect(save(came)).rejects.toThrow('bugünden sonra olamaz');
  core.setNow('2026-07-06T09:00:00.000Z');
  await save(came);
  // The item is settled with the amount and day of the payment, no longer with the 80.000,00 from
  // the plan.
  expect(item()).toMatchObject({ status: 'gerceklesti', amountMinor: 85_000_00, settledOn: '2026-07-03' });
  // Correcting a payment that has come carries its new amount and day over to the settled item.
  await save({ ...own, version: 8, state: 'gerceklesti', amountMinor: 84_000_00, paidOn: '2026-07-04' });
  expect(item()).toMatchObject({ status: 'gerceklesti', amountMinor: 84_000_00, settledOn: '2026-07-04' });
  // It was another project's money.
  await save({ ...own, version: 9, state: 'iptal' });
  // With the cancellation the day of settlement has to go too.
  expect(item()).toMatchObject({ status: 'iptal', settledOn: null });
});

test('planned collections follow the decision on their claim and the end of their contract', async () => {
  const { core, db, owner, companyId, file, detail, setStatus } = await support();
  const { project, saved, input } = file('P-1', contracted('2026-02-02'));
  const { id: fileId } = await saved;
  const claim = await owner.call('tkd.talepKaydet', { companyId, fileId, claimNo: 'T-1' });
  const payment = { companyId, fileId, claimId: claim.id, kind: 'donem_odemesi', label: 'Dönem' };
  await owner.call('tkd.odemeKaydet', { ...payment, amountMinor: 70_000_00, dueOn: '2026-06-01' });
  await owner.call('tkd.nakitPlaninaAktar', { companyId, fileId });
  // Kept from here on, so that the same item is watched through all changes of claim and file.
  const itemId = (await detail(fileId)).payments[0]?.cashflowItemId ?? '';
  const item = () => {
    const { status, probability } = findById({ db }, cashflowItems, itemId) ?? {};
    return `${status} ${probability}`;
  };
  // Neither the file nor the claim has a decision yet, so the collection is merely possible.
  expect(item()).toBe('bekliyor olasi');
  await owner.call('tkd.talepKaydet', { ...claim, decisionRef: 'K-9' });
  expect(item()).toBe('bekliyor kesin');
  // With its claim archived, the decision no longer backs the collection. The item stays open but
  // is "olasi" again.
  await setStatus('talep', claim.id, 2, 'arsiv');
  expect(item()).toBe('bekliyor olasi');
  // Writes the support record from the file. The first run also raises the version of the file to
  // 2.
  const sync = () => owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  await sync();
  const stillAwaited = 'Dosya hâlâ 70.000,00 ₺ tahsilat bekliyor: Dönem.';
  // The project is cancelled while its file still stands at the contract stage, so the 70.000,00 ₺
  // is still awaited and the file points that out.
  await owner.call('destek.projeKaydet', { ...project, phase: 'iptal_edildi' });
  expect((await detail(fileId)).attention.join()).toContain(stillAwaited);
  // Ending the file is what cancels the planned collection; the complaint about it goes as well.
  await owner.call('tkd.dosyaKaydet', { ...input, id: fileId, version: 2, stage: 'sonlandirildi' });
  expect((await detail(fileId)).attention.join()).not.toContain(stillAwaited);
  expect(item()).toBe('iptal olasi');
  expect((await owner.call('genelbakis.ozet', { companyId })).tesvik.counts).toEqual([]);
  // The support record is still that of a running grant until it is brought in line with the ended
  // file.
  const stillGranted = 'dosyada "geri alındı" yazıyor';
  expect((await detail(fileId)).attention.join()).toContain(stillGranted);
  // Leaves the file at version 3, with which it is saved again further down.
  await sync();
  expect((await detail(fileId)).attention.join()).not.toContain(stillGranted);

  // Nothing more comes from it, but what it paid too much goes back.
  const overdue = { companyId, fileId, amountMinor: 1_00, dueOn: '2026-03-02' };
  // Both payments were due on 2026-03-02 and are late by now. On an ended file the collection
  // isn't missed any more, while the refund is still owed and raises the one critical alert.
  await owner.call('tkd.odemeKaydet', { ...overdue, kind: 'donem_odemesi', label: 'Son dönem' });
  await owner.call('tkd.odemeKaydet', { ...overdue, kind: 'iade', label: 'Fazla ödeme' });
  await core.yonetim.alerts.scan();
  expect(listUnresolvedAlerts(db, ['destek_dosyasi'])).toMatchObject([
    { severity: 'kritik', title: expect.stringContaining('Fazla ödeme gecikti') },
  ]);
  // The attention list of the file must draw the same line as the alerts.
  const late = (await detail(fileId)).attention.filter((text) => text.includes('gün geçti'));
  expect(late).toEqual([expect.stringContaining('Fazla ödeme')]);
  // Of the advance of 150.001,00 ₺, a refund of 1,00 ₺ is already entered, which leaves 150.000,00
  // ₺ to give back.
  const advance = { kind: 'avans', label: 'Avans', amountMinor: 150_001_00, state: 'gerceklesti' } as const;
  await owner.call('tkd.odemeKaydet', { companyId, fileId, paidOn: '2026-01-05', ...advance });
  await core.yonetim.alerts.scan();
  const owed = '150.000,00 ₺';
  expect(
    listUnresolvedAlerts(db, ['destek_dosyasi'])
      .map(({ title }) => title)
      .join(),
  ).toContain(owed);
  expect((await detail(fileId)).attention.join()).toContain(owed);
  // The input of the first save has the contract stage, so this reopens the file and its planned
  // collection returns.
  await owner.call('tkd.dosyaKaydet', { ...input, id: fileId, version: 3 });
  expect(item()).toBe('bekliyor olasi');

  // Archiving the file cancels its open items, and activating it brings them back, as the change
  // of stage did.
  await setStatus('dosya', fileId, 4, 'arsiv');
  expect(item()).toBe('iptal olasi');
  await setStatus('dosya', fileId, 5, 'aktif');
  expect(item()).toBe('bekliyor olasi');

  // What somebody has given up in the cash plan doesn't come back with the file.
  const version = findById({ db }, cashflowItems, itemId)?.version ?? 0;
  // The version is read just before, since the changes above have altered the item several times.
  await owner.call('cashflowItems.setStatus', { companyId, id: itemId, version, status: 'iptal', reason });
  // The item was given up by hand beforehand, so archiving and activating the file must leave it
  // cancelled.
  await setStatus('dosya', fileId, 6, 'arsiv');
  await setStatus('dosya', fileId, 7, 'aktif');
  expect(item()).toBe('iptal olasi');
});

test('of a claim that was paid in part the rest is missed until it is expected, set off or given up', async () => {
  const { owner, companyId, file, detail } = await support();
  const { id: fileId } = await file('P-1', contracted('2026-02-02')).saved;
  const decided = { claimNo: 'T-1', claimStatus: 'karar_verildi', decisionRef: 'K-9' } as const;
  // 800.000,00 ₺ is granted by the decision; the payments below are counted against it.
  const claim = await owner.call('tkd.talepKaydet', {
    companyId,
    fileId,
    ...decided,
    entitledMinor: 800_000_00,
  });
  const pay = (kind: string, amountMinor: number, values: object = {}) =>
    owner.call('tkd.odemeKaydet', { companyId, fileId, kind, label: kind, amountMinor, ...values });
  const missed = async () =>
    (await detail(fileId)).attention.find((text) => text.includes('ne de bekleniyor'));
  // As long as nothing at all has come, the claim doesn't count as paid in part.
  expect(await missed()).toBeUndefined();
  const came = { claimId: claim.id, state: 'gerceklesti', paidOn: '2026-03-19' };
  // 500.000,00 of the 800.000,00 has come and nothing further is expected, so 300.000,00 is
  // missed.
  await pay('donem_odemesi', 500_000_00, came);
  expect(await missed()).toContain('300.000,00 ₺ kısmı');
  // The set-off names no claim and still lowers the missing part, from 300.000,00 to 200.000,00.
  await pay('avans_mahsubu', 100_000_00, { state: 'gerceklesti', paidOn: '2026-03-19' });
  expect(await missed()).toContain('200.000,00 ₺ kısmı');
  // An expected payment covers the remaining 200.000,00 as well as a received one. Cancelling it
  // uncovers the same amount again.
  const rest = await pay('donem_odemesi', 200_000_00, { claimId: claim.id, dueOn: '2026-04-20' });
  expect(await missed()).toBeUndefined();
  await owner.call('tkd.odemeKaydet', { ...rest, state: 'iptal' });
  expect(await missed()).toContain('200.000,00 ₺ kısmı');
  // Marking the claim as paid gives the rest up. The claim is still at its first version, because
  // payments don't change it.
  await owner.call('tkd.talepKaydet', { ...claim, claimStatus: 'odendi' });
  expect(await missed()).toBeUndefined();
});

test('a claim’s expenses lead to the eight amounts and to the support record', async () => {
  const { db, owner, companyId, file, detail } = await support();
  const { saved, expense, input } = file('P-1', { ...contracted('2026-02-02'), decisionRateText: '0.5' });
  const { id: fileId } = await saved;
  const parent = { companyId, fileId };
  const budget = (revisionNo: number, budgetedMinor: number, boardAcceptedMinor?: number) =>
    owner.call('tkd.butceKaydet', {
      ...parent,
      revisionNo,
      expenseClass: 'Malzeme',
      budgetedMinor,
      boardAcceptedMinor,
    });
  await budget(0, 50_000_00);
  // The later revision replaces the earlier one in the amounts: 40.000,00 and 33.000,00 are
  // expected below, and the 50.000,00 is gone.
  await budget(1, 40_000_00, 33_000_00);
  // The other amount doesn't matter; class and revision together are taken.
  await expect(budget(1, 1)).rejects.toThrow('satır zaten var');
  const claim = await owner.call('tkd.talepKaydet', { ...parent, claimNo: 'T-1', entitledMinor: 4_200_00 });
  const bought = expense(9_000_00);
  // Asks for 8.800,00 of an expense of 9.000,00, of which 8.000,00 has been paid and 8.400,00
  // passed the review.
  const line = {
    companyId,
    claimId: claim.id,
    expenseId: bought.id,
    expenseClass: 'Malzeme',
    amountMinor: 8_800_00,
    paidMinor: 8_000_00,
    reviewedOkMinor: 8_400_00,
  };
  await owner.call('tkd.talepSatiriKaydet', line);
  await expect(owner.call('tkd.talepSatiriKaydet', { ...line, expenseClass: 'Seyahat' })).rejects.toThrow(
    'geçerli sınıflar: Personel; Malzeme.',
  );
  // Only the expense of the other project is needed, so the saving of its file isn't awaited.
  const stranger = file('P-9').expense(1_00);
  await expect(owner.call('tkd.talepSatiriKaydet', { ...line, expenseId: stranger.id })).rejects.toThrow(
    'bu projeye ait değil',
  );
  const before = await detail(fileId);
  // The order is part of the expectation, since the amounts are compared by place. Two of them
  // have nothing to show and stay null instead of turning into zero.
  expect(before.amounts.map(({ figure }) => figure.value)).toEqual([
    '40000',
    '33000',
    '8800',
    '8000',
    '8400',
    null,
    '4200',
    null,
  ]);
  // 33.000,00 accepted by the board at the decided rate of 0.5 gives 16.500,00, an estimate until
  // the file is completed.
  expect(before.expectedSupport).toMatchObject({ value: '16500', status: 'tahmini' });
  // 8.800,00 claimed less 8.000,00 paid.
  expect(before.claims[0]?.unpaidMinor).toBe(800_00);

  // The same expense again, for more than was left of it.
  await owner.call('tkd.talepSatiriKaydet', { ...line, amountMinor: 200_01, reviewedOkMinor: null });
  expect(
    (await detail(fileId)).claims[0]?.issues.filter(({ severity }) => severity === 'engel'),
  ).toHaveLength(2);

  // An expense can't be archived while a claim asks for it.
  const archived = {
    companyId,
    target: 'gider',
    id: bought.id,
    version: 1,
    status: 'arsiv',
    reason,
  } as const;
  await expect(owner.call('destek.durumDegistir', archived)).rejects.toThrow('TÜBİTAK talebinde isteniyor');

  // The estimate is printed with "~" and the granted amount without it.
  const text = await reportText(owner, TUBITAK_KOSGEB_REPORT_CODE, { sirket: companyId });
  for (const part of [
    'Destek karar yazısındaki oran ~16.500,00',
    'Hak edilen destek 4.200,00',
    'Sonraki adımlar',
  ])
    expect(text).toContain(part);

  const sync = () => owner.call('tkd.destekKaydiEsitle', parent);
  const { supportId } = await sync();
  // While the contract runs, the record holds the estimate of 16.500,00, although a claim already
  // has 4.200,00 granted.
  expect(findById({ db }, destekSupports, supportId)).toMatchObject({
    benefitKind: 'hibe',
    decision: 'onaylandi',
    amountState: 'on_hesap',
    amountMinor: 16_500_00,
    contractPhase: 'sozlesme',
  });
  await owner.call('tkd.dosyaKaydet', { ...input, id: fileId, version: 2, stage: 'tamamlandi' });
  // Completion replaces the estimate by what was really granted. The supportId stays the same, so
  // the record is updated and no second grant appears.
  expect(await sync()).toMatchObject({ supportId, amountState: 'kesin', amountMinor: 4_200_00 });
  // A file that has had a contract can't return to the application stage.
  await expect(
    owner.call('tkd.dosyaKaydet', { ...input, id: fileId, version: 3, stage: 'basvuru' }),
  ).rejects.toThrow('sözleşme öncesine alınamaz');

  // A refund that was really paid brings the extra row under the eight amounts of the report.
  const refund = { kind: 'iade', label: 'Fazla ödeme', amountMinor: 300_00 } as const;
  await owner.call('tkd.odemeKaydet', { ...parent, ...refund, state: 'gerceklesti', paidOn: '2026-03-05' });
  const report = await reportText(owner, TUBITAK_KOSGEB_REPORT_CODE, { sirket: companyId });
  expect(report).toContain('Kuruma iade edilen 300,00');
});

test('a period whose costs TÜBİTAK has decided about owes no report', async () => {
  const { core, db, owner, companyId, file, detail } = await support();
  const { id: fileId } = await file('P-1', contracted('2025-07-01')).saved;
  const parent = { companyId, fileId };
  // The report was due on 2026-03-02, before today, so the period starts out overdue.
  const days = { startOn: '2025-07-01', endOn: '2025-12-31', reportDueOn: '2026-03-02' };
  const { id: periodId } = await owner.call('tkd.donemKaydet', { ...parent, periodNo: 1, ...days });
  // Adds up the notes in the file and the open alerts, so both sources must agree: 2 means one of
  // each.
  const overdue = async () => {
    await core.yonetim.alerts.scan();
    const { attention } = await detail(fileId);
    return [
      ...attention.filter((text) => text.includes('rapor gönderilmemiş')),
      ...listUnresolvedAlerts(db, ['destek_dosyasi']),
    ].length;
  };
  const claim = { ...parent, periodId, claimNo: 'T-1' };
  // Sending the claim doesn't replace the report; it is still owed.
  const sent = await owner.call('tkd.talepKaydet', { ...claim, claimStatus: 'gonderildi' });
  expect(await overdue()).toBe(2);
  const { id, version } = sent;
  // The decision on the claim of this period settles it, and both the note and the alert
  // disappear.
  await owner.call('tkd.talepKaydet', { ...claim, id, version, claimStatus: 'karar_verildi' });
  expect(await overdue()).toBe(0);
});

test('a project has one active file, an archived file takes nothing, and a sent report stays sent', async () => {
  const { core, db, owner, companyId, programme, file, setStatus, detail } = await support();
  const alerts = async () => {
    await core.yonetim.alerts.scan();
    return listUnresolvedAlerts(db, ['destek_dosyasi']).map(({ title }) => title);
  };
  const { saved, input } = file('P-1');
  const { id: fileId } = await saved;
  const list = () => owner.call('tkd.dosyalar', { includeArchived: true });
  // The first file is still active, so the same project can't get another.
  await expect(owner.call('tkd.dosyaKaydet', input)).rejects.toThrow('zaten var');
  await expect(owner.call('tkd.talepKaydet', { companyId, fileId, claimNo: '1' })).rejects.toThrow(
    'yalnız sözleşmeli dosyaya',
  );
  const { callId } = programme;
  // Two days ahead, near enough for an alert while the file hasn't been submitted.
  const deadline = { target: 'son-tarih', callId, kind: 'basvuru', dueOn: '2026-03-22' } as const;
  await owner.call('destekKatalog.ekKaydet', deadline);
  expect(await alerts()).toEqual(['TÜBİTAK P-1: Başvuru için son tarih 22.03.2026']);
  // Entering the day of submission ends the alert for the application; the list further down no
  // longer has it.
  await owner.call('tkd.dosyaKaydet', { ...input, id: fileId, version: 1, submittedOn: '2026-03-20' });
  // Only the last day is known, so the period counts as 2026-02-28 alone. The next one starts on
  // that very day and is refused.
  const period = { companyId, fileId, periodNo: 1, endOn: '2026-02-28', reportDueOn: '2026-04-04' };
  const { id } = await owner.call('tkd.donemKaydet', period);
  const overlapping = { ...period, periodNo: 2, startOn: '2026-02-28', endOn: '2026-08-31' };
  await expect(owner.call('tkd.donemKaydet', overlapping)).rejects.toThrow('1. dönemle aynı günleri');
  const draft = (version: number) => owner.call('tkd.taslakHazirla', { companyId, id, version });
  expect(await draft(1)).toMatchObject({ reportStatus: 'taslak', draftGeneratedOn: '2026-03-20' });
  // The draft doesn't settle the report: its deadline is fifteen days off and still alerts.
  expect(await alerts()).toEqual(['TÜBİTAK P-1: 1. dönem raporunun son tarihi 04.04.2026']);
  const sent = { ...period, id, version: 2, reportStatus: 'gonderildi' } as const;
  // A report can't be called sent without its day and reference; both gaps are reported together.
  await expect(owner.call('tkd.donemKaydet', sent)).rejects.toMatchObject({
    details: { issues: [{ path: 'submittedOn' }, { path: 'submissionRef' }] },
  });
  await owner.call('tkd.donemKaydet', { ...sent, submittedOn: '2026-03-19', submissionRef: 'PR-1' });
  expect(await alerts()).toEqual([]);
  // The version is current, so what refuses the draft is the report that was sent.
  await expect(draft(3)).rejects.toThrow('zaten kuruma gönderilmiş');

  expect((await list()).availableProjects).toEqual([]);
  // An active file keeps its project off the list of available ones; archiving the file releases
  // it.
  await setStatus('dosya', fileId, 2, 'arsiv');
  expect((await list()).availableProjects).toHaveLength(1);
  await expect(owner.call('tkd.donemKaydet', { ...period, periodNo: 2 })).rejects.toThrow(
    'Arşivdeki dosyaya',
  );
  // The project is free again, so the same input now opens a second file. That in turn keeps the
  // archived one from being activated.
  const successor = await owner.call('tkd.dosyaKaydet', input);
  await expect(setStatus('dosya', fileId, 3, 'aktif')).rejects.toThrow('başka bir etkin TÜBİTAK dosyası');
  // The successor starts empty; the period stays with the archived file.
  expect((await detail(successor.id)).periods).toEqual([]);
  // The list was asked for archived files too, so both are counted.
  expect((await list()).headline).toContain('2 TÜBİTAK dosyası: 2 başvuru aşamasında, 0 sözleşmeli.');
});

test('a grant that was typed before its file made a record is counted once', async () => {
  const { owner, companyId, programme, file } = await support();
  const { project, saved } = file('P-1', { ...contracted('2026-02-02'), decisionRateText: '0.5' });
  const { id: fileId } = await saved;
  const typed = { companyId, benefitKind: 'hibe', amountState: 'on_hesap', amountMinor: 900_000_00 } as const;
  // Names the project and the programme of the file, which marks it as the same grant. The second
  // one below lacks the programme.
  const grant = { ...typed, projectId: project.id, programId: programme.programId, title: 'Elle yazılan' };
  await owner.call('destek.destekKaydet', grant);
  await owner.call('destek.destekKaydet', { ...typed, title: 'Programsız', projectId: project.id });
  const totals = async () => {
    const { summary, attention } = await owner.call('destek.destekler', { companyId });
    return { total: summary.benefitTotal?.value, attention };
  };
  // Before the file has made a record, both typed grants of 900.000,00 count.
  expect(await totals()).toEqual({ total: '1800000', attention: [] });
  // Half of the 2.000.000,00 accepted by the board makes a grant of 1.000.000,00 for the support
  // record.
  await owner.call('tkd.butceKaydet', {
    companyId,
    fileId,
    revisionNo: 0,
    expenseClass: 'Malzeme',
    boardAcceptedMinor: 2_000_000_00,
  });
  await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  // The 1.000.000,00 from the file takes the place of "Elle yazılan". "Programsız" might be
  // another grant, so its 900.000,00 stays in the total and is only pointed out.
  expect(await totals()).toEqual({
    total: '1900000',
    attention: [
      expect.stringContaining('"Elle yazılan" toplamlara girmiyor'),
      expect.stringContaining('"Programsız" ile dosyadan gelen'),
    ],
  });
});

test('the total of the supports says when a file has come to another end than its record', async () => {
  const { owner, companyId, file } = await support();
  const opened = await file('P-1', { ...contracted('2026-02-02'), decisionRateText: '0.5' }).saved;
  const fileId = opened.id;
  // At the rate of 0.5 this gives a support of 400,00; what counts here is just that a record
  // exists.
  const budget = { revisionNo: 0, expenseClass: 'Malzeme', boardAcceptedMinor: 800_00 };
  await owner.call('tkd.butceKaydet', { companyId, fileId, ...budget });
  const sync = () => owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  const attention = async () => (await owner.call('destek.destekler', { companyId })).attention;
  await sync();
  expect(await attention()).toEqual([]);
  // The file ends without a new sync, so the record and the total still rest on the running
  // contract.
  await owner.call('tkd.dosyaKaydet', { ...opened, version: 2, stage: 'sonlandirildi' });
  expect(await attention()).toEqual([expect.stringContaining('toplam eski kayda göre')]);
  // The next sync brings the record to the same end as the file, and the note goes.
  await sync();
  expect(await attention()).toEqual([]);
});

test('a second decision makes the deduction of its year unsure before the support record hears of it', async () => {
  const { owner, companyId, file } = await support();
  const { project, expense, saved } = file('P-1', { ...contracted('2025-01-02'), decisionRateText: '0.5' });
  const { id: fileId } = await saved;
  const link = { projectId: project.id, beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, ...link });
  // Makes an expense of 600,00 on the given day, classifies it for the deduction and claims it.
  // Returns the expense, to which the grant is allocated later.
  const claim = async (claimNo: string, expenseDate: string, entitledMinor: number) => {
    const { id: expenseId } = expense(600_00, { expenseDate });
    const classified = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
    await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId, ...classified });
    const { id: claimId } = await owner.call('tkd.talepKaydet', {
      companyId,
      fileId,
      claimNo,
      entitledMinor,
    });
    const line = { companyId, claimId, expenseId, expenseClass: 'Malzeme', amountMinor: 600_00 };
    await owner.call('tkd.talepSatiriKaydet', line);
    return expenseId;
  };
  const sourceId = await claim('1', '2025-03-01', 240_00);
  // Synced once, after the first claim. The later claims are left out of the record on purpose, as
  // the test is about that gap.
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  // Ties the whole 240,00 of the first decision to the expense that it supports.
  const share = { supportId, sourceKind: 'gider', sourceId, mode: 'tutar', amountMinor: 240_00 } as const;
  const { id: allocationId } = await owner.call('destek.tahsisKaydet', { companyId, ...share });
  const effect = { allocationId, effect: 'dusulur', basisRef: '5746 md. 3/7' } as const;
  await owner.call('argeInd.hibeEtkisiKaydet', { companyId, ...effect });
  const base = async (year: number) =>
    (await owner.call('argeInd.harcama', { companyId, kind: 'arge', year })).summary.base;
  // 600,00 spent less the 240,00 grant leaves 360,00, and nothing is open.
  expect(await base(2025)).toMatchObject({ status: 'kesin', value: '360' });
  // A grant for another year's spending says nothing of this one.
  await claim('2', '2026-01-05', 50_00);
  expect(await base(2025)).toMatchObject({ status: 'kesin', value: '360' });
  // The 50,00 was granted for spending of 2026 and isn't allocated yet, so that year is the one
  // that lacks it.
  expect(await base(2026)).toMatchObject({ missing: [expect.stringContaining('50,00')] });
  // Granted for spending of 2025 and not yet in the support record, the 120,00 makes the base of
  // that year partial.
  await claim('3', '2025-06-01', 120_00);
  expect(await base(2025)).toMatchObject({ status: 'kismi', missing: [expect.stringContaining('120,00')] });
});

test('a grant goes along when its file moves to another project, whose deduction it concerns then', async () => {
  const { owner, companyId, file } = await support();
  // Both projects get a file, but only the first will be moved, onto the project of the second.
  const [from, to] = [file('P-1', contracted('2025-01-02')), file('P-2')];
  const { id: fileId } = await from.saved;
  // A project has room for one active file, so that of P-2 has to give way first.
  await owner.call('tkd.durumDegistir', {
    companyId,
    target: 'dosya',
    id: (await to.saved).id,
    version: 1,
    status: 'arsiv',
    reason,
  });
  // Only P-2 is tied to the deduction, so a grant on P-1 doesn't concern it.
  const link = { projectId: to.project.id, beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, ...link });
  to.expense(600_00);
  const told = async () =>
    (await owner.call('argeInd.harcama', { companyId, kind: 'arge', year: 2025 })).attention.join();
  // The grant now stands on P-1, and the deduction has nothing to say about it.
  await owner.call('tkd.destekKaydiEsitle', { companyId, fileId });
  expect(await told()).not.toContain('hibesi');
  const moved = { ...from.input, ...contracted('2025-01-02'), projectId: to.project.id };
  // No sync follows the move. That the grant is reported under P-2, and with the new code in its
  // title, shows that saving the file has taken it along.
  await owner.call('tkd.dosyaKaydet', { ...moved, id: fileId, version: 2 });
  expect(await told()).toContain('P-2: "Sanayi Ar-Ge · P-2" hibesi');
});

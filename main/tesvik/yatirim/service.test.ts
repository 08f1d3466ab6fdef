/*
 * These tests drive the incentive handlers as a signed-in user would, through named calls on a
 * test core. Each test starts with office(), which builds its own core, owner and company, so no
 * records carry over from one test to the next. The clock stands at 2026-06-01, and the day counts
 * expected below depend on it. Fields ending in Minor hold hundredths, so 10_000_000_00 is ten
 * million, while evaluated values come back as plain decimal strings.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCore } from '../../testing/test-core.ts';

const REASON = 'Kayıt hatası';

async function office() {
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // With these defaults the full contribution is 10,000,000 × 0.3 = 3,000,000. The rest is spread
  // last, so a test can replace any field, even the company.
  const add = (certificateNo: string, rest: Partial<OperationInput<'tesvik.certificateAdd'>> = {}) =>
    owner.call('tesvik.certificateAdd', {
      companyId,
      certificateNo,
      investmentMinor: 10_000_000_00,
      contributionRate: '0.300000',
      discountRate: '0.600000',
      ...rest,
    });
  // Takes the row that an earlier call returned, because the version sent along has to be the
  // current one.
  const setStatus = (
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'tamamlandi' | 'iptal' | 'arsiv',
  ) => owner.call('tesvik.certificateStatus', { companyId, id, version, status, reason: REASON });
  const spend = (
    certificateId: string,
    spentOn: string,
    amountMinor: number,
    tags: ('vergi' | 'kdv')[],
    description?: string,
  ) =>
    owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn,
      amountMinor,
      kind: 'makine',
      tags,
      description,
    });
  return { core, owner, companyId, add, setStatus, spend };
}

test('a certificate’s number is its own until it is archived, also when an archived one comes back', async () => {
  const { owner, companyId, add, setStatus } = await office();
  const first = await add('512');
  const taken = (label: string) => ({
    details: {
      issues: [
        {
          path: 'certificateNo',
          message: `Bu şirkette 512 numaralı teşvik belgesi zaten kayıtlı (${label}).`,
        },
      ],
    },
  });
  // Cancelling doesn't free the number: the next add is still refused, and the message names the
  // status of the certificate that holds it. Only archiving lets 512 be used again.
  const cancelled = await setStatus(first, 'iptal');
  await expect(add('512')).rejects.toMatchObject(taken('İptal edildi'));
  const archived = await setStatus(cancelled, 'arsiv');
  const second = await add('512');
  // The number now belongs to the second certificate, so the archived one can't come back beside
  // it.
  await expect(setStatus(archived, 'aktif')).rejects.toMatchObject(taken('Etkin'));
  // The answer carries evaluated fields along with the stored ones. They are taken out here, and
  // what remains serves as the input of the update.
  const { spendings, spendingCount, evaluation, companyName, ...stored } = second;
  // The end date is ten days after the fixed today, which gives daysLeft '10' and the level
  // 'risk'.
  const update = { ...stored, regime: '3305', endDate: '2026-06-11' } as const;
  expect(await owner.call('tesvik.certificateUpdate', update)).toMatchObject({
    version: 2,
    evaluation: { daysLeft: { value: '10' }, level: 'risk' },
  });
  // The archived row's own id and current version are sent, so what refuses the update is its
  // status and not a version conflict.
  await expect(
    owner.call('tesvik.certificateUpdate', { ...update, id: archived.id, version: archived.version }),
  ).rejects.toThrow('Arşivdeki belge düzenlenemez.');
  expect(await owner.call('tesvik.certificates', { companyId })).toHaveLength(1);
  expect(await owner.call('tesvik.certificates', { includeArchived: true })).toHaveLength(2);
  // The number is still taken at this point, yet the error names the archived company: the company
  // is checked before the number.
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Müşteri ayrıldı' });
  await expect(setStatus(archived, 'aktif')).rejects.toThrow('Arşivdeki şirkete');
});

test('spendings earn the contribution unless they are archived or older than the application', async () => {
  const { owner, companyId, add, setStatus, spend } = await office();
  // Of the three spendings below only the 500,000 counts: 500,000 × 0.3 = 150,000, less the 70,000
  // already used, leaves 80,000.
  const certificate = await add('512', { applicationDate: '2026-02-01', usedContributionMinor: 70_000_00 });
  // One day before the application is too early, while the next spending, on the day itself,
  // counts.
  const early = await spend(certificate.id, '2026-01-31', 900_000_00, ['vergi']);
  const counted = await spend(certificate.id, '2026-02-01', 500_000_00, ['kdv', 'vergi']);
  const untagged = await spend(certificate.id, '2026-02-01', 40_000_00, []);
  // The tags come back in a fixed order, 'vergi' before 'kdv', however they were sent. An excluded
  // spending shows none, and one saved without tags has a reason of its own.
  expect([early, counted, untagged].map(({ tags, exclusionReason }) => [tags, exclusionReason])).toEqual([
    [[], 'basvuru_oncesi'],
    [['vergi', 'kdv'], null],
    [[], 'kapsam_disi'],
  ]);
  const listed = async (includeArchived = false) => {
    const [found] = await owner.call('tesvik.certificates', { companyId, includeArchived });
    return [found?.spendings.length, found?.evaluation.poolBasis, found?.evaluation.remaining.value];
  };
  expect(await listed()).toEqual([3, 'hak_edilen', '80000']);
  const change = { companyId, id: counted.id, reason: REASON };
  // With the only counted spending archived, the pool is 0. The 70,000 already used doesn't push
  // the remainder below zero.
  await owner.call('tesvik.spendingStatus', { ...change, version: 1, status: 'arsiv' });
  // What came too early earns nothing, and the plan doesn't stand in for it.
  expect(await listed()).toEqual([2, 'hak_edilen', '0']);
  expect((await listed(true))[0]).toBe(3);

  // The version from the certificate's creation still fits here, so the three spendings saved
  // under it didn't raise it.
  await setStatus(certificate, 'iptal');
  const refusal = 'İptal edilmiş veya arşivdeki belgeye harcama eklenemez.';
  await expect(spend(certificate.id, '2026-03-01', 1, [])).rejects.toThrow(refusal);
  // Bringing an archived spending back is held to the same rule as adding one. Its version is 2
  // because archiving raised it.
  await expect(
    owner.call('tesvik.spendingStatus', { ...change, version: 2, status: 'aktif' }),
  ).rejects.toThrow(refusal);
});

test('a spending is corrected by the rules of its saving, also one that no support counts', async () => {
  const { owner, companyId, add, setStatus, spend } = await office();
  const certificate = await add('512', { applicationDate: '2026-02-01' });
  const early = await spend(certificate.id, '2026-01-31', 900_000_00, ['vergi', 'kdv']);
  // The tags show what counts, storedTags what was entered. A correction has to send storedTags
  // back, or the entered tags would be lost along with the wrong date.
  expect(early).toMatchObject({ tags: [], storedTags: ['vergi', 'kdv'] });
  const correction = {
    companyId,
    id: early.id,
    version: early.version,
    spentOn: '2026-02-03',
    amountMinor: 700_000_00,
    kind: 'bina',
    tags: early.storedTags,
  } as const;
  // Moving the day from 31 January to 3 February puts it after the application of 1 February, so
  // both tags count again.
  const corrected = await owner.call('tesvik.spendingUpdate', correction);
  expect(corrected).toMatchObject({ tags: ['vergi', 'kdv'], amountMinor: 700_000_00, version: 2 });
  // The same input still says version 1 while the record is at 2, so a second sending is a
  // conflict and not a second change.
  await expect(owner.call('tesvik.spendingUpdate', correction)).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await setStatus(certificate, 'iptal');
  await expect(owner.call('tesvik.spendingUpdate', { ...correction, version: 2 })).rejects.toThrow(
    'İptal edilmiş veya arşivdeki belgenin harcaması düzeltilemez.',
  );
});

test('the lifecycle’s application date holds for the spendings, and none above the certificate’s amount earns', async () => {
  const { owner, companyId, add, spend } = await office();
  const certificate = await add('512', {
    investmentMinor: 10_000_000_00,
    contributionRate: '0.3',
    issueDate: '2025-09-01',
  });
  // The last spending listed stays the one of July, also after that of October is added, so its
  // reason can be followed through all three steps.
  const pool = async () => {
    const [found] = await owner.call('tesvik.certificates', { companyId });
    return [found?.evaluation.contributionPool.value, found?.spendings.at(-1)?.exclusionReason];
  };
  // No application date is known yet, so a spending before the issue date counts: 4,000,000 × 0.3
  // = 1,200,000.
  await spend(certificate.id, '2025-07-01', 4_000_000_00, ['vergi']);
  expect(await pool()).toEqual(['1200000', null]);
  // The certificate itself isn't edited. The event alone sets the application to 1 August and so
  // shuts out the spending of July.
  await owner.call('tesvikYasam.eventAdd', {
    companyId,
    certificateId: certificate.id,
    kind: 'basvuru',
    eventDate: '2025-08-01',
  });
  expect(await pool()).toEqual(['0', 'basvuru_oncesi']);
  // Only 10,000,000 of the 15,000,000 earns, as that is the certificate's amount: 3,000,000 and
  // not 4,500,000.
  await spend(certificate.id, '2025-10-01', 15_000_000_00, ['vergi']);
  expect(await pool()).toEqual(['3000000', 'basvuru_oncesi']);
});

test('a spending that looks like another one of the company is pointed out where it was written last', async () => {
  const { owner, companyId, add, setStatus, spend } = await office();
  const [first, second, cancelled] = [await add('512'), await add('513'), await add('514')];
  await spend(first.id, '2026-03-01', 400_00, ['vergi']);
  await spend(first.id, '2026-03-02', 400_00, ['vergi']);
  // Same day and amount as the second spending of 512, but under another certificate and entered
  // later.
  await spend(cancelled.id, '2026-03-02', 400_00, ['vergi']);
  // Gives the numbers of the certificates whose comments speak of exactly one such spending of
  // 400.00.
  const told = async () =>
    (await owner.call('tesvik.certificates', { companyId })).flatMap(({ certificateNo, evaluation }) =>
      evaluation.comments.some((text) => text.startsWith('1 harcama (400,00')) ? certificateNo : [],
    );
  expect(await told()).toEqual(['514']);
  // A cancelled certificate's spendings drop out of the comparison, so nothing is left to point
  // out.
  await setStatus(cancelled, 'iptal');
  expect(await told()).toEqual([]);
  // The tag differs from that of the spending it resembles, which doesn't keep the two from
  // matching.
  await spend(second.id, '2026-03-01', 400_00, ['kdv']);
  expect(await told()).toEqual(['513']);
});

test('an invoice under two certificates is pointed out whatever it is called there, two machines of one invoice aren’t', async () => {
  const { owner, companyId, add } = await office();
  const [first, second] = [await add('512'), await add('513')];
  const spend = (certificateId: string, description: string) =>
    owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn: '2026-03-01',
      amountMinor: 400_00,
      kind: 'makine',
      description,
      tags: ['vergi'],
    });
  // Two machines on one invoice share day, amount and invoice number within one certificate, and
  // that raises no comment.
  for (const description of ['Torna · F9', 'Freze · F9']) await spend(first.id, description);
  // Day and amount match those under 512, but F8 is another invoice, so this isn't a copy.
  await spend(second.id, 'Ada Makina · F8');
  const told = async () =>
    (await owner.call('tesvik.certificates', { companyId })).flatMap(({ certificateNo, evaluation }) =>
      evaluation.comments.some((text) => text.startsWith('1 harcama (400,00')) ? certificateNo : [],
    );
  expect(await told()).toEqual([]);
  // 'f 9' is read as F9: case, the space and the different text before it don't matter. Two
  // spendings of 512 match, yet the comment counts the one entered here.
  await spend(second.id, 'Ada Makina · f 9');
  expect(await told()).toEqual(['513']);
});

test('a contribution is sure only when nothing asks whether its spendings count', async () => {
  const { owner, companyId, add, spend } = await office();
  const statusOf = async (
    certificateNo: string,
    certificate: Parameters<typeof add>[1],
    days: string[],
    name?: string,
  ) => {
    const { id } = await add(certificateNo, certificate);
    // The certificate's number is added to the amount, 400.01 for '1' and 400.22 for '22', so that
    // spendings of different certificates never look alike and each case stands alone.
    for (const day of days) await spend(id, day, 400_00 + Number(certificateNo), ['vergi'], name);
    const listed = await owner.call('tesvik.certificates', { companyId });
    return listed.find((one) => one.id === id)?.evaluation.remaining.status;
  };
  const [applied, issued] = [{ applicationDate: '2026-01-15' }, { issueDate: '2026-02-01' }];
  expect(await statusOf('1', applied, ['2026-03-01', '2026-03-02'])).toBe('kesin');
  // Two spendings of the same day and amount may be one entered twice, so the remainder is only an
  // estimate. On different days, as above, they raise no question.
  expect(await statusOf('22', applied, ['2026-03-01', '2026-03-01'])).toBe('tahmini');
  expect(await statusOf('333', issued, ['2026-02-01'])).toBe('kesin');
  // Only the issue date is known here, so a spending of the day before it may or may not follow
  // the application.
  expect(await statusOf('4444', issued, ['2026-01-31'])).toBe('tahmini');
  // The descriptions from here on test how land is recognised. 'ARSASI' and 'parsel' raise the
  // question, but a crane's name, a building on a plot and a price that leaves the plot out don't.
  expect(await statusOf('5', applied, ['2026-03-01'], 'Tarsan arazi vinci')).toBe('kesin');
  expect(await statusOf('6', applied, ['2026-03-01'], 'Fabrika ARSASI')).toBe('tahmini');
  expect(await statusOf('7', applied, ['2026-03-01'], 'OSB parsel bedeli')).toBe('tahmini');
  expect(await statusOf('8', applied, ['2026-03-01'], 'Arsa üzerine fabrika binası')).toBe('kesin');
  expect(await statusOf('9', applied, ['2026-03-01'], 'Fabrika binası (arsa payı hariç)')).toBe('kesin');
});

test('an inward-processing permit is followed until it is closed', async () => {
  const { owner, companyId } = await office();
  const permit = { companyId, certificateNo: 'D-7', currency: 'EUR', endDate: '2026-07-01' };
  // An export of 1,000 − 400 = 600 is still to be made in the 30 days from 1 June to 1 July, which
  // is 20 a day.
  const added = await owner.call('tesvik.diibAdd', {
    ...permit,
    exportCommitmentMinor: 1_000_00,
    exportActualMinor: 400_00,
  });
  expect(added).toMatchObject({
    status: 'acik',
    evaluation: { requiredDailyExport: { value: '20' }, level: 'risk' },
  });
  // 'd- 7' counts as the same number as 'D-7', since case and spaces are ignored.
  await expect(owner.call('tesvik.diibAdd', { ...permit, certificateNo: 'd- 7' })).rejects.toThrow(
    'zaten kayıtlı (Açık)',
  );
  const change = { companyId, id: added.id, reason: REASON };
  await owner.call('tesvik.diibStatus', { ...change, version: 1, status: 'arsiv' });
  // Archiving freed the number for this new permit, which then keeps the archived one from being
  // reopened.
  await owner.call('tesvik.diibAdd', permit);
  await expect(owner.call('tesvik.diibStatus', { ...change, version: 2, status: 'acik' })).rejects.toThrow(
    'zaten kayıtlı (Açık)',
  );
});

test('the list without a company shows the certificates of the user’s own companies', async () => {
  const { core, owner, companyId, add } = await office();
  const other = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  await add('1');
  await add('2', { companyId: other.id });
  const user = await core.signedIn('yonetici', { allCompanies: false, companyIds: [companyId] });
  // No company is named, so the user's own reach decides: the certificate of the second company
  // stays out.
  const numbers = (await user.call('tesvik.certificates', {})).map(({ certificateNo }) => certificateNo);
  expect(numbers).toEqual(['1']);
});

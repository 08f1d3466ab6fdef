import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCore } from '../../testing/test-core.ts';

const REASON = 'Kayıt hatası';

async function office() {
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const add = (certificateNo: string, rest: Partial<OperationInput<'tesvik.certificateAdd'>> = {}) =>
    owner.call('tesvik.certificateAdd', {
      companyId,
      certificateNo,
      investmentMinor: 10_000_000_00,
      contributionRate: '0.300000',
      discountRate: '0.600000',
      ...rest,
    });
  const setStatus = (
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'tamamlandi' | 'iptal' | 'arsiv',
  ) => owner.call('tesvik.certificateStatus', { companyId, id, version, status, reason: REASON });
  const spend = (certificateId: string, spentOn: string, amountMinor: number, tags: ('vergi' | 'kdv')[]) =>
    owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn,
      amountMinor,
      kind: 'makine',
      tags,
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
  const cancelled = await setStatus(first, 'iptal');
  await expect(add('512')).rejects.toMatchObject(taken('İptal edildi'));
  const archived = await setStatus(cancelled, 'arsiv');
  const second = await add('512');
  await expect(setStatus(archived, 'aktif')).rejects.toMatchObject(taken('Etkin'));
  const { spendings, spendingCount, evaluation, companyName, ...stored } = second;
  const update = { ...stored, regime: '3305', endDate: '2026-06-11' } as const;
  expect(await owner.call('tesvik.certificateUpdate', update)).toMatchObject({
    version: 2,
    evaluation: { daysLeft: { value: '10' }, level: 'risk' },
  });
  await expect(
    owner.call('tesvik.certificateUpdate', { ...update, id: archived.id, version: archived.version }),
  ).rejects.toThrow('Arşivdeki belge düzenlenemez.');
  expect(await owner.call('tesvik.certificates', { companyId })).toHaveLength(1);
  expect(await owner.call('tesvik.certificates', { includeArchived: true })).toHaveLength(2);
});

test('spendings earn the contribution unless they are archived or older than the application', async () => {
  const { owner, companyId, add, setStatus, spend } = await office();
  const certificate = await add('512', { applicationDate: '2026-02-01', usedContributionMinor: 70_000_00 });
  const early = await spend(certificate.id, '2026-01-31', 900_000_00, ['vergi']);
  const counted = await spend(certificate.id, '2026-02-01', 500_000_00, ['kdv', 'vergi']);
  const untagged = await spend(certificate.id, '2026-02-01', 40_000_00, []);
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
  await owner.call('tesvik.spendingStatus', { ...change, version: 1, status: 'arsiv' });
  expect(await listed()).toEqual([2, 'planlanan', '2930000']);
  expect((await listed(true))[0]).toBe(3);

  await setStatus(certificate, 'iptal');
  const refusal = 'İptal edilmiş veya arşivdeki belgeye harcama eklenemez.';
  await expect(spend(certificate.id, '2026-03-01', 1, [])).rejects.toThrow(refusal);
  await expect(
    owner.call('tesvik.spendingStatus', { ...change, version: 2, status: 'aktif' }),
  ).rejects.toThrow(refusal);
});

test('an inward-processing permit is followed until it is closed', async () => {
  const { owner, companyId } = await office();
  const permit = { companyId, certificateNo: 'D-7', currency: 'EUR', endDate: '2026-07-01' };
  const added = await owner.call('tesvik.diibAdd', {
    ...permit,
    exportCommitmentMinor: 1_000_00,
    exportActualMinor: 400_00,
  });
  expect(added).toMatchObject({
    status: 'acik',
    evaluation: { requiredDailyExport: { value: '20' }, level: 'risk' },
  });
  await expect(owner.call('tesvik.diibAdd', permit)).rejects.toThrow('zaten kayıtlı (Açık)');
  const change = { companyId, id: added.id, reason: REASON };
  await owner.call('tesvik.diibStatus', { ...change, version: 1, status: 'arsiv' });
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
  const numbers = (await user.call('tesvik.certificates', {})).map(({ certificateNo }) => certificateNo);
  expect(numbers).toEqual(['1']);
});

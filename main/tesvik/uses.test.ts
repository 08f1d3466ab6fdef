import { expect, test } from 'vitest';
import { testCore } from '../testing/test-core.ts';
import { researchProject } from '../testing/test-research.ts';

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
  const told = async () => {
    const { claims } = await owner.call('tkd.dosyaDetay', { companyId, fileId: file.id });
    const { issues } = await owner.call('destek.tahsisler', { companyId, withIssues: true });
    return [
      claims[0]?.issues.find(({ code }) => code === 'baska_destek')?.message ?? null,
      issues.find(({ severity }) => severity === 'engel')?.message ?? null,
    ];
  };
  expect(await told()).toEqual([
    expect.stringContaining('"KOSGEB hibesi"'),
    expect.stringContaining('180.000,00 ₺ fazla'),
  ]);
  // What the institution refused is nobody's any more.
  await owner.call('tkd.talepSatiriKaydet', { ...saved, reviewOutcome: 'ret' });
  expect(await told()).toEqual([null, null]);

  // The file's own support record and its claims are one support.
  const { supportId } = await owner.call('tkd.destekKaydiEsitle', { companyId, fileId: file.id });
  const other = expense(50_000_00);
  const whole = { companyId, amountMinor: 50_000_00 };
  await owner.call('tkd.talepSatiriKaydet', { ...line, ...whole, expenseId: other.id });
  await owner.call('destek.tahsisKaydet', { ...whole, supportId, sourceKind: 'gider', sourceId: other.id });
  expect(await told()).toEqual([null, null]);
});

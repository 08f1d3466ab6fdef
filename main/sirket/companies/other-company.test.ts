import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { otherCompanyWarning, otherReturnWarning } from './other-company.ts';

test('an earlier card of the same taxpayer is no other company', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const card = (code: string, name: string, taxNo: string) =>
    owner.call('companies.create', { code, name, taxNo });
  await card('ESKI', 'Ada Gıda Ltd. Şti.', '1234567890');
  const { id } = await card('YENI', 'Ada Gıda Sanayi A.Ş.', '1234567890');
  await card('BORA', 'Bora Tekstil', '9876543217');
  const ctx = { db: core.database.db, scope: { all: true, ids: new Set<string>() } };
  expect(otherCompanyWarning(ctx, id, ['ADA GIDA MİZAN 1234567890'])).toBeNull();
  expect(otherCompanyWarning(ctx, id, ['BORA TEKSTİL A.Ş.'])).toContain('bu Bora Tekstil şirketi');
});

test.each([null, '10000000146'])(
  "another client's return is told to a company whose number is %s",
  async (taxNo) => {
    const core = await testCore();
    const owner = await core.signedIn('sahip');
    const { id } = await owner.call('companies.create', { code: 'CAN', name: 'Can Er', taxNo });
    await owner.call('companies.create', { code: 'BORA', name: 'Bora Tekstil', taxNo: '9876543217' });
    const ctx = { db: core.database.db, scope: { all: true, ids: new Set<string>() } };
    expect(otherReturnWarning(ctx, id, { vkn: '9876543217', unvan: '' })).toContain(
      'bu Bora Tekstil şirketi',
    );
    expect(otherReturnWarning(ctx, id, { vkn: '1234567890', unvan: 'ER CAN' })).toBeNull();
  },
);

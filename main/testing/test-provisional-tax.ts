import { turetmeKuyruguOf } from '../calistirma/derivation/queue/queue.ts';
import type { TestCore, TestUser } from './test-core.ts';

/** Books that show a profit of 1,000 for a first quarter; tells the tax that is estimated from them, at each asking anew. */
export async function estimatedQuarter(core: TestCore, owner: TestUser, companyId: string, year: number) {
  const { id: periodId } = await owner.call('periods.create', { companyId, year, interimMonths: 3 });
  const rows = [
    { accountCode: '102', debit: '1000' },
    { accountCode: '600', credit: '1000' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  return async () => {
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return estimate?.totals.hesaplananMinor;
  };
}

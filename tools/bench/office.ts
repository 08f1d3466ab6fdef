// An office of 200 clients with 60,000 work items, nearly all of them done, filed and paid.
import { withTransaction } from '#main/db/connection.ts';
import { newId } from '#main/db/ids.ts';
import { insertRows } from '#main/db/record-table.ts';
import { ofisClients, ofisFilings, ofisWorkItems } from '#main/db/schema/index.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Fills an office with clients, work items and filings in one transaction, then measures the call
 * that lists the work of the period. Of the 300 items of a client the first four are open and the
 * other 296 done, which makes 800 open and 59,200 done in all. Each done item gets a paid filing.
 * Before each measured call a company is added, so that the list has to be worked out again.
 */
const IMMEDIATE_MS = 100;
const CLIENTS = 200;
const WORK_OF_A_CLIENT = 300;
const OPEN_OF_A_CLIENT = 4;
const DAYS_BETWEEN_WORK = 10;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ seeded: true, onDisk: true });
  const owner = await core.signedIn('sahip');
  const { db } = core.database;
  const stamps = { createdAt: TEST_TIME, updatedAt: TEST_TIME };
  withTransaction(core.database, () => {
    for (let client = 0; client < CLIENTS; client++) {
      // The client's id is made here rather than taken from the insert, because the work items
      // below refer to it.
      const [companyId, clientId] = [testBooks(core.database).company(`S${client}`).id, newId()];
      insertRows(db, ofisClients, [{ ...stamps, id: clientId, companyId }]);
      const works = Array.from({ length: WORK_OF_A_CLIENT }, (_, age) => {
        // Due dates run backwards from the test day in steps of ten days. Ages 0 to 3 are due 40,
        // 30, 20 and 10 days ahead, age 4 on the day itself and age 299 is 2,950 days past. The
        // open items are thus the ones still to come.
        const dueDate = addDays(TEST_TIME.slice(0, 10), (OPEN_OF_A_CLIENT - age) * DAYS_BETWEEN_WORK);
        const stage = age < OPEN_OF_A_CLIENT ? 'bekliyor' : 'tamamlandi';
        const checked = {
          reviewerUserId: owner.user.id,
          checkedOn: dueDate,
          clientApproval: 'gerekmiyor',
        } as const;
        return {
          ...stamps,
          ...checked,
          id: newId(),
          companyId,
          clientId,
          title: 'KDV',
          dueDate,
          dueSource: 'vade-takvimi',
          stage,
        } as const;
      });
      // The items go in before the filings, which point to them by workItemId.
      insertRows(db, ofisWorkItems, works);
      const paid = {
        ...stamps,
        companyId,
        state: 'odendi',
        officialRef: '1',
        evidenceRef: '1',
        accrualMinor: 100,
        paidMinor: 100,
      } as const;
      // The slice leaves out the same first four items that were given the open stage above; the
      // two must use the same constant to stay in step. Sending and payment both fall on the due
      // date.
      insertRows(
        db,
        ofisFilings,
        works.slice(OPEN_OF_A_CLIENT).map(({ id, dueDate }) => ({
          ...paid,
          id: newId(),
          workItemId: id,
          sentOn: dueDate,
          paidOn: dueDate,
        })),
      );
    }
  });
  const stretches: number[] = [];
  for (let round = 0; round < 3; round++) {
    // After a write nothing that is kept answers.
    testBooks(core.database).company(`Y${round}`);
    stretches.push(await longestStretch(() => owner.call('ofis.donemIsleri', {})));
  }
  return [
    {
      name: '200 mükellefin iş listesinde duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}

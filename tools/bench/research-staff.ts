// The month of a large R&D centre: 300 people, each with a record for every working day.
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { argeDayRecords, argePersonnel } from '#main/db/schema/index.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const PEOPLE = 300;
/**
 * The same for all three months: February 2026 has just 28 days, so each generated date exists.
 */
const DAYS = 28;
const ROUNDS = 8;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const { db, sqlite } = core.database;
  const repo = systemContext(db, TEST_TIME);
  sqlite.exec('BEGIN');
  for (let number = 1; number <= PEOPLE; number++) {
    const { id: personnelId } = saveWithHistory(
      argePersonnel,
      { companyId, personRef: `AR-${number}`, pathway: '5746' },
      repo,
    );
    // Only January 2026 is asked for below. The months around it make the table three times as
    // large, 25,200 records of which 8,400 are wanted, so the cost of passing over the others
    // shows too.
    for (const month of ['2025-12', '2026-01', '2026-02'])
      for (let day = 1; day <= DAYS; day++)
        saveWithHistory(
          argeDayRecords,
          {
            companyId,
            personnelId,
            workDate: `${month}-${String(day).padStart(2, '0')}`,
            category: day % 3 ? 'merkez_ici' : 'uzaktan',
            minutes: 480,
          },
          repo,
        );
  }
  // The records are committed before the first measured call, so the saving takes no part in the
  // figures.
  sqlite.exec('COMMIT');
  const stretches: number[] = [];
  // Keeps every round's longest stretch; the least of the eight is set against the limit, so a
  // single disturbed round doesn't decide.
  for (let round = 0; round < ROUNDS; round++)
    stretches.push(
      await longestStretch(() => owner.call('argeBordro.matris', { companyId, period: '2026-01' })),
    );
  return [
    {
      name: '300 kişilik Ar-Ge merkezinin ayı açılırken en uzun duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}

/*
 * Stores periods whose length, and often label, disagree with their days, and reads them back
 * through the SQL columns of `periodColumns`. The same days also go through `monthsOfDays` and
 * `formatPeriod`, so the SQL and TypeScript versions can't drift apart. The later lookups by year
 * build on the rows stored before them.
 */
import { expect, test } from 'vitest';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { testCore } from '../../../testing/test-core.ts';
import { saveWithHistory, systemContext } from '../../history/save.ts';
import { companies, fiscalPeriods } from '../../schema/index.ts';
import { periodOfFiscalYear } from './fiscal-years.ts';
import { getFiscalPeriod } from './periods.ts';

const TIME = '2026-01-05T09:00:00.000Z';

test('where a stored period contradicts itself, its days hold; a name given by hand stays', async () => {
  const { db } = (await testCore()).database;
  const repo = systemContext(db, TIME);
  const { id: companyId } = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
  const read = (startDate: string, endDate: string, label: string, year = Number(startDate.slice(0, 4))) => {
    // The length is 12 whatever the days say, so a correct one can only come from them.
    const row = { companyId, year, interimMonths: 12, label, startDate, endDate };
    return getFiscalPeriod(db, saveWithHistory(fiscalPeriods, row, repo).id);
  };
  for (const [startDate, endDate, label] of [
    ['2024-07-01', '2024-12-31', '07/2024–12/2024'],
    ['2025-07-01', '2026-06-30', '07/2025–06/2026'],
    ['2026-02-01', '2026-02-28', '02/2026'],
    ['2026-01-01', '2026-11-30', '2026 (11 aylık)'],
    ['2027-01-01', '2027-12-31', '2027'],
    ['2028-01-01', '2028-12-27', '01/2028–12/2028'],
  ] as const) {
    const year = Number(startDate.slice(0, 4));
    const interimMonths = monthsOfDays({ startDate, endDate });
    const found = read(startDate, endDate, String(year));
    expect(found).toMatchObject({ label, interimMonths });
    expect(formatPeriod({ year, interimMonths, startDate, endDate })).toBe(label);
  }
  // Neither the bare year nor a year with a length, so the label stays; May to December is 12 - 5
  // + 1 = 8.
  expect(read('2029-05-12', '2029-12-31', 'Kuruluş')).toMatchObject({ label: 'Kuruluş', interimMonths: 8 });
  expect(periodOfFiscalYear(db, companyId, 2029)).toMatchObject({ label: 'Kuruluş' });
  expect(periodOfFiscalYear(db, companyId, 2028)).toBeUndefined();
  read('2030-01-01', '2030-08-31', 'Önce');
  read('2030-09-01', '2030-12-31', 'Tasfiye');
  // Both parts bear the name 2030; the one that starts last ends the year.
  expect(periodOfFiscalYear(db, companyId, 2030)).toMatchObject({ label: 'Tasfiye' });
});

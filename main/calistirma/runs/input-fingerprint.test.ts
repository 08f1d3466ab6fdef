/*
 * Checks that the input fingerprint follows a legal parameter that holds on the tax day of a
 * period but no longer at its end. The same trial balance is fingerprinted twice, with nothing but
 * the rate changed in between.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { fiscalPeriods, legalParameters } from '../../db/schema/index.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { analizGirdiIzi } from './input-fingerprint.ts';

test('an analysis is outdated by a tax rate that held when its fiscal year began, not when it ended', async () => {
  const books = testBooks((await testCore({ seeded: true })).database);
  const { db, repo } = books;
  const company = books.company('ADA');
  const { id, version } = books.period(company.id, 2025);
  // The year crosses the calendar year: a rate valid to 2025-12-31 covers its first day but not
  // its last, 2026-06-30.
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  const period = saveWithHistory(fiscalPeriods, { id, version, ...days }, repo);
  const mizan = books.mizan(period, 1);
  const withRate = (value: string) => {
    const ofYear = { value, validTo: '2025-12-31' };
    db.update(legalParameters).set(ofYear).where(eq(legalParameters.code, 'KV_ORANI')).run();
    return analizGirdiIzi({ db, company, period }, mizan);
  };
  expect(withRate('0.25')).not.toBe(withRate('0.20'));
});

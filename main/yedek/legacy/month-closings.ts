/*
 * Takes over the month closings of the former program's backup as period locks. A row is parsed
 * and its company matched, and the lock already known for that company and month decides whether
 * the row is left alone, updates the lock or creates one. The write goes through saveWithHistory
 * with the reason of the run.
 */
import { z } from 'zod';
import { monthSchema } from '#shared/contracts/fields.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { periodLocks } from '../../db/schema/index.ts';
import { getPeriodLock } from '../../db/stores/sirket/periods.ts';
import { assertMonthOpen } from '../../router/month-check.ts';
import type { LegacyImporter } from './importer.ts';
import { entryPayload } from './json-text.ts';

const monthClosing = entryPayload(z.object({ month: monthSchema, closed: z.boolean(), reason: z.string() }));

export const monthClosings: LegacyImporter = {
  table: 'finance_entries',
  kind: 'period',
  label: 'Ay kapanışı',
  importRow(row, { repo, reason, updates, companyIdOf }) {
    const { company, updatedAt, data } = monthClosing.parse(row.payload);
    const companyId = companyIdOf(company);
    const known = getPeriodLock(repo.db, companyId, data.month);
    // Even with updates on, a known lock whose closed flag agrees with the backup stays as it is;
    // a different reason or time alone changes nothing.
    if (known && (!updates || known.closed === data.closed)) return 'existing';
    // What is closed here is reopened here, with a reason of its own.
    assertMonthOpen(repo.db, companyId, data.month);
    const closing = {
      closed: data.closed,
      reason: data.reason,
      closedBy: repo.userId,
      closedAt: updatedAt,
    };
    // A known lock is addressed by id and version, while a new one needs its company and month.
    const change = known
      ? { id: known.id, version: known.version, ...closing }
      : { companyId, month: data.month, ...closing };
    saveWithHistory(periodLocks, change, repo, reason);
    return known ? 'updated' : 'created';
  },
};

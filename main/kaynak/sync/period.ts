// One sync of a source and a period, whoever asks for it: first the reading, then the writing.
import { ZvError } from '#shared/errors/zv-error.ts';
import { sameText } from '#shared/kaynak/firms/database-names.ts';
import type { SourceMapping } from '#shared/kaynak/mapping/schema.ts';
import type { Db } from '../../db/connection.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import type { SourceProfileRow } from '../../db/stores/kaynak/source-profiles.ts';
import { latestFingerprintSync } from '../../db/stores/kaynak/source-syncs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { WriteContext } from '../../router/context.ts';
import { profileOf, requireProfile } from '../profiles/profile.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { savedSpec } from '../sources/connection.ts';
import { filteredFirm, otherFirmsBooks } from '../sources/firm.ts';
import { whitelistOf } from '../sql/table-cache.ts';
import { sameServer } from '../sql/target.ts';
import type { ReadyBooks } from './prepare.ts';
import type { MappedSource, ReadRange } from './read.ts';
import {
  changesSince,
  newerBooksStand,
  OVERTAKEN,
  type SyncRun,
  type WrittenSync,
  writeSync,
  writeUnchanged,
} from './write.ts';

const SYNC_REFUSALS = {
  noProfile: 'Kaynağın eşlemesi yok; önce keşif ve eşleme yapın.',
  noMapping: 'Profilde eşleme yok; önce eşlemeyi kaydedin.',
};

const OTHERS_BOOKS =
  'Başka bir şirketin kaynağı da aynı veri tabanını aynı firma için okuyor. Bu kayıtların hangi şirkete ait olduğunu kontrol edin.';

/** A wrong choice among many databases, or another firm's profile, would give a company someone else's books. */
function readsOthersBooks(db: Db, source: DataSourceRow, { filter }: SourceMapping): boolean {
  // All four must hold: another company, the same database name, the same server and the same
  // firm. A mapping without a filter counts as null and matches other sources whose filtered firm
  // is null as well. A match raises a doubt that is shown as a warning; it doesn't stop the
  // reading.
  return listDataSources(db).some(
    (other) =>
      other.companyId !== source.companyId &&
      sameText(other.databaseName, source.databaseName) &&
      sameServer(other, source) &&
      filteredFirm(db, other) === (filter?.value ?? null),
  );
}

/**
 * Gathers what a reading needs. A missing profile and a profile without a mapping are refused with
 * different texts, which a caller can replace by its own.
 */
export function requireMapping(
  runtime: KaynakRuntime,
  db: Db,
  source: DataSourceRow,
  refusals = SYNC_REFUSALS,
): MappedSource & { profile: SourceProfileRow; profileVerified: boolean } {
  if (!source.profileId) throw new ZvError('DOGRULAMA', refusals.noProfile);
  const profile = requireProfile(db, source.profileId);
  const mapping = profileOf(profile)?.mapping;
  if (!mapping) throw new ZvError('DOGRULAMA', refusals.noMapping);
  const spec = savedSpec(runtime, db, source);
  return {
    spec,
    mapping,
    whitelist: whitelistOf(db, source.id),
    doubt: readsOthersBooks(db, source, mapping) ? OTHERS_BOOKS : null,
    profile,
    profileVerified: profile.verified === 'dogrulandi',
  };
}

/**
 * Keeps the start of the fiscal year apart from that of the period: in a year from 2025-01-01, a
 * period from 2025-04-01 has yearStart in January and periodStart in April. The rules default
 * together, so a caller that passes its own has to give both.
 */
export const rangeOf = (
  db: Db,
  period: FiscalPeriodRow,
  { openingRule, closingRule }: Pick<ReadRange, 'openingRule' | 'closingRule'> = {
    openingRule: 'devir',
    closingRule: 'haric',
  },
): ReadRange => ({
  periodStart: period.startDate,
  periodEnd: period.endDate,
  yearStart: companyYears(db, period.companyId).fiscalYearOf(period).startDate,
  openingRule,
  closingRule,
});

/** The sync whose books stood when a reading began. */
export const syncBefore = (db: Db, source: DataSourceRow, period: FiscalPeriodRow): string | null =>
  latestFingerprintSync(db, source.id, period.id)?.id ?? null;

export function recordSync(
  ctx: WriteContext,
  { before, ...run }: SyncRun & { before: ReturnType<typeof syncBefore> },
  books: ReadyBooks,
  force: boolean,
): WrittenSync & { unchanged: boolean } {
  const { companyId, program } = run.source;
  const place = { companyId, program, periodId: run.period.id };
  // Checked before anything is written, so a refused sync leaves no trace from here.
  const refusal = otherFirmsBooks(ctx.db, place, run.source);
  if (refusal) throw new ZvError('DOGRULAMA', refusal);
  const last = latestFingerprintSync(ctx.db, run.source.id, run.period.id);
  // Overtaken means that another sync was recorded since this reading began and that it also
  // started later. If this run starts at 10:00 and one from 10:05 is recorded first, this one
  // gives way; had the other started at 09:55, this one would still be written.
  const isOvertaken = last !== undefined && last.id !== before && last.startedAt > run.startedAt;
  // force skips the comparison with the stored books but doesn't help an overtaken reading, whose
  // older state would replace a newer one.
  if (!isOvertaken && (force || changesSince(ctx.db, run, books).length)) {
    const newer = newerBooksStand(
      ctx.db,
      { ...place, sourceId: run.source.id, triggeredBy: run.triggeredBy },
      books,
    );
    if (newer) throw new ZvError('DOGRULAMA', newer);
    return { ...writeSync(ctx, run, books), unchanged: false };
  }
  // Reached both by equal books and by an overtaken reading; the latter is recorded with its
  // reason. Either way the caller sees unchanged as true and no new ids.
  const sync = writeUnchanged(ctx, run, books, isOvertaken ? OVERTAKEN : undefined);
  return { sync, trialBalanceId: null, ledgerBatchId: null, unchanged: true, warnings: [], yevmiye: null };
}

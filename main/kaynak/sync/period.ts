// One sync of a source and a period, whoever asks for it: first the reading, then the writing.
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { SourceProfileRow } from '../../db/stores/kaynak/source-profiles.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { WriteContext } from '../../router/context.ts';
import { profileOf, requireProfile } from '../profiles/profile.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { savedSpec } from '../sources/connection.ts';
import { whitelistOf } from '../sql/table-cache.ts';
import type { ReadyBooks } from './prepare.ts';
import type { MappedSource, ReadRange } from './read.ts';
import { changesSince, type SyncRun, type WrittenSync, writeSync, writeUnchanged } from './write.ts';

const SYNC_REFUSALS = {
  noProfile: 'Kaynağın eşlemesi yok; önce keşif ve eşleme yapın.',
  noMapping: 'Profilde eşleme yok; önce eşlemeyi kaydedin.',
};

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
    profile,
    profileVerified: profile.verified === 'dogrulandi',
  };
}

export const rangeOf = (
  { startDate, endDate }: FiscalPeriodRow,
  { openingRule, closingRule }: Pick<ReadRange, 'openingRule' | 'closingRule'> = {
    openingRule: 'devir',
    closingRule: 'haric',
  },
): ReadRange => ({ periodStart: startDate, periodEnd: endDate, openingRule, closingRule });

export function recordSync(
  ctx: WriteContext,
  run: SyncRun,
  books: ReadyBooks,
  force: boolean,
): WrittenSync & { unchanged: boolean } {
  if (force || changesSince(ctx.db, run, books).length)
    return { ...writeSync(ctx, run, books), unchanged: false };
  const sync = writeUnchanged(ctx, run, books);
  return { sync, trialBalanceId: null, ledgerBatchId: null, unchanged: true, warnings: [], yevmiye: null };
}

// The cross-check of the trial balance that last came from the company's accounting program.
import {
  compareCrossCheck,
  deriveCrossCheck,
  reversedSum,
  sumCrossCheckItems,
} from '#engine/kaynak/cross-check.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { resolveCrossCheckCodes } from '#shared/kaynak/capraz/codes.ts';
import { CAPRAZ_COMPARISON_KEYS } from '#shared/kaynak/capraz/items.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { mizanLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import { findUsableMizan } from '../../db/stores/analiz/trial-balances.ts';
import { heldBooks, lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { listTrialBalanceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { optionsOf, readingTime, requireSource, sourceDto } from '../sources/source.ts';
import { fingerprintOf } from '../sync/write.ts';
import { recordedSides } from './recorded.ts';

/**
 * Stands in for the list of comparisons when nothing was found, so a caller of readCrossCheck must
 * tell a text from a list.
 */
export const NO_TRIAL_BALANCE = 'Muhasebe programından alınmış mizan yok.';

/**
 * Without a source all those listed for the company compete; without a period the latest one that
 * is not archived is taken.
 */
interface Wanted {
  companyId: string;
  sourceId?: string | null;
  periodId?: string | null;
}

/**
 * Gives a list of one or none, so that flatMap drops the sources that have nothing to compare.
 */
function latestOfSource(db: Db, source: DataSourceRow, periodId: Wanted['periodId']) {
  for (const sync of listTrialBalanceSyncs(db, source.id)) {
    if (!sync.trialBalanceId || (periodId && sync.periodId !== periodId)) continue;
    // A sync may point to a trial balance that is no longer usable; the next sync is tried then,
    // rather than giving the source up.
    const mizan = findUsableMizan(db, sync.trialBalanceId);
    if (!mizan) continue;
    const period = heldPeriod(db, mizan.id);
    // An archived period is taken only when it was asked for by its id.
    if (periodId || period.status !== 'arsiv') return [{ source, sync, mizan, period }];
  }
  return [];
}

/**
 * Works without a source too, so the codes can be shown before any trial balance has come.
 */
export const codesOf = (source: DataSourceRow | undefined) =>
  resolveCrossCheckCodes(source && optionsOf(source).crossCheck);

/** Of several sources the latest period's counts: today's records are compared, and an old year may be synchronised last. */
export function* crossCheckOverview(ctx: HandlerContext, { companyId, sourceId, periodId }: Wanted) {
  const { db } = ctx;
  // A source named outright may be archived, as its old figures can still be looked at.
  const named = sourceId ? requireSource(ctx, sourceId, { allowArchived: true }) : undefined;
  // The source's id comes separately from the company's, so without this check one company's
  // request could read another's books.
  if (named && named.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Veri kaynağı başka bir şirkete ait.');
  // The period's end goes first, then the start of the sync, and the id settles a tie so that the
  // choice stays the same each time. A period ending 2024-12-31 that was read last week beats one
  // ending 2023-12-31 that was read today.
  const [latest] = (named ? [named] : listDataSources(db, { companyId }))
    .flatMap((source) => latestOfSource(db, source, periodId))
    .sort(
      (a, b) =>
        b.period.endDate.localeCompare(a.period.endDate) ||
        b.sync.startedAt.localeCompare(a.sync.startedAt) ||
        b.sync.id.localeCompare(a.sync.id),
    );
  const resolved = codesOf(latest?.source ?? named);
  if (!latest) return { resolved, found: null };

  const { source, sync, mizan, period } = latest;
  const { codes } = resolved;
  // The day on which the books were read, if the trial balance holds it; otherwise the local day
  // on which the sync began.
  const read = heldBooks(mizan)?.readOn ?? localDateIso(readingTime(db, source, sync.startedAt));
  // The earlier of the two days, as ISO dates sort as text. Books of 2024 read on 2025-02-10 stand
  // for 2024-12-31; read on 2024-06-15, they stand for that day.
  const [asOf = read] = [read, period.endDate].sort();
  const sourceLabel = mizan.sourceLabel ?? source.name;
  const reference = src('kayit', mizan.id, sourceLabel, { date: asOf, table: 'trial_balances' });
  const lines = yield* mizanLinesInSteps(db, mizan.id);
  const { items, warnings } = yield* deriveCrossCheck(lines, {
    codes,
    asOf,
    source: reference,
  });
  // Short and long loans are added up because the records do not keep them apart.
  const loans = sumCrossCheckItems([items.loansShort, items.loansLong], 'banka kredileri');
  yield;
  // Vouchers are often dated ahead, such as to the month's end: the trial balance holds them already.
  const [, ledgerTo = asOf] = [asOf, fingerprintOf(sync)?.lastDate ?? asOf].sort();
  // Two days go along. With asOf at 2024-06-15 and a last voucher of 2024-06-30, ledgerTo is the
  // 30th; it is not earlier than asOf in any case.
  const recorded = yield* recordedSides(ctx, { companyId, periodId: period.id, asOf, ledgerTo, codes });
  // Goes only to the comparisons of bank and of all loans, where an overdrawn account can explain
  // a difference.
  const overdrawn = reversedSum(items.bank);
  const doubt = { lacksOpening: lacksOpening(db, mizan) };
  // Two keys share the same sum of loans from the books, each set against its own record. The
  // other keys find their item and their record under one name.
  const comparisons = CAPRAZ_COMPARISON_KEYS.map((key) =>
    compareCrossCheck(
      key,
      key === 'loansTotal' || key === 'loansFindeks' ? loans : items[key].total,
      recorded[key],
      key === 'bank' || key === 'loansTotal' ? { ...doubt, overdrawn } : doubt,
    ),
  );
  const profileVerified = sourceDto(db, source).profileVerified === 'dogrulandi';
  return {
    resolved,
    found: {
      mizan,
      dataSource: source,
      source: { sourceLabel, asOf, profileVerified },
      items: Object.values(items),
      comparisons,
      warnings,
    },
  };
}

/** For the general summary. */
export function* readCrossCheck(ctx: HandlerContext, { companyId, periodId }: Wanted) {
  // No source is passed on, so the summary looks at all of the company's sources, even if the
  // caller named one.
  const { found } = yield* crossCheckOverview(ctx, { companyId, periodId: periodId ?? null });
  return found?.comparisons ?? NO_TRIAL_BALANCE;
}

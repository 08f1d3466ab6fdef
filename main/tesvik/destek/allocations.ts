/*
 * Saves what share of an expense, asset, staff time or revenue is allocated to a support, and
 * lists allocations and the sources that can be allocated. A save resolves the claim, as an amount
 * or a percentage, against the source and its other active allocations, stores the result as
 * resolvedMinor and then runs the allocation check on that source. The check comes after the write
 * because it reads the allocations from the database. Both readers pass their sources through
 * withRemainders, which sets what is taken against the total.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type destekTahsisKaydet,
  type destekTahsisKaynaklari,
  type destekTahsisler,
  MOST_ALLOCATIONS,
  type TahsisKaynagi,
} from '#shared/contracts/tesvik/destek/allocations.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { AllocationSourceKind } from '#shared/tesvik/destek/support-records.ts';
import {
  type AllocationClaim,
  type AllocationSource,
  resolveAllocation,
  resolveShare,
  sourceKeyOf,
} from '#shared/tesvik/destek/supports/allocation.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { destekAllocations, destekProjects, destekSupports } from '../../db/schema/index.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import {
  allocatedBySource,
  countDestekAllocations,
  type DestekAllocationRow,
  listDestekAllocations,
} from '../../db/stores/tesvik/destek/allocations.ts';
import {
  countDestekExpenses,
  countDestekRevenues,
  countDestekTimeEntries,
  type EntryFilter,
  listDestekExpenses,
  listDestekRevenues,
  listDestekTimeEntries,
} from '../../db/stores/tesvik/destek/entries.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { editedRecord, openParent, upsert } from '../../router/records.ts';
import {
  allocationIssues,
  expenseSource,
  revenueSource,
  sourcesWhere,
  timeSource,
} from './allocation-data.ts';
import { shownStatuses } from './projects.ts';

/**
 * The id is absent for a new allocation; with one, its stored row is left out of what others take.
 */
type Allocation = Pick<
  DestekAllocationRow,
  'companyId' | 'supportId' | 'sourceKind' | 'sourceId' | keyof AllocationClaim
> & { id?: string | undefined };

/** What the allocation comes to: its support and its source are in use, and the source still has so much left. */
export function resolveFitting(ctx: HandlerContext, allocation: Allocation): number | null {
  const { id, companyId, supportId, sourceKind, sourceId, mode } = allocation;
  openParent(
    ctx,
    destekSupports,
    { id: supportId, companyId },
    {
      field: 'supportId',
      noun: 'Destek kaydı',
      archived: 'Arşivdeki destek tahsis edilemez. Önce desteği yeniden etkinleştirin.',
    },
  );
  const own = { ids: [sourceId], companyIds: [companyId], statuses: ['aktif'] as const };
  // An id alone doesn't settle it: an asset asked for as gider is not found, nor is a record of
  // another company or an archived one.
  const source = sourcesWhere(ctx.db, own).find(({ kind }) => kind === sourceKind);
  if (!source)
    throw fieldError('sourceId', 'Kaynak kaydı bulunamadı ya da arşivde. Listeden geçerli bir kayıt seçin.');

  // Errors go to the input that the chosen mode reads.
  const field = mode === 'tutar' ? 'amountMinor' : 'percent';
  const { totalMinor } = source;
  // Without a total there is nothing to measure a remainder against, so other allocations aren't
  // read. A claim that resolves by itself is returned; the error kaynak_tutari_yok is not a
  // refusal but gives null, which saveAllocation stores as resolvedMinor.
  if (totalMinor === null) {
    const alone = resolveAllocation(allocation, source);
    if ('minor' in alone) return alone.minor;
    if (alone.error === 'kaynak_tutari_yok') return null;
    throw fieldError(field, alone.message);
  }
  // Zero passes this test; negative totals are refunds.
  if (totalMinor < 0)
    throw fieldError(
      'sourceId',
      'İade kaydına tahsis yapılmaz; iade edilen payı asıl kaydın tahsisinden düşün.',
    );
  // Its own stored row must not count against an update: raising 600 to 700 on a source of 1,000
  // would otherwise compete with the 600 it replaces.
  const others = listDestekAllocations(ctx.db, {
    sourceIds: [sourceId],
    statuses: ['aktif'],
    taking: true,
  }).filter((other) => other.id !== id);
  const resolved = resolveShare(allocation, others, { totalMinor });
  if ('error' in resolved) throw fieldError(field, resolved.message);
  const { minor, leftMinor } = resolved;
  // Taking exactly what is left is allowed.
  if (minor > leftMinor)
    throw fieldError(
      field,
      `Kaynaktan en çok ${formatMoneyMinor(leftMinor)} tahsis edilebilir; bu tahsis ${formatMoneyMinor(minor)} tutuyor. Tutarı azaltın ya da öteki tahsisleri arşive alın.`,
    );
  return minor;
}

export function saveAllocation(
  input: InputOf<typeof destekTahsisKaydet>,
  ctx: HandlerContext,
): ResultOf<typeof destekTahsisKaydet> {
  const { companyId, id, supportId, sourceKind, sourceId, mode } = input;
  requireActiveCompany(ctx, companyId);
  const before = editedRecord(
    ctx,
    { table: destekAllocations, noun: 'Tahsis' },
    { id: id ?? null, companyId },
  );
  // The error goes to the field that changed; when both did, the support gets it.
  if (before && (before.supportId !== supportId || before.sourceId !== sourceId))
    throw fieldError(
      before.supportId === supportId ? 'sourceId' : 'supportId',
      'Tahsisin desteği ve kaynağı değiştirilemez; bu tahsisi arşive alıp yenisini ekleyin.',
    );
  // The value that the mode doesn't use is stored as null, so a change from percentage to amount
  // leaves no old percentage behind.
  const claim = {
    mode,
    amountMinor: mode === 'tutar' ? input.amountMinor : null,
    percent: mode === 'yuzde' ? input.percent : null,
  };
  const resolvedMinor = resolveFitting(ctx, { ...input, ...claim });
  const saved = upsert(
    ctx,
    destekAllocations,
    input,
    { ...claim, resolvedMinor },
    { companyId, supportId, sourceKind, sourceId },
    { created: 'Tahsis eklendi', updated: 'Tahsis güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_allocations',
    id: saved.id,
    companyId,
    before: before && { resolvedMinor: before.resolvedMinor },
    after: { resolvedMinor, supportId, sourceKind, sourceId },
  });
  return { ...saved, issues: allocationIssues(ctx.db, { companyIds: [companyId], sourceIds: [sourceId] }) };
}

/**
 * A source without allocations has 0 taken, and an unknown total leaves the remainder unknown too.
 * The remainder can be negative: 1,200 taken of 1,000 leaves -200.
 */
function withRemainders(db: Db, sources: readonly AllocationSource[]): TahsisKaynagi[] {
  const allocated = allocatedBySource(
    db,
    sources.map(({ id }) => id),
  );
  return sources.map(({ kind, id, label, totalMinor }) => {
    const taken = allocated.get(id) ?? 0;
    return {
      key: sourceKeyOf({ kind, id }),
      kind,
      id,
      label,
      totalMinor,
      allocatedMinor: taken,
      remainingMinor: totalMinor === null ? null : totalMinor - taken,
    };
  });
}

/** Nobody reads more; the counts tell of the rest. */
const MOST_ISSUES = 200;

export function readAllocations(
  { companyId, supportId, includeArchived, offset, withIssues }: InputOf<typeof destekTahsisler>,
  { db, scope }: HandlerContext,
): ResultOf<typeof destekTahsisler> {
  const companies = new Map(
    listCompanies(db, {
      companyIds: companyId ? [companyId] : companyIdsEvenArchived({ scope }),
      includeArchived,
    }).map(({ id, name }) => [id, name]),
  );
  const companyIds = [...companies.keys()];
  // The list and the count share this filter, so the total fits the pages; limit and offset go to
  // the list alone.
  const filter = {
    ...(companyIds.length === 1 ? { companyId: companyIds[0] } : { companyIds }),
    statuses: shownStatuses(includeArchived),
    ...(supportId && { supportIds: [supportId] }),
  };
  const rows = listDestekAllocations(db, { ...filter, limit: MOST_ALLOCATIONS, offset });
  // No status is asked for here, unlike in resolveFitting, where an archived source is refused.
  const sources = new Map(
    withRemainders(db, sourcesWhere(db, { ids: rows.map(({ sourceId }) => sourceId) })).map((source) => [
      source.id,
      source,
    ]),
  );
  // Covers the companies as a whole, whatever support or page is shown, and is skipped unless
  // asked for.
  const issues = withIssues ? allocationIssues(db, { companyIds }) : [];
  // Counts run over the full list: of 250 findings 200 are sent, and the counts still take in the
  // other 50.
  const counted = (wanted: string) => issues.filter(({ severity }) => severity === wanted).length;
  return {
    allocations: rows.flatMap((row) => {
      // An allocation whose source isn't found is left out of the list.
      const source = sources.get(row.sourceId);
      return source
        ? {
            ...row,
            companyName: companies.get(row.companyId) ?? 'Şirket',
            supportTitle: findById({ db }, destekSupports, row.supportId)?.title ?? 'Destek',
            source,
          }
        : [];
    }),
    total: countDestekAllocations(db, filter),
    limit: MOST_ALLOCATIONS,
    issues: issues.slice(0, MOST_ISSUES),
    issueCounts: { engel: counted('engel'), uyari: counted('uyari'), bilgi: counted('bilgi') },
  };
}

/**
 * Assets and other expenses come from the same store functions; the flag is set after the filter,
 * so it wins over an assets value in it.
 */
const expensesOf = (assets: boolean) => ({
  list: (db: Db, filter: EntryFilter) =>
    listDestekExpenses(db, { ...filter, assets }).map((row) => ({ row, source: expenseSource(row) })),
  count: (db: Db, filter: EntryFilter) => countDestekExpenses(db, { ...filter, assets }),
});

/**
 * Picks the reader and the counter by kind, and the type check fails when a kind of source has no
 * entry.
 */
const SOURCES = {
  gider: expensesOf(false),
  varlik: expensesOf(true),
  zaman: {
    list: (db: Db, filter: EntryFilter) =>
      listDestekTimeEntries(db, filter).map((row) => ({ row, source: timeSource(row) })),
    count: countDestekTimeEntries,
  },
  gelir: {
    list: (db: Db, filter: EntryFilter) =>
      listDestekRevenues(db, filter).map((row) => ({ row, source: revenueSource(row) })),
    count: countDestekRevenues,
  },
} as const satisfies Readonly<Record<AllocationSourceKind, unknown>>;

const SOURCES_AT_ONCE = 50;

export function readSources(
  { companyId, projectId, kind, search, offset }: InputOf<typeof destekTahsisKaynaklari>,
  { db }: HandlerContext,
): ResultOf<typeof destekTahsisKaynaklari> {
  const filter = { companyId, statuses: ['aktif'] as const, search, ...(projectId && { projectId }) };
  const found = SOURCES[kind].list(db, { ...filter, limit: SOURCES_AT_ONCE, offset });
  // withRemainders returns sources without their project, so it is kept aside by id for the
  // project code below.
  const projects = new Map(found.map(({ row, source }) => [source.id, row.projectId]));
  const sources = withRemainders(
    db,
    found.map(({ source }) => source),
  );
  return {
    sources: sources.map((source) => ({
      ...source,
      projectCode: findById({ db }, destekProjects, projects.get(source.id) ?? '')?.code ?? '',
    })),
    total: SOURCES[kind].count(db, filter),
    limit: SOURCES_AT_ONCE,
  };
}

// What the rows of the data centre are made of.
import type { DugumDurumu } from '#shared/contracts/beyanname/turetme.ts';
import type { VeriMerkeziSatiri } from '#shared/contracts/kaynak/veri-merkezi.ts';
import { namesYear, yearsNamed } from '#shared/kaynak/firms/database-names.ts';
import type { Db } from '../../../db/connection.ts';
import { getActiveJournalImport } from '../../../db/stores/belge/journal-imports.ts';
import { type DataSourceRow, listDataSources } from '../../../db/stores/kaynak/data-sources.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { optionsOf } from '../../sources/source.ts';

type Action = VeriMerkeziSatiri['actions'][number];
export type DerivationBlock = NonNullable<VeriMerkeziSatiri['turetme']>;

/**
 * What a builder must supply. Date and source label may be left out, since `rowOf` fills them with
 * null. Key, title and description come from the row table.
 */
export type RowBody = Pick<VeriMerkeziSatiri, 'status' | 'detail' | 'actions' | 'turetme'> &
  Partial<Pick<VeriMerkeziSatiri, 'updatedAt' | 'sourceLabel'>>;

/**
 * Built once for each request and handed to every builder. The source lists lie flat beside the
 * other fields, so a row can take out just what it needs.
 */
export interface RowContext extends Pick<HandlerContext, 'db' | 'user'>, SourceSet {
  companyId: string;
  period: FiscalPeriodRow;
  /** On which a report rests; otherwise the period's newest counts. */
  trialBalanceId?: string | undefined;
  nodes: readonly DugumDurumu[];
}

export const SOURCES_SCREEN = '/veri/kaynaklar';

/**
 * Without `params` the key is left out of the result altogether rather than set to undefined.
 */
export const action = (
  kind: Action['kind'],
  label: string,
  route: string,
  params?: Record<string, string>,
): Action => ({
  kind,
  label,
  route,
  ...(params && { params }),
});

/**
 * Null for zero lets `joinParts` drop the part, or lets a caller put its own words there with
 * `??`.
 */
export const countText = (count: number, noun: string): string | null =>
  count > 0 ? `${count} ${noun}` : null;

/**
 * Drops empty parts before joining, so no stray separator remains: '2 ekstre', null and 'x' give
 * '2 ekstre · x'. Callers can therefore pass conditions directly.
 */
export const joinParts = (...parts: (string | null | undefined | false)[]): string =>
  parts.filter(Boolean).join(' · ');

/** Of equal ones the first. */
export const latestBy = <Item>(items: readonly Item[], keyOf: (item: Item) => string): Item | undefined =>
  items.reduce<Item | undefined>(
    (best, item) => (best && keyOf(best) >= keyOf(item) ? best : item),
    undefined,
  );

/**
 * Turns the state of a derivation node into the block a row shows. The node does not know which
 * source is needed, so the caller says it, or leaves null.
 */
export const blockOf = (
  { durum, metin, yenidenDene = false }: DugumDurumu,
  gerekenKaynak: string | null = null,
): DerivationBlock => ({
  durum,
  metin,
  yenidenDene,
  gerekenKaynak,
});

/**
 * `primary` is chosen from `ready` alone. It is undefined when no ready source fits the period,
 * even if an untested one in `sources` does.
 */
interface SourceSet {
  sources: DataSourceRow[];
  ready: DataSourceRow[];
  primary: DataSourceRow | undefined;
}

/** Both programs open a new database for each year: last year's never gets this year's vouchers. */
function isOfOtherYear(
  { program, accessMode, name, databaseName }: DataSourceRow,
  { year, endDate }: FiscalPeriodRow,
): boolean {
  // The database name counts just for live access. A source that names no year at all is not ruled
  // out.
  const years = [name, (accessMode === 'canli' && databaseName) || ''].flatMap(yearsNamed);
  // A period can reach into the next calendar year: one of year 2025 that ends on 2026-06-30
  // accepts databases of both 2025 and 2026.
  const own = [year, Number(endDate.slice(0, 4))];
  return program !== 'genel_sql' && years.length > 0 && !own.some((one) => years.includes(one));
}

/** The source that reads the period: each of a firm's years may have its own. */
export function sourceOfPeriod(
  db: Db,
  sources: readonly DataSourceRow[],
  period: FiscalPeriodRow,
): DataSourceRow | undefined {
  const { id, companyId, year } = period;
  const lastReader = getActiveJournalImport(db, companyId, id)?.dataSourceId;
  // The strongest tie wins: a schedule set for this very period, then the source of its active
  // journal import, then a name with the year, and last any source not of another year. The first
  // two win even if the name speaks of another year. For 2025, 'Zirve 2025' is found by name. For
  // 2027 it fails all four steps, unless a schedule, an import or the database name ties it to
  // that year.
  return (
    sources.find((source) => source.schedule !== 'kapali' && optionsOf(source).schedulePeriodId === id) ??
    sources.find((source) => source.id === lastReader) ??
    sources.find(({ name }) => namesYear(name, year)) ??
    sources.find((source) => !isOfOtherYear(source, period))
  );
}

export function loadSources(db: Db, period: FiscalPeriodRow): SourceSet {
  const sources = listDataSources(db, { companyId: period.companyId });
  // Untested sources stay in `sources`, where the connection row looks for them, but no row offers
  // a sync from them.
  const ready = sources.filter(({ status }) => status === 'hazir');
  return { sources, ready, primary: sourceOfPeriod(db, ready, period) };
}

/** Opens the source at its sync, for the period. */
export const programAction = (
  source: DataSourceRow | undefined,
  period: FiscalPeriodRow,
  label = 'Programdan al',
): Action =>
  action(
    'program',
    label,
    SOURCES_SCREEN,
    source && { kaynak: source.id, detay: 'senkron', donem: period.id },
  );

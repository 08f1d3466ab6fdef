import {
  aliasedTable,
  and,
  asc,
  count,
  desc,
  eq,
  getTableColumns,
  gte,
  isNotNull,
  isNull,
  not,
  or,
  type SQL,
  sql,
} from 'drizzle-orm';
import { BULGU_KAYNAK_ADLARI } from '#shared/bulgu/labels.ts';
import type { ListOrder } from '#shared/data/list-order.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import {
  analysisRuns,
  companies,
  FINDING_SEVERITIES,
  type FindingSeverity,
  type FindingStatus,
  findingScopes,
  findings,
  fiscalPeriods,
  trialBalances,
} from '../../schema/index.ts';
import {
  inList,
  inOrder,
  notOfArchivedCompany,
  notOfArchivedPeriod,
  notOfWithdrawnRun,
  ofCompanies,
  ofCompaniesOrNone,
  ofKinds,
  same,
  sameOrEmpty,
  startsWith,
  turkishOrder,
} from '../conditions.ts';
import { countRows } from '../totals.ts';

export type FindingRow = typeof findings.$inferSelect;

export interface FindingsFilter {
  /** Findings of archived companies are left out unless this is false. */
  yalnizAktifSirket?: boolean;
  companyId?: string;
  /** Findings of these companies and of none; without effect beside one company. */
  companyScope?: readonly string[] | null;
  periodId?: string;
  groups?: readonly string[];
  severities?: readonly FindingSeverity[];
  statuses?: readonly FindingStatus[];
  sourceTypes?: readonly string[];
}

const longer = aliasedTable(fiscalPeriods, 'longer_period');
const shorter = aliasedTable(fiscalPeriods, 'shorter_period');

/** What a program prints of the later months alone adds up since the year began. */
const addsUpSince = sql`(SELECT json_extract(${trialBalances.sourceInfoJson}, '$.since') FROM ${trialBalances}
  JOIN ${analysisRuns} ON ${analysisRuns.trialBalanceId} = ${trialBalances.id}
  WHERE ${analysisRuns.id} = ${findingScopes.runId})`;

/**
 * The same source has judged a longer part of the same fiscal year since: what counts of it now stands there. One run
 * that has judged both says in which of them it stands.
 */
const isOutlived = sql`EXISTS (SELECT 1 FROM ${findingScopes}
  JOIN ${fiscalPeriods} AS longer_period ON ${longer.id} = ${findingScopes.periodId}
  JOIN ${fiscalPeriods} AS shorter_period ON ${shorter.id} = ${findings.periodId}
  WHERE ${findingScopes.companyId} = ${findings.companyId} AND ${findingScopes.sourceType} = ${findings.sourceType}
    AND ${findingScopes.scopeKey} = ${findings.scopeKey} AND ${findingScopes.periodId} <> ${findings.periodId}
    AND ${longer.endDate} > ${shorter.endDate}
    AND (${longer.startDate} <= ${shorter.startDate} OR ${addsUpSince} <= ${shorter.startDate})
    AND coalesce(instr(${findingScopes.unjudged}, json_quote(${findings.itemKey})), 0) = 0
    AND (${findingScopes.runId} IS NULL OR ${findingScopes.runId} IS NOT ${findings.runId})
    AND ${notOfWithdrawnRun(findingScopes.runId)} AND ${notOfArchivedPeriod(findingScopes.periodId)})`;

/** Where all periods count, what was mended by the end of a longer one isn't open. */
const notOutlived = sql`(${findings.status} <> 'acik' OR NOT ${isOutlived})`;

export const filterConditions = (filter: FindingsFilter): SQL | undefined =>
  and(
    filter.periodId === undefined ? notOutlived : undefined,
    notOfWithdrawnRun(findings.runId),
    notOfArchivedPeriod(findings.periodId),
    filter.yalnizAktifSirket === false ? undefined : notOfArchivedCompany(findings.companyId),
    filter.companyId === undefined
      ? ofCompaniesOrNone(findings.companyId, filter.companyScope)
      : eq(findings.companyId, filter.companyId),
    same(findings.periodId, filter.periodId),
    ofKinds(findings.groupCode, filter.groups),
    ofKinds(findings.severity, filter.severities),
    ofKinds(findings.status, filter.statuses),
    ofKinds(findings.sourceType, filter.sourceTypes),
  );

/** The place of the severity in the list of all; one that this version doesn't know comes last. */
const severityRank = sql`instr(${`${FINDING_SEVERITIES.join(' ')} `} || ${findings.severity}, ${findings.severity})`;
const latestSeenFirst = [desc(findings.lastSeen), asc(findings.id)];

const ATTENTION: readonly FindingSeverity[] = ['kritik', 'yuksek'];

const SOURCES_BY_NAME = Object.entries(BULGU_KAYNAK_ADLARI)
  .sort(([, a], [, b]) => compareText(a, b))
  .map(([source]) => source);

const ORDERS = {
  bulgu: turkishOrder(findings.title),
  sirket: sql`(SELECT ${turkishOrder(companies.name)} FROM ${companies} WHERE ${companies.id} = ${findings.companyId})`,
  kaynak: sql`instr(${` ${SOURCES_BY_NAME.join(' ')} `}, ' ' || ${findings.sourceType} || ' ')`,
};

interface Page {
  limit: number;
  offset: number;
  order?: ListOrder<keyof typeof ORDERS> | null;
}

/** One page, and how many findings match in all. */
export function listBulgular(
  db: Db,
  filter: FindingsFilter,
  { limit, offset, order }: Page,
): { rows: FindingRow[]; total: number } {
  const where = filterConditions(filter);
  const rows = db
    .select()
    .from(findings)
    .where(where)
    .orderBy(...inOrder(order, ORDERS, [severityRank, ...latestSeenFirst]))
    .limit(limit)
    .offset(offset)
    .all();
  return { rows, total: countRows(db, findings, where) };
}

/** Within a severity those of the latest period; one without a period stands by the day on which it was last seen. */
export const listTopOpenFindings = (db: Db, filter: FindingsFilter, limit: number): FindingRow[] =>
  db
    .select(getTableColumns(findings))
    .from(findings)
    .leftJoin(fiscalPeriods, eq(fiscalPeriods.id, findings.periodId))
    .where(filterConditions({ ...filter, statuses: ['acik'] }))
    .orderBy(
      severityRank,
      desc(sql`coalesce(${fiscalPeriods.endDate}, ${findings.lastSeen})`),
      ...latestSeenFirst,
    )
    .limit(limit)
    .all();

export const listAttentionFindings = (db: Db, filter: FindingsFilter, limit: number): FindingRow[] =>
  listTopOpenFindings(db, { ...filter, severities: ATTENTION }, limit);

/** One row for each combination that occurs. */
export function countFindings(db: Db, filter: FindingsFilter) {
  const { groupCode, severity, status, sourceType } = findings;
  return db
    .select({ groupCode, severity, status, sourceType, count: count() })
    .from(findings)
    .where(filterConditions(filter))
    .groupBy(groupCode, severity, status, sourceType)
    .all();
}

export const countResolvedSince = (db: Db, filter: FindingsFilter, since: string): number =>
  countRows(
    db,
    findings,
    and(filterConditions({ ...filter, statuses: ['cozuldu'] }), gte(findings.resolvedAt, since)),
  );

/** The sources that have judged one of these periods, also where they found nothing. */
export const judgedSources = (
  db: Db,
  {
    companyId,
    companyScope,
    periodId,
    sourceTypes,
  }: Pick<FindingsFilter, 'companyId' | 'companyScope' | 'periodId' | 'sourceTypes'>,
): string[] =>
  db
    .selectDistinct({ sourceType: findingScopes.sourceType })
    .from(findingScopes)
    .where(
      and(
        companyId === undefined
          ? ofCompanies(findingScopes.companyId, companyScope)
          : eq(findingScopes.companyId, companyId),
        same(findingScopes.periodId, periodId),
        ofKinds(findingScopes.sourceType, sourceTypes),
        notOfArchivedCompany(findingScopes.companyId),
        notOfArchivedPeriod(findingScopes.periodId),
        notOfWithdrawnRun(findingScopes.runId),
      ),
    )
    .all()
    .map(({ sourceType }) => sourceType);

/** The companies that have such findings. */
export const companiesWithFindings = (db: Db, filter: FindingsFilter): string[] =>
  db
    .selectDistinct({ companyId: findings.companyId })
    .from(findings)
    .where(filterConditions(filter))
    .all()
    .flatMap(({ companyId }) => companyId ?? []);

/** Open findings that concern no period: a filter by period leaves them out. */
export const countOpenPeriodless = (db: Db, filter: FindingsFilter): number =>
  countRows(
    db,
    findings,
    and(filterConditions({ ...filter, periodId: undefined, statuses: ['acik'] }), isNull(findings.periodId)),
  );

/** The open findings that need attention, for each company that isn't archived. */
export const severeOpenFindings = (db: Db) =>
  db
    .select({ companyId: sql<string>`${findings.companyId}`, severity: findings.severity, id: findings.id })
    .from(findings)
    .where(
      and(
        eq(findings.status, 'acik'),
        inList(findings.severity, ATTENTION),
        isNotNull(findings.companyId),
        notOfArchivedCompany(findings.companyId),
        notOfWithdrawnRun(findings.runId),
        notOfArchivedPeriod(findings.periodId),
        notOutlived,
      ),
    )
    .orderBy(asc(findings.id))
    .all();

/** What a source has open to say of companies that aren't archived. */
export const listOpenFindingsOfSource = (db: Db, sourceType: string): FindingRow[] =>
  db
    .select()
    .from(findings)
    .where(
      and(filterConditions({ statuses: ['acik'], sourceTypes: [sourceType] }), isNotNull(findings.companyId)),
    )
    .orderBy(asc(findings.id))
    .all();

interface ScopePrefix {
  companyId: string;
  periodId: string | null;
  sourceType: string;
  scopePrefix: string;
}

export const listOpenFindingsByScopePrefix = (
  db: Db,
  { companyId, periodId, sourceType, scopePrefix }: ScopePrefix,
): FindingRow[] =>
  db
    .select()
    .from(findings)
    .where(
      and(
        eq(findings.companyId, companyId),
        sameOrEmpty(findings.periodId, periodId),
        eq(findings.sourceType, sourceType),
        eq(findings.status, 'acik'),
        startsWith(findings.scopeKey, scopePrefix),
      ),
    )
    .all();

/** Accepts a finding with its reason, resolves it or opens it again. */
export const setFindingStatus = (
  repo: RepoContext,
  { id, version }: Pick<FindingRow, 'id' | 'version'>,
  status: FindingStatus,
  reason: string,
): FindingRow =>
  saveWithHistory(
    findings,
    {
      id,
      version,
      status,
      acceptedReason: status === 'kabul' ? reason : null,
      resolvedAt: status === 'cozuldu' ? repo.now : null,
      doneReason: status === 'cozuldu' ? reason : null,
      ...(status === 'acik' && { reopenedAt: repo.now }),
    },
    repo,
    reason,
    { action: 'status' },
  );

/** Whether a finding holds no longer: it was resolved, or a longer period tells that it was mended. */
export const hasFindingEnded = (db: Db, id: string): boolean =>
  db
    .select({ id: findings.id })
    .from(findings)
    .where(and(eq(findings.id, id), or(eq(findings.status, 'cozuldu'), not(notOutlived))))
    .get() !== undefined;

export const linkFindingTask = (repo: RepoContext, id: string, version: number, taskId: string): FindingRow =>
  saveWithHistory(findings, { id, version, taskId }, repo, 'Bulgudan görev açıldı');

/** The companies of which a source has something open to say that rests on one of the records named in the text. */
export const companiesToldOf = (db: Db, sourceType: string, text: string): string[] =>
  db
    .selectDistinct({ companyId: findings.companyId })
    .from(findings)
    .where(
      and(
        eq(findings.status, 'acik'),
        isNotNull(findings.restsOn),
        eq(findings.sourceType, sourceType),
        sql`EXISTS (SELECT 1 FROM json_each(${findings.restsOn}) WHERE instr(${text}, value))`,
      ),
    )
    .all()
    .flatMap(({ companyId }) => companyId ?? []);

/** By which a source knows what it has ever found in a company. */
export const findingKeysOf = (db: Db, companyId: string, sourceType: string): string[] =>
  db
    .selectDistinct({ key: findings.itemKey })
    .from(findings)
    .where(and(eq(findings.companyId, companyId), eq(findings.sourceType, sourceType)))
    .all()
    .flatMap(({ key }) => key ?? []);

/** The open findings that one record has caused, in any period. */
export const listOpenFindingsOfRef = (
  db: Db,
  companyId: string,
  sourceType: string,
  sourceRef: string,
): FindingRow[] =>
  db
    .select()
    .from(findings)
    .where(
      and(
        eq(findings.companyId, companyId),
        eq(findings.sourceType, sourceType),
        eq(findings.status, 'acik'),
        eq(findings.sourceRef, sourceRef),
      ),
    )
    .all();

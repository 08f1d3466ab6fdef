import { sql } from 'drizzle-orm';
import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { BULGU_ONEMLERI } from '#shared/bulgu/labels.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';

/** The most severe first. */
export const FINDING_SEVERITIES = BULGU_ONEMLERI;
export type FindingSeverity = (typeof FINDING_SEVERITIES)[number];

/** "kabul": a user lives with it and has said why. */
export type FindingStatus = 'acik' | 'kabul' | 'cozuldu';

/** Every risk or control result of any analysis. One that is found again keeps its row. */
export const findings = table(
  'findings',
  {
    id: idColumn(),
    companyId: text().references(() => companies.id),
    periodId: text().references(() => fiscalPeriods.id),
    /** The run that found it last; `sourceRef` tells what kind of run. */
    runId: text(),
    sourceType: text().notNull(),
    subType: text(),
    /** The group by which the findings desk filters. */
    groupCode: text().notNull(),
    /** The part of its source that is written together; empty when the source writes all at once. */
    scopeKey: text().notNull().default(''),
    /** Table and id of the record behind it, with a colon between. */
    sourceRef: text(),
    /** Ids of the records that it was found in, as a JSON list: it ends with the first that is withdrawn. */
    restsOn: text(),
    /** The same for the same finding in every run. */
    fingerprint: text().notNull(),
    /** The same for the same finding in every period. */
    itemKey: text(),
    severity: text().$type<FindingSeverity>().notNull(),
    title: text().notNull(),
    description: text().notNull().default(''),
    action: text().notNull().default(''),
    basis: text(),
    figuresJson: text().notNull().default('[]'),
    acceptedReason: text(),
    taskId: text(),
    firstSeen: text().notNull(),
    lastSeen: text().notNull(),
    resolvedAt: text(),
    /** What a user said was done about it; empty where it is open, or ended by itself. */
    doneReason: text(),
    /** When it last came back; empty for one that has been open since it was found. */
    reopenedAt: text(),
    ...recordColumns<FindingStatus>('acik'),
  },
  (t) => [
    uniqueIndex('findings_fingerprint_uq').on(t.fingerprint),
    index('findings_company_period_status_severity_idx').on(t.companyId, t.periodId, t.status, t.severity),
    index('findings_group_status_idx').on(t.groupCode, t.status, t.severity),
    index('findings_source_scope_idx').on(t.companyId, t.periodId, t.sourceType, t.scopeKey, t.status),
    index('findings_rests_on_idx').on(t.status, t.restsOn).where(sql`rests_on IS NOT NULL`),
    // The desk and the alarm scan of all companies.
    index('findings_status_severity_idx').on(t.status, t.severity),
  ],
);

/**
 * What a source has judged of a period, also where it found nothing: what it had found in a shorter part of the same
 * year counts there no longer.
 */
export const findingScopes = removableTable(
  'finding_scopes',
  {
    id: idColumn(),
    companyId: text()
      .notNull()
      .references(() => companies.id),
    periodId: text()
      .notNull()
      .references(() => fiscalPeriods.id),
    sourceType: text().notNull(),
    scopeKey: text().notNull(),
    /** The run that it judged last. */
    runId: text(),
    /** Keys of what it couldn't judge there, as a JSON list: that goes on counting in the shorter part. */
    unjudged: text(),
  },
  (t) => [uniqueIndex('finding_scopes_uq').on(t.companyId, t.sourceType, t.scopeKey, t.periodId)],
);

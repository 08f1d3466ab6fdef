import { and, asc, count, desc, eq, inArray, max, min, sql } from 'drizzle-orm';
import type { AuditRow } from '../audit/chain.ts';
import type { Db } from '../connection.ts';
import { auditLog } from '../schema/index.ts';
import { ofCompaniesOrNone, same, within } from './conditions.ts';

export interface AuditFilter {
  /** ISO times, both included. */
  from?: string;
  to?: string;
  userId?: string;
  username?: string;
  action?: string;
  entityTable?: string;
  entityId?: string;
  companyId?: string;
  /** Rows of these companies and rows without one. */
  companyScope?: readonly string[];
  /** Who asks for them: what others did with reports on several companies isn't his to read. */
  viewerId?: string;
}

/** Their rows without a company tell of several. */
const TABLES_OF_SEVERAL = ['scheduled_reports', 'generated_reports', 'share_log'];

/** Whether the row tells one who doesn't see all companies of reports that others made on several. */
export const isForeignReport = ({ companyId, entityTable, userId }: AuditRow, viewerId: string): boolean =>
  !companyId && TABLES_OF_SEVERAL.includes(entityTable ?? '') && userId !== viewerId;

const EQUAL_FIELDS = ['userId', 'username', 'action', 'entityTable', 'entityId', 'companyId'] as const;

function auditFilters(filter: AuditFilter) {
  const { from, to, companyScope, viewerId } = filter;
  return and(
    within(auditLog.at, from, to),
    ...EQUAL_FIELDS.map((field) => same(auditLog[field], filter[field])),
    ofCompaniesOrNone(auditLog.companyId, companyScope),
    companyScope &&
      sql`NOT (${auditLog.companyId} IS NULL AND coalesce(${auditLog.entityTable}, '') IN ${TABLES_OF_SEVERAL}
        AND ${auditLog.userId} IS NOT ${viewerId ?? ''})`,
  );
}

const rowid = sql`rowid`;

export function listAuditEntries(
  db: Db,
  { limit = 100, offset = 0, ...filter }: AuditFilter & { limit?: number; offset?: number } = {},
): { rows: AuditRow[]; total: number } {
  const matching = auditFilters(filter);
  // The page is found in an index; only its own rows are read.
  const page = db
    .select({ rowid })
    .from(auditLog)
    .where(matching)
    .orderBy(desc(rowid))
    .limit(limit)
    .offset(offset);
  return {
    rows: db.select().from(auditLog).where(inArray(rowid, page)).orderBy(desc(rowid)).all(),
    total: db.select({ total: count() }).from(auditLog).where(matching).get()?.total ?? 0,
  };
}

export const getAuditEntry = (db: Db, id: string): AuditRow | undefined =>
  db.select().from(auditLog).where(eq(auditLog.id, id)).get();

/** What the trail can be narrowed to. */
export function auditFacets(db: Db) {
  const { action, entityTable, userId, username } = auditLog;
  const actions = db.selectDistinct({ action }).from(auditLog).orderBy(asc(action)).all();
  const tables = db.selectDistinct({ entityTable }).from(auditLog).orderBy(asc(entityTable)).all();
  return {
    actions: actions.map((row) => row.action),
    tables: tables.flatMap((row) => row.entityTable || []),
    users: db.selectDistinct({ userId, username }).from(auditLog).orderBy(asc(username)).all(),
  };
}

/** The company, of those given, in which something was done last. */
export function lastAuditedCompanyId(db: Db, companyIds: readonly string[]): string | null {
  const last = db.statements
    .prepare(
      `SELECT value AS id, (
         SELECT at || id FROM audit_log WHERE company_id = value ORDER BY at DESC, id DESC LIMIT 1
       ) AS last FROM json_each(?) WHERE last IS NOT NULL ORDER BY last DESC LIMIT 1`,
    )
    .get(JSON.stringify(companyIds));
  return last ? String(last.id) : null;
}

const summary = { total: count(), firstAt: min(auditLog.at), lastAt: max(auditLog.at) };
const hasNoVisibleCompany = ({ companyScope }: AuditFilter) => companyScope?.length === 0;

export function summarizeAuditByAction(db: Db, filter: AuditFilter = {}) {
  if (hasNoVisibleCompany(filter)) return [];
  const { action, entityTable } = auditLog;
  return db
    .select({ action, entityTable, ...summary })
    .from(auditLog)
    .where(auditFilters(filter))
    .groupBy(action, entityTable)
    .orderBy(desc(summary.total), asc(action))
    .all();
}

export function summarizeAuditByUser(db: Db, filter: AuditFilter = {}) {
  if (hasNoVisibleCompany(filter)) return [];
  const { username } = auditLog;
  return db
    .select({ username, ...summary })
    .from(auditLog)
    .where(auditFilters(filter))
    .groupBy(username)
    .orderBy(desc(summary.total), asc(username))
    .all();
}

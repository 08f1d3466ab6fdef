import { getTableName, type SQL, sql } from 'drizzle-orm';
import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../connection.ts';
import { FILE_REFERENCES } from './file-references.ts';
import type { CompanyPurgePlan, PurgeEdge } from './plan.ts';

/** Tell only where a row came from. A row without a company of its own belongs to nobody, and stays. */
const ORIGINS: ReadonlySet<string> = new Set([
  'generated_reports.scheduled_report_id',
  'investment_cases.source_trial_id',
]);

/** The rows that go with the company, each by its table and rowid. */
export const PURGE_KEYS = 'temp.company_purge_keys';

const MOST_PASSES = 1000;

/** The collected rows of a table, for `rowid IN`. */
export const keysOf = (table: string) => `(SELECT rid FROM ${PURGE_KEYS} WHERE tbl = '${table}')`;

/** The row goes with the company. */
export const isCollected = (table: SQLiteTable): SQL<boolean> =>
  sql`${table}.rowid IN ${sql.raw(keysOf(getTableName(table)))}`;

/** Gathers every row that belongs to the company, whatever lies between the two. */
export function collectKeys(db: Db, plan: CompanyPurgePlan, companyId: string): void {
  const { statements } = db;
  statements
    .prepare(
      `CREATE TABLE IF NOT EXISTS ${PURGE_KEYS} (tbl TEXT, rid INTEGER, PRIMARY KEY (tbl, rid)) WITHOUT ROWID`,
    )
    .run();
  statements.prepare(`DELETE FROM ${PURGE_KEYS}`).run();
  for (const { table, column } of plan.seeds)
    statements
      .prepare(
        `INSERT OR IGNORE INTO ${PURGE_KEYS} SELECT '${table}', rowid FROM "${table}" WHERE "${column}" = ?`,
      )
      .run(companyId);

  const followEdges = plan.edges
    // A file may be of use to another company: a row isn't of this one because it refers to the file.
    .filter(
      ({ child, childColumn, parent }) =>
        parent !== 'uploaded_files' && !ORIGINS.has(`${child}.${childColumn}`),
    )
    .map((edge) => statements.prepare(followingSql(plan, edge)));
  const addsRows = () => followEdges.reduce((sum, edge) => sum + Number(edge.run().changes), 0) > 0;
  for (let pass = 1; addsRows(); pass++)
    if (pass === MOST_PASSES) throw new Error('Şirket silme taraması sabit noktaya ulaşmadı.');
  protectSharedFiles(db, companyId);
}

/** Adds the rows that refer to collected ones, except those that name the company to which they belong. */
function followingSql({ seeds }: CompanyPurgePlan, { child, childColumn, parent, parentColumn }: PurgeEdge) {
  const namesNone = seeds
    .filter(({ table }) => table === child)
    .map(({ column }) => ` AND c."${column}" IS NULL`);
  return `INSERT OR IGNORE INTO ${PURGE_KEYS} SELECT '${child}', c.rowid FROM ${PURGE_KEYS} k
    CROSS JOIN "${parent}" p ON p.rowid = k.rid
    CROSS JOIN "${child}" c ON c."${childColumn}" = p."${parentColumn}"
    WHERE k.tbl = '${parent}'${namesNone.join('')}`;
}

/** Keeps the files to which a record of another company refers. */
export function protectSharedFiles(db: Db, companyId: string): void {
  for (const { table, column, company } of FILE_REFERENCES)
    db.statements
      .prepare(
        `DELETE FROM ${PURGE_KEYS} WHERE tbl = 'uploaded_files' AND rid IN (
          SELECT f.rowid FROM "${table}" JOIN uploaded_files f ON f.id = "${table}"."${column}"
          WHERE ${company} <> ? AND "${table}".rowid NOT IN ${keysOf(table)})`,
      )
      .run(companyId);
}

/*
 * Reads what one run stored in two tables, its compliance results and its tax risk results; both
 * queries set no order, and a run without results gives an empty array.
 */
import { eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { complianceResults, taxRiskResults } from '../../schema/index.ts';

export type ComplianceResultRow = typeof complianceResults.$inferSelect;
export type TaxRiskResultRow = typeof taxRiskResults.$inferSelect;

export const listComplianceResults = (db: Db, runId: string): ComplianceResultRow[] =>
  db.select().from(complianceResults).where(eq(complianceResults.runId, runId)).all();

export const listTaxRiskResults = (db: Db, runId: string): TaxRiskResultRow[] =>
  db.select().from(taxRiskResults).where(eq(taxRiskResults.runId, runId)).all();

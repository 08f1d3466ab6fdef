/*
 * Reads forecast scenarios by company and status. Both conditions are joined with AND, and the
 * shared newestFirst helper decides the order.
 */
import { and } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { forecastScenarios } from '../../schema/index.ts';
import { newestFirst, ofCompanies, ofKinds } from '../conditions.ts';

export type ForecastScenarioRow = typeof forecastScenarios.$inferSelect;

interface ScenarioFilter {
  companyIds?: readonly string[] | null;
  statuses?: readonly ForecastScenarioRow['status'][];
}

/**
 * There is no limit here: the whole match is held in memory as an array.
 */
export const listForecastScenarios = (
  db: Db,
  { companyIds, statuses }: ScenarioFilter = {},
): ForecastScenarioRow[] =>
  db
    .select()
    .from(forecastScenarios)
    .where(
      and(ofCompanies(forecastScenarios.companyId, companyIds), ofKinds(forecastScenarios.status, statuses)),
    )
    .orderBy(...newestFirst(forecastScenarios))
    .all();

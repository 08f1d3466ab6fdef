/*
 * Builds the six bank report definitions and hands them to the report registry in a single call.
 * Importing the module registers nothing, so registerBankaReports has to run before these reports
 * are needed.
 */
import { offerReports } from '../../rapor/definitions/registry.ts';
import { createCostsReport } from './costs-report.ts';
import { createCovenantsReport } from './covenants-report.ts';
import { createLimitsReport } from './limits-report.ts';
import { createMonthlyReport } from './monthly-report.ts';
import { createOffersReport } from './offers-report.ts';
import { createRiskReport } from './risk-report.ts';

export function registerBankaReports(): void {
  offerReports(
    createRiskReport(),
    createMonthlyReport(),
    createLimitsReport(),
    createCovenantsReport(),
    createOffersReport(),
    createCostsReport(),
  );
}

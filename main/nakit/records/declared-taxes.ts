import type { DeclaredTaxes } from '#shared/nakit/daily/forecast.ts';
import type { EngineCashflowItem } from '#shared/nakit/records/engine-records.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { provided } from '../../runtime/provided.ts';

/** What a company's taxes are held against. */
export interface TaxedCash {
  asOf: string;
  companies: readonly CompanyRow[];
  cashflowItems: readonly EngineCashflowItem[];
  lastBalanceOf(companyId: string): string;
}

/** The cash plan alone tells them, to every view of the coming cash. */
export const declaredTaxes = provided<{ of(db: Db, cash: TaxedCash): DeclaredTaxes }>(
  'beyan edilen vergiler',
);

import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { removableTable } from '../../table.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';

/** The latest result of each cross-check between two books of a company and period. */
export const comparisonResults = removableTable(
  'comparison_results',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    tur: text().$type<KarsilastirmaTuru>().notNull(),
    durum: text().$type<'hesaplandi' | 'eksik'>().notNull(),
    /** Why it is missing, as a sentence. */
    neden: text(),
    kaynakEtiketi: text(),
    satirSayisi: integer().notNull().default(0),
    farkSayisi: integer().notNull().default(0),
    farkliGrupSayisi: integer().notNull().default(0),
    karsilastirilamayanSayisi: integer().notNull().default(0),
    enBuyukFarkMinor: minorColumn(),
    toplamFarkMinor: minorColumn(),
    /** Of the result: a recalculation that changes nothing has the same. */
    inputHash: text().notNull(),
    resultJson: text().notNull(),
    /** The analysis run that asked for it. */
    runId: text(),
    calculatedAt: text().notNull(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('comparison_results_scope_uq').on(t.companyId, t.periodId, t.tur),
    index('comparison_results_company_period_idx').on(t.companyId, t.periodId),
  ],
);

// What the reports of the risk screens share.

import { ZvError } from '#shared/errors/zv-error.ts';
import { type hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportCell, TableSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { ReportBuildContext } from './build-context.ts';

export function reportSubject(title: string, params: ReportParams, ctx: ReportBuildContext): CompanyRow {
  const companyId = textParam(params, COMPANY_PARAM.key);
  if (!companyId) throw new ZvError('DOGRULAMA', `${title} için şirket seçin.`);
  const company = requireCompany(ctx.db, companyId);
  ctx.assertCompanyAccess(companyId);
  return company;
}

/** What is no more than low asks for no attention. */
export function attentionAt(level: string, text: string, target: ReturnType<typeof hedef>): AttentionItem[] {
  const priority = (['kritik', 'yuksek', 'orta'] as const).find((known) => known === level.toLowerCase());
  return priority ? [maddeOlustur(priority, text, { hedef: target })] : [];
}

/** A table of texts: each column's heading with its width, and the rows' cells in that order. */
export const textTable = (
  heading: string,
  widths: Readonly<Record<string, number>>,
  rows: readonly (readonly ReportCell[])[],
): TableSection => ({
  type: 'table',
  heading,
  columns: Object.entries(widths).map(([label, weight], index) => ({ key: `c${index}`, label, weight })),
  rows: rows.map((cells) =>
    Object.fromEntries(cells.map((cell, index) => [`c${index}`, cell ?? EMPTY_VALUE])),
  ),
});

/*
 * Builds the income and expense plan report of one company for one year. The company and year from
 * the parameters go to incomePlanView, which returns the months, the totals, the warnings and the
 * bank payment note together, so the sections rest on one reading of the data. The rest is layout:
 * the build adds up no money itself, it turns figures into cells and puts them in a fixed order of
 * cover, totals, monthly table, payment note and, when there are any, warnings.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { groupMonthlyWarnings, PLAN_FIGURE_LABELS, PLAN_FIGURES } from '#shared/kapanis/grup/income-plan.ts';
import { GELIR_PLANI_REPORT_CODE } from '#shared/kapanis/grup/names.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { screenCover, screenDocument } from '../../rapor/screens/screen-document.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { incomePlanView } from './income-plan.ts';
import { GROUP_REPORT, moneyColumn, YEAR_PARAM, yearParam } from './report-parts.ts';

const TITLE = 'Gelir-Gider Planı raporu';
/**
 * Serves as both the section heading and the sheet name of the warnings table.
 */
export const WARNINGS_HEADING = 'Plan uyarıları';

/**
 * Numbers rows from 1 in the order received. The caller passes warnings that are already grouped,
 * so a number refers to a line of this table and not to a month.
 */
const warningTable = (warnings: readonly string[]): ReportSection => ({
  type: 'table',
  tag: 'yorum',
  heading: WARNINGS_HEADING,
  sheetName: WARNINGS_HEADING,
  columns: [
    { key: 'no', label: '#', type: 'tamsayi', weight: 0.4 },
    { key: 'text', label: 'Açıklama', weight: 7 },
  ],
  rows: warnings.map((text, index) => ({ no: index + 1, text })),
  source: 'Uyarılar plan kurallarından üretilir (yapay zekâ kullanılmaz).',
});

/**
 * The shared group settings are spread first, so a field written below wins over one of the same
 * name there.
 */
export const incomePlanReport: ReportDefinition = {
  ...GROUP_REPORT,
  restsOnRecords: true,
  code: GELIR_PLANI_REPORT_CODE,
  title: TITLE,
  description: 'Bir yılın aylık ciro, maliyet ve kâr planı; banka ödeme yükü ve nakit dengesiyle.',
  params: [COMPANY_PARAM, YEAR_PARAM],
  build(params, ctx) {
    const company = requireCompany(ctx.db, textParam(params, COMPANY_PARAM.key) ?? '');
    const year = yearParam(params, 2026);
    // The day comes from the context's clock, not from a fresh clock reading; it is handed on to
    // the lookup of loans without an instalment plan.
    const { months, totals, warnings, paymentNote } = incomePlanView(
      ctx.db,
      company.id,
      year,
      localDateIso(ctx.now),
    );
    // Columns and row cells of the monthly table both come from PLAN_FIGURES, so a figure added
    // there gets its heading and its value together. A month's figure that could be calculated
    // loses its note and missing list before it becomes a cell; one that could not keeps them,
    // since they tell the reader what is lacking. With no warnings the last section is left out
    // rather than shown empty.
    return screenDocument({
      code: GELIR_PLANI_REPORT_CODE,
      title: TITLE,
      subtitle: `${company.name} · ${year}`,
      scope: [
        { label: 'Şirket', value: companyLabel(company) },
        { label: 'Yıl', value: String(year) },
      ],
      sections: [
        screenCover(ctx, {
          company,
          period: `${year} yılı (12 ay)`,
          run: 'Analiz çalıştırmasına bağlı değildir; plan kayıtlarından ve banka kredilerinden okunur.',
          source: `Gelir-gider planı kayıtları; ${MODULE_LABELS.banka} modülündeki TRY krediler`,
        }),
        {
          type: 'keyValue',
          heading: 'Yıllık toplamlar',
          items: [
            { label: 'Yıllık ciro', type: 'para', value: figureCell(totals.income) },
            { label: 'Normal kâr', type: 'para', value: figureCell(totals.profit) },
            {
              label: 'DİB’li kâr (normal kâra eklenmez; karşılaştırma içindir)',
              type: 'para',
              value: figureCell(totals.dibProfit),
            },
            { label: 'Nakit dengesi', type: 'para', value: figureCell(totals.net) },
          ],
        },
        {
          type: 'table',
          heading: 'Aylık plan',
          sheetName: 'Aylık plan',
          landscape: true,
          columns: [
            { key: 'month', label: 'Ay', type: 'ay', weight: 1.2 },
            ...PLAN_FIGURES.map((key) => moneyColumn(key, PLAN_FIGURE_LABELS[key], 1.3)),
          ],
          rows: months.map((row) => ({
            month: row.month,
            ...Object.fromEntries(
              PLAN_FIGURES.map((key) => [
                key,
                figureCell(
                  row[key].notCalculable ? row[key] : { ...row[key], note: undefined, missing: undefined },
                ),
              ]),
            ),
          })),
          source:
            'Nakit dengesi = gelir − banka ödeme yükü; maliyetler düşülmez. Ciro girilmeyen ay "Bilgi bekleniyor" olur.',
        },
        { type: 'paragraph', heading: 'Banka ödeme yükü', text: paymentNote },
        ...(warnings.length ? [warningTable(groupMonthlyWarnings(warnings, months.length))] : []),
      ],
    });
  },
};

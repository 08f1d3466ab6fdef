/*
 * Reports how the remaining risk of active bank products spreads over due months. The content
 * function turns the parameters into a month window, has computeMonthlyRisks calculate the
 * figures, and draws one table for each currency, plus a lira table where an equivalent exists.
 * Currencies are kept apart in the tables and in the verdict. Warnings and issues from the same
 * result feed the missing-information section, the findings and the suggested step.
 */
import { grandTotals, monthlyTrendComments } from '#shared/banka/risk/trend-comments.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { MonthlyRiskTable } from '#shared/contracts/banka/risk.ts';
import { monthOf } from '#shared/dates/months.ts';
import { BANK_MONTHLY_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { textParam } from '#shared/rapor/params.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { computeMonthlyRisks } from '../risk/service.ts';
import { BANK_PARAM, commentSection, createBankReport, type Finding, warningSection } from './bank-report.ts';

/**
 * Used for the report as a whole and for the tables in original currency; the lira tables state
 * their exchange rate basis instead.
 */
const SOURCE = 'Aktif banka ürünleri, taksit planları ve ödeme kayıtları';
/**
 * Kept as text because it must equal one of the option values. It serves as the form's default and
 * as the fallback when the parameter is absent.
 */
const DEFAULT_MONTHS = '12';

/**
 * The heading doubles as the sheet name, so it has to differ between the tables of one report; the
 * currency prefix and the lira wording see to that.
 */
function monthlyTable(
  heading: string,
  { groups, totals }: MonthlyRiskTable,
  months: readonly string[],
  currency: string,
  source: string,
): ReportSection {
  // The currency sits on the column, which is why figureCell is called without one below. One
  // table must therefore hold a single currency.
  const money = (key: string, label: string): ReportColumn => ({ key, label, type: 'para', currency });
  return {
    type: 'table',
    heading,
    sheetName: heading,
    landscape: true,
    source,
    columns: [
      { key: 'name', label: 'Ürün / toplam' },
      { key: 'banks', label: 'Banka', type: 'tamsayi' },
      { key: 'accounts', label: 'Kayıt', type: 'tamsayi' },
      money('current', 'Güncel risk'),
      money('expired', 'Vadesi geçmiş'),
      money('before', 'Başlangıç ayından önce'),
      ...months.map((month) => money(`m-${month}`, formatMonth(month))),
      money('after', 'Bitiş ayından sonra'),
      money('pending', 'Vadesi eksik'),
      money('scheduled', 'Planlı toplam'),
    ],
    rows: [...groups.filter((group) => group.accounts), ...totals].map((row) => {
      // Whatever is left after taking out the name, the counts and the months is treated as a
      // figure and stored under its own field name. Those names must match the money column keys,
      // such as current or scheduled; a figure without a matching column has no place in the
      // table.
      const { name, banks, accounts, months: due, ...sums } = row;
      // Months get the same m- prefix as their columns, which keeps them apart from the fixed keys
      // and lets each figure land under its month.
      const figures = [
        ...Object.entries(sums),
        ...Object.entries(due).map(([month, figure]) => [`m-${month}`, figure] as const),
      ];
      // Works by object identity: spreading groups and totals into one list keeps the same row
      // objects, so only total rows turn bold. Groups without accounts were dropped before, while
      // totals stay even at zero.
      const bold = totals.includes(row);
      return {
        name: { value: name, bold },
        banks,
        accounts,
        ...Object.fromEntries(figures.map(([key, figure]) => [key, { ...figureCell(figure), bold }])),
      };
    }),
  };
}

export const createMonthlyReport = () =>
  createBankReport({
    code: BANK_MONTHLY_REPORT_CODE,
    subject: 'Aylık Riskler',
    description:
      'Aktif ürünlerin kalan riskinin vade aylarına dağılımı; her para birimi ayrı, dövizler TL karşılığıyla.',
    route: BANK_ROUTES.monthly,
    params: [
      BANK_PARAM,
      {
        key: 'baslangic',
        label: 'Başlangıç ayı',
        type: 'tarih',
        hint: 'Seçilen günün ayı alınır; boşsa bu ay.',
      },
      {
        key: 'ay',
        label: 'Ay sayısı',
        type: 'secim',
        defaultValue: DEFAULT_MONTHS,
        options: ['6', '12', '18', '24'].map((value) => ({ value, label: `${value} ay` })),
      },
    ],
    source: SOURCE,
    content({ filter, reader }, params) {
      // Any day within the wanted month will do, since monthOf reduces the date to its month.
      const start = textParam(params, 'baslangic');
      // With no start date the startMonth key is left out entirely, leaving the choice of first
      // month to the calculation. The chosen text '18' becomes the number 18.
      const window = {
        ...(start && { startMonth: monthOf(start) }),
        months: Number(textParam(params, 'ay') ?? DEFAULT_MONTHS),
      };
      const risks = computeMonthlyRisks({ ...filter, ...window }, reader);
      const { months, warnings, issues } = risks;
      // One entry for each currency, used for the verdict and the findings; an empty list marks
      // the report as having nothing to spread.
      const totals = grandTotals(risks);
      const inLira = `${formatDate(risks.asOf)} günü geçerli döviz satış kuruyla çevrildi`;
      // Expired amounts rank as 'yuksek', lapsed and pending ones as 'orta', and an empty text
      // gives no finding. Warnings appear both in the section and among the findings, whereas
      // issues are listed only in the section and trigger the completion step.
      return {
        identity: [
          { label: 'Aylar', value: `${formatMonth(risks.startMonth)} – ${formatMonth(risks.endMonth)}` },
        ],
        sections: [
          ...risks.currencies.flatMap(({ currency, native, tryEquivalent }) => [
            monthlyTable(`${currency} ürünleri`, native, months, currency, SOURCE),
            ...(tryEquivalent
              ? [monthlyTable(`${currency} TL karşılığı`, tryEquivalent, months, 'TRY', inLira)]
              : []),
          ]),
          ...commentSection('Vade dağılımı yorumu', monthlyTrendComments(risks)),
          ...warningSection('Eksik bilgiler', [
            ...warnings,
            ...issues.map(({ label, reason }) => `${label}: ${reason}`),
          ]),
        ],
        empty: !totals.length && 'aylara dağıtılacak aktif ürün yok.',
        verdict: `Planlı toplam ${totals.map(({ currency, total }) => formatMoney(total.scheduled.value, currency)).join(', ')}.`,
        findings: [
          ...totals.flatMap(({ unscheduled: { expired, lapsed, pending } }): Finding[] => [
            ...(expired ? [['yuksek', expired] as const] : []),
            ...(lapsed ? [['orta', lapsed] as const] : []),
            ...(pending ? [['orta', pending] as const] : []),
          ]),
          ...warnings.map((warning): Finding => ['orta', warning]),
        ],
        steps: issues.length
          ? ['Eksik vade, tutar ve taksit planlarını Ürün Bazlı Riskler ekranında tamamlayın.']
          : [],
      };
    },
  });

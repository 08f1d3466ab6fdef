/*
 * Builds the bank cost report from one computeBankCostReport result: bank totals, totals by year
 * and cost type, and the single records. The content function reads the optional year, merges it
 * into the scope's filter and derives both the tables and the overcharge findings from the same
 * lines, so the two cover the same records. The agreed, charged and difference columns are
 * declared once and shared by the three tables.
 */
import { costTypeLabel } from '#shared/banka/kayit/vocabulary.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { BankCostReport } from '#shared/contracts/banka/costs.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { BANK_COSTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { computeBankCostReport } from '../records/costs.ts';
import {
  BANK_PARAM,
  CURRENCY_PARAM,
  companyColumn,
  createBankReport,
  type Finding,
  type ReportScope,
} from './bank-report.ts';

/**
 * These columns carry no currency, because rows of one table may differ in it; the currency
 * travels in each cell instead.
 */
const AMOUNTS: readonly ReportColumn[] = [
  { key: 'agreed', label: 'Anlaşılan', type: 'para' },
  { key: 'charged', label: 'Tahsil edilen', type: 'para' },
  { key: 'difference', label: 'Fark', type: 'para' },
];

/**
 * The returned keys must equal the column keys in AMOUNTS, since cells are matched to columns by
 * key. Each caller passes the currency of its own row, not one for the table.
 */
const amountCells = (
  { agreed, charged, difference }: Record<'agreed' | 'charged' | 'difference', FigureDto>,
  currency: string,
) => ({
  agreed: figureCell(agreed, currency),
  charged: figureCell(charged, currency),
  difference: figureCell(difference, currency),
});

/**
 * Bank and year totals arrive already summed, so nothing is added up here. Record rows always fill
 * the company cell, whatever columns companyColumn returns for the scope.
 */
const tablesOf = ({ lines, summaries, bankTotals }: BankCostReport, scope: ReportScope): ReportSection[] => [
  {
    type: 'table',
    heading: 'Bankalara göre toplamlar',
    columns: [
      { key: 'bank', label: 'Banka' },
      { key: 'count', label: 'Kayıt', type: 'tamsayi' },
      ...AMOUNTS,
      { key: 'deviation', label: 'Sapma', type: 'yuzde' },
    ],
    rows: bankTotals.map((total) => ({
      bank: total.bankName,
      count: total.count,
      ...amountCells(total, total.currency),
      deviation: figureCell(total.deviation),
    })),
  },
  {
    type: 'table',
    heading: 'Yıl ve türe göre toplamlar',
    columns: [{ key: 'year', label: 'Yıl' }, { key: 'type', label: 'Tür' }, ...AMOUNTS],
    rows: summaries.map((sum) => ({
      year: String(sum.year),
      type: costTypeLabel(sum.costType),
      ...amountCells(sum, sum.currency),
    })),
  },
  {
    type: 'table',
    heading: 'Maliyet kayıtları',
    columns: [
      ...companyColumn(scope),
      { key: 'date', label: 'Tarih', type: 'tarih' },
      { key: 'bank', label: 'Banka' },
      { key: 'type', label: 'Tür' },
      { key: 'reference', label: 'Dekont referansı' },
      ...AMOUNTS,
    ],
    rows: lines.map(({ row, ...line }) => ({
      company: scope.companyName(row.companyId),
      date: row.costDate,
      bank: line.bankName,
      type: costTypeLabel(row.costType),
      reference: row.statementRef,
      ...amountCells(line, row.currency),
    })),
  },
];

const YEAR_PARAM: ReportParamSpec = {
  key: 'yil',
  label: 'Yıl',
  type: 'metin',
  hint: 'Boş kalırsa bütün yıllar.',
};

/**
 * An empty year gives undefined, which leaves the report open to every year. '2024' becomes the
 * number 2024, while '24' or '2024a' raises an error bound to the yil field, so the user sees
 * which input to correct.
 */
function yearOf(params: ReportParams): number | undefined {
  const year = textParam(params, YEAR_PARAM.key);
  if (!year) return;
  if (!/^\d{4}$/.test(year)) throw fieldError(YEAR_PARAM.key, 'Yılı dört rakamla yazın.');
  return Number(year);
}

export const createCostsReport = () =>
  createBankReport({
    code: BANK_COSTS_REPORT_CODE,
    restsOnRecords: true,
    subject: 'Banka Maliyetleri',
    description: 'Anlaşılan ve tahsil edilen komisyon ve ücretler; banka, yıl ve türe göre toplamlarıyla.',
    route: BANK_ROUTES.costs,
    params: [BANK_PARAM, CURRENCY_PARAM, YEAR_PARAM],
    source: 'Aktif maliyet kayıtları',
    content(scope, params) {
      const year = yearOf(params);
      const report = computeBankCostReport({ ...scope.filter, year }, scope.reader);
      // filter returns a new array, so reverse leaves report.lines in its own order for the record
      // table; the findings therefore run opposite to that table. The refund step appears only
      // when at least one line is overcharged.
      const overcharged = report.lines.filter((line) => line.overcharged).reverse();
      return {
        sections: tablesOf(report, scope),
        identity: [{ label: 'Yıl', value: year ? String(year) : 'Tüm yıllar' }],
        empty: !report.lines.length && 'maliyet kaydı yok.',
        verdict: `${report.lines.length} maliyet kaydı incelendi.`,
        findings: overcharged.map(
          ({ row, bankName, difference }): Finding => [
            'orta',
            `${bankName}: ${formatDate(row.costDate)} tarihli kayıtta (${costTypeLabel(row.costType)}) anlaşılandan ${formatMoney(difference.value, row.currency)} fazla tahsil edilmiş.`,
          ],
        ),
        steps: overcharged.length
          ? ['Fazla tahsilatların iadesini dekontlarıyla birlikte bankadan isteyin.']
          : [],
      };
    },
  });

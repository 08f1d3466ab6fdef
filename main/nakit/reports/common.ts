/*
 * Holds what the cash reports share: parameter specs, the resolved scope of a request, and
 * builders for notes and tables. A report's `build` calls `reportScope` first, which loads the
 * data and checks access to its companies. The scope it returns then feeds the heading helpers,
 * while its `companyName` goes to the table builders. Tables built through `tableOr` turn into a
 * short note when they have no rows.
 */
import type { DueItem } from '#shared/contracts/nakit/daily-views.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { dueStatus, itemLabel } from '#shared/nakit/texts.ts';
import type {
  KeyValueSection,
  ReportColumn,
  ReportItem,
  ReportSection,
  TableSection,
  WarningSection,
} from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDateTime, formatDateTR, withReadableDays } from '#shared/text/dates.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { loadNakitData, type NakitData } from '../records/cash-data.ts';

export const NAKIT_EK_HEADINGS = {
  identity: 'Rapor bilgileri',
  days: 'Günlere göre ödemeler',
  payments: 'Ödemeler',
} as const;

/**
 * The overrides must stay after the spread, or the values of `COMPANY_PARAM` would win and the
 * company could become mandatory again.
 */
export const ANY_COMPANY_PARAM: ReportParamSpec = {
  ...COMPANY_PARAM,
  required: false,
  hint: 'Seçilmezse yetkili olduğunuz bütün şirketler alınır.',
};
export const ANY_BANK_PARAM: ReportParamSpec = { key: 'banka', label: 'Banka', type: 'banka' };

export const monthParamSpec = (label: string): ReportParamSpec => ({
  key: 'ay',
  label,
  type: 'ay',
  hint: 'Boş bırakılırsa bu ay alınır.',
});

/**
 * Turns the null of an unset parameter into undefined, so callers can pass the result on as an
 * optional argument.
 */
export const monthParam = (params: ReportParams): string | undefined => textParam(params, 'ay') ?? undefined;

/** What a cash report covers. */
export interface ReportScope {
  data: NakitData;
  now: Date;
  /**
   * Undefined stands for all banks. The bank does not narrow `data`, so a report that offers this
   * choice has to hand the id to its view itself.
   */
  bankId: string | undefined;
  companyText: string;
  bankText: string;
  companyName(id: string | null): string;
}

/**
 * `dueUntil` is passed straight to the loader; a report whose range the user can choose sets it so
 * that the load matches that range.
 */
export function reportScope(params: ReportParams, ctx: ReportBuildContext, dueUntil?: string): ReportScope {
  const companyId = textParam(params, ANY_COMPANY_PARAM.key);
  const bankId = textParam(params, ANY_BANK_PARAM.key) ?? undefined;
  // The day comes from `ctx.now`, the same moment the scope returns as `now`. A build that runs
  // past midnight therefore does not mix two days.
  const data = loadNakitData(ctx, localDateIso(ctx.now), companyIdsInReach(ctx, companyId), dueUntil);
  // Null is allowed as a key type so that an unset company can be looked up without a guard: it
  // finds nothing, and the callers' fallbacks apply.
  const companies = new Map<string | null, CompanyRow>(
    data.companies.map((company) => [company.id, company]),
  );
  // Noted with the saved report, which only those see who may see all of them.
  for (const { id } of data.companies) ctx.assertCompanyAccess(id);
  const company = companies.get(companyId);
  return {
    data,
    now: ctx.now,
    bankId,
    companyText: company ? `${company.code} · ${company.name}` : everyCompanyText(ctx),
    bankText: bankId ? data.bankName(bankId) : 'Tüm bankalar',
    // A null id, or one outside the loaded companies, gives the generic word instead of an empty
    // cell.
    companyName: (id) => companies.get(id)?.name ?? 'Şirket',
  };
}

export const scopeEntries = ({ companyText, bankText }: ReportScope) => [
  { label: 'Şirket', value: companyText },
  { label: 'Banka', value: bankText },
];

/**
 * This is the day the figures were loaded for, while the report date in `cover` is the moment of
 * the build, with its time.
 */
export const calculationDay = ({ data }: ReportScope) => ({
  label: 'Hesap tarihi',
  value: formatDateTR(data.asOf),
});

/**
 * The caller's items land between the company and the report date, so the identity block keeps the
 * same first and last lines in every report using it.
 */
export const cover = (
  { companyText, now }: ReportScope,
  items: readonly ReportItem[],
  source: string,
): KeyValueSection => ({
  type: 'keyValue',
  heading: NAKIT_EK_HEADINGS.identity,
  items: [
    { label: 'Şirket', value: companyText },
    ...items,
    { label: 'Rapor tarihi', value: formatDateTime(now) },
    { label: 'Kaynak', value: source },
  ],
});

export const infoNote = (title: string | undefined, ...messages: string[]): WarningSection => ({
  type: 'warning',
  level: 'bilgi',
  title,
  messages,
});

/** The table, or under its heading the sentence that it has no rows. */
export const tableOr = (emptyText: string, table: Omit<TableSection, 'type'>): ReportSection =>
  table.rows.length ? { type: 'table', ...table } : infoNote(table.heading, emptyText);

/**
 * Returns a list to be spread into the sections, so no issues means no section at all, not even a
 * heading. Repeats are removed after the dates are made readable, because the reader sees that
 * text: three issues of which two read alike give two messages.
 */
export const issueNotes = (
  title: string,
  issues: readonly { message: string }[],
  level: WarningSection['level'] = 'uyari',
): WarningSection[] =>
  issues.length
    ? [
        {
          type: 'warning',
          level,
          title,
          messages: [...new Set(issues.map(({ message }) => withReadableDays(message)))],
        },
      ]
    : [];

/**
 * Each key here must match a property of the rows built by `dueRows`; rename both together.
 */
export const DUE_COLUMNS: readonly ReportColumn[] = [
  { key: 'due', label: 'Vade', type: 'tarih' },
  { key: 'tracking', label: 'Takip günü', type: 'tarih' },
  { key: 'company', label: 'Şirket', weight: 1.8 },
  { key: 'bank', label: 'Banka', weight: 1.4 },
  { key: 'item', label: 'Kalem', weight: 3 },
  { key: 'currency', label: 'Para', weight: 0.6 },
  { key: 'remaining', label: 'Kalan tutar', type: 'para', weight: 1.6 },
  { key: 'status', label: 'Durum', weight: 2 },
];

/**
 * The company name resolver is passed in because a due item carries only the company's id, whereas
 * its bank name is already on it.
 */
export const dueRows = (items: readonly DueItem[], companyName: ReportScope['companyName']) =>
  items.map((item) => ({
    due: item.dueDate,
    tracking: item.trackingDate,
    company: companyName(item.companyId),
    bank: item.bankName,
    item: itemLabel(item),
    currency: item.currency,
    remaining: figureCell(item.remaining, item.currency),
    status: dueStatus(item),
  }));

export const dueTable = (
  heading: string,
  items: readonly DueItem[],
  companyName: ReportScope['companyName'],
  emptyText: string,
  source: string,
): ReportSection =>
  tableOr(emptyText, {
    heading,
    columns: DUE_COLUMNS,
    rows: dueRows(items, companyName),
    source,
    landscape: true,
  });

export const cashReport = { moduleId: 'nakit', permission: 'export' } as const;

/*
 * Builds a table report of the tax deadlines of a year or a month. The text parameters are turned
 * into a year, month, tax type and company, and buildTakvim does the selecting, so the report
 * holds the same items as the calendar view for the same choice. Access to every company named by
 * a planned payment is asserted before any row is formatted.
 */
import type { TaxCalendarItem } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { phaseText, VERGI_TAKVIMI_REPORT_CODE } from '#shared/takvim/vergi/calendar.ts';
import { formatDate, formatMonthOrYear, MONTH_NAMES } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { buildTakvim } from './view.ts';

const TITLE = 'Vergi takvimi';

/**
 * The keys must match the column keys in build. An item without plans joins to an empty string,
 * which || turns into EMPTY_VALUE, while ?? would let it through.
 */
const calendarRows = (items: readonly TaxCalendarItem[]) =>
  items.map((item) => ({
    due: item.dueDate,
    title: item.title,
    period: formatMonthOrYear(item.periodLabel ?? EMPTY_VALUE),
    type: item.taxType,
    phase: phaseText(item),
    source: [item.sourceLabel, item.packageVersion].filter(Boolean).join(' · '),
    plan:
      item.plans
        .map((plan) => `${plan.companyName}: ${formatMoneyMinor(plan.amountMinor, plan.currency)}`)
        .join('; ') || EMPTY_VALUE,
    basis: item.basis ?? EMPTY_VALUE,
  }));

/**
 * A missing year falls back to the one in asOf, so 2026-02-10 gives 2026. The pattern is tested
 * before Number runs, so '26' or '2026a' ends in an error on the yil field and not in a wrong
 * year.
 */
function yearOf(params: ReportParams, asOf: string): number {
  const year = textParam(params, 'yil') ?? asOf.slice(0, 4);
  if (!/^\d{4}$/.test(year)) throw fieldError('yil', 'Yılı dört rakamla yazın.');
  return Number(year);
}

export const taxCalendarReport: ReportDefinition = {
  code: VERGI_TAKVIMI_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description: 'Bir yılın ya da ayın beyan ve ödeme son günleri, nakit planındaki karşılıklarıyla.',
  permission: 'read',
  params: [
    { ...COMPANY_PARAM, required: false },
    { key: 'yil', label: 'Yıl', type: 'metin', hint: 'Boş kalırsa bu yıl.' },
    {
      key: 'ay',
      label: 'Ay',
      type: 'secim',
      options: MONTH_NAMES.map((label, index) => ({ value: String(index + 1), label })),
    },
    { key: 'tur', label: 'Vergi türü', type: 'metin' },
  ],
  build(params, ctx) {
    const asOf = localDateIso(ctx.now);
    const year = yearOf(params, asOf);
    // No month comes out as 0 or NaN, and both become undefined, which asks for the whole year.
    const month = Number(textParam(params, 'ay')) || undefined;
    const taxType = textParam(params, 'tur') ?? undefined;
    const view = buildTakvim(ctx, {
      asOf,
      year,
      month,
      taxType,
      companyId: textParam(params, COMPANY_PARAM.key) ?? undefined,
    });
    // The planned payments name their companies.
    for (const { companyId } of view.items.flatMap(({ plans }) => plans)) ctx.assertCompanyAccess(companyId);
    // The company needs || and not ??, as filterView gives an empty sirketAdi for a company it
    // can't find. Months count from 1 and MONTH_NAMES from 0, so month 3 reads index 2.
    return {
      code: VERGI_TAKVIMI_REPORT_CODE,
      title: TITLE,
      scope: [
        { label: 'Şirket', value: view.suzgec?.sirketAdi || 'Genel takvim' },
        { label: 'Dönem', value: month ? `${MONTH_NAMES[month - 1]} ${year}` : String(year) },
        { label: 'Vergi türü', value: taxType ?? 'Tümü' },
        { label: 'Kalan günlerin sayıldığı tarih', value: formatDate(asOf) },
      ],
      sections: [
        {
          type: 'table',
          heading: 'Son günler',
          landscape: true,
          columns: [
            { key: 'due', label: 'Son gün', type: 'tarih' },
            { key: 'title', label: 'Yükümlülük', weight: 3 },
            { key: 'period', label: 'Dönem' },
            { key: 'type', label: 'Vergi türü' },
            { key: 'phase', label: 'Durum' },
            { key: 'source', label: 'Kaynak' },
            { key: 'plan', label: 'Nakit planı', weight: 2 },
            { key: 'basis', label: 'Dayanak', weight: 2 },
          ],
          rows: calendarRows(view.items),
        },
      ],
      footnotes: [view.note, ...(view.suzgec ? [view.suzgec.aciklama] : [])],
    };
  },
};

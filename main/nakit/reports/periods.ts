/*
 * Turns cash data into three report documents: the payments of one month by day, the maturity
 * calendar, and the interest and commission forecast. In each, `build` first resolves the
 * parameters to a scope, hands the scope's data and bank to a view or calendar function, then lays
 * the answer out as sections. Selection and money totals come from those functions; the code here
 * counts rows, picks labels and wraps figures as cells. Headings and row keys are more than
 * layout, because the document summaries find their tables and read their cells by them. Each
 * definition spreads `cashReport` first, so the fields written after it win.
 */
import { PAYMENT_LABELS } from '#shared/banka/plan/breakdown.ts';
import type { FinancingView } from '#shared/contracts/nakit/period-views.ts';
import { maturityCalendar } from '#shared/nakit/periods/maturity-calendar.ts';
import {
  MATURITY_KIND_LABELS,
  MATURITY_RANGE_LABELS,
  maturityRangeOf,
} from '#shared/nakit/periods/maturity-kinds.ts';
import {
  FAIZ_KOMISYON_REPORT_CODE,
  ODEME_YOGUNLUGU_REPORT_CODE,
  VADE_TAKVIMI_REPORT_CODE,
} from '#shared/nakit/report-codes.ts';
import { currencyAmountsText, MONTH_SPANS } from '#shared/nakit/texts.ts';
import type { ReportColumn, ReportItem, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { textParam } from '#shared/rapor/params.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { joinLabels } from '../records/name-lookups.ts';
import { financingView, paymentDensityView } from '../views/periods.ts';
import {
  ANY_BANK_PARAM,
  ANY_COMPANY_PARAM,
  calculationDay,
  cashReport,
  cover,
  DUE_COLUMNS,
  dueRows,
  infoNote,
  issueNotes,
  monthParam,
  monthParamSpec,
  NAKIT_EK_HEADINGS,
  reportScope,
  scopeEntries,
  tableOr,
} from './common.ts';

export const paymentDensityReport: ReportDefinition = {
  ...cashReport,
  code: ODEME_YOGUNLUGU_REPORT_CODE,
  title: 'Ödeme yoğunluğu',
  description: 'Bir ayın taksit ve ürün vadelerinin günlere dağılımı.',
  params: [
    ANY_COMPANY_PARAM,
    ANY_BANK_PARAM,
    { key: 'para', label: 'Para birimi', type: 'paraBirimi' },
    monthParamSpec('Ay'),
  ],
  // The scope has to come first, since the view, the cover and the company names in the rows are
  // all drawn from it.
  build(params, ctx) {
    const scope = reportScope(params, ctx);
    // A missing currency is passed on as undefined, and the cover then says that all currencies
    // are included.
    const currency = textParam(params, 'para') ?? undefined;
    const view = paymentDensityView(scope.data, {
      bankId: scope.bankId,
      currency,
      month: monthParam(params),
    });
    // Days with no payment are dropped here, so both tables and the total on the cover rest on the
    // same list. Counts of 2, 0 and 1 leave two day rows, in the view's order.
    const days = view.days.filter(({ count }) => count > 0);
    const items = days.flatMap((day) => day.items);
    // The month is taken from the view's answer and not from the parameter, so the scope, the
    // subtitle, the cover and the empty message all name the month that was really computed.
    const month = { label: 'Ay', value: formatMonth(view.month) };
    const identity = [
      { label: 'Banka', value: scope.bankText },
      { label: 'Para birimi', value: currency ?? 'Tüm para birimleri' },
      month,
      { label: 'Hesap günü', value: formatDateTR(view.asOf) },
      { label: 'Toplam ödeme adedi', value: items.length, type: 'tamsayi' } as const,
    ];
    // This is built even for an empty month, but it joins the sections only when there are items.
    // Its heading is the shared constant by which the document summary for this report code looks
    // the table up, so the two must stay the same. The tracking and status columns of the common
    // due list are left out by key.
    const payments: TableSection = {
      type: 'table',
      heading: NAKIT_EK_HEADINGS.payments,
      landscape: true,
      columns: DUE_COLUMNS.filter(({ key }) => key !== 'tracking' && key !== 'status'),
      rows: dueRows(items, scope.companyName),
    };
    return {
      code: ODEME_YOGUNLUGU_REPORT_CODE,
      title: 'Ödeme yoğunluğu raporu',
      subtitle: `${scope.companyText} · ${month.value}`,
      scope: [{ label: 'Şirket', value: scope.companyText }, month],
      orientation: 'otomatik',
      sections: [
        cover(scope, identity, 'Nakit ve ödemeler > Ödeme Yoğunluğu (taksit planları ve ürün vadeleri)'),
        tableOr(`${month.value} ayında seçilen süzgeçlerle vadesi gelen ödeme yok.`, {
          heading: NAKIT_EK_HEADINGS.days,
          columns: [
            { key: 'date', label: 'Gün', type: 'tarih' },
            { key: 'count', label: 'Adet', type: 'tamsayi' },
            { key: 'amounts', label: 'Para birimi tutarları', weight: 3 },
            { key: 'tryValue', label: 'TL karşılığı', type: 'para', weight: 1.6 },
          ],
          rows: days.map(({ date, count, byCurrency, tryEquivalent }) => ({
            date,
            count,
            amounts: currencyAmountsText(byCurrency),
            tryValue: figureCell(tryEquivalent, 'TRY'),
          })),
          source: 'Tutarlar asıl para biriminde yazılır; TL karşılığı ayrı sütundadır ve tekrar toplanmaz.',
        }),
        ...(items.length ? [payments] : []),
      ],
    };
  },
};

/**
 * Lists dated obligations of several kinds in one table, whether or not they move cash. The
 * default range is `upcoming`, which has to remain a key of the range labels for the choice to be
 * valid.
 */
export const maturityReport: ReportDefinition = {
  ...cashReport,
  code: VADE_TAKVIMI_REPORT_CODE,
  title: 'Vade Takvimi',
  description: 'Taksit, ürün, çek, poliçe, yenileme ve teminat vadeleri.',
  params: [
    ANY_COMPANY_PARAM,
    ANY_BANK_PARAM,
    {
      key: 'aralik',
      label: 'Aralık',
      type: 'secim',
      options: labelOptions(MATURITY_RANGE_LABELS),
      defaultValue: 'upcoming',
    },
  ],
  build(params, ctx) {
    const scope = reportScope(params, ctx);
    // The raw parameter becomes a range key once, and that key both selects the events and names
    // the range in the scope, so the label cannot differ from the selection.
    const range = maturityRangeOf(params.aralik);
    // The bank and range are written after the spread, so they replace fields of the same name in
    // the scope's data.
    const events = maturityCalendar({ ...scope.data, bankId: scope.bankId, range });
    // The table stays in the document when there are no events, with a note after it. The document
    // summary reads its heading and the `tarih` and `aciklama` cells, so renaming these means
    // changing both places. An event without an amount gets no money cell, and an amount without a
    // currency is shown in TRY.
    return {
      code: VADE_TAKVIMI_REPORT_CODE,
      title: 'Vade Takvimi raporu',
      scope: [
        ...scopeEntries(scope),
        { label: 'Aralık', value: MATURITY_RANGE_LABELS[range] },
        calculationDay(scope),
      ],
      orientation: 'yatay',
      sections: [
        {
          type: 'keyValue',
          heading: 'Özet',
          items: [{ label: 'Kayıt sayısı', value: events.length, type: 'tamsayi' }],
        },
        {
          type: 'table',
          heading: 'Vade takvimi',
          sheetName: 'Vade takvimi',
          source: 'Nakit ve ödemeler > Vade Takvimi',
          landscape: true,
          columns: [
            { key: 'tarih', label: 'Vade', type: 'tarih', weight: 0.9 },
            { key: 'tur', label: 'Tür', weight: 1 },
            { key: 'aciklama', label: 'Açıklama', weight: 3 },
            { key: 'sirket', label: 'Şirket', weight: 1.6 },
            { key: 'tutar', label: 'Tutar', type: 'para', weight: 1.3 },
            { key: 'nakit', label: 'Nakit çıkışı', weight: 0.8 },
            { key: 'not', label: 'Not', weight: 2.4 },
          ],
          rows: events.map((event) => ({
            tarih: event.dueDate,
            tur: MATURITY_KIND_LABELS[event.kind],
            aciklama: event.title,
            sirket: scope.companyName(event.companyId),
            tutar: event.amount && figureCell(event.amount, event.currency ?? 'TRY'),
            nakit: event.cashOutflow ? 'Evet' : 'Hayır',
            not: event.note,
          })),
        },
        ...(events.length ? [] : [infoNote(undefined, 'Seçilen aralıkta vadesi olan kayıt bulunmuyor.')]),
      ],
      footnotes: [
        'Sigorta bitişi, teminat mektubu veya gayrinakdi ürün vadesi mutlaka o gün nakit çıkacağı anlamına gelmez; "Nakit çıkışı" sütunu bunu ayırır.',
        'Alınan çek tahsilat beklentisidir; tahsil edilene kadar bakiye değildir.',
      ],
    };
  },
};

/**
 * Gives one row for each currency, with the months of the view as columns between what came before
 * them and what comes after. These amounts stand apart from the forecast and are not added to it.
 */
function manualCommissionTable({ months, manual }: FinancingView): ReportSection {
  // The month strings themselves become cell keys. A series with an entry for `2026-01` gets a
  // cell under that key, and the column built from the same month string finds it. Both sides must
  // therefore use the same month format, and a month missing from the series leaves its cell
  // empty.
  const row = (label: string, currency: string, series: FinancingView['manual']['tryEquivalent']) => ({
    label,
    before: figureCell(series.before, currency),
    after: figureCell(series.after, currency),
    total: figureCell(series.total, currency),
    ...Object.fromEntries(
      Object.entries(series.months).map(([month, value]) => [month, figureCell(value, currency)]),
    ),
  });
  // A currency serves both as the label of its row and as the unit of its cells. The lira row is
  // added further down only if there is at least one of these, so that an empty table stays empty
  // and its message can be used.
  const rows = manual.byCurrency.map((series) => row(series.currency, series.currency, series));
  const money = (key: string, label: string): ReportColumn => ({ key, label, type: 'para' });
  // An error text of the manual figures takes the place of the usual source line. Because of `||`,
  // an empty error text also gives the usual line.
  return tableOr('Manuel komisyon girilmemiş.', {
    heading: 'Manuel komisyonlar',
    landscape: true,
    columns: [
      { key: 'label', label: 'Para birimi' },
      money('before', 'Önceki aylar'),
      ...months.map((month) => money(month, formatMonth(month))),
      money('after', 'Sonraki aylar'),
      money('total', 'Toplam'),
    ],
    rows: rows.length ? [...rows, row('TL karşılığı', 'TRY', manual.tryEquivalent)] : [],
    source: manual.error || 'Manuel komisyonlar yukarıdaki tahmine eklenmez.',
  });
}

export const financingReport: ReportDefinition = {
  ...cashReport,
  code: FAIZ_KOMISYON_REPORT_CODE,
  title: 'Faiz ve komisyonlar',
  description: 'Ürünlerin aylık faiz ve komisyon tahmini ile elle girilen komisyonlar.',
  params: [
    ANY_COMPANY_PARAM,
    ANY_BANK_PARAM,
    monthParamSpec('Başlangıç ayı'),
    { key: 'sure', label: 'Süre', type: 'secim', options: MONTH_SPANS, defaultValue: '6' },
  ],
  build(params, ctx) {
    const scope = reportScope(params, ctx);
    // The span arrives as the text of a chosen option, so it is made a number here: the default
    // '6' asks for six months from the start month.
    const view = financingView(scope.data, {
      bankId: scope.bankId,
      startMonth: monthParam(params),
      months: Number(params.sure),
    });
    // Both ends come from the view, which works out the last month from the start and the span.
    // The same entry goes into the scope and onto the cover.
    const period = {
      label: 'Aylar',
      value: `${formatMonth(view.startMonth)} – ${formatMonth(view.endMonth)}`,
    };
    // The totals are lira figures over all currencies of the view, so the unit is fixed here and
    // does not follow an entry's own currency.
    const total = (label: string, value: FigureDto): ReportItem => ({
      label,
      value: figureCell(value, 'TRY'),
      type: 'para',
    });
    return {
      code: FAIZ_KOMISYON_REPORT_CODE,
      title: 'Faiz ve komisyonlar raporu',
      scope: [...scopeEntries(scope), period, calculationDay(scope)],
      orientation: 'yatay',
      sections: [
        cover(
          scope,
          [
            period,
            total('Faiz tahmini', view.totals.interest),
            total('Komisyon tahmini', view.totals.commission),
            total('Toplam', view.totals.total),
          ],
          'Nakit ve ödemeler > Faiz ve Komisyonlar',
        ),
        tableOr('Bu aylarda faiz ya da komisyon tahmini olan ürün yok.', {
          heading: 'Faiz ve komisyon tahmini',
          landscape: true,
          columns: [
            { key: 'month', label: 'Ay', type: 'ay' },
            { key: 'company', label: 'Şirket', weight: 1.6 },
            { key: 'product', label: 'Ürün', weight: 2.6 },
            { key: 'category', label: 'Tür', weight: 0.8 },
            { key: 'amount', label: 'Tutar', type: 'para', weight: 1.4 },
            { key: 'lira', label: 'TL karşılığı', type: 'para', weight: 1.4 },
            { key: 'note', label: 'Hesap', weight: 3 },
          ],
          rows: view.entries.map((entry) => {
            // Says whether the entry itself is an estimate, apart from how sure its conversion to
            // lira is.
            const status = entry.estimated ? 'tahmini' : 'kesin';
            // The native amount carries the entry's status. The lira cell takes it over only when
            // the conversion is `kesin`; otherwise it keeps the status from its own figure. An
            // estimated entry with a `kesin` conversion is thus shown as `tahmini`, while a
            // certain entry with a weaker conversion does not pass for certain.
            return {
              month: entry.month,
              company: scope.companyName(entry.companyId),
              product: joinLabels(entry.bankName, entry.title),
              category: PAYMENT_LABELS[entry.category],
              amount: { value: entry.nativeMinor, currency: entry.currency, status },
              lira: {
                ...figureCell(entry.tryEquivalent, 'TRY'),
                ...(entry.tryEquivalent.status === 'kesin' && { status }),
              },
              note: entry.note,
            };
          }),
          source: 'Taksitli kredilerin faizi taksitlerin içindedir ve bu toplamlarda yer almaz.',
        }),
        manualCommissionTable(view),
        ...issueNotes('Tahmine girmeyen ya da eksik kayıtlar', view.issues),
      ],
    };
  },
};

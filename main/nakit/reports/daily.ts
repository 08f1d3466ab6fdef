/*
 * Defines the daily finance, attention and payment request reports. Each `build` resolves its
 * scope, asks a view or listing for the rows of that scope, and then lays them out as sections.
 * The figures are worked out before they reach this code, which picks columns, labels and the
 * order of sections. Row properties must match the column keys of their table. Most tables fall
 * back to a sentence when empty, whereas issue lists disappear.
 */
import type { ForecastView } from '#shared/contracts/nakit/daily-views.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { cashflowTitle } from '#shared/nakit/records/sources.ts';
import {
  APPROVAL_STATUS_LABELS,
  APPROVAL_STATUSES,
  PROBABILITY_LABELS,
} from '#shared/nakit/records/statuses.ts';
import {
  BUGUN_DIKKAT_REPORT_CODE,
  GUNLUK_FINANS_REPORT_CODE,
  ODEME_TALEPLERI_REPORT_CODE,
} from '#shared/nakit/report-codes.ts';
import { TASK_PRIORITY_LABELS } from '#shared/nakit/tasks.ts';
import {
  approvalStatusText,
  attentionAdvice,
  cardTitle,
  currencyAmountsText,
  DUE_RANGES,
  forecastSentence,
} from '#shared/nakit/texts.ts';
import type { ReportColumn, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { textParam } from '#shared/rapor/params.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { listApprovalViews } from '../payments/approval-views.ts';
import { joinLabels } from '../records/name-lookups.ts';
import { attentionView, dailyFinanceView, dailyHorizon } from '../views/daily.ts';
import {
  ANY_BANK_PARAM,
  ANY_COMPANY_PARAM,
  calculationDay,
  cashReport,
  cover,
  dueTable,
  infoNote,
  issueNotes,
  reportScope,
  scopeEntries,
  tableOr,
} from './common.ts';

const SOURCE = 'Nakit ve ödemeler > Günlük Finans';

const money = (key: string, label: string): ReportColumn => ({ key, label, type: 'para', weight: 1.5 });

/**
 * Gives either a single note or a table followed by its explanation, so the caller spreads the
 * result into its sections.
 */
function forecastSections({ byCurrency, tryEquivalent, horizonEnd, notes }: ForecastView): ReportSection[] {
  const heading = `30 gün sonu tahmini (${formatDateTR(horizonEnd)})`;
  // Without this exit an empty forecast would still print a table holding just the lira total row,
  // as if a forecast had been made.
  if (!byCurrency.length)
    return [infoNote(heading, 'Bakiye, ödeme ya da beklenen tahsilat girilmediği için tahmin yapılamadı.')];
  // Serves the currency rows and the total alike, since both carry the same four figures. Name and
  // currency are separate arguments because they differ in the total: a dollar entry is called
  // with 'USD' twice, the last row with 'TL karşılığı' and 'TRY'.
  const row = (
    name: string,
    currency: string,
    { balance, collections, payments, projected }: ForecastView['tryEquivalent'],
  ) => ({
    name,
    balance: figureCell(balance, currency),
    collections: figureCell(collections, currency),
    payments: figureCell(payments, currency),
    projected: { ...figureCell(projected, currency), bold: true },
  });
  // The total row comes after the currencies and repeats their money in lira, so it must not be
  // added to them. The forecast's notes are joined into the table's source line, and the closing
  // note has one sentence per currency.
  return [
    {
      type: 'table',
      heading,
      sheetName: 'Tahmin',
      columns: [
        { key: 'name', label: 'Para birimi' },
        money('balance', 'Serbest bakiye'),
        money('collections', 'Beklenen tahsilat'),
        money('payments', 'Ödemeler'),
        money('projected', '30 gün sonu'),
      ],
      rows: [
        ...byCurrency.map((entry) => row(entry.currency, entry.currency, entry)),
        row('TL karşılığı', 'TRY', tryEquivalent),
      ],
      source: notes.join(' '),
    },
    { ...infoNote('Tahminin anlamı', ...byCurrency.map(forecastSentence)), tag: 'yorum' },
  ];
}

export const dailyFinanceReport: ReportDefinition = {
  ...cashReport,
  code: GUNLUK_FINANS_REPORT_CODE,
  title: 'Günlük Finans',
  description: 'Banka ödemeleri, hatırlatmalar, bakiyeler, beklenen tahsilatlar ve 30 gün sonu tahmini.',
  params: [
    ANY_COMPANY_PARAM,
    ANY_BANK_PARAM,
    {
      key: 'aralik',
      label: 'Banka ödemelerinin aralığı',
      type: 'secim',
      options: DUE_RANGES,
      defaultValue: '30',
    },
  ],
  // The range has to be known before the scope is built, because it decides how far ahead due
  // items are loaded. The same range then goes to the view.
  build(params, ctx) {
    // Repeats the default declared in the parameter above, for calls that leave the range out.
    // Change the two together.
    const range = textParam(params, 'aralik') ?? '30';
    // `dailyHorizon` turns the range into a function from today's date to the last day to load. If
    // the view were given a wider range than this one, it could miss items that were never loaded.
    const scope = reportScope(params, ctx, dailyHorizon(range)(localDateIso(ctx.now)));
    const { companyName } = scope;
    // The bank choice takes effect here, as the scope's data still covers all banks.
    const view = dailyFinanceView(scope.data, { bankId: scope.bankId, range });
    // A range missing from `DUE_RANGES` is printed as its raw value instead of leaving the line
    // blank. The first table is built directly, without `tableOr`, so it keeps its headings even
    // with no cards. A balance with neither a bank name nor an account label is shown as cash in
    // hand; `||` is needed there because joining nothing may give an empty string, which `??`
    // would let through.
    return {
      code: GUNLUK_FINANS_REPORT_CODE,
      title: 'Günlük Finans raporu',
      scope: [
        ...scopeEntries(scope),
        { label: 'Aralık', value: DUE_RANGES.find(({ value }) => value === range)?.label ?? range },
        calculationDay(scope),
      ],
      orientation: 'yatay',
      sections: [
        {
          type: 'table',
          heading: 'Yaklaşan ödemeler',
          columns: [
            { key: 'window', label: 'Aralık' },
            { key: 'to', label: 'Son gün', type: 'tarih' },
            { key: 'count', label: 'Adet', type: 'tamsayi' },
            { key: 'amounts', label: 'Para birimi tutarları', weight: 3 },
            money('lira', 'TL karşılığı'),
          ],
          rows: view.cards.map(({ days, to, count, byCurrency, tryEquivalent }) => ({
            window: cardTitle(days),
            to,
            count,
            amounts: currencyAmountsText(byCurrency),
            lira: figureCell(tryEquivalent, 'TRY'),
          })),
        },
        ...forecastSections(view.forecast),
        dueTable('Banka ödemeleri', view.due, companyName, 'Seçilen aralıkta ödeme yok.', SOURCE),
        dueTable('Hatırlatmalar', view.reminders, companyName, 'Geciken ya da ertelenen ödeme yok.', SOURCE),
        tableOr('Bakiye girilmemiş.', {
          heading: 'Bakiyeler',
          columns: [
            { key: 'company', label: 'Şirket', weight: 1.8 },
            { key: 'place', label: 'Hesap', weight: 1.8 },
            { key: 'date', label: 'Tarih', type: 'tarih' },
            money('total', 'Toplam'),
            money('blocked', 'Bloke'),
            money('free', 'Serbest'),
          ],
          rows: view.balances.map((account) => ({
            company: companyName(account.companyId),
            place: joinLabels(account.bankName, account.accountLabel) || 'Kasa',
            date: account.balanceDate,
            total: figureCell(account.total, account.currency),
            blocked: figureCell(account.blocked, account.currency),
            free: figureCell(account.free, account.currency),
          })),
        }),
        tableOr('Önümüzdeki 30 günde beklenen tahsilat yok.', {
          heading: 'Beklenen tahsilatlar',
          columns: [
            { key: 'due', label: 'Vade', type: 'tarih' },
            { key: 'company', label: 'Şirket', weight: 1.8 },
            { key: 'item', label: 'Kalem', weight: 3 },
            { key: 'probability', label: 'Kesinlik' },
            money('amount', 'Tutar'),
          ],
          rows: view.collections.map((item) => ({
            due: item.dueDate,
            company: companyName(item.companyId),
            item: cashflowTitle(item),
            probability: PROBABILITY_LABELS[item.probability],
            amount: { value: item.amountMinor, currency: item.currency },
          })),
        }),
        ...issueNotes('Bakiye uyarıları', view.balanceIssues),
      ],
    };
  },
};

/**
 * Offers no bank choice, so its scope lines name just the company and the calculation day instead
 * of using `scopeEntries`, which would add a bank line.
 */
export const attentionReport: ReportDefinition = {
  ...cashReport,
  code: BUGUN_DIKKAT_REPORT_CODE,
  title: 'Bugün Dikkat Et',
  description: 'Bugün vadesi gelen ve geciken ödemeler, açık görevler, veri uyarıları ve alarmlar.',
  params: [ANY_COMPANY_PARAM],
  build(params, ctx) {
    // No `dueUntil` is given, since this report has no range to choose; how far the load reaches
    // is left to the loader.
    const scope = reportScope(params, ctx);
    const { companyName } = scope;
    // Unlike the daily view, this one also takes the database and the user, besides the data
    // already loaded.
    const view = attentionView(ctx.db, scope.data, ctx.user);
    // Called once with true and once with false, it splits the alerts so that each lands in
    // exactly one of the two lists. With one 'kritik' alert and two others, the calls give one and
    // two entries. The title is moved to `message` because that is the property `issueNotes`
    // reads.
    const alerts = (areCritical: boolean) =>
      view.alerts.flatMap(({ severity, title }) =>
        (severity === 'kritik') === areCritical ? { message: title } : [],
      );
    // A task without a company keeps an empty cell: the `&&` stops before `companyName`, which
    // would otherwise print its generic word. When nobody is assigned, the responsible role takes
    // the assignee's place. Critical alerts come before the others and carry their own level,
    // while the remaining ones use the default of `issueNotes`.
    return {
      code: BUGUN_DIKKAT_REPORT_CODE,
      title: 'Bugün Dikkat Et raporu',
      scope: [{ label: 'Şirket', value: scope.companyText }, calculationDay(scope)],
      orientation: 'yatay',
      sections: [
        { ...infoNote('Bugün yapılacaklar', ...attentionAdvice(view)), tag: 'yorum' },
        dueTable(
          'Bugün vadesi gelenler',
          view.dueToday,
          companyName,
          'Bugün vadesi gelen banka ödemesi yok.',
          SOURCE,
        ),
        dueTable('Geciken ödemeler', view.overdue, companyName, 'Geciken ödeme yok.', SOURCE),
        tableOr('Açık görev yok.', {
          heading: 'Açık görevler',
          columns: [
            { key: 'due', label: 'Vade', type: 'tarih' },
            { key: 'title', label: 'Görev', weight: 4 },
            { key: 'company', label: 'Şirket', weight: 1.8 },
            { key: 'assignee', label: 'Sorumlu', weight: 1.5 },
            { key: 'priority', label: 'Öncelik' },
          ],
          rows: view.tasks.map((task) => ({
            due: task.dueDate,
            title: task.title,
            company: task.companyId && companyName(task.companyId),
            assignee: task.assigneeName ?? task.responsibleRole,
            priority: TASK_PRIORITY_LABELS[task.priority],
          })),
        }),
        ...issueNotes('Veri uyarıları', view.issues),
        ...issueNotes('Kritik alarmlar', alerts(true), 'kritik'),
        ...issueNotes('Açık alarmlar', alerts(false)),
      ],
    };
  },
};

/**
 * The status parameter has no default, so leaving it empty is a valid choice and means all
 * statuses.
 */
export const approvalsReport: ReportDefinition = {
  ...cashReport,
  code: ODEME_TALEPLERI_REPORT_CODE,
  title: 'Ödeme talepleri',
  description: 'Ödeme talepleri; hazırlayanı, karar vereni ve durumuyla.',
  params: [
    ANY_COMPANY_PARAM,
    { key: 'durum', label: 'Durum', type: 'secim', options: labelOptions(APPROVAL_STATUS_LABELS) },
  ],
  // The scope is needed here for the company ids, the company names and the cover; the requests
  // themselves are read separately from the database.
  build(params, ctx) {
    const scope = reportScope(params, ctx);
    // Looking the value up in the known list, instead of casting it, narrows it to a valid status.
    // A missing or unknown value becomes undefined, and the report is then labelled as covering
    // all statuses.
    const status = APPROVAL_STATUSES.find((known) => known === params.durum);
    // Shared by the scope lines and the cover, so both name the same status.
    const statusLine = { label: 'Durum', value: status ? APPROVAL_STATUS_LABELS[status] : 'Tüm durumlar' };
    // Limited to the companies of the resolved scope, whose access was checked while it was built.
    // The count on the cover is the length of this same list and so agrees with the rows of the
    // table.
    const requests = listApprovalViews(ctx.db, scope.data.companyIds, status);
    // The cover is printed even when no request matches; it then shows a count of 0 above the
    // sentence that replaces the table. The status cell is worded from the whole request, not just
    // from its status code, so it can differ from the label in the scope line.
    return {
      code: ODEME_TALEPLERI_REPORT_CODE,
      title: 'Ödeme talepleri raporu',
      scope: [{ label: 'Şirket', value: scope.companyText }, statusLine],
      orientation: 'yatay',
      sections: [
        cover(
          scope,
          [statusLine, { label: 'Talep sayısı', value: requests.length, type: 'tamsayi' }],
          'Nakit ve ödemeler > Ödeme Onayları',
        ),
        tableOr('Seçilen durumda ödeme talebi yok.', {
          heading: 'Talepler',
          landscape: true,
          columns: [
            { key: 'planned', label: 'Planlanan', type: 'tarih' },
            { key: 'company', label: 'Şirket', weight: 1.5 },
            { key: 'source', label: 'Kalem', weight: 3 },
            money('amount', 'Tutar'),
            { key: 'preparer', label: 'Hazırlayan', weight: 1.3 },
            { key: 'decider', label: 'Karar veren', weight: 1.3 },
            { key: 'status', label: 'Durum', weight: 1.5 },
            { key: 'reason', label: 'Gerekçe', weight: 2 },
          ],
          rows: requests.map((request) => ({
            planned: request.plannedDate,
            company: scope.companyName(request.companyId),
            source: request.sourceLabel,
            amount: { value: request.amountMinor, currency: request.currency },
            preparer: request.preparedByName,
            decider: request.approvedByName,
            status: approvalStatusText(request),
            reason: request.decisionReason,
          })),
        }),
      ],
    };
  },
};

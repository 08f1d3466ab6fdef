/*
 * Turns the overview of the day into a report document with cards, limits, maturities, tax
 * deadlines, alerts and analyses. The build settles which companies are covered, asserts access to
 * them, computes the overview in steps through a read-only context, and then hands the finished
 * result to one function per section. These functions calculate no new figures; they choose rows,
 * wording and notes. A card that is locked or still waiting for records becomes a notice under the
 * heading its table would have had, so a gap in the report is explained and not silent. The
 * modules whose data went into the report are noted before the document is returned.
 */
import { setImmediate } from 'node:timers/promises';
import { sectionAccess } from '#shared/access/section-access.ts';
import { NOTIFICATION_KLASS_LABELS, NOTIFICATION_KLASSES } from '#shared/bildirim/badge.ts';
import { withPauses } from '#shared/data/steps.ts';
import { MATURITY_KIND_LABELS } from '#shared/nakit/periods/maturity-kinds.ts';
import type { CardState } from '#shared/ozet/overview/card-state.ts';
import { BAND_LABELS, dayDistanceText, limitStateText, PAYMENT_TITLES } from '#shared/ozet/overview/cards.ts';
import { GENELBAKIS_GUNLUK_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDate, formatMonthOrYear } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger, formatPercent } from '#shared/text/display.ts';
import { withPossessive } from '#shared/text/suffixes.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { noteAlerts } from '../../bildirim/heard-alerts.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import { overviewInSteps, type RecordsOverview } from './build.ts';

const TITLE = 'Genel Bakış günlük özeti';

/**
 * Shared by the tables and by the notices that replace them, so a section keeps its heading
 * whether or not it has data.
 */
const HEADINGS = {
  kartlar: 'Nakit ve ödemeler',
  limitler: 'Limit kullanımı',
  vadeler: 'Yaklaşan vadeler',
  vergi: 'Vergi son günleri',
  uyarilar: 'Açık uyarılar',
  analiz: 'Son analizler',
} as const;

/**
 * Counts the bank rows of all currencies together. The total row of a currency is not counted and
 * is not cut.
 */
const LIMIT_ROW_CAP = 20;
const TAX_ROW_CAP = 15;

/**
 * The modules under gathers are the same four that noteCards can note. A section that draws on
 * another module has to be added in both places.
 */
export const genelBakisReport: ReportDefinition = {
  code: GENELBAKIS_GUNLUK_OZET_REPORT_CODE,
  moduleId: 'rapor',
  title: TITLE,
  description:
    'Günün özeti: serbest nakit, ödemeler, limitler, yaklaşan vadeler, vergi son günleri, açık uyarılar ve son analizler.',
  permission: 'export',
  gathers: ['nakit', 'banka', 'analiz', 'uyum'],
  params: [{ ...COMPANY_PARAM, required: false, hint: 'Seçilmezse yetkili olduğunuz tüm şirketler alınır.' }],
  // The order matters: access is asserted before the overview is computed, and the sections are
  // built from one result, so they agree with each other.
  async build(params, ctx) {
    // A parameter that is not given becomes undefined, which stands for all companies in reach
    // here and in overviewInSteps.
    const companyId = textParam(params, COMPANY_PARAM.key) ?? undefined;
    // Archived companies are read too, so that codeOf can still give a code to a record that
    // belongs to one. The filter below keeps them out of the reach.
    const all = listCompanies(ctx.db, { includeArchived: true });
    const inReach = all.filter(
      ({ id, status }) => status !== 'arsiv' && (ctx.scope.all || ctx.scope.ids.has(id)),
    );
    // With a chosen company that one is asserted, even if it is archived or outside the reach;
    // without a choice each company in reach is asserted in turn.
    for (const id of companyId ? [companyId] : inReach.map((company) => company.id))
      ctx.assertCompanyAccess(id);
    const read = readContext(ctx, 'Genel Bakış raporu salt okunurdur; kayıt değiştiremez.');
    // The promise form of setImmediate is awaited between steps, which gives the event loop a
    // turn. A long overview then does not hold up everything else in the process.
    const ozet = await withPauses(overviewInSteps(read, { companyId }), setImmediate);
    noteCards(ozet);
    // A record without a company shows the empty sign. An id that is not in the list shows the
    // general word for a company, so the raw id does not reach the reader.
    const codeOf = (id: string | null) =>
      id ? (all.find((company) => company.id === id)?.code ?? 'Şirket') : EMPTY_VALUE;
    // stateWarning gives null for a filled card, and ?? then builds the table. The tax section
    // takes the access reason separately, because its deadlines arrive inside the maturities card
    // but need the uyum module. The alerts may be one section or two and are therefore spread.
    return {
      code: GENELBAKIS_GUNLUK_OZET_REPORT_CODE,
      title: TITLE,
      subtitle: 'Nakit, vadeler, uyarılar ve analizler',
      scope: [
        {
          label: 'Kapsam',
          value: companyId
            ? companyLabel(requireCompany(ctx.db, companyId))
            : `Tüm şirketler (yetkili olduğunuz ${ozet.companyCount} şirket)`,
        },
        { label: 'Gün', value: formatDate(ozet.asOf) },
      ],
      sections: [
        cardsSection(ozet),
        stateWarning(ozet.limits, HEADINGS.limitler) ?? limitsSection(ozet),
        stateWarning(ozet.maturities, HEADINGS.vadeler) ?? maturitiesSection(ozet, codeOf),
        taxSection(ozet, sectionAccess(ctx.user, 'uyum').reason),
        ...alertsSections(ozet, codeOf),
        stateWarning(ozet.analysis, HEADINGS.analiz) ?? analysisSection(ozet),
      ],
      orientation: 'otomatik',
    };
  },
};

/** The cards come from what was read for another call, so what they hold is noted here. */
function noteCards({
  cash,
  payments,
  maturities,
  limits,
  covenants,
  analysis,
  alerts,
}: RecordsOverview): void {
  // A locked or waiting card has shown nothing of its module, so no need is noted for it.
  const isFilled = ({ state }: CardState) => state === 'dolu';
  // One filled card out of the three is enough, as they all draw on the same module.
  if ([cash, payments, maturities].some(isFilled)) noteNeed('nakit');
  if ([limits, covenants].some(isFilled)) noteNeed('banka');
  if (isFilled(analysis)) noteNeed('analiz');
  // Looked at apart from the card's state, because the tax section also shows deadlines while the
  // card is still waiting for records.
  if (maturities.taxDeadlines.length) noteNeed('uyum');
  noteAlerts(alerts.items.map(({ category }) => category));
}

type CodeOf = (companyId: string | null) => string;

/**
 * Gives null for a filled card, which callers use to go on with their normal content. A locked
 * card and a waiting one get different openings, since the first needs access and the second needs
 * records. The first step is added on request: a notice has room for it, a table cell does not.
 */
function stateReason({ state, message, firstStep }: CardState, withStep: boolean): string | null {
  if (state === 'dolu') return null;
  if (state === 'kilitli') return `Kart kapalı: ${message ?? 'Bu kart kullanıcınız için kapalıdır.'}`;
  return `Bilgi bekleniyor: ${message ?? 'Kayıt girilmedi.'}${withStep && firstStep ? ` İlk adım: ${firstStep.title} — ${firstStep.description}` : ''}`;
}

const information = (title: string, message: string): ReportSection => ({
  type: 'warning',
  level: 'bilgi',
  title,
  messages: [message],
});

/**
 * Returns null and not an empty section, so that the caller can chain the real section with ??.
 */
function stateWarning(card: CardState, heading: string): ReportSection | null {
  const reason = stateReason(card, true);
  return reason === null ? null : information(heading, reason);
}

/**
 * Begins with a space because it is appended to a finished sentence. With 20 of 34 rows shown it
 * says so and names the screen that has them all; with nothing left out it adds nothing.
 */
const rowsNote = (shown: number, total: number, screen: string): string =>
  shown < total
    ? ` ${formatInteger(total)} satırın ilk ${withPossessive(shown)} gösterildi; tümü ${screen} ekranındadır.`
    : '';

/**
 * Unlike the other sections this one remains a table when cards are closed: three cards share it,
 * and one of them may be locked while the others have figures.
 */
function cardsSection({ cash, payments, forecast }: RecordsOverview): ReportSection {
  // If the card is not filled, its reason takes the place of the usual note, which would otherwise
  // describe a figure that is not there.
  const row = (label: string, value: FigureDto, card: CardState, note: string) => ({
    label,
    value: figureCell(value),
    note: stateReason(card, false) ?? note,
  });
  // With two accounts of which one is stale, the note reads "2 hesap; güncel olmayan veya hatalı 1
  // hesap toplama alınmadı." With none excluded the clause is left out.
  const excluded = cash.excludedCount
    ? `; güncel olmayan veya hatalı ${cash.excludedCount} hesap toplama alınmadı`
    : '';
  // The row of expected collections must stay directly below the cash row. It has no state of its
  // own, and when the cash card is not filled its note points to the reason given in the row
  // above.
  return {
    type: 'table',
    heading: HEADINGS.kartlar,
    sheetName: 'Kartlar',
    columns: [
      { key: 'label', label: 'Gösterge', weight: 2 },
      { key: 'value', label: 'TL karşılığı', type: 'para', currency: 'TRY', weight: 1.4 },
      { key: 'note', label: 'Açıklama', weight: 3.4 },
    ],
    rows: [
      row(
        'Nakit ve banka (serbest bakiye)',
        cash.tryEquivalent.total,
        cash,
        `${cash.accountCount} hesap${excluded}.`,
      ),
      {
        label: '7 gün beklenen tahsilat',
        ...(cash.state === 'dolu'
          ? {
              value: figureCell(cash.tryEquivalent.collections),
              note: `${formatDate(cash.collectionsFrom)} – ${formatDate(cash.collectionsTo)} arası.`,
            }
          : { value: { value: null, status: 'eksik' }, note: 'Bir üst satırdaki nedenle gösterilmedi.' }),
      },
      ...payments.cards.map(({ days, count, to, tryEquivalent }) =>
        row(
          PAYMENT_TITLES[days] ?? `${days} gün içinde`,
          tryEquivalent,
          payments,
          `${count} ödeme; ${formatDate(to)} tarihine kadar.`,
        ),
      ),
      row(
        '30 gün sonu tahmini',
        forecast.forecast.tryEquivalent.projected,
        forecast,
        'Serbest bakiye + beklenen tahsilat − kalan ödeme.',
      ),
    ],
    source:
      'Genel Bakış panosu (yeni hesap yok); Günlük Finans ve Bakiye ve Bloke ile aynı liste, dövizli kalemler kur tablosundaki kurla.',
  };
}

function limitsSection({ limits: { currencies, thresholds } }: RecordsOverview): ReportSection {
  // Flattened in the order of the currencies, so the cap is used up by the first ones. With 15
  // banks in the first currency and 8 in the second, the second shows 5 of its banks and the note
  // says 20 of 23.
  const banks = currencies.flatMap((total) => total.banks);
  // Holds the bank objects themselves, and the filter below compares by identity. Copying the
  // banks in between would leave the table without bank rows.
  const shown = new Set(banks.slice(0, LIMIT_ROW_CAP));
  // Used for total rows and bank rows alike, so both show the same columns. Usage is a percentage
  // and is therefore formatted without a currency.
  const amounts = (
    { limit, risk, available, usage }: Record<'limit' | 'risk' | 'available' | 'usage', FigureDto>,
    currency: string,
  ) => ({
    currency,
    limit: figureCell(limit, currency),
    risk: figureCell(risk, currency),
    available: figureCell(available, currency),
    usage: figureCell(usage),
  });
  // Each currency opens with its total, followed by those of its banks that fell within the cap.
  // The total is the overview's own figure and not a sum of the rows shown, so it can exceed them.
  // The closing dot of the threshold's basis is removed because the text is set inside
  // parentheses.
  return {
    type: 'table',
    heading: HEADINGS.limitler,
    sheetName: 'Limitler',
    columns: [
      { key: 'name', label: 'Banka', weight: 2.2 },
      { key: 'currency', label: 'Para', weight: 0.6 },
      { key: 'limit', label: 'Limit', type: 'para', weight: 1.5 },
      { key: 'risk', label: 'Risk', type: 'para', weight: 1.5 },
      { key: 'available', label: 'Kullanılabilir', type: 'para', weight: 1.5 },
      { key: 'usage', label: 'Kullanım', type: 'yuzde', weight: 0.9 },
      { key: 'state', label: 'Durum', weight: 1.4 },
    ],
    rows: currencies.flatMap((total) => [
      {
        name: {
          value: total.scope === 'grup' ? 'Toplam (grup, banka başına bir kez)' : 'Toplam (şirket)',
          bold: true,
        },
        ...amounts(total, total.currency),
        state: EMPTY_VALUE,
      },
      ...total.banks
        .filter((bank) => shown.has(bank))
        .map((bank) => ({
          name: { value: bank.name, indent: 1 },
          ...amounts(bank, total.currency),
          state: limitStateText(bank) || EMPTY_VALUE,
        })),
    ]),
    source: `Banka > Limit ve Findeks kayıtları. Uyarı eşiği ${formatPercent(thresholds.warn, 0)}, aşım ${formatPercent(thresholds.breach, 0)} (${thresholds.basis.replace(/\.$/, '')}).${rowsNote(shown.size, banks.length, 'Limit ve Findeks')}`,
  };
}

function maturitiesSection(
  { maturities: { items, total, message }, scope }: RecordsOverview,
  codeOf: CodeOf,
): ReportSection {
  // A filled card can still have an empty list, which would print as a table without rows; the
  // card's message, or a general one, is given instead.
  if (!items.length)
    return information(HEADINGS.vadeler, message ?? 'Bugün ve sonrası için vadeli kayıt yok.');
  // The company column appears when the report covers all companies. The rows carry the code in
  // either case, and without the column it is not shown. An amount that is not known stays empty,
  // and a known one without a currency is shown in TRY.
  return {
    type: 'table',
    heading: HEADINGS.vadeler,
    sheetName: 'Vadeler',
    columns: [
      { key: 'dueDate', label: 'Vade', type: 'tarih', weight: 1 },
      { key: 'kind', label: 'Tür', weight: 1.7 },
      { key: 'title', label: 'Açıklama', weight: 3 },
      ...(scope === 'tum' ? [{ key: 'company', label: 'Şirket', weight: 0.8 }] : []),
      { key: 'amount', label: 'Tutar', type: 'para', weight: 1.5 },
      { key: 'outflow', label: 'Nakit çıkışı', weight: 0.9 },
    ],
    rows: items.map(({ dueDate, kind, title, companyId, amount, currency, cashOutflow }) => ({
      dueDate,
      title,
      kind: MATURITY_KIND_LABELS[kind],
      company: codeOf(companyId),
      amount: amount && figureCell(amount, currency ?? 'TRY'),
      outflow: cashOutflow ? 'Evet' : 'Hayır',
    })),
    source: `Bugün ve sonrası ilk ${items.length} vade (tarih sırasıyla); toplam ${total} vade Nakit ve ödemeler > Vade Takvimi ekranında.`,
  };
}

/**
 * Takes the reason why the uyum module is closed to the user, or null when it is open.
 */
function taxSection({ maturities }: RecordsOverview, closed: string | null): ReportSection {
  const { state, taxDeadlines, taxWindowDays } = maturities;
  // Comes before the state of the card, so that a user without the module is told the real cause
  // and not something about maturities.
  if (closed) return information(HEADINGS.vergi, `Vergi son günleri gösterilmedi: ${closed}`);
  // Only a locked card ends the section here. One that merely waits for records goes on, because
  // tax deadlines can exist when no maturity has been entered.
  const warning = state === 'kilitli' && stateWarning(maturities, HEADINGS.vergi);
  if (warning) return warning;
  // Names the length of the window, so that an empty list is not read as "no tax is due at all".
  if (!taxDeadlines.length)
    return information(
      HEADINGS.vergi,
      `Önümüzdeki ${taxWindowDays} gün içinde vergi takviminde son gün yok.`,
    );
  const shown = taxDeadlines.slice(0, TAX_ROW_CAP);
  // One settled row among those shown proves that payments are being marked, and the remark that
  // the calendar carries no such mark would then contradict the table.
  const unpaidNote = shown.some(({ settled }) => settled)
    ? ''
    : ' Takvim ödendi işareti taşımaz, liste yalnız bilgidir.';
  // A settled deadline is called completed even if it was also planned, because settled is tested
  // first. A missing period becomes the empty sign before it is formatted.
  return {
    type: 'table',
    heading: HEADINGS.vergi,
    sheetName: 'Vergi son günleri',
    columns: [
      { key: 'dueDate', label: 'Son gün', type: 'tarih', weight: 1 },
      { key: 'kind', label: 'Tür', weight: 0.7 },
      { key: 'title', label: 'Yükümlülük', weight: 3.2 },
      { key: 'period', label: 'Dönem', weight: 1 },
      { key: 'left', label: 'Kalan', weight: 1.5 },
      { key: 'plan', label: 'Nakit planı', weight: 1.2 },
    ],
    rows: shown.map(({ dueDate, title, periodLabel, daysLeft, planned, settled }) => ({
      dueDate,
      title,
      kind: 'Vergi',
      period: formatMonthOrYear(periodLabel ?? EMPTY_VALUE),
      left: dayDistanceText(daysLeft),
      plan: settled ? 'Tamamlandı' : planned ? 'Plana eklendi' : 'Eklenmedi',
    })),
    source: `Mevzuat > Takvim > Vergi Takvimi; önümüzdeki ${taxWindowDays} gün.${unpaidNote}${rowsNote(shown.length, taxDeadlines.length, 'Vergi Takvimi')}`,
  };
}

/**
 * Separates the counts and items from the rest of the card, from which the total is read below.
 */
function alertsSections(
  { alerts: { counts, items, ...card } }: RecordsOverview,
  codeOf: CodeOf,
): ReportSection[] {
  // The figure holds its value as text, while rowsNote compares numbers.
  const total = Number(card.total.value);
  // Follows the fixed order of the classes and includes those with a count of zero, so the
  // sentence has the same form every day.
  const byKlass = NOTIFICATION_KLASSES.map(
    (klass) => `${NOTIFICATION_KLASS_LABELS[klass]} ${counts[klass]}`,
  ).join(', ');
  // Carries the heading for both sections, which is why the table after it has none.
  const paragraph: ReportSection = {
    type: 'paragraph',
    heading: HEADINGS.uyarilar,
    text: `Açık uyarı sayısı ${total}: ${byKlass}.`,
  };
  if (!items.length) return [paragraph];
  // The items may be fewer than the total, in which case the source line says how many are shown.
  // The sentence above still counts all open alerts.
  return [
    paragraph,
    {
      type: 'table',
      sheetName: 'Uyarılar',
      columns: [
        { key: 'klass', label: 'Sınıf', weight: 0.8 },
        { key: 'title', label: 'Başlık', weight: 4 },
        { key: 'company', label: 'Şirket', weight: 0.8 },
        { key: 'dueDate', label: 'Vade', type: 'tarih', weight: 1 },
      ],
      rows: items.map(({ klass, title, companyId, dueDate }) => ({
        klass: NOTIFICATION_KLASS_LABELS[klass],
        title,
        company: codeOf(companyId),
        dueDate,
      })),
      source: `Sınıf sırasıyla (sistem, kritik, uyarı, bilgi), aynı sınıfta yakın vade önce.${rowsNote(items.length, total, 'Bildirim Merkezi')}`,
    },
  ];
}

/**
 * Called for a filled card only, as stateWarning handles the other states. Health and confidence
 * go through figureCell so that a score that could not be computed keeps its status, and an
 * analysis without bands shows the empty sign. Calculated ratios are given as text, such as "24 /
 * 28", so that the reader sees how many are missing.
 */
const analysisSection = ({
  analysis: { items, analyzedCompanies, totalCompanies },
}: RecordsOverview): ReportSection => ({
  type: 'table',
  heading: HEADINGS.analiz,
  sheetName: 'Son analiz',
  columns: [
    { key: 'companyName', label: 'Şirket', weight: 1.8 },
    { key: 'period', label: 'Dönem', weight: 1.4 },
    { key: 'health', label: 'Sağlık skoru', type: 'tamsayi', weight: 0.9 },
    { key: 'confidence', label: 'Güven skoru', type: 'tamsayi', weight: 0.9 },
    { key: 'bands', label: 'Bant dağılımı', weight: 3.2 },
    { key: 'calculated', label: 'Hesaplanan oran', weight: 1 },
  ],
  rows: items.map(
    ({ companyName, periodLabel, runNo, health, confidence, bands, calculatedCount, ratioCount }) => ({
      companyName,
      period: `${periodLabel} · sürüm ${runNo}`,
      health: figureCell(health),
      confidence: figureCell(confidence),
      bands: bands.map(({ band, count }) => `${BAND_LABELS[band]} ${count}`).join(', ') || EMPTY_VALUE,
      calculated: `${calculatedCount} / ${ratioCount}`,
    }),
  ),
  source: `Her şirketin en son tamamlanmış analiz çalıştırması (kayıtlı sonuç; yeniden hesap yok). Analizi olan şirket: ${analyzedCompanies} / ${totalCompanies}.`,
});

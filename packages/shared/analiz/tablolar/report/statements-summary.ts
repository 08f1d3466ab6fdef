/*
 * Writes the executive summaries that open the statements report and the direct cash flow report.
 * For the statements, the net profit row is looked up once and feeds both the findings and the
 * verdict. Each finding holds a problem together with its remedy and is split into the two lists
 * the summary builder takes. The verdict is composed here from the result, total assets and
 * largest changes, and replaces the builder's own. The direct cash flow passes its totals and
 * warnings straight to the builder.
 */
import type { DirectCashflowDto } from '../../../contracts/analiz/analiz-nakit.ts';
import type { FormalRowDto, FormalStatementsView } from '../../../contracts/analiz/analiz-resmi.ts';
import { D, type Decimal } from '../../../money/decimal.ts';
import { DIRECT_CASHFLOW_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE } from '../../../rapor/codes.ts';
import { buildExecutiveSummary, countText } from '../../../rapor/degerlendirme/build.ts';
import { BILANCO_DENKLIK_UYARI_BASLIGI } from '../../../rapor/degerlendirme/consistency.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  FINANS,
  type GuidanceStep,
  MALI_MUSAVIR,
} from '../../../rapor/degerlendirme/summary.ts';
import {
  type LostCapital,
  NEGATIVE_EQUITY_TEXT,
  negativeEquityStep,
} from '../../../sirket/companies/capital-rules.ts';
import { periodMonthsOf } from '../../../sirket/periods/period-length.ts';
import { formatTRY, readDecimal } from '../../../text/display.ts';
import { type FigureDto, fromFigureDto } from '../../../wire/figure-dto.ts';
import { LONG_TERM_WORK_NOTE } from '../../long-term-work.ts';
import { SYNTHETIC_NOTE, TEKDUZEN_REASONS } from '../formal/reasons.ts';
import { BALANCE_NET_PROFIT_ITEM_CODE, EQUITY_ITEM_CODE, NET_PROFIT_ITEM_CODE } from '../item-codes.ts';
import { withCommonNote } from './cells.ts';
import { columnLabels } from './column-labels.ts';
import type { StatementReportTable } from './options.ts';

const ROUTE = '/analiz/mali-tablolar';
/**
 * Notes on an estimate that raise no finding of their own. They are matched by their full text, so
 * they must stay the very constants the notes are made from.
 */
const USUAL_NOTES: readonly string[] = [SYNTHETIC_NOTE, TEKDUZEN_REASONS.incomeNetFromBalance];
const MOST_CHANGES = 3;

const amountOf = (figure: FigureDto | null | undefined) => readDecimal(figure?.value);

/**
 * Null means that there is no amount to tell. The sign goes into the word: -1500 is written as
 * 1500 with "zarar", and zero counts as "kâr".
 */
function resultText(figure: FigureDto | null | undefined): string | null {
  const amount = amountOf(figure);
  if (!amount) return null;
  const estimate = figure?.status === 'tahmini' ? 'tahmini ' : '';
  return `${estimate}${formatTRY(amount.abs())} ${amount.isNegative() ? 'zarar' : 'kâr'}`;
}

/** An item that one period lacks stood at zero there; one whose amount is awaited has no change. */
function changeOf({ current, previous, deduction }: FormalRowDto): Decimal | null {
  // Tested before the amounts are read, since the fallback to zero below would turn an awaited
  // amount into a false change.
  if (current?.status === 'eksik' || previous?.status === 'eksik') return null;
  // An item of 500 with no previous figure has grown by 500. For a deduction going from -200 to
  // -300 the difference is -100, negated to 100, so the expense is said to have grown.
  const change = (amountOf(current) ?? D(0)).minus(amountOf(previous) ?? 0);
  // An expense is kept as a negative amount, and is said to grow when more was spent.
  return deduction ? change.negated() : change;
}

const TERMS = { DONEN: 'kısa vadeli', KVYK: 'kısa vadeli', DURAN: 'uzun vadeli', UVYK: 'uzun vadeli' };

/** Short and long-term groups bear the same names: "Mali Borçlar (uzun vadeli)". */
function withTerm(label: string, { bridge }: FormalRowDto): string {
  // The dots on both sides make the section match as a whole part of the code, not as a piece of a
  // longer word. Rows outside these four sections keep their plain label.
  const term = Object.entries(TERMS).find(([section]) => bridge?.includes(`.${section}.`))?.[1];
  return term ? `${label} (${term})` : label;
}

/**
 * Names the groups that moved most, in either direction. Subtotals and totals are left out because
 * they would repeat the changes of their groups.
 */
function largestChanges(rows: readonly FormalRowDto[]): string[] {
  const changed = rows.flatMap((row) => {
    const change = row.kind === 'grup' ? changeOf(row) : null;
    // Dropping " (-)" keeps the mark of a deduction out of a running sentence.
    return change && !change.isZero() ? [{ row, label: row.label.replace(' (-)', ''), change }] : [];
  });
  // Looks through all changed groups, before the list is cut to three, so a name is qualified even
  // when its twin doesn't make the cut.
  const isShared = (label: string) => changed.filter((other) => other.label === label).length > 1;
  return changed
    .map(({ row, label, change }) => ({ label: isShared(label) ? withTerm(label, row) : label, change }))
    .sort((a, b) => b.change.abs().comparedTo(a.change.abs()))
    .slice(0, MOST_CHANGES)
    .map(
      ({ label, change }) =>
        `${label} ${formatTRY(change.abs())} ${change.isNegative() ? 'azaldı' : 'arttı'}`,
    );
}

/** What half a year earned says nothing beside what a whole one did. */
const comparesResults = ({ run, compare }: Pick<FormalStatementsView, 'run' | 'compare'>): boolean =>
  periodMonthsOf(run.interimMonths) === periodMonthsOf(compare?.interimMonths);

/**
 * Builds the verdict as sentences in a fixed order: result and total assets, balance sheet
 * changes, income changes, then a remark if the periods differ in length. Parts without content
 * are left out.
 */
function verdictOf(
  view: FormalStatementsView,
  net: FormalRowDto | undefined,
  tables: StatementReportTable,
): string {
  const { bilanco, gelir, compare } = view;
  const { currentLabel, previousLabel } = columnLabels(view);
  const now = resultText(net?.current);
  // A previous result from a period of another length is left out here, and the last sentence of
  // the verdict says why.
  const before = comparesResults(view) ? resultText(net?.previous) : null;
  const assets = amountOf(bilanco.aktif.find(({ kind }) => kind === 'toplam')?.current);
  const result = now
    ? `${currentLabel} dönemi net sonucu ${now}${before ? ` (${previousLabel}: ${before})` : ''}`
    : `${currentLabel} dönemi net sonucu mizandan belirlenemedi`;
  const head = `${result}${assets ? `; aktif toplamı ${formatTRY(assets)}` : ''}.`;
  // Everything below speaks of changes, so it needs a compared run.
  if (!compare) return `${head} Karşılaştırılacak önceki dönem yok.`;
  // A change of the period's result is told already.
  const balanceRows = [...bilanco.aktif, ...bilanco.pasif].filter(
    ({ bridge }) => bridge !== BALANCE_NET_PROFIT_ITEM_CODE,
  );
  // Balance sheet changes are told for every choice but the income statement alone. Income changes
  // need that statement in the report and periods of equal length, since a balance is a state at a
  // day but income adds up over months.
  const parts = [
    { place: 'Bilançoda', changes: tables === 'gelir' ? [] : largestChanges(balanceRows) },
    {
      place: 'Gelir tablosunda',
      changes:
        comparesResults(view) && (tables === 'gelir' || tables === 'tumu') ? largestChanges(gelir.rows) : [],
    },
  ].flatMap(({ place, changes }) =>
    changes.length ? `${place} en büyük değişimler: ${changes.join('; ')}.` : [],
  );
  const lengths = comparesResults(view)
    ? []
    : [`${previousLabel} farklı uzunlukta bir dönem olduğundan gelir tablosu onunla karşılaştırılamaz.`];
  return [head, ...parts, ...lengths].join(' ');
}

/**
 * Keeps the remedy beside the problem until the summary is built, so that the two can't be paired
 * wrongly.
 */
type Finding = AttentionItem & Pick<GuidanceStep, 'adim'>;

/** What the run knows of the company beside its statements. */
export interface StatementFacts {
  companyType: string | undefined;
  lostCapital: LostCapital | null;
  longTermWork: boolean;
}

/**
 * Collects what needs attention, each item with its remedy, its owner and the tab to open. The
 * findings are independent, so one run can give several; their order here is the order handed to
 * the builder.
 */
function findingsOf(
  { bilanco, gelir, run, compare }: FormalStatementsView,
  net: FormalRowDto | undefined,
  { companyType, lostCapital, longTermWork }: StatementFacts,
): Finding[] {
  const at = (sekme: string, referans: string) => ({
    rota: ROUTE,
    parametreler: { calistirma: run.id, sekme },
    referans,
  });
  const equity = bilanco.pasif.find(({ bridge }) => bridge === EQUITY_ITEM_CODE)?.current;
  const findings: Finding[] = [];
  if (!bilanco.balanced)
    findings.push({
      oncelik: 'kritik',
      metin: bilanco.denklikAciklamasi,
      adim: 'Mizanı düzeltip analizi yenileyin.',
      hedef: at('bilanco', BILANCO_DENKLIK_UYARI_BASLIGI),
      sorumlu: MALI_MUSAVIR,
    });
  // Negative equity goes before a partial loss of capital, so the two are never reported together.
  // Equity of exactly zero, or one without a readable amount, falls back to lostCapital.
  const insolvency = amountOf(equity)?.lessThan(0)
    ? { text: NEGATIVE_EQUITY_TEXT, step: negativeEquityStep(companyType) }
    : lostCapital;
  // The equity figure is shown as the effect, so without it there is no finding even when
  // lostCapital is set.
  if (equity && insolvency)
    findings.push({
      oncelik: 'kritik',
      metin: insolvency.text,
      adim: insolvency.step,
      etki: fromFigureDto(withCommonNote(equity)),
      hedef: at('bilanco', 'Özkaynaklar'),
      sorumlu: MALI_MUSAVIR,
    });
  if (gelir.reason)
    findings.push({
      oncelik: 'orta',
      metin: gelir.reason,
      adim: 'Gelir ve gider hesapları kapatılmadan önceki mizanı yükleyin.',
      hedef: at('gelir', 'Gelir tablosu'),
      sorumlu: MALI_MUSAVIR,
      zorunlu: true,
    });
  if (longTermWork)
    findings.push({
      oncelik: 'orta',
      metin: LONG_TERM_WORK_NOTE,
      adim: 'Dönem sonucunu, devam eden işlerin hasılatı ve maliyetiyle birlikte okuyun.',
      hedef: at('gelir', 'Gelir tablosu'),
      sorumlu: MALI_MUSAVIR,
      zorunlu: true,
    });
  // A result of zero is no loss. The turn from profit to loss is claimed only against a period of
  // equal length with a result above zero: 100 before and -50 now qualifies, 0 before doesn't.
  if (net?.current && amountOf(net.current)?.lessThan(0))
    findings.push({
      // The work's own result isn't known before it is done.
      oncelik: longTermWork ? 'orta' : 'yuksek',
      metin:
        comparesResults({ run, compare }) && amountOf(net.previous)?.greaterThan(0)
          ? 'Kârdan zarara geçildi.'
          : 'Dönem sonucu zarar.',
      adim: 'Zararın hangi gelir ve gider kalemlerinden doğduğunu gelir tablosunda inceleyin.',
      etki: fromFigureDto(withCommonNote(net.current)),
      hedef: at('gelir', net.label),
      sorumlu: FINANS,
    });
  // Stays undefined unless the result is an estimate, so notes on firm figures never become
  // findings.
  const doubt = net?.current?.status === 'tahmini' ? withCommonNote(net.current).note : undefined;
  // An open result is the usual case; any other reason for an estimate puts the result itself in doubt.
  if (doubt && !USUAL_NOTES.includes(doubt))
    findings.push({
      oncelik: 'orta',
      metin: doubt,
      adim: 'Dönem sonu maliyet ve yansıtma kayıtları yapılmış mizanı yükleyin.',
      hedef: at('gelir', 'Gelir tablosu'),
      sorumlu: MALI_MUSAVIR,
    });
  return findings;
}

/** Opens the statements with the period's result and the items that changed most. */
export function financialStatementsSummary(
  view: FormalStatementsView,
  companyLabel: string,
  facts: StatementFacts,
  tables: StatementReportTable,
): ExecutiveSummary {
  // May be missing. The verdict then says that the result couldn't be determined, and the findings
  // on loss and on a doubtful estimate drop out.
  const net = view.gelir.rows.find(({ key }) => key === NET_PROFIT_ITEM_CODE);
  const findings = findingsOf(view, net, facts);
  // Both lists come from the same findings in the same order. The remedy is taken out of the
  // attention items and goes to the steps, which repeat the target and the owner.
  const summary = buildExecutiveSummary({
    kod: FINANCIAL_STATEMENTS_REPORT_CODE,
    konu: 'Mali tablolar',
    dar: true,
    bulgular: findings.map(({ adim: _, ...item }) => item),
    yol: findings.map(({ adim, hedef, sorumlu }) => ({ adim, hedef, sorumlu })),
    dayanak: [view.bilanco.basis],
    kapsam: `${companyLabel}; dönem ${view.run.periodLabel}, sürüm ${view.run.runNo}.`,
  });
  // Set after the spread so that it overrides the verdict from the builder. The filter avoids a
  // trailing space when the count text is empty.
  return { ...summary, yargi: [verdictOf(view, net, tables), countText(findings)].filter(Boolean).join(' ') };
}

/** Opens the direct cash flow with what each activity brought in or cost. */
export function directCashflowSummary(view: DirectCashflowDto, companyLabel: string): ExecutiveSummary {
  // Takes headings and totals that have a value and skips the single items, which would make the
  // sentence too long.
  const totals = view.lines.flatMap(({ label, kind, figure }) =>
    kind !== 'KALEM' && figure?.value ? `${label} ${formatTRY(figure.value)}` : [],
  );
  // When the view is available, the spread of false adds no key, so eksikNeden is absent and not
  // merely undefined.
  return buildExecutiveSummary({
    kod: DIRECT_CASHFLOW_REPORT_CODE,
    konu: 'Doğrudan nakit akışı',
    ...(!view.available && { eksikNeden: view.reason ?? 'dönemin banka ekstresi yok.' }),
    yargiEk: `${totals.join('; ')}.`,
    bulgular: view.warnings.map((metin) => ({ oncelik: 'orta', metin, sorumlu: FINANS })),
    dayanak: ['Döneme düşen Türk lirası banka ekstresi hareketleri.'],
    kapsam: `${companyLabel}; dönem ${view.periodLabel}.`,
  });
}

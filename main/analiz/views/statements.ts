/*
 * Assembles the view of a run's statements: balance sheet, income statement, cash flow, the bank's
 * amounts, and the basis of the period. statementsView parses the stored result once, pairs each
 * line with its counterpart in the run beside it and hands the pairs on to spreadFigures, which
 * takes the status of estimates from them. A missing statement is explained, not left blank: the
 * reason is the stored one or is worked out here. balanceFacts and cashflowView are exported and
 * need only a run's id and its parsed result, apart from the reason that cashflowView is given.
 */
import { NO_INCOME_REASON } from '#shared/analiz/tablolar/formal/reasons.ts';
import type { StatementsView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { figure, missing } from '#shared/money/figure.ts';
import { FOUNDING_DAY_PLACE } from '#shared/sirket/periods/company-months.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listStatements } from '../../db/stores/analiz/run-results.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { periodOfStoredRun } from '../context/records.ts';
import { foundedWithin } from '../context/related-lines.ts';
import { runSummary } from '../context/summaries.ts';
import { periodBasisOf } from '../runs/period-basis.ts';
import { resultOf } from '../runs/result.ts';
import { spreadFigures } from './snapshot-figures.ts';
import { storedLines, withPrevious } from './stored-lines.ts';

const NO_CASHFLOW_REASON =
  'Açılış bilançosu (önceki yıl sonu mizanı) yok; dolaylı nakit akış tablosu açılış ve cari bilançoyu gerektirir. Yılın açılışını da gösteren bir mizan (devir sütunlu) ya da açılış fişini içeren muavin yükleyin; yoksa önceki yılın yıllık dönemini analiz edip bu dönemi yeniden çalıştırın.';

/** Of a company's first books nobody knows whether it is older; those of a whole year may have begun on any of its days. */
function reasonWithoutCashflow(db: Db, run: AnalysisRunRow): string {
  // The reasons go from the surest to the vaguest: a known founding day within the period asks for
  // a new run, a possible one asks for the day to be entered, and otherwise only the general text
  // remains.
  const { beganOn, mayBeOlder, fiscalYearOf } = companyYears(db, run.companyId);
  const period = periodOfStoredRun(db, run);
  const { startDate } = fiscalYearOf(period);
  const foundedOn = foundedWithin(db, period);
  if (foundedOn)
    return `Analiz, şirketin ${formatDateTR(foundedOn)} gününde kurulduğu bilinmeden yapılmış. Açılışı olmayan ilk yılın nakit akış tablosu için bu dönemi yeniden çalıştırın.`;
  // Measured against the start of the fiscal year, not of the run's period: a stored first quarter
  // doesn't keep the third quarter of the same year from being in the first year, but a period of
  // the year before does.
  const isFirst = !listFiscalPeriods(db, run.companyId).some((period) => period.startDate < startDate);
  // A known first day is named only if the fiscal year starts on it and the company may be older.
  // With no known day, the text speaks of the fiscal period as a whole, and only in the first
  // year.
  const founded =
    mayBeOlder && beganOn === startDate
      ? `${formatDateTR(beganOn)} gününde`
      : !beganOn && isFirst
        ? 'bu hesap döneminde'
        : null;
  return founded
    ? `${NO_CASHFLOW_REASON} Şirket ${founded} kurulduysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın: açılışı yoktur.`
    : NO_CASHFLOW_REASON;
}

type RunResult = ReturnType<typeof resultOf>;

export function statementsView(db: Db, run: AnalysisRunRow, compare: AnalysisRunRow | null): StatementsView {
  const result = resultOf(run);
  // A run without the statement gives an empty list, which below makes the income statement
  // unavailable. A null comparison leaves each line without a previous figure.
  const comparedLines = (type: 'bilanco' | 'gelir_tablosu') =>
    withPrevious(storedLines(db, run.id, type) ?? [], compare && storedLines(db, compare.id, type));
  const balance = comparedLines('bilanco');
  const income = comparedLines('gelir_tablosu');
  // The reason for a lacking cash flow is worked out on each call, but cashflowView uses it only
  // when the result holds no cash flow; a stored one brings its own reason, even if that is null.
  return {
    run: runSummary(db, run),
    compare: compare && runSummary(db, compare),
    balanceSheet: {
      lines: balance,
      ...balanceFacts(db, run.id, result),
      warnings: [...(result.balanceSheetWarnings ?? [])],
    },
    incomeStatement: {
      available: income.length > 0,
      reason: income.length ? null : (result.incomeReason ?? NO_INCOME_REASON),
      estimated: result.incomeEstimated ?? false,
      lines: income,
    },
    cashflow: cashflowView(db, run.id, result, reasonWithoutCashflow(db, run)),
    spread: spreadFigures(result.snapshot, compare && resultOf(compare).snapshot, compare !== null, [
      ...balance,
      ...income,
    ]),
    disclaimer: RATING_DISCLAIMER,
    periodBasis: periodBasisOf(db, run, result),
  };
}

/** The run's cash flow by the indirect method. */
export function cashflowView(
  db: Db,
  runId: string,
  { cashflow }: RunResult,
  reasonWithout: string,
): StatementsView['cashflow'] {
  const lines = storedLines(db, runId, 'nakit_akim') ?? [];
  // Headings and totals are told apart by the sourceGroup of the stored line; whatever has another
  // group is shown as an ordinary item.
  return {
    available: cashflow?.available ?? false,
    reason: cashflow ? cashflow.reason : reasonWithout,
    lines: lines.map(({ label, sourceGroup, figure: current }) => ({
      label,
      kind: sourceGroup === 'BASLIK' || sourceGroup === 'TOPLAM' ? sourceGroup : 'KALEM',
      current,
      note: current.note ?? null,
    })),
    comments: [...(cashflow?.yorum ?? [])],
    reconciliation: {
      balanceChange: moneyOr(cashflow?.bilancoNakitDegisimi, 'Bilançodaki nakit değişimi hesaplanamadı.'),
      difference: moneyOr(cashflow?.fark, 'Mutabakat farkı hesaplanamadı.'),
    },
  };
}

/**
 * A change or gap of zero is a Decimal object, thus truthy, and is shown as an amount; only null
 * or undefined gives the reason.
 */
const moneyOr = (value: Decimal | null | undefined, reason: string): FigureDto =>
  toFigureDto(value ? figure(value, [], { unit: 'para' }) : missing(reason, [], [], 'para'));

/** Whether the two sides of the run's balance sheet agree, and what that rests on. */
export function balanceFacts(db: Db, runId: string, { balanced = false }: RunResult) {
  const statements = listStatements(db, runId);
  // The mark may sit on any statement of the run, so all of them are searched and not just the
  // balance sheet.
  const hasSyntheticPnl = statements.some((statement) => statement.hasSyntheticPnl);
  const sheet = statements.find(({ type }) => type === 'bilanco');
  // Only words the explanation; whether the sheet balances was settled when the result was stored.
  // Assets of 105,000 against 100,000 give 5,000, told as "fazla"; the reverse gives -5,000, told
  // as the same amount with "az".
  const gap = (sheet?.totalAssetsMinor ?? 0) - (sheet?.totalLiabEquityMinor ?? 0);
  return {
    balanced,
    hasSyntheticPnl,
    denklikAciklamasi: bilancoDenklikAciklamasi(balanced, gap, hasSyntheticPnl),
  };
}

function bilancoDenklikAciklamasi(balanced: boolean, gapMinor: number, hasSyntheticPnl: boolean): string {
  // An imbalance comes first: the derived result is mentioned only once both sides agree.
  if (!balanced)
    return `Aktif toplamı pasif toplamından ${formatMoneyMinor(Math.abs(gapMinor))} ${gapMinor > 0 ? 'fazla' : 'az'}. Mizanda eksik ya da yanlış kodlanmış hesap olup olmadığını kontrol edin.`;
  return hasSyntheticPnl
    ? 'Aktif ve pasif toplamları eşit. Gelir ve gider hesapları kapatılmadığı için dönem sonucu bu hesaplardan türetilip özkaynaklara eklendi.'
    : 'Aktif ve pasif toplamları eşit.';
}

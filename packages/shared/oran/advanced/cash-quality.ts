/*
 * Gathers the figures that show whether a period's profit turned into cash, with Turkish warnings
 * and comments beside them. Operating cash flow and profit are read from the current snapshot, the
 * other ratios are looked up by code in a finished list, and a gap becomes a missing figure with
 * its reason. The warnings come from one judgement with three outcomes: a text, false or
 * undefined. Two readers split it, one taking the texts and the other the numbers of the
 * undecided, so "nothing to warn of" stays apart from "can't be told".
 */
import { CURRENT_ACCOUNTS } from '../../analiz/accounts/current-accounts.ts';
import type { ExtendedRatioSnapshot, RatioSnapshot } from '../../analiz/snapshot/amounts.ts';
import { extendedSources } from '../../analiz/snapshot/extended-snapshot.ts';
import { profitObstacle } from '../../analiz/snapshot/ratio-snapshot.ts';
import { ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { formatTRY } from '../../text/display.ts';
import type { RatioResult } from '../evaluation/result.ts';

/**
 * Serves both for a ratio that isn't in the list and for a cash flow whose snapshot names no
 * obstacle.
 */
const NO_CASHFLOW =
  'Nakit akışı göstergeleri için açılış bilançosu (önceki yıl sonu mizanı) gerekir; bu analizde dolaylı nakit akışı üretilmedi.';

/**
 * warningsBeside knows this warning by its exact text, so a list with other wording would keep it
 * next to the matching contradiction.
 */
const PROFIT_USED_CASH =
  'Dönem kârlı olduğu hâlde faaliyetler nakit tüketiyor; işletme sermayesindeki artış kârı aşıyor.';
/** The same among the contradictions that a run stores. */
export const PROFIT_WITHOUT_CASH = 'Dönem kârlı görünüyor ancak faaliyetler nakit tüketti.';

/** Where both lists stand together, each thing is said once. */
export const warningsBeside = (contradictions: readonly string[], warnings: readonly string[]): string[] =>
  warnings.filter((text) => text !== PROFIT_USED_CASH || !contradictions.includes(PROFIT_WITHOUT_CASH));

interface CashQualityInput {
  current: ExtendedRatioSnapshot;
  previous: ExtendedRatioSnapshot | null;
  extended: readonly RatioResult[];
  /** The run's stored ratio of cash to profit. */
  existingCashToProfit: Figure | null;
}

/** The figure of one of the ratios; a missing one where there is no such ratio. */
export const ratioFigureOf = (ratios: readonly RatioResult[], code: string, reason: string): Figure =>
  ratios.find((ratio) => ratio.code === code)?.figure ?? missing(reason);

/** Whether the profit became cash. */
export function buildCashQuality({ current, previous, extended, existingCashToProfit }: CashQualityInput) {
  // Null means that no cash flow could be derived. A flow of zero is a Decimal object and so
  // truthy: it counts as available and gets the comment on estimates, not the reason.
  const cash = current.extras.operatingCashflow;
  const noCash = reasonWithoutCash(current);
  const profit = current.base.netProfit;
  const ratio = (code: string) => ratioFigureOf(extended, code, NO_CASHFLOW);
  const freeCashflow = ratio('SERBEST_NAKIT_AKISI');
  return {
    available: cash !== null,
    reason: cash ? null : noCash,
    operatingCashflow: operatingCashflowOf(current),
    netProfit: profit
      ? figure(profit, extendedSources(current, ['netProfit']), { unit: 'para' })
      : missing('Dönem net kârı bu analizde bulunamadı.', [], ['dönem net kârı'], 'para'),
    cashToProfit:
      existingCashToProfit ??
      missing('Kâr kalitesi oranı bu analizde bulunamadı.', [], ['NAKIT_KALITESI'], 'kat'),
    accrualRatio: ratio('TAHAKKUK_ORANI'),
    freeCashflow,
    fcfToFinancialDebt: ratio('SNA_FIN_BORC'),
    ocfToDebt: ratio('FAAL_NAKIT_BORC'),
    warnings: cashWarningsOf({ current, previous, extended }).map(({ text }) => text),
    comments: [
      ...(profit?.gt(0) && cash?.gte(profit)
        ? ['Faaliyet nakdi dönem kârına eşit veya daha yüksek: kâr nakitle destekleniyor.']
        : []),
      ...lentToGroup(current, freeCashflow),
      cash
        ? 'Nakit akışı göstergeleri dolaylı yöntemle türetildiği için tahminidir; banka ekstresi veya nakit akış tablosuyla karşılaştırılmalıdır.'
        : noCash,
    ],
  };
}

/** Money lent within a group is an investment (TMS 7 md. 16), but no spending of the business. */
function lentToGroup({ extraSources }: ExtendedRatioSnapshot, { value: free }: Figure): string[] {
  // Adds up the trial-balance sources of the investing cash flow whose account is among the lent
  // ones; sources without an amount are passed over. A positive sum is money lent, a negative one
  // money that came back.
  const lent = (extraSources.investingCashflow ?? []).reduce(
    (sum, { kind, id, amount }) =>
      kind === 'mizan' && CURRENT_ACCOUNTS.lent.includes(id) && amount ? sum.plus(amount) : sum,
    ZERO,
  );
  // Adding the sum back takes the lending out of the free cash flow: −100 with 300 lent reads as
  // 200 without it, and 40 with 50 returned (a sum of −50) reads as −10. Without a free cash flow,
  // or with a sum of zero, there is no comment.
  return !free || lent.isZero()
    ? []
    : [
        `Serbest nakit akışına grup şirketleri${lent.gt(0) ? `ne verilen ${formatTRY(lent)}` : `nden geri gelen ${formatTRY(lent.negated())}`} ödünç de girer; o olmadan ${formatTRY(free.plus(lent))} olur.`,
      ];
}

/**
 * The flow is marked as estimated even when both balance sheets are final, because it is derived
 * from their changes.
 */
export const operatingCashflowOf = (snapshot: ExtendedRatioSnapshot): Figure =>
  snapshot.extras.operatingCashflow
    ? estimated(
        snapshot.extras.operatingCashflow,
        extendedSources(snapshot, ['operatingCashflow']),
        'İki dönemin bilanço grup değişimlerinden dolaylı yöntemle türetildi.',
        'para',
      )
    : missing(reasonWithoutCash(snapshot), [], ['faaliyetlerden nakit akışı'], 'para');

const reasonWithoutCash = ({ obstacles }: ExtendedRatioSnapshot): string =>
  obstacles?.operatingCashflow
    ? `Faaliyetlerden nakit akışı hesaplanamadı: ${obstacles.operatingCashflow}.`
    : NO_CASHFLOW;

/** A whole year earns more than half a one, and more before its tax is booked; that is no rise. */
function profitUpCashDown(now: RatioSnapshot, before: RatioSnapshot | undefined): Told {
  // Undefined, not false: without a previous period of the same length and free of a profit
  // obstacle the comparison has no answer, and untoldCashWarnings must report it as open.
  if (!before || now.periodMonths !== before.periodMonths || profitObstacle(now, before)) return undefined;
  if (!now.netProfit || !before.netProfit || [now, before].some(({ open }) => open?.balances))
    return undefined;
  // Both comparisons are strict. Profit going from 100 to 120 while liquid assets fall from 50 to
  // 40 warns; if either stays equal the result is false.
  return (
    now.netProfit.gt(before.netProfit) &&
    now.hazirDegerler.lt(before.hazirDegerler) &&
    `Dönem net kârı önceki döneme göre arttı (${formatTRY(before.netProfit)} → ${formatTRY(now.netProfit)}) ancak hazır değerler azaldı (${formatTRY(before.hazirDegerler)} → ${formatTRY(now.hazirDegerler)}). Kârın nakde dönüşmediği alacak, stok veya yatırım kalemleri ayrıca kontrol edilmelidir.`
  );
}

export interface CashWarning {
  /** Fixed for each kind: its stored finding is known by it. */
  no: number;
  text: string;
}

/** The warning, false where there is nothing to warn of, undefined where the books don't tell. */
type Told = string | false | undefined;
/**
 * The stored cash-to-profit ratio plays no part in the judgement, so the warnings can be asked for
 * without it.
 */
type Judged = Omit<CashQualityInput, 'existingCashToProfit'>;

/**
 * Optional chaining carries the third outcome: an unknown figure makes its comparison undefined,
 * and && passes that on. In the third check a loss gives false even if the cash flow is unknown,
 * since the first operand already settles it; a profit with an unknown cash flow gives undefined.
 */
function judgeCash({ current, previous, extended }: Judged): { no: number; told: Told }[] {
  const free = ratioFigureOf(extended, 'SERBEST_NAKIT_AKISI', NO_CASHFLOW).value;
  const { operatingCashflow } = current.extras;
  return [
    { no: 1, told: profitUpCashDown(current.base, previous?.base) },
    {
      no: 2,
      told:
        free?.lt(0) &&
        `Serbest nakit akışı negatiftir (${formatTRY(free)}): faaliyet nakdi yatırım harcamalarını karşılamıyor; açık borç veya özkaynakla finanse edilmiş olabilir.`,
    },
    { no: 3, told: current.base.netProfit?.gt(0) && operatingCashflow?.lt(0) && PROFIT_USED_CASH },
  ];
}

/**
 * False and undefined both drop out here, so an empty list alone doesn't prove that each check
 * could be made.
 */
export const cashWarningsOf = (input: Judged): CashWarning[] =>
  judgeCash(input).flatMap(({ no, told }) => (told ? { no, text: told } : []));

/** The numbers of those that the books don't tell. */
export const untoldCashWarnings = (input: Judged): number[] =>
  judgeCash(input).flatMap(({ no, told }) => (told === undefined ? no : []));

/*
 * Builds the rows of the income statement from trial-balance lines and open class 7 costs. One
 * pass over the template sums group rows from accounts and totals from the rows already made, so
 * the order of the template matters. Costs are negative throughout, which lets each total be a
 * plain sum. Doubts travel as notes: a row with a note becomes 'tahmini', and later totals look
 * for that status among the account rows before them.
 */
import type { Steps } from '../../../data/steps.ts';
import { toMoney } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import { formatTRY } from '../../../text/display.ts';
import type { LineSource } from '../balance/balance-sheet.ts';
import { UNREFLECTED_COSTS_ITEM_CODE } from '../item-codes.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { mizanRef, tabloRef } from '../lines/source-refs.ts';
import { creditNetOf, linesUnder, sumOf } from '../lines/sums.ts';
import { type IncomeGroupCode, type IncomeTotalCode, TEKDUZEN_INCOME_TEMPLATE } from '../templates/income.ts';
import type { CostChain } from './cost-chain.ts';
import type { IncomeLine, UnreflectedAllocation, UnreflectedTarget } from './income-statement.ts';
import { GROUPS, PROFIT_TOTALS, TOTAL_PARTS } from './items.ts';

/** What makes the profits an estimate. */
interface ProfitDoubts extends CostChain {
  /**
   * Applies from ordinary profit downwards; gross and operating profit are spared.
   */
  unplacedNote: string | null;
  /** Open costs that are kept by their kind. */
  ofUnknownPurpose?: UnreflectedAllocation | undefined;
}

export const UNREFLECTED_LABEL = 'Yansıtılmamış Maliyet ve Giderler (-)';

const ALLOCATION_TARGETS: Partial<Record<IncomeGroupCode, UnreflectedTarget>> = {
  'GT.SMM': 'SMM',
  'GT.FAAL_GID': 'FAAL_GID',
  'GT.FIN_GIDER': 'FIN_GIDER',
};

/** The rows of the template, each total after the rows that it adds up. */
export function* incomeLines(
  lines: readonly ParsedMizanLine[],
  allocations: readonly UnreflectedAllocation[],
  chain: ProfitDoubts,
): Steps<IncomeLine[]> {
  const allocationOf = (target?: UnreflectedTarget) => allocations.find((part) => part.target === target);
  // No template row takes this part, so it is kept apart for its own row and for the note on gross
  // profit.
  const ofUnknownPurpose = allocationOf('DIGER');
  const result: IncomeLine[] = [];
  for (const { kind, itemCode, label } of TEKDUZEN_INCOME_TEMPLATE.value) {
    if (kind !== 'grup') {
      // The array is still being filled, so a total sees just the rows above it.
      result.push(totalLine(itemCode, label, result, { ...chain, ofUnknownPurpose }));
      continue;
    }
    yield;
    result.push(groupLine(itemCode, label, lines, allocationOf(ALLOCATION_TARGETS[itemCode])));
    // Has to be pushed before the operating profit is reached, which counts this row. Any later
    // and the costs would drop out of all profits. Gross profit is already done by then and
    // doesn't contain them.
    if (itemCode === 'GT.FAAL_GID' && ofUnknownPurpose) result.push(unreflectedLine(ofUnknownPurpose));
  }
  return result;
}

function groupLine(
  itemCode: IncomeGroupCode,
  label: string,
  lines: readonly ParsedMizanLine[],
  allocation: UnreflectedAllocation | undefined,
): IncomeLine {
  // Credit less debit gives the sign of the statement: 600 of debit on 621 becomes −600. Accounts
  // without a balance are left out of the sources.
  const own = linesUnder(lines, GROUPS[itemCode])
    .map((line) => ({ lineRef: line, amount: toMoney(creditNetOf(line)) }))
    .filter(({ amount }) => !amount.isZero());
  const note =
    allocation &&
    `Tutarın ${formatTRY(allocation.amount)} kısmı yansıtılmamış ${allocation.accountsLabel} bakiyesinden dağıtıldı (tahmini).`;
  return accountsLine(
    { itemCode, label, isSynthetic: false },
    [...own, ...(allocation?.sources ?? [])],
    note,
  );
}

const unreflectedLine = ({ accountsLabel, sources }: UnreflectedAllocation): IncomeLine =>
  accountsLine(
    { itemCode: UNREFLECTED_COSTS_ITEM_CODE, label: UNREFLECTED_LABEL, isSynthetic: true },
    sources,
    `Yansıtılmamış ${accountsLabel} bakiyesinden türetildi (tahmini); işlevi mizandan bilinemediği için faaliyet giderleri arasında gösterildi.`,
  );

/** A line made of accounts; a note on it tells that open cost accounts have a part in it. */
function accountsLine(
  head: Pick<IncomeLine, 'itemCode' | 'label' | 'isSynthetic'>,
  sources: readonly LineSource[],
  note: string | undefined,
): IncomeLine {
  // Sources from an allocation are negative already, so booked and open costs simply add up: −100
  // on 632 and −50 on 760 make −150.
  const amount = toMoney(sumOf(sources, (source) => source.amount));
  const refs = sources.map((source) => mizanRef(source.lineRef, source.amount));
  return { ...head, amount, level: 1, isTotal: false, sources, figure: moneyFigure(amount, refs, note) };
}

function totalLine(
  itemCode: IncomeTotalCode,
  label: string,
  before: readonly IncomeLine[],
  chain: ProfitDoubts,
): IncomeLine {
  // A part without a row, such as the unplaced costs of most books, adds nothing.
  const parts = before.filter((line) => TOTAL_PARTS[itemCode].includes(line.itemCode));
  const amount = toMoney(sumOf(parts, (part) => part.amount));
  const refs = parts.map((part) => tabloRef(part.itemCode, part.label, part.amount));
  const note = totalNote(itemCode, before, chain);
  return {
    itemCode,
    label,
    amount,
    level: 0,
    isTotal: true,
    isSynthetic: false,
    sources: [],
    figure: moneyFigure(amount, refs, note),
  };
}

function totalNote(
  itemCode: IncomeTotalCode,
  before: readonly IncomeLine[],
  chain: ProfitDoubts,
): string | undefined {
  // The first reason that applies wins, the gravest first: a broken cost chain hides the milder
  // notes. Net sales contain no costs and skip all of this.
  if (PROFIT_TOTALS.includes(itemCode)) {
    if (chain.kopuk)
      return 'Dönem sonu maliyet aktarımı yapılmadığı için bu kâr büyüklüğü gerçeği yansıtmaz.';
    if (chain.aralikliEnvanterAciklama) return chain.aralikliEnvanterAciklama;
    // Only gross profit lacks these costs. The totals below include them and go on to the notes
    // further down.
    if (chain.ofUnknownPurpose && itemCode === 'GT.BRUT_KAR')
      return `Yansıtılmamış ${formatTRY(chain.ofUnknownPurpose.amount)} giderin satışların maliyetine düşen payını içermez; işlevi mizandan bilinemiyor.`;
    if (chain.unplacedNote && itemCode !== 'GT.BRUT_KAR' && itemCode !== 'GT.FAAL_KAR')
      return chain.unplacedNote;
  }
  // Reached by totals without a reason of their own. Since isEstimate ignores totals, a note on
  // gross profit doesn't spread by itself; only an account row with open costs makes the totals
  // after it estimates.
  return before.some(isEstimate) ? 'Yansıtılmamış 7’li sınıf dağıtımı içerdiği için tahminidir.' : undefined;
}

/** Open cost accounts have a part in the line. */
export const isEstimate = ({ isTotal, figure: { status } }: IncomeLine): boolean =>
  !isTotal && status === 'tahmini';

/** Whatever needs a note is an estimate. */
const moneyFigure = (
  amount: IncomeLine['amount'],
  sources: Figure['sources'],
  note: string | undefined,
): Figure => figure(amount, sources, { status: note ? 'tahmini' : 'kesin', unit: 'para', note });

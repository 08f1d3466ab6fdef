/*
 * Recalculates a company's figures as if sales, costs, interest, collection time, stock or
 * exchange rates had changed. Each shock is first turned into moves of a few amounts, or into a
 * reason why it can't be applied. The moves are collected in one list, and a single pass then
 * carries their sums into the income statement, the balance sheet and the cash flow. Shocks taken
 * up earlier affect later ones through sales, so the order of the keys counts. The input snapshot
 * isn't changed; the outcome holds a new one.
 */
import { type ExtendedRatioSnapshot, lacksBalances } from '../../analiz/snapshot/amounts.ts';
import { lacksCostOfSales } from '../../analiz/snapshot/ratio-snapshot.ts';
import { D, Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatTRY, readDecimal } from '../../text/display.ts';
import type { EvaluationContext } from '../evaluate-all.ts';
import { type Shock, type ShockKey, STRESS_SHOCK_KEYS, STRESS_SHOCK_LABELS } from './shocks.ts';

export interface DebtService {
  value: Decimal;
  sources?: readonly SourceRef[];
}

/** A run's figures, before any shock. */
export interface StressBase extends EvaluationContext {
  current: ExtendedRatioSnapshot;
  /**
   * The months that the income figures cover. It must be above zero, since daily sales are divided
   * by its share of the year.
   */
  interimMonths: number;
  /** The figures are estimates themselves. */
  estimated: boolean;
  debtService: DebtService | null;
  /** In lira; below zero for a net liability in foreign currency. */
  fxPosition?: { value: Decimal; label: string; sources: readonly SourceRef[] } | null;
}

export interface ShockOutcome {
  snapshot: ExtendedRatioSnapshot;
  debtService: DebtService | null;
  applied: number;
  /** `absent` is what the business doesn't have: nothing is lacking then. */
  skipped: { key: ShockKey; reason: string; absent: boolean }[];
  effects: { key: ShockKey; label: string; text: string }[];
  /** The short-term financing that is needed because the cash doesn't suffice; none where the cash is unknown. */
  shortfall: Decimal | null;
}

/**
 * Amounts that shocks can move, as signed changes: a positive cost or expense lowers profit, a
 * positive fxResult raises it.
 */
type Moved = 'sales' | 'costs' | 'financeExpense' | 'interest' | 'fxResult' | 'receivables' | 'stock';

/** What a shock moves and how that reads, or why it can't be applied. */
type Impact = { moves: Partial<Record<Moved, Decimal>>; text: string } | { absent: string } | string;

const DAYS_IN_YEAR = 365;
const NO_PROFIT = 'Gelir tablosu olmadığı ya da maliyetleri eksik olduğu için kâra etkisi hesaplanamadı.';
const NO_BALANCES = 'Dönemin bilançosu yüklenmemiş.';
const BELOW_ZERO = 'Bir tutar yüzde yüzden fazla azalamaz.';

/** What they move stands in the balance sheet. */
const REST_ON_BALANCES: readonly ShockKey[] = ['interestRateAdd', 'collectionDays', 'inventoryChange'];

/**
 * The verb carries the direction, so the amount is written without its sign.
 */
const moving = (subject: string, change: Decimal) =>
  `${subject} ${formatTRY(change.abs())} ${change.isNegative() ? 'azalır' : 'artar'}`;

/** `sales` are those after the sales shock; none without an income statement. */
function impactOf(key: ShockKey, size: Decimal, sales: Decimal | null, input: StressBase): Impact {
  const { netSales, smm, financeExpense, finansalBorc, stoklar, ticariAlacak, profitBeforeTax } =
    input.current.base;
  // Shocks that act on profit are refused unless all of this holds, as a result built on
  // incomplete costs would mislead.
  const profitKnown =
    input.incomeAvailable &&
    input.netProfitReliable &&
    profitBeforeTax !== null &&
    !lacksCostOfSales(input.current.base);
  const yearShare = D(input.interimMonths).dividedBy(12);
  // For most keys size is a fraction, 0.1 for ten percent; for collectionDays it is a number of
  // days.
  const share = (amount: Decimal) => toMoney(amount.times(size));
  // Exactly -1 is allowed and takes an amount to zero. Days are exempt, because ten days fewer is
  // a plain -10.
  if (size.lessThan(-1) && key !== 'collectionDays') return BELOW_ZERO;
  if (REST_ON_BALANCES.includes(key) && lacksBalances(input.current.base)) return NO_BALANCES;
  switch (key) {
    case 'salesChange':
      if (!profitKnown || !netSales || !smm) return NO_PROFIT;
      // Cost of sales moves in step with sales and other operating costs stay put. Sales of 1,000
      // and costs of 600 at 0.1 give +100 and +60, so operating profit rises by 40.
      return {
        moves: { sales: share(netSales), costs: share(smm) },
        text: `${moving('Net satışlar', share(netSales))}, ${moving('faaliyet kârı', share(netSales).minus(share(smm)))}.`,
      };
    case 'grossMarginPts':
      if (!profitKnown || !sales || !smm) return NO_PROFIT;
      // Margin points are taken from sales after the sales shock and booked as lower costs: 0.02
      // on 1,100 cuts costs by 22.
      return { moves: { costs: share(sales).negated() }, text: `${moving('Brüt kâr', share(sales))}.` };
    case 'financeExpenseChange':
      if (!profitKnown) return NO_PROFIT;
      if (!financeExpense?.greaterThan(0)) return { absent: 'Dönemde finansman gideri yok.' };
      return {
        moves: { financeExpense: share(financeExpense) },
        text: `${moving('Finansman giderleri', share(financeExpense))}.`,
      };
    case 'interestRateAdd': {
      if (!profitKnown) return NO_PROFIT;
      if (!finansalBorc.greaterThan(0)) return { absent: 'Bilançoda mali borç yok.' };
      // The added rate is yearly, so it is scaled to the period: a debt of 1,000 at 0.05 over six
      // months costs 25.
      const interest = share(finansalBorc.times(yearShare));
      return { moves: { interest }, text: `${moving('Faiz gideri ve borç servisi', interest)}.` };
    }
    case 'collectionDays': {
      // Unknown sales are a gap in the data, while sales of zero mean that there is nothing to
      // collect; the two are reported differently.
      if (!sales?.greaterThan(0)) {
        const reason = 'Net satış olmadığı için günlük satış hesaplanamadı.';
        return sales ? { absent: reason } : reason;
      }
      // Sales of 1,825 over twelve months are 5 a day, so ten more days tie up 50. Over six months
      // the same sales would be 10 a day.
      const receivables = share(sales.dividedBy(yearShare.times(DAYS_IN_YEAR)));
      // Faster collection can't free more than the receivables that exist.
      if (ticariAlacak.plus(receivables).isNegative()) return BELOW_ZERO;
      return {
        moves: { receivables },
        text: `${moving('Ticari alacaklar', receivables)}, ${moving('nakit', receivables.negated())}.`,
      };
    }
    case 'inventoryChange':
      if (!stoklar.greaterThan(0)) return { absent: 'Bilançoda stok yok.' };
      return {
        moves: { stock: share(stoklar) },
        text: `${moving('Stoklar', share(stoklar))}, ${moving('nakit', share(stoklar).negated())}.`,
      };
    case 'fxShock':
      if (!input.fxPosition) return 'Net yabancı para pozisyonu girilmedi.';
      if (!profitKnown) return NO_PROFIT;
      // The sign of the position decides the result: a net liability of -1,000 at a rise of 0.1 is
      // a loss of 100.
      return {
        moves: { fxResult: share(input.fxPosition.value) },
        text: `${moving('Kur farkıyla dönem sonucu', share(input.fxPosition.value))}.`,
      };
  }
}

/** The statements after the moves. Every move has its other side, so the sheet stays balanced. */
function moved(
  snapshot: ExtendedRatioSnapshot,
  by: (what: Moved) => Decimal,
): Pick<ShockOutcome, 'snapshot' | 'shortfall'> {
  const { base, extras } = snapshot;
  const operating = by('sales').minus(by('costs'));
  const financing = by('financeExpense').plus(by('interest'));
  // No tax is worked out on the change, so profit before tax and net profit move by the same
  // amount.
  const profit = operating.minus(financing).plus(by('fxResult'));
  // The change in profit is treated as cash at once, less what receivables and stock tie up.
  const cash = profit.minus(by('receivables')).minus(by('stock'));
  // Cash of 100 with a change of -150 leaves a shortfall of 50, and cash ends at zero. A balance
  // that was negative already counts as zero here, so just the drain from the shocks is financed.
  const shortfall = Decimal.max(ZERO, Decimal.max(ZERO, base.hazirDegerler).plus(cash).negated());
  // Cash, receivables and stock together change by profit plus the new loan. Equity takes the
  // profit and short-term debt the loan, which keeps both sides equal.
  const assets = profit.plus(shortfall);
  // An unknown amount stays unknown instead of becoming the bare change.
  const plus = (amount: Decimal | null, change: Decimal) => amount?.plus(change) ?? null;
  const { aktif, kvyk, uvyk, ozkaynak } = base;
  // Without balances the totals taken above are put back at the end of the new base, and no
  // shortfall is reported.
  const isUnknown = lacksBalances(base);
  return {
    shortfall: isUnknown ? null : shortfall,
    snapshot: {
      ...snapshot,
      base: {
        ...base,
        netSales: plus(base.netSales, by('sales')),
        smm: plus(base.smm, by('costs')),
        operatingProfit: plus(base.operatingProfit, operating),
        financeExpense: plus(base.financeExpense, financing),
        profitBeforeTax: plus(base.profitBeforeTax, profit),
        netProfit: plus(base.netProfit, profit),
        hazirDegerler: base.hazirDegerler.plus(cash).plus(shortfall),
        ticariAlacak: base.ticariAlacak.plus(by('receivables')),
        dsoAlacak: plus(base.dsoAlacak, by('receivables')),
        stoklar: base.stoklar.plus(by('stock')),
        dioStok: plus(base.dioStok, by('stock')),
        donen: base.donen.plus(assets),
        aktif: base.aktif.plus(assets),
        kvyk: base.kvyk.plus(shortfall),
        finansalBorc: base.finansalBorc.plus(shortfall),
        ozkaynak: base.ozkaynak.plus(profit),
        ...(isUnknown && { aktif, kvyk, uvyk, ozkaynak }),
      },
      extras: {
        ...extras,
        grossSales: plus(extras.grossSales, by('sales')),
        profitBeforeTax: plus(extras.profitBeforeTax, profit),
        shortFinancialDebt: plus(extras.shortFinancialDebt, shortfall),
        operatingCashflow: plus(extras.operatingCashflow, cash),
        financingCashflow: plus(extras.financingCashflow, shortfall),
      },
    },
  };
}

/**
 * Zero or unreadable sizes are passed over without being listed as skipped. A shock that can't be
 * applied doesn't stop the others.
 */
export function applyStressShock(input: StressBase, shock: Shock): ShockOutcome {
  const { current, debtService } = input;
  const moves: Partial<Record<Moved, Decimal>>[] = [];
  // Sums the list as it stands at the time of the call: inside the loop that is the shocks so far,
  // after it all of them.
  const by = (what: Moved) => moves.reduce((sum, move) => sum.plus(move[what] ?? ZERO), ZERO);
  const skipped: ShockOutcome['skipped'] = [];
  const effects: ShockOutcome['effects'] = [];
  for (const key of STRESS_SHOCK_KEYS) {
    const size = readDecimal(shock[key]);
    if (!size || size.isZero()) continue;
    // Shocks that build on sales see a sales change only if its key came earlier in the loop.
    const impact = impactOf(key, size, current.base.netSales?.plus(by('sales')) ?? null, input);
    // The string has to be ruled out first, since 'in' throws on one.
    if (typeof impact === 'string') skipped.push({ key, reason: impact, absent: false });
    else if ('absent' in impact) skipped.push({ key, reason: impact.absent, absent: true });
    else {
      moves.push(impact.moves);
      effects.push({ key, label: STRESS_SHOCK_LABELS[key].label, text: impact.text });
    }
  }
  // Debt service grows by the interest from a rate rise, not by a change in finance expense; where
  // it is unknown it stays null.
  return {
    ...moved(current, by),
    debtService: debtService && { ...debtService, value: debtService.value.plus(by('interest')) },
    applied: moves.length,
    skipped,
    effects,
  };
}

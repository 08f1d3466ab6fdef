/*
 * Runs a feasibility calculation and words its outcome as a result card. Input is prepared first;
 * if that fails, a failed result with the errors takes the place of the evaluation, and the card
 * is built from it all the same. Otherwise the one prepared value feeds the evaluation, the
 * tornado and the break-even search, whose findings go both into the answer and onto the card. A
 * lighter path computes only the net present value for the headline.
 */
import type { Decimal } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { formatMoney, formatNumber } from '../../../text/display.ts';
import { percentText } from '../figures.ts';
import { breakEven } from '../fizibilite/break-even.ts';
import {
  evaluatePrepared,
  type FeasibilityResult,
  failedFeasibility,
  netPresentValue,
} from '../fizibilite/evaluate.ts';
import { type FeasibilityInput, prepareFeasibility } from '../fizibilite/prepare.ts';
import { tornado } from '../fizibilite/sensitivity.ts';
import { about, cardOf, check, gt, item } from './card.ts';

/**
 * Everything but the currency may be missing, as it is after a failed preparation: the rate checks
 * then drop out, the risk becomes null and the critical assumptions an empty list.
 */
interface Options {
  currency: string;
  discountRate?: Decimal;
  targetReturn?: Decimal | null;
  tornado?: ReturnType<typeof tornado>;
  breakEven?: ReturnType<typeof breakEven>;
}

/**
 * Shared by the full card and feasibilityHeadline, so both show the same key and label.
 */
const headlineOf = (npv: Figure) => item('npv', 'Net bugünkü değer (NBD)', npv);

export function feasibilityCard(result: FeasibilityResult, options: Options) {
  const { npv, irr, mirr, payback, discountedPayback, real } = result;
  const unit = result.periodUnit === 'ay' ? 'ay' : 'yıl';
  // One of several roots decides nothing; of money received first, the root is the cost and no return.
  const receivesFirst = result.rows.find(({ net }) => !net.isZero())?.net.gt(0);
  // Flows of -100, +230, -132 have roots at 10% and 20%, so the modified rate is judged instead.
  // With flows that are all zero, receivesFirst is undefined and the plain rate stays.
  const [rateName, rate] = result.irrInfo.roots.length > 1 || receivesFirst ? ['MİVO', mirr] : ['İVO', irr];
  // A missing bound or a missing rate ends in an empty value that cardOf drops, so the check isn't
  // shown as failed. A bound of 0 is still checked, since a Decimal is an object and therefore
  // truthy. The comparison is strict: a rate equal to the bound doesn't pass.
  const rateCheck = (name: string, bound: Decimal | null | undefined) =>
    bound &&
    check(
      `${rateName} ${name} (${percentText(bound)}) üstünde`,
      gt(rate, bound),
      'Yatırımın getirisi bu oranı aşıyor.',
      'Yatırımın getirisi bu oranı aşmıyor.',
    );
  return cardOf({
    headline: headlineOf(npv),
    items: [
      item('irr', 'İç verim oranı (İVO)', irr),
      item('mirr', 'Düzeltilmiş İVO (MİVO)', mirr),
      item('payback', `Geri ödeme süresi (${unit})`, payback),
      item('discountedPayback', `İskontolu geri ödeme (${unit})`, discountedPayback),
      item('profitabilityIndex', 'Kârlılık endeksi', result.profitabilityIndex),
      item('roi', 'Yatırım getirisi (ROI)', result.roi),
      ...(real
        ? [item('realIrr', 'Reel İVO', real.irr), item('realRate', 'Reel iskonto oranı', real.discountRate)]
        : []),
    ],
    checks: [
      check(
        'NBD pozitif',
        gt(npv, 0),
        'Yatırım sermaye maliyetinin üstünde kazandırıyor.',
        'Yatırım değer yaratmıyor.',
      ),
      rateCheck('iskonto oranının', options.discountRate),
      rateCheck('hedef getirinin', options.targetReturn),
    ],
    comments: [
      about(npv, (value) => `Bu varsayımlarla net bugünkü değer ${formatMoney(value, options.currency)}.`),
      about(payback, (value) => `Yatırım ${formatNumber(value)} ${unit} içinde geri dönüyor.`),
    ],
    risk: options.breakEven?.risk,
    criticalAssumptions: options.tornado?.critical,
  });
}

/** The card's headline alone, without the searches that take most of the time. */
export function feasibilityHeadline(input: FeasibilityInput) {
  const { prepared, errors } = prepareFeasibility(input);
  // Failed input still gives a headline, taken from the failed result's npv.
  return headlineOf(prepared ? netPresentValue(prepared) : failedFeasibility(input, errors).npv);
}

/** The whole answer of one calculation. */
export function analyzeFeasibility(input: FeasibilityInput, currency = 'TRY') {
  const { prepared, errors } = prepareFeasibility(input);
  if (!prepared) {
    const failed = failedFeasibility(input, errors);
    return { ...failed, tornado: null, breakEven: null, card: feasibilityCard(failed, { currency }) };
  }
  const result = evaluatePrepared(prepared);
  // Both searches start from the same prepared value as the result, so their base case can't
  // differ from it.
  const whatIf = { tornado: tornado(prepared), breakEven: breakEven(prepared) };
  const { discountRate, targetReturn } = prepared;
  return {
    ...result,
    ...whatIf,
    card: feasibilityCard(result, { currency, discountRate, targetReturn, ...whatIf }),
  };
}

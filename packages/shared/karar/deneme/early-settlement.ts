/*
 * Compares what is still owed under a loan contract with the cost of closing it now. The quote and
 * the fee are added into one closing figure, that figure is taken from the remaining payments, and
 * the sign of the difference decides the verdict. Nothing is discounted.
 */
import { combineDiff } from '../../money/combine.ts';
import type { Figure } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { moneyFigure } from '../hesap/output.ts';
import type { EarlySettlementInput } from './inputs.ts';
import type { SettlementVerdict } from './results.ts';

/**
 * An unknown value must be caught first. A positive difference means closing costs less: 100
 * remaining against 90 is a saving.
 */
function verdictOf({ value }: Figure): SettlementVerdict {
  if (!value) return 'hesaplanamadi';
  if (value.isZero()) return 'esit';
  return value.greaterThan(0) ? 'nominal_tasarruf' : 'nominal_maliyet';
}

/** The bank's closing quote against what the loan still asks for. */
export function earlySettlement(
  remainingContractual: Figure,
  { productId, quoteMinor, feeMinor, validUntil }: EarlySettlementInput,
  asOf: string,
) {
  const closingAmount = moneyFigure(fromMinor(quoteMinor).plus(fromMinor(feeMinor)), [
    src('girdi', `kapama:${productId}`, 'Bankanın kapama teklifi', { table: 'decision_trials' }),
  ]);
  const difference = combineDiff(remainingContractual, closingAmount, 'para', 'Erken kapama farkı');
  // String comparison, which relies on both dates being in year-month-day form. The last valid day
  // still counts as valid, and no date gives null, not false.
  const offerExpired = validUntil === null ? null : validUntil < asOf;
  const notes = [
    'Sonuç bugünkü değer indirimi veya kesin tasarruf garantisi değildir. Bu kayıt krediyi kapatmaz; gerçek kapama ve ödeme ayrıca işlenir.',
  ];
  if (offerExpired) notes.push('Teklifin geçerlilik tarihi geçmiş; bankadan güncel kapama tutarını alın.');
  return {
    remainingContractual,
    closingAmount,
    difference,
    verdict: verdictOf(difference),
    offerExpired,
    notes,
  };
}

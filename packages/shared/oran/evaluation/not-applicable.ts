/*
 * Decides whether a business lacks what a ratio measures, and builds the valueless result that
 * says so. The rule found by the ratio's code yields a sentence, which then serves both as the
 * note of the figure and, reworded, as the reason for the missing value.
 */
import { type BaseKey, knownAmounts, type RatioSnapshot } from '../../analiz/snapshot/amounts.ts';
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { missing } from '../../money/figure.ts';
import { uncapitalized } from '../../text/folding.ts';
import { figureUnitOf, type RatioDefinition } from '../definitions/definition.ts';
import { noValue, type RatioResult, type RatioTerm, termSources } from './result.ts';

interface NotApplicableRule {
  /** The ratio means nothing when all of these are zero. */
  zeroBases: readonly BaseKey[];
  reason: string;
}

export const NOT_APPLICABLE_RULES = defined<Readonly<Record<string, NotApplicableRule>>>(
  {
    DIO: { zeroBases: ['dioStok'], reason: 'İşletmede dönem sonu stok bulunmuyor.' },
    DSO: { zeroBases: ['dsoAlacak'], reason: 'İşletmede vadeli satıştan doğan alacak bulunmuyor.' },
    DSCR: { zeroBases: ['finansalBorc'], reason: 'İşletmenin mali borcu bulunmuyor.' },
    FAIZ_KARSILAMA: { zeroBases: ['financeExpense'], reason: 'İşletmenin finansman gideri bulunmuyor.' },
  },
  'Zevra kuralı: tabanı olmayan oran hesaplanmaz ve zayıflık sayılmaz.',
  '2026-10-17',
);

/**
 * An unknown amount is not a zero one: DIO is ruled out when dioStok is 0, but not when it is
 * absent, which is left to the check for missing inputs. A code without a rule gives null. A rule
 * with an empty zeroBases would always apply, since every holds for an empty list.
 */
export function notApplicableReason(code: string, snapshot: RatioSnapshot): string | null {
  const rule = NOT_APPLICABLE_RULES.value[code];
  const known = knownAmounts(snapshot);
  return rule?.zeroBases.every((key) => known[key]?.isZero()) ? rule.reason : null;
}

/** A sentence as the reason of a missing value: "işletmede … bulunmuyor". */
export const notApplicableMissingText = (reason: string): string => uncapitalized(reason).replace(/\.$/, '');

/**
 * The figure replaces the one that noValue built, so it has to come after the spread. Its list of
 * missing inputs is empty, as nothing is left to supply. The notApplicable field is what
 * resultBandCode goes by, ahead of the band.
 */
export function notApplicableResult(
  def: RatioDefinition,
  reason: string,
  numerator: RatioTerm,
  denominator: RatioTerm,
  prevValue: Decimal | null,
): RatioResult {
  const text = notApplicableMissingText(reason);
  const note = `${def.name} bu işletmede uygulanmaz: ${reason}`;
  return {
    ...noValue(def, 'NOT_CALCULABLE', text, numerator, denominator, prevValue),
    notApplicable: { reason },
    figure: {
      ...missing(note, termSources(numerator, denominator), [], figureUnitOf(def.unit)),
      notCalculable: true,
    },
  };
}

import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { normalizeForSearch } from '../../text/folding.ts';

/** Words of a note that name no tax. */
const BESIDES = new RegExp(
  `^(beyan\\p{L}*|duzelt\\p{L}*|donem\\p{L}*|odeme\\p{L}*|ay[iı]?|aylik|yil[iı]?|yillik|ek|ve|\\d+|q\\d|${FOLDED_MONTH_NAMES.join('|')})$`,
  'u',
);

/** Each has several returns, which the words beside its name tell apart. */
const OF_SEVERAL_RETURNS: ReadonlySet<string> = new Set(['otv', 'kdv', 'kdv2']);

/**
 * The tax that a text names: "damga" of "Şubat damga vergisi beyannamesi"; none when it names none. Short or in full, it is
 * one tax, and a person has one income tax return, whosever name or income stands beside it.
 */
export function otherTaxIn(text: string | null | undefined): string | null {
  const named = taxesNamedIn(text ?? '');
  if (named.has('gelirvergisi')) return 'gelir';
  const [only, ...others] = named;
  if (only && !others.length && !OF_SEVERAL_RETURNS.has(only)) return only.replace(/vergisi$/, '');
  const words = normalizeForSearch(text ?? '')
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word && !BESIDES.test(word));
  const end = words.findIndex((word) => /^vergi/.test(word));
  return (end > 0 ? words.slice(0, end) : words).join(' ') || null;
}

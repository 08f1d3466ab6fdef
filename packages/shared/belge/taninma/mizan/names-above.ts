import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '../../../analiz/tablolar/lines/sums.ts';
import { foldChars } from '../../../text/folding.ts';
import { isParentOf } from './leaf-selection.ts';

/** Taxes prepaid or withheld by others, and taxes to pay: only their names tell which tax they are. */
const TAX_ACCOUNTS = ['193', '360'];
const NAMES_TAX = /stopaj|muhtasar|gelir|\bk\.?d\.?v|damga|gecici|kurumlar|tevkif|kesinti|kesilen/;

/**
 * A tax's account of a branch, month or kind of payment ("Merkez", "Ocak", "Kira") gets the names of those above it, which
 * are left out of the lines that count.
 */
export function withTaxNames<Line extends Pick<ParsedMizanLine, 'accountCode' | 'accountName'>>(
  counting: Line[],
  whole: readonly Line[],
): Line[] {
  const taxes = linesUnder(whole, TAX_ACCOUNTS).filter(
    ({ accountCode }) => !TAX_ACCOUNTS.includes(accountCode.trim()),
  );
  const named = new Map(
    linesUnder(counting, TAX_ACCOUNTS).flatMap((line) => {
      const above = taxes.filter((one) => isParentOf(one.accountCode.trim(), line.accountCode.trim()));
      const names = [...new Set([...above, line].map(({ accountName }) => accountName.trim()))];
      return !above.length || NAMES_TAX.test(foldChars(line.accountName)) ? [] : [[line, names.join(' · ')]];
    }),
  );
  if (!named.size) return counting;
  return counting.map((line) => ({ ...line, accountName: named.get(line) ?? line.accountName }));
}

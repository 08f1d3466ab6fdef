import { namesKkeg } from '../../../analiz/accounts/kkeg-name.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { isUnder } from '../../../analiz/tablolar/lines/sums.ts';
import { foldChars } from '../../../text/folding.ts';
import { isParentOf } from './leaf-selection.ts';

/** Taxes prepaid or withheld by others, and taxes to pay: only their names tell which tax they are. */
const TAX_ACCOUNTS = ['193', '360'];
const NAMES_TAX = /stopaj|muhtasar|gelir|\bk\.?d\.?v|damga|gecici|kurumlar|tevkif|kesinti|kesilen/;
/** Costs and memo accounts, where the name alone tells what may not be deducted. */
const WITH_KKEG = ['6', '7', '9'];

/**
 * Accounts of a branch, month or kind get the names of those above them, which are left out of the lines that count: "Ocak"
 * of a tax, "Trafik cezaları" of what may not be deducted.
 */
export function withNamesAbove<Line extends Pick<ParsedMizanLine, 'accountCode' | 'accountName'>>(
  counting: Line[],
  whole: readonly Line[],
): Line[] {
  const telling = whole.filter(({ accountCode, accountName }) =>
    isUnder(accountCode, TAX_ACCOUNTS)
      ? !TAX_ACCOUNTS.includes(accountCode.trim())
      : isUnder(accountCode, WITH_KKEG) && namesKkeg(accountName),
  );
  if (!telling.length) return counting;
  return counting.map((line) => {
    const { accountCode, accountName } = line;
    const isTold = isUnder(accountCode, TAX_ACCOUNTS)
      ? NAMES_TAX.test(foldChars(accountName))
      : !isUnder(accountCode, WITH_KKEG) || namesKkeg(accountName);
    const above = isTold
      ? []
      : telling.filter((one) => isParentOf(one.accountCode.trim(), accountCode.trim()));
    const names = new Set([...above, line].map((one) => one.accountName.trim()));
    return above.length ? { ...line, accountName: [...names].join(' · ') } : line;
  });
}

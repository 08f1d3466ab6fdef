import { mayBeInForeignCurrency } from '../../../analiz/accounts/account-currencies.ts';
import { namesKkeg } from '../../../analiz/accounts/kkeg-name.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { isUnder } from '../../../analiz/tablolar/lines/sums.ts';
import { foldChars } from '../../../text/folding.ts';
import { isParentOf, parentCodes } from './leaf-selection.ts';

/** Taxes prepaid or withheld by others, and taxes to pay: only their names tell which tax they are. */
const TAX_ACCOUNTS = ['193', '360'];
const NAMES_TAX = /stopaj|muhtasar|gelir|\bk\.?d\.?v|damga|gecici|kurumlar|tevkif|kesinti|kesilen/;
/** Costs and memo accounts, where the name alone tells what may not be deducted. */
const WITH_KKEG = ['6', '7', '9'];

/** Money, receivables and debts, which may be in another currency. */
const MAY_BE_FOREIGN = ['10', '11', '12', '13', '159', '22', '23', '30', '32', '33', '34', '40', '42', '43'];
/** Beside a currency it tells nothing of the accounts below: "TL ve USD hesapları". */
const NAMES_HOME = /\b(tl|try|turk lirasi|yurt ?ici|yerli)\b/;

type Named = Pick<ParsedMizanLine, 'accountCode' | 'accountName'>;

const isForeign = (account: Named): boolean =>
  !NAMES_HOME.test(foldChars(account.accountName)) && mayBeInForeignCurrency(account);

/**
 * Accounts of a branch, month or kind get the names of those above them, which are left out of the lines that count: "Ocak"
 * of a tax, "Trafik cezaları" of what may not be deducted, "Kadıköy" of the accounts in foreign currencies.
 */
export function withNamesAbove<Line extends Named>(counting: Line[], whole: readonly Line[]): Line[] {
  const parents = parentCodes([...new Set(whole.map(({ accountCode }) => accountCode.trim()))].sort());
  const telling = whole.filter((account) => {
    const { accountCode, accountName } = account;
    if (!parents.has(accountCode.trim())) return false;
    if (isUnder(accountCode, TAX_ACCOUNTS)) return !TAX_ACCOUNTS.includes(accountCode.trim());
    return isUnder(accountCode, WITH_KKEG)
      ? namesKkeg(accountName)
      : isUnder(accountCode, MAY_BE_FOREIGN) && isForeign(account);
  });
  if (!telling.length) return counting;
  return counting.map((line) => {
    const { accountCode, accountName } = line;
    const above = telling.filter((one) => isParentOf(one.accountCode.trim(), accountCode.trim()));
    if (!above.length) return line;
    const isTax = isUnder(accountCode, TAX_ACCOUNTS);
    const isCost = isUnder(accountCode, WITH_KKEG);
    const name = foldChars(accountName);
    const isTold = isTax
      ? NAMES_TAX.test(name)
      : isCost
        ? namesKkeg(accountName)
        : NAMES_HOME.test(name) || mayBeInForeignCurrency(line);
    if (isTold) return line;
    // A counterparty's own name comes first: by it other records know the account.
    const named = isTax || isCost ? [...above, line] : [line, ...above];
    return { ...line, accountName: [...new Set(named.map((one) => one.accountName.trim()))].join(' · ') };
  });
}

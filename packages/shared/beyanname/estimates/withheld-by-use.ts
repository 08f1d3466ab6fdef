import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { foldChars } from '../../text/folding.ts';
import { isVatRefund, WITHHELD_VAT_ACCOUNTS } from '../../vergi/kdv/carried.ts';
import { creditLessDebit, creditMovement, TURET_HESAPLAR, topla, turetYaprakSatirlari } from './accounts.ts';
import { isNetted } from './vat-netting.ts';

const { devredenKdv, indirilecekKdv, hesaplananKdv } = TURET_HESAPLAR.value;

type Account = Pick<ParsedMizanLine, 'accountCode' | 'accountName'>;

/** By its name an account of refunds, though what buyers withhold may be booked there. */
export const mayHoldWithheld = (line: Account): boolean =>
  isUnder(line.accountCode, WITHHELD_VAT_ACCOUNTS) &&
  isVatRefund(line) &&
  /tevkif/.test(foldChars(line.accountName));

/** The lines, with the accounts of these codes named for what buyers withhold. */
export const namedWithheld = <Line extends Account>(
  lines: readonly Line[],
  codes: ReadonlySet<string>,
): readonly Line[] =>
  codes.size
    ? lines.map((line) =>
        codes.has(postedCode(line)) ? { ...line, accountName: 'Tevkif edilen KDV' } : line,
      )
    : lines;

/**
 * “Tevkifattan İade Alınacak KDV” mostly holds refunds, which 190 or 191 gave and the state owes until it pays. Some sellers
 * book there what their buyers withhold of each invoice and net it with the month's VAT: the account is emptied each month, and
 * until then neither gave what it holds. Both months' lines, with such accounts named for that.
 */
export function namedByUse(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
): [lines: readonly ParsedMizanLine[], before: readonly ParsedMizanLine[] | null] {
  const leaves = turetYaprakSatirlari(lines);
  const stood = new Map(
    turetYaprakSatirlari(before ?? []).map((line) => [postedCode(line), Decimal.max(debitNetOf(line), ZERO)]),
  );
  const reckoned = topla(leaves, [hesaplananKdv], creditMovement).tutar;
  const given = topla(leaves, [devredenKdv, indirilecekKdv], creditMovement).tutar;
  const isNettedMonthly = (line: ParsedMizanLine): boolean => {
    const { debitTotal = ZERO } = line;
    const balance = debitNetOf(line);
    const isApart = !creditLessDebit(line)?.plus(balance).isZero();
    const opening = isApart ? ZERO : (stood.get(postedCode(line)) ?? ZERO);
    const own = debitTotal.minus(opening);
    if (own.gt(reckoned) || debitTotal.isZero()) return false;
    return isNetted(leaves) ? balance.isZero() && !own.isZero() : before !== null && own.gt(given);
  };
  const codes = new Set(
    leaves.filter((line) => mayHoldWithheld(line) && isNettedMonthly(line)).map(postedCode),
  );
  return [namedWithheld(lines, codes), before && namedWithheld(before, codes)];
}

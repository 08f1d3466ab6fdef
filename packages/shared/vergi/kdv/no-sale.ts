// What stands among the sales and in no return of VAT.
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { foldChars } from '../../text/folding.ts';
import { namesSubsidy } from '../../text/grantor-names.ts';

/** "602 Diğer Gelirler" */
const OTHER_INCOME = '602';
/** Goods that never come to Turkey bear no VAT and stand in no return of it (KDVK md. 6/1-a). Carrying goods in transit does. */
const SOLD_ABROAD = /(?<!\bford )\btransit (ticaret|mal|satis|ihracat)/;

/** Whether an account of sales holds a grant of the state or goods that never came to Turkey. */
export function isNoSaleForVat({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean {
  return (
    (accountCode.trim().startsWith(OTHER_INCOME) && namesSubsidy(accountName)) ||
    SOLD_ABROAD.test(foldChars(accountName))
  );
}

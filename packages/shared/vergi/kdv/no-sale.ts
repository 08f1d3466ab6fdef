// What stands among the sales and in no return of VAT.
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { foldChars } from '../../text/folding.ts';
import { withShortGrantors } from '../../text/grantor-names.ts';

/** "602 Diğer Gelirler" */
const OTHER_INCOME = '602';
/** What the state gives up or grants is paid for no delivery; what a supplier grants for sales may be. */
const SUBSIDY =
  /^(?!.*\b(ciro|satis)).*(\b(sgk|ssk|5510|6111|hibe\w*|is ?kur|kosgeb|tubitak|teydeb|hazine|turquality|ipard|tkdk|5 puan\w*)\b|kalkinma ajans|tesvi[kg]|\bprim\w* indirim|\b(ucret|istihdam|devlet|fuar|ihracat|ar-?ge|prim|yatirim|tarim\w*|mazot|gubre|bakanli[kg]\w*) dest)/;
/** Goods that never come to Turkey bear no VAT and stand in no return of it (KDVK md. 6/1-a). Carrying goods in transit does. */
const SOLD_ABROAD = /(?<!\bford )\btransit (ticaret|mal|satis|ihracat)/;

/** Whether an account of sales holds a grant of the state or goods that never came to Turkey. */
export function isNoSaleForVat({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean {
  const name = withShortGrantors(foldChars(accountName));
  return (accountCode.trim().startsWith(OTHER_INCOME) && SUBSIDY.test(name)) || SOLD_ABROAD.test(name);
}

// On which accounts partners and companies of the group lend and borrow.
import { foldChars } from '../../text/folding.ts';
import { isUnder } from '../tablolar/lines/sums.ts';

/** Whose current account it is: a partner's, or that of a company which owes or lent the money. */
export type Lender = 'partners' | 'lent' | 'borrowed';

const OWN_ACCOUNTS: Readonly<Record<Lender, readonly string[]>> = {
  partners: ['131', '231', '331', '431'],
  lent: ['132', '133', '232', '233'],
  borrowed: ['332', '333', '432', '433'],
};

/** Companies that only have an owner in common are no affiliates: they stand among other receivables and debts. */
const OTHERS = { lent: ['136', '236'], borrowed: ['336', '436'] } as const;
export const OTHER_CURRENT_ACCOUNTS: readonly string[] = [...OTHERS.lent, ...OTHERS.borrowed];

export const CURRENT_ACCOUNTS: Readonly<Record<Lender, readonly string[]>> = {
  partners: [...OWN_ACCOUNTS.partners, ...OTHER_CURRENT_ACCOUNTS],
  lent: [...OWN_ACCOUNTS.lent, ...OTHERS.lent],
  borrowed: [...OWN_ACCOUNTS.borrowed, ...OTHERS.borrowed],
};

/** "Grup Sağlık Sigortası" is an insurance, "Grup Yapı Ltd." a firm, "Grup faiz geliri" what sister companies paid. */
export const OF_GROUP =
  /\b(?:grup(?:lar)?|grubu\p{L}*)\b(?! (?!(?:ici|sirket|firma|kurulus|isletme|cari|hesa|borc|alacak|kredi|fon|finans|odunc|faiz|adat|kur fark))\p{L})|\b(?:gruptan|gruba|iliskili|kardes (?:sirket|kurulus)|istirak(?!\p{L}* pay)|bagli ortakli[kg]|ana (?:sirket|ortakli[kg]))/u;
/** Not "Ortaköy Belediyesi", "Ortak alan giderleri", "İş ortağı", "Ortaklar Gıda Ltd." and "Ortaklar Cad. kira". */
export const OF_PARTNERS =
  /\b(?<!\b(?:is|proje|cozum) )(?:ortak(?:tan|in)?(?! (?:gider|alan|yer|mulk|kullanim|proje|girisim|saglik|pay|hizmet|(?:atm|pos)\b|nokta|banka))|ortaklar\p{L}*(?! (?:cad|sok|mah|sit|apt|.*\b(?:ltd|limited|a\.? ?s\b|san\b|tic\b)))|ortag\p{L}*)\b|\bsermaye avans/u;
/** Those of interest, which may only be called by how it is reckoned. */
export const INTEREST = /\b(faiz|adat|finansman)/;
export const OF_PARTNERS_INTEREST = new RegExp(`${OF_PARTNERS.source}|\\badat`, 'u');

/** Of folded names. */
export const DIVIDEND = /\b(temettu|kar (pay(i|lari)\b|dagitim))/;

/** It was never lent to the company that still owes it. */
export const isDividendOwed = (accountCode: string, accountName: string): boolean =>
  isUnder(accountCode, CURRENT_ACCOUNTS.lent) && DIVIDEND.test(foldChars(accountName));

/** Among other receivables and debts the name tells, or `isOfGroup` where the program knows the company. */
export function lenderOf(accountCode: string, accountName: string, isOfGroup = false): Lender | undefined {
  if (isDividendOwed(accountCode, accountName)) return undefined;
  const owner = (['partners', 'lent', 'borrowed'] as const).find((lender) =>
    isUnder(accountCode, OWN_ACCOUNTS[lender]),
  );
  const side = (['lent', 'borrowed'] as const).find((lender) => isUnder(accountCode, OTHERS[lender]));
  if (owner || !side) return owner;
  const name = foldChars(accountName);
  if (isOfGroup || OF_GROUP.test(name)) return side;
  return OF_PARTNERS.test(name) ? 'partners' : undefined;
}

/** A partner, or another company of the group, as which the program or a user knows an account among other receivables or debts. */
export interface KnownParty {
  isPartners: boolean;
}

/** Whose money moves on an account: also a dividend that is still to be paid is the partners'. */
export function lenderKnown(
  accountCode: string,
  accountName: string,
  known: KnownParty | undefined,
): Lender | undefined {
  const isPartners =
    (known?.isPartners && isUnder(accountCode, OTHER_CURRENT_ACCOUNTS)) ||
    (isUnder(accountCode, OTHERS.borrowed) && DIVIDEND.test(foldChars(accountName)));
  return isPartners ? 'partners' : lenderOf(accountCode, accountName, known !== undefined);
}

/** What a partner has drawn or lent may stand among other receivables and debts, where its name tells. */
export const isPartnerAmongOthers = (accountCode: string, accountName: string): boolean =>
  isUnder(accountCode, OTHER_CURRENT_ACCOUNTS) && lenderOf(accountCode, accountName) === 'partners';

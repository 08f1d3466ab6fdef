// Whom a bank movement names of those who have an account in the company's books.
import type { KnownParty } from '../analiz/accounts/current-accounts.ts';
import type { CashFlowClassCode } from '../analiz/tablolar/cash-flow-classes.ts';
import { namesIn } from './ekstre/matching/named-party.ts';
import { foldNames } from './ekstre/matching/similarity.ts';
import { accountDigits, accountRuleOf } from './flow-class-evidence.ts';

/** Of trade, partners, staff and companies of the group: banks' accounts are named in texts of any kind. */
export const HOLDERS_ACCOUNTS = ['12', '13', '159', '195', '196', '23', '32', '33', '340', '43'];

export interface HolderAccount {
  accountCode: string;
  accountName: string;
  known?: KnownParty | undefined;
}

export interface NamedHolder extends HolderAccount {
  /** The folded words of his name. */
  words: readonly string[];
  flowClass: CashFlowClassCode;
  /** What kind of account his is. */
  label: string;
}

/** A single word may be anybody's. */
const TELLING_WORDS = 2;
const MAIN_ACCOUNT_DIGITS = 3;
/** "Ortaklara borçlar - Ali Erdem", while the seller "Ortaklar Gıda" is called so. */
const OF_ACCOUNT: Partial<Record<CashFlowClassCode, RegExp>> = {
  ORTAK: /^orta[kg]/,
  PERSONEL: /^personel/,
  TEDARIKCI_ODEME: /^satici/,
  MUSTERI_TAHSILAT: /^(?:alici|musteri)/,
};

/**
 * Finds whose whole name stands in a text; nobody's where his accounts, or those of several who are named, are of different
 * kinds. Many companies are called after a partner, and named in their own movements.
 */
export function holderFinder(
  company: string,
  accounts: readonly HolderAccount[],
): (text: string) => NamedHolder | null {
  const own = namesIn(company);
  const holders = accounts.flatMap(({ accountCode, accountName, known }): NamedHolder[] => {
    const rule = accountRuleOf(accountCode, accountName, known);
    const words = namesIn(accountName).filter((word) => !(rule && OF_ACCOUNT[rule.flowClass]?.test(word)));
    const isTelling = words.length >= TELLING_WORDS && !words.every((word) => own.includes(word));
    return rule && isTelling && accountDigits(accountCode).length > MAIN_ACCOUNT_DIGITS
      ? [{ accountCode, accountName, words, flowClass: rule.flowClass, label: rule.label }]
      : [];
  });
  const byFirst = Map.groupBy(holders, ({ words: [first] }) => first);
  return (text) => {
    const said = new Set(foldNames(text).split(' '));
    const named = [...said].flatMap(
      (word) => byFirst.get(word)?.filter(({ words }) => words.every((one) => said.has(one))) ?? [],
    );
    const [holder] = named;
    return holder && named.every(({ flowClass }) => flowClass === holder.flowClass) ? holder : null;
  };
}

// Whether a bank's movement names whom, or what, a debt is for.
import {
  DBS_PRODUCT_TYPE,
  findProductType,
  isCompanyCard,
  LC_PRODUCT_TYPE,
} from '../../banka/kredi/product-types.ts';
import { paysAnyTax } from '../../parametre/payment-title.ts';
import { isDeferredTax, taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { foldText } from '../../text/folding.ts';
import { PAYS_CARD } from '../ekstre/card-money.ts';
import { foldInterest, isInterestAlone } from '../ekstre/interest.ts';
import { holdsName, tellsMostOf } from '../ekstre/matching/named-party.ts';
import { keywordsOf, numbersIn } from '../ekstre/matching/similarity.ts';
import { keywordRule } from '../flow-class-keywords.ts';
import type { PartlyPaid, UnexplainedMovement } from './paid-in-parts.ts';

/** How a bank calls the payment of what is no loan. */
const PAID_AS: ReadonlyMap<string, RegExp> = new Map([
  [LC_PRODUCT_TYPE.value, /\b(akreditif\w*|vesaik\w*|l ?c)\b/],
  [DBS_PRODUCT_TYPE.value, /\bdbs\b|\bdogrudan borclandirma/],
]);

const CARD_CHARGE = /\b(aidat|ucret|faiz|komisyon|bsmv|kkdf)/;

/** Whether banks' texts tell it from every other credit. */
export const isNamedByBanks = (productType: string): boolean =>
  isCompanyCard({ productType }) || PAID_AS.has(findProductType(productType)?.name ?? '');

/** What a bank takes beside an instalment. */
const LOAN_CHARGE = /^(?!.*\banapara).*\b(ucret|tahsis|sigorta|kkdf|ekspertiz|istihbarat)/;

/** Without a type it may be any credit of the bank. */
export function paysProduct(text: string, productType: string): boolean {
  const name = PAID_AS.get(findProductType(productType)?.name ?? '');
  const folded = foldInterest(text);
  if (name) return name.test(folded);
  if (!productType && [...PAID_AS.values()].some((known) => known.test(folded))) return true;
  if (isCompanyCard({ productType })) return PAYS_CARD.test(folded) && !CARD_CHARGE.test(folded);
  if (LOAN_CHARGE.test(folded)) return false;
  const flowClass = keywordRule(-1, text, null)?.flowClass;
  // An instalment's interest, taken by itself, is a part of what was planned.
  return (
    flowClass === 'KREDI_ANAPARA' || (flowClass === 'FAIZ' && /\bfaiz/.test(folded) && !isInterestAlone(text))
  );
}

/** That of a customs declaration or an invoice; a shorter one may be a branch's. */
const LEAST_DIGITS = 6;

/** Whether the text of a movement names whom, or what, the debt is for. */
export function namerOf({
  bankId,
  counterparty,
  title,
}: Pick<PartlyPaid, 'bankId' | 'counterparty' | 'title'>) {
  const taxes = taxesNamedIn(title);
  const [party, titled] = [keywordsOf(counterparty ?? ''), keywordsOf(title)];
  const numbers = numbersIn(title).filter(({ length }) => length >= LEAST_DIGITS);
  const kind = [...PAID_AS.values()].find((one) => one.test(foldText(title)));
  return (movement: UnexplainedMovement, isWhole: boolean): boolean => {
    if (bankId) return movement.bankId === bankId && paysProduct(movement.text, title);
    if (numbers.length && numbersIn(movement.text).some((number) => numbers.includes(number))) return true;
    // An instalment of restructured VAT pays nothing of this month's.
    if (taxes.size && isDeferredTax(movement.text) && !isDeferredTax(title)) return false;
    if (taxes.size) {
      const named = taxesNamedIn(movement.text);
      // "MUHSGK" may be the premiums that this return declares.
      const perhapsPremiums = named.has('muhtasar') && taxes.has('sgkprimi');
      return (
        [...named].some((tax) => taxes.has(tax)) ||
        (isWhole && (perhapsPremiums || paysAnyTax(movement.text)))
      );
    }
    if (isWhole && kind?.test(foldText(movement.text))) return true;
    // Many write whom they pay into the title; the amount then has to tell as well.
    return (
      holdsName(keywordsOf(movement.text), party) ||
      (isWhole ? [party, titled] : [party]).some((names) => tellsMostOf(movement.text, names))
    );
  };
}

/** What is paid by its name alone, without whom. */
const PURPOSE = /\b(?:kira|aidat|taksi|okul|kurs|depozito|kapora|uyelik|abone|stopaj|kdv)/g;

const purposesOf = (text: string): readonly string[] => foldText(text).match(PURPOSE) ?? [];

/** "Kira ödemesi" is that of "Dükkân kirası". */
export const sharesPurpose = (text: string, title: string): boolean =>
  purposesOf(text).some((purpose) => foldText(title).includes(purpose));

/** "Kira ödemesi" names nobody, and still pays no supplier's invoice. */
export function isForAnother(text: string, title: string): boolean {
  return title !== '' && purposesOf(text).length > 0 && !sharesPurpose(text, title);
}

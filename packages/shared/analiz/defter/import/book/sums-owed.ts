// What sums pay an invoice or a receipt: its amount with VAT, and what its payer leaves of that where he keeps back tax.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { firmWords } from '../../../../text/party-key.ts';
import { type ExpenseCategory, PURCHASE_KINDS } from '../../entries.ts';
import { namesIn } from '../../ordinary-words.ts';
import { companyIn, namesFee } from '../../self-employed.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';
import { keptOf, type RecordedDocument } from './duplicates.ts';

type Rate = Omit<RecordedDocument, 'vatRate'>;

const sumOf = (rates: readonly Rate[], minorOf: (rate: Rate) => number): number =>
  rates.reduce((sum, rate) => sum + minorOf(rate), 0);

const [SHARE_OF_FEE = 0] = WITHHELD_SHARES;

const RECEIPTS = ['smm', 'e_smm'];

/** Petrol and electricity are nobody's work. */
export const MAY_BE_FEES: readonly ExpenseCategory[] = ['danismanlik', 'diger'];

/**
 * A list may have a fee's receipt without the tax that was kept back of it: nobody but a company gets his fee whole, and nobody but
 * private people pays it so (GVK md. 94).
 */
const mayBeFee = (rate: Rate, livesOfFees: boolean): boolean =>
  rate.vatMinor > 0 &&
  (PURCHASE_KINDS.includes(rate.kind)
    ? !companyIn(rate) && MAY_BE_FEES.includes(categoryOf(rate))
    : livesOfFees && companyIn(rate) !== null);

const isFee = (rate: Rate): boolean =>
  !PURCHASE_KINDS.includes(rate.kind) || RECEIPTS.includes(rate.documentType ?? '') || namesFee(rate);

export interface SumsOwed {
  wholeMinor: number;
  /** Without the tax that its list tells. */
  leftMinor: number;
  /** Without that which the law takes off a fee as well, where the document names one. */
  paidOutMinor: number;
  /** What would be paid if it were somebody's fee, which only its payment may tell. */
  asFeeMinor: number | null;
}

/** Those of a document, which has an entry for each of its rates. */
export function sumsOwed(rates: readonly Rate[], livesOfFees = false): SumsOwed {
  const wholeMinor = sumOf(rates, ({ amountMinor, vatMinor }) => amountMinor + vatMinor);
  const leftMinor = wholeMinor - sumOf(rates, keptOf);
  const asFeeMinor =
    leftMinor === wholeMinor && rates.every((rate) => mayBeFee(rate, livesOfFees))
      ? wholeMinor - Math.round(sumOf(rates, ({ amountMinor }) => amountMinor) * SHARE_OF_FEE)
      : null;
  const paidOutMinor = asFeeMinor !== null && rates.every(isFee) ? asFeeMinor : leftMinor;
  return { wholeMinor, leftMinor, paidOutMinor, asFeeMinor };
}

/** "Ece Taş", but not "Kaya Toptan" */
const isPerson = ({ counterparty }: Rate): boolean => {
  const words = normalizeImportText(counterparty).split(' ');
  return words.length > 1 && namesIn(words.join(' ')).length === words.length;
};

const WORDS_OF_NAME = 2;

/** Whether money names whom a receipt names, without his title, or is called a fee where the receipt names a person. */
export function namesFeeOf(money: RecordedDocument, receipt: RecordedDocument): boolean {
  const told = normalizeImportText(`${money.counterparty ?? ''} ${money.description}`).split(' ');
  const named = firmWords(receipt.counterparty ?? null).filter((word) => told.includes(word));
  return named.length >= WORDS_OF_NAME || (namesFee(money) && (namesFee(receipt) || isPerson(receipt)));
}

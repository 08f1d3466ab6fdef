// What customers pay by card comes from the bank, which keeps its commission.
import { addDays } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { LiraMovement } from '../daily/paid-in-lira.ts';
import { broughtTogether, type CollectedRecord } from './brought-together.ts';
import {
  CARD_COMMISSION_TAX,
  MOST_CARD_COMMISSION,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from './limits.ts';

/** With a bank, on taking card payments. */
export interface CardAgreement {
  companyId: string;
  merchantNo: string;
  terminalNo: string | null;
  /** A fraction as text. */
  commissionPct: string;
}

const NAMES_CARD =
  /\b(pos|uye ?is ?yeri\w*|kart(i|lar|lari|li|la|lardan)?|bloke coz\w*|visa|mastercard|troy)\b/;
const NAMES_TRANSFER = /\b(eft|havale\w*|fast|swift)\b/;

type Came = Pick<LiraMovement, 'companyId' | 'amountMinor' | 'text'>;

/** The company's own: its account pays for much else, also to those who sell to the company. */
export const PAYS_CARD =
  /\bkredi kart|\bkart\w* (?:otomatik )?(odeme|borc|ekstre|hesap ozet)|\bkk (odeme|borc)/;

export const namesCard = (text: string): boolean => NAMES_CARD.test(foldText(text));

/** Tells whether a movement's text names card payments, or the number of an agreement on them. */
export const cardPayout =
  (agreements: readonly CardAgreement[]) =>
  ({ companyId, text }: Pick<Came, 'companyId' | 'text'>): boolean => {
    const words = foldText(text).split(' ');
    return (
      namesCard(text) ||
      agreements.some(
        (own) =>
          own.companyId === companyId &&
          [own.merchantNo, own.terminalNo].some((no) => no && words.includes(foldText(no))),
      )
    );
  };

/** Tells whether a movement is so much money that was paid by card, less no more than the bank's commission. */
export function cardMoney(agreements: readonly CardAgreement[]) {
  const isPayout = cardPayout(agreements);
  return ({ companyId, amountMinor, text }: Came, paidMinor: number): boolean => {
    const keptMinor = paidMinor - amountMinor;
    if (amountMinor <= 0 || keptMinor <= 0) return false;
    const own = agreements.filter((agreement) => agreement.companyId === companyId);
    const agreed = own.map(({ commissionPct }) => paidMinor * Number(commissionPct));
    if (!isPayout({ companyId, text }))
      return !NAMES_TRANSFER.test(foldText(text)) && agreed.some((minor) => Math.abs(minor - keptMinor) <= 1);
    const most = Math.max(paidMinor * MOST_CARD_COMMISSION.value, ...agreed);
    return keptMinor <= Math.ceil(most * (1 + CARD_COMMISSION_TAX.value));
  };
}

/** The movements that brought what was entered as collected, less the commission, where nobody has matched them. */
export function broughtByCard(
  collected: readonly (CollectedRecord & { currency: string; dueDate: string })[],
  known: ReadonlyMap<string, BankMovement>,
  agreements: () => readonly CardAgreement[],
  lira: () => readonly LiraMovement[],
): Map<string, BankMovement> {
  const unknown = collected.filter(({ id, currency }) => currency === 'TRY' && !known.has(id));
  if (!unknown.length) return new Map();
  const lines = lira().filter(({ amountMinor }) => amountMinor > 0);
  // What came whole wasn't paid by card.
  const whole = new Set(lines.map(({ companyId, amountMinor }) => `${companyId}:${amountMinor}`));
  const collectedLess = unknown.filter(
    ({ companyId, amountMinor }) => !whole.has(`${companyId}:${amountMinor}`),
  );
  const brought = broughtTogether({ collected: collectedLess }, known, lines, cardMoney(agreements()), {
    latestDays: STATEMENT_MAX_TOLERANCE_DAYS.value,
    // What came long before it was due, and before it was collected, is what others paid.
    isAnothers: ({ txDate }, { dueDate, settledOn }) =>
      [dueDate, settledOn ?? dueDate].every(
        (day) => txDate < addDays(day, -STATEMENT_MATCH_TOLERANCE_DAYS.value),
      ),
  });
  // A shop's sales of a day come near to many a customer's debt.
  return new Map(Array.from(brought, ([id, movement]) => [id, { ...movement, isLikely: true }]));
}

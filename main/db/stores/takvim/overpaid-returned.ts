// What became of taxes that were paid too much: the tax office has paid them back, or others were paid with them.
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { concernsTax, isTaxCollector } from '#shared/parametre/payment-title.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { unexplainedMovements } from '../nakit/bank-statement-lines.ts';
import { listCashflowItems } from '../nakit/cashflow-items.ts';

/** "Mahsup fişi", "KDV iadesinden mahsuben". */
export const OFFSET = /\bmahsu[pb]/;
const TELLS_OVERPAID = /\bfazla/;

/** Money that the tax office has paid back, or with which a tax was paid without any. */
export interface TaxCredit {
  id: string;
  on: string;
  text: string;
  minor: number;
  /** Without the stamp duties that may have been offset along with a tax. */
  leastMinor?: number;
}

export interface Overpaid {
  /** The last payment: nothing came back before. */
  on: string;
  title: string;
  minor: number;
  /** What of it may have been owed as stamp duties. */
  dutiesMinor: number;
  payments: readonly string[];
}

/** What a company has recorded of such money, in its cash plan or by its bank's statements alone. */
export function taxCredits(db: Db, companyId: string, from: string): TaxCredit[] {
  const settled = listCashflowItems(db, { companyIds: [companyId], statuses: ['gerceklesti'], from });
  const noted = settled.flatMap(
    ({ id, kind, title, note, counterparty, amountMinor, settledOn, dueDate }) => {
      const text = foldText(`${title} ${note ?? ''}`);
      const isCredit =
        kind === 'odeme'
          ? OFFSET.test(text) && concernsTax(title)
          : counterparty
            ? isTaxCollector(counterparty)
            : concernsTax(title);
      return isCredit ? { id, on: settledOn ?? dueDate, text, minor: amountMinor } : [];
    },
  );
  const came = unexplainedMovements(db, [companyId], from).flatMap(
    ({ id, txDate, text, amountMinor, standsAlone }) =>
      amountMinor > 0 && !standsAlone && concernsTax(text)
        ? { id, on: txDate, text: foldText(text), minor: amountMinor }
        : [],
  );
  return [...noted, ...came];
}

export const monthsIn = (text: string) =>
  FOLDED_MONTH_NAMES.filter((month) => foldText(text).includes(month));

/** What of each is still to be asked for. Every credit is for one of them: whose month it names, else the first that it fits. */
export function stillOverpaid<Tax extends Overpaid>(
  taxes: readonly Tax[],
  credits: readonly TaxCredit[],
): ReadonlyMap<Tax, number> {
  const open = new Map(taxes.map((tax) => [tax, tax.minor]));
  const unspent = new Map(credits.map((credit) => [credit, credit.minor]));
  for (const byMonth of [true, false])
    for (const tax of taxes) {
      const months = monthsIn(tax.title);
      const own = [...unspent.keys()].filter(
        ({ id, on, text }) =>
          on >= tax.on &&
          !tax.payments.includes(id) &&
          (!byMonth || months.some((month) => text.includes(month))),
      );
      const amounts = [tax.minor, tax.minor - tax.dutiesMinor];
      const whole = own.find(({ minor, leastMinor = minor }) =>
        amounts.some((amount) => leastMinor <= amount && amount <= minor),
      );
      const bySum = selectionsBySum(own.map((credit) => ({ credit, amountMinor: BigInt(credit.minor) })));
      const [sum = []] = amounts.flatMap((amount) => {
        const found = bySum.get(BigInt(amount));
        return found ? [found] : [];
      });
      const parts = whole ? [whole] : sum.map(({ credit }) => credit);
      if (open.get(tax) === tax.minor && parts.length) {
        for (const credit of parts) unspent.delete(credit);
        open.set(tax, 0);
      }
      for (const credit of own.filter(({ text }) => TELLS_OVERPAID.test(text))) {
        const [left = 0, minor = 0] = [open.get(tax), unspent.get(credit)];
        open.set(tax, Math.max(0, left - minor));
        unspent.set(credit, Math.max(0, minor - left));
      }
    }
  return open;
}

// Whose taxes a payment is for.
import { partiesNamed } from '#shared/nakit/ekstre/matching/named-party.ts';
import { keywordsOf } from '#shared/nakit/ekstre/matching/similarity.ts';
import { withoutTaxOffice } from '#shared/parametre/payment-title.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../../../connection.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import { listCompanies } from '../../../sirket/companies.ts';

/** An office pays for several at once: "Müşteri KDV ödemeleri", "Mükelleflerin KDV’si"; "Büyük Mükellefler V.D." is a tax office. */
const OF_CLIENTS = /(?<!\bbuyuk )\b(?:musteri|mukellefler)/;

/** Whether just so much is what the returns of a company ask for. */
export type IsAskedOf = (companyId: string, amountMinor: number, day: string) => boolean;

/** Finds the companies that a payment's words name in place of the one that made it. */
function othersNamed(db: Db) {
  const companies = listCompanies(db, { includeArchived: true });
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  const namesOther = partiesNamed(names.values());
  return ({ companyId, title, counterparty }: CashflowItemRow) => {
    const words = keywordsOf(`${withoutTaxOffice(title)} ${counterparty ?? ''}`);
    const own = names.get(companyId);
    if (!own || !namesOther(words, own)) return [];
    // "Ekim KDV" is October's, whoever is called so.
    const months = new Set([...words].filter((word) => FOLDED_MONTH_NAMES.includes(word)));
    if (namesOther(months, own)) return [];
    return companies.filter(({ name }) => name !== own && partiesNamed([own, name])(words, own));
  };
}

/**
 * Without what a company pays for a sister company, a partner or its clients, whom the payment then names. A name of a single
 * word may as well be the tax office's or a branch's, and proves nothing unless that company's returns ask for so much. Banks
 * write who gave the order, too: a movement of just as much as the payer's own returns ask for has paid those.
 */
export function ownPayments(
  db: Db,
  payments: Record<'recorded' | 'moved', readonly CashflowItemRow[]>,
  isAskedOf: IsAskedOf,
) {
  const all = [...payments.recorded, ...payments.moved];
  const isMoved = new Set(payments.moved);
  const namedIn = all.length ? othersNamed(db) : () => [];
  const perhaps: CashflowItemRow[] = [];
  const own = all.filter((item) => {
    if (OF_CLIENTS.test(foldText(item.title))) return false;
    const others = namedIn(item);
    if (!others.length) return true;
    const isAsked = (id: string) => isAskedOf(id, item.amountMinor, item.dueDate);
    const isWord = others.every(({ name }) => keywordsOf(name).size === 1);
    if ((isWord || isMoved.has(item)) && isAsked(item.companyId)) return true;
    if (others.some(({ id }) => isAsked(id))) return false;
    if (!isWord && isMoved.has(item)) perhaps.push(item);
    return isWord;
  });
  return {
    own,
    /** Movements that name somebody else, though nothing proves whose taxes they paid. */
    perhaps,
  };
}

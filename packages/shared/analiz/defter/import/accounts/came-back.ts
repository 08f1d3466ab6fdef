// A transfer to a closed or mistyped account comes back some days later: neither it nor its return is a cost or income, and the
// one that follows is the payment.
import { addDays } from '../../../../dates/iso-date.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { FILLER } from '../../ordinary-words.ts';
import type { ImportedEntry } from '../imported-rows.ts';

const CAME_BACK = /^(?:iade\w*|geri|gelen|donen|iptal\w*|reddedil\w*|basarisiz)$/;
const RETURNED = /\b(?:iade\w*|geri (?:gelen|donen|yatan)|donen|iptal\w*|reddedil\w*|basarisiz)\b/;
/** How a bank moves money, and that it does. */
const MOVED =
  /^(?:edil\w*|eft|fast|havale\w*|transfer\w*|giden|gonder\w*|odeme\w*|islem\w*|mobil|internet|sube\w*|maas\w*|ucret\w*|kira\w*)$/;
const WITHIN_DAYS = 10;

const wordsOf = ({ counterparty, description }: ImportedEntry): string[] =>
  normalizeImportText(`${counterparty ?? ''} ${description}`)
    .split(' ')
    .filter((word) => word && ![CAME_BACK, MOVED, FILLER].some((pattern) => pattern.test(word)));

/** The payments of an account that came back whole, each with its return: the last one before it to the same payee. */
export function paymentsReturned(entries: readonly ImportedEntry[]): Set<ImportedEntry> {
  const found = new Set<ImportedEntry>();
  const isMoney = ({ amountMinor, vatMinor, withholdingMinor }: ImportedEntry) =>
    amountMinor > 0 && !vatMinor && !withholdingMinor;
  const paid = entries.filter((entry) => SPENDING_KINDS.includes(entry.kind) && isMoney(entry));
  const returns = entries.filter(
    (entry) =>
      SALES_KINDS.includes(entry.kind) &&
      isMoney(entry) &&
      RETURNED.test(normalizeImportText(entry.description)),
  );
  for (const back of returns.toSorted((a, b) => a.entryDate.localeCompare(b.entryDate))) {
    const named = wordsOf(back);
    const payment = paid
      .filter((entry) => {
        const payee = wordsOf(entry);
        return (
          !found.has(entry) &&
          entry.amountMinor === back.amountMinor &&
          entry.entryDate <= back.entryDate &&
          entry.entryDate >= addDays(back.entryDate, -WITHIN_DAYS) &&
          payee.length > 0 &&
          // "EFT iadesi" names nobody, and a return may be told in fewer words.
          (payee.every((word) => named.includes(word)) ||
            (named.length !== 1 && named.every((word) => payee.includes(word))))
        );
      })
      .toSorted((a, b) => a.entryDate.localeCompare(b.entryDate))
      .at(-1);
    if (payment) found.add(payment).add(back);
  }
  return found;
}

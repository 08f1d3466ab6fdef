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

/** A return may be told in fewer words, and "EFT iadesi" names nobody. */
function isReturnOf(back: ImportedEntry, payment: ImportedEntry): boolean {
  const [named, payee] = [wordsOf(back), wordsOf(payment)];
  return (
    payment.amountMinor === back.amountMinor &&
    payee.length > 0 &&
    (payee.every((word) => named.includes(word)) ||
      (named.length !== 1 && named.every((word) => payee.includes(word))))
  );
}

const byDay = (a: ImportedEntry, b: ImportedEntry): number => a.entryDate.localeCompare(b.entryDate);

/**
 * The payments of an account that came back whole, each with its return: the last one before it to the same payee. What came back
 * of last month's statement has been counted there, and it is the next payment that isn't.
 */
export function paymentsReturned(entries: readonly ImportedEntry[]): Set<ImportedEntry> {
  const found = new Set<ImportedEntry>();
  const money = entries
    .filter(
      ({ amountMinor, vatMinor, withholdingMinor }) => amountMinor > 0 && !vatMinor && !withholdingMinor,
    )
    .toSorted(byDay);
  const paid = money.filter(({ kind }) => SPENDING_KINDS.includes(kind));
  const returns = money.filter(
    ({ kind, description }) => SALES_KINDS.includes(kind) && RETURNED.test(normalizeImportText(description)),
  );
  const firstDay = entries.toSorted(byDay)[0]?.entryDate ?? '';
  for (const back of returns) {
    const [from, to] = [-WITHIN_DAYS, WITHIN_DAYS].map((days) => addDays(back.entryDate, days)) as [
      string,
      string,
    ];
    const own = paid.filter((entry) => !found.has(entry) && isReturnOf(back, entry));
    const payment =
      own.findLast(({ entryDate }) => entryDate >= from && entryDate <= back.entryDate) ??
      (from < firstDay
        ? own.find(({ entryDate }) => entryDate > back.entryDate && entryDate <= to)
        : undefined);
    if (payment) found.add(payment).add(back);
  }
  return found;
}

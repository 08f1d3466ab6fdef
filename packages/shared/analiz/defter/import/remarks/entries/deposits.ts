// A time deposit comes back with what it earned: only that is income, however the bank calls it.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../../text/display.ts';
import { SALES_KINDS } from '../../../entries.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { askWhether, count, type Remark, sumOfAll } from '../remark.ts';

/**
 * Asks about deposit money that came back with its interest and was counted whole as income. Word,
 * kind and date tests pick the entries; amounts among the uncounted ones that went out before give
 * the likely principal. Where one fits, the message shows principal and interest apart, and the
 * entry itself stays as it was counted.
 */
const DEPOSIT = /\b(?:vadeli|mevduat|anapara)/;
const WITH_PRINCIPAL = /\banapara|\bdahil/;

interface Returned {
  entry: ImportedEntry;
  /** As the list shows it going there. */
  principalMinor: number | null;
}

function depositsReturned({ entries, uncounted }: CountedList): Returned[] {
  const textOf = ({ description }: ImportedEntry) => normalizeImportText(description);
  // Absolute values, so that an outflow written with a minus can be compared with the positive
  // amount that came back.
  const moved = uncounted
    .filter((entry) => DEPOSIT.test(textOf(entry)))
    .map(({ entryDate, amountMinor }) => ({ entryDate, amountMinor: Math.abs(amountMinor) }));
  return entries.flatMap((entry): Returned[] => {
    const text = textOf(entry);
    const { kind, amountMinor, entryDate } = entry;
    if (!SALES_KINDS.includes(kind) || !DEPOSIT.test(text) || !text.includes('faiz')) return [];
    const gone = moved.filter((one) => one.entryDate <= entryDate);
    // What came is more than what went, and less than twice as much.
    const principals = gone
      .map((one) => one.amountMinor)
      .filter((minor) => minor < amountMinor && minor * 2 > amountMinor);
    // The largest fitting amount leaves the smallest interest. For 105,000 back, with 100,000 and
    // 60,000 gone before, both pass the bounds; 100,000 is taken and 5,000 is shown as interest.
    if (principals.length) return [{ entry, principalMinor: Math.max(...principals) }];
    // With no fitting outflow the text itself must name the principal or say that it is included.
    // An entry that names only the interest is left alone.
    return WITH_PRINCIPAL.test(text) ? [{ entry, principalMinor: null }] : [];
  });
}

export function depositRemarks(counted: CountedList): Remark[] {
  const returned = depositsReturned(counted);
  const names = returned.map(
    ({ entry, principalMinor }) =>
      `“${entry.description}” ${formatMoneyMinor(entry.amountMinor)}${principalMinor === null ? '' : ` (listede giden anapara ${formatMoneyMinor(principalMinor)}, faizi ${formatMoneyMinor(entry.amountMinor - principalMinor)})`}`,
  );
  return askWhether(
    returned.map(({ entry }) => entry),
    (some) =>
      `${count(some)} kayıt vadeli hesaptan dönen paranın tamamı görünüyor (toplam ${sumOfAll(some)}): ${names.join(', ')}. Anapara gelir değildir; yalnız faizini Kayıtlar sekmesinde ekleyin.`,
  );
}

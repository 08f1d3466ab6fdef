// A year's insurance that is paid in its last months is mostly the next year's cost.
import { addDays, daysBetween } from '../../../../../dates/iso-date.ts';
import { addMonthsClamped } from '../../../../../dates/months.ts';
import { normalizeImportText, readDate } from '../../../../../sheets/list-cells.ts';
import { formatInteger, formatMoneyMinor } from '../../../../../text/display.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { askWhether, count, type Remark, sumOfAll } from '../remark.ts';

/**
 * Finds insurance costs whose term lies mostly after the list's last day and tells which share
 * belongs to the listed year. The term comes from two dates in the text or, failing that, from
 * words for a year counted from the entry's day. Days then divide the amount.
 */
const DAY = String.raw`\d{1,2}[./]\d{1,2}[./]\d{4}`;
const FROM_TO = new RegExp(`(${DAY})\\s*[-–/]?\\s*(${DAY})`);
/**
 * The lookahead refuses a text with "sosyal" anywhere in it, so social insurance is not taken for
 * a policy.
 */
const INSURED = /^(?!.*\bsosyal).*\b(?:sigorta|police|kasko|dask)/;
const OF_YEAR = /\b(?:(?:1|bir) )?yillik|\b12 ay/;
const MONTHS_OF_YEAR = 12;

/** From which day to which an entry pays, where its text says so. */
function spanOf({ entryDate, description }: ImportedEntry): [string, string] | null {
  const text = normalizeImportText(description);
  // The dates are sought in the description as written, the words in its normalized form. Without
  // a match both dates are undefined.
  const [from, to] = (FROM_TO.exec(description) ?? []).slice(1).map(readDate);
  if (!INSURED.test(text)) return null;
  if (from && to) return [from, to];
  return OF_YEAR.test(text) ? [entryDate, addMonthsClamped(entryDate, MONTHS_OF_YEAR)] : null;
}

/** Of policies that run mostly after the year, what of them is its own. */
export function nextYearsCosts({ list, entries }: CountedList): Remark[] {
  if (list.bookType !== 'isletme' || list.livesOfDues) return [];
  const found = entries.flatMap((entry) => {
    const [from, to] = (entry.kind === 'gider' && spanOf(entry)) || [];
    // Only a term that crosses the list's last day can be divided; one wholly before or wholly
    // after it is passed over.
    if (!from || !to || to <= list.endDate || from > list.endDate) return [];
    // The added day makes the last day count. A 365-day policy begun on 1 November, in a list
    // ending on 31 December, has 61 own days; 122 is less than 365, so of 36,500 the year bears
    // 6,100. Where the days cannot be counted both fall to zero, and the strict comparison below
    // keeps zero from being a divisor.
    const [own, all] = [daysBetween(from, addDays(list.endDate, 1)) ?? 0, daysBetween(from, to) ?? 0];
    return own * 2 < all ? [{ entry, own, ownMinor: Math.round((entry.amountMinor * own) / all) }] : [];
  });
  const names = found.map(
    ({ entry, own, ownMinor }) =>
      `“${entry.description}” ${formatMoneyMinor(entry.amountMinor)}, bu yılın ${formatInteger(own)} gününe düşen ${formatMoneyMinor(ownMinor)}`,
  );
  return askWhether(
    found.map(({ entry }) => entry),
    (some) =>
      `${count(some)} sigorta çoğunlukla gelecek yılın (toplam ${sumOfAll(some)}): ${names.join('; ')}. Gelecek yıla ait gider o yılındır (VUK md. 283); her yılın payını ayrı yazıyorsanız payları Kayıtlar sekmesinde ekleyin.`,
  );
}

// A landlord's list says in its headings or above them that its money is rent; its rows merely name who paid for which flat.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { isOfMonthColumn } from '../days/month-ends.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { namedBy } from '../rows/whose-rows.ts';

const TITLE = /\bkira(?:lar)? (?:gelir|tahsil|takip|liste|cizelge)/;
const TENANT = /^kiraci/;
const PREMISES = /^(?:tasinmaz|gayrimenkul|mulk|konut|daire|dukkan|is ?yeri|bagimsiz bolum|adres)/;
/** Who hires out such things has a business. */
const OTHER_THINGS =
  /\b(?:arac|araba|plaka|marka|model|makine|ekipman|cihaz|urun|malzeme|gun sayisi|etkinlik)/;
export const namesHiredThing = (heading: Cell): boolean => OTHER_THINGS.test(normalizeImportText(heading));
const NAMED_OTHERWISE = /\b(?:kira|icar|aidat|depozito|fatura|gider|masraf|avans|iade|faiz|gecikme)/;

/** How to call what such a list has without a word for it. */
export function rentNamer(
  rows: readonly Row[],
  headerRow: number,
  { counterparty = -1, amount = -1, ...others }: BookImportMapping,
): (entry: ImportedEntry) => ImportedEntry {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isOfRents =
    !headings.some(namesHiredThing) &&
    (TENANT.test(headings[counterparty] ?? '') ||
      /\bkira/.test(headings[amount] ?? '') ||
      rows.slice(0, headerRow).some((row) => row.some((cell) => TITLE.test(normalizeImportText(cell)))));
  if (!isOfRents) return (entry) => entry;
  const used = new Set(Object.values(others));
  const premises = headings.findIndex((heading, column) => PREMISES.test(heading) && !used.has(column));
  return (entry) => {
    const { kind, description, rowNo, vatMinor } = entry;
    if (kind !== 'gelir' || vatMinor || NAMED_OTHERWISE.test(normalizeImportText(description))) return entry;
    if (isOfMonthColumn(description)) return { ...entry, description: `${description} kirası` };
    const place = namedBy(rows[headerRow]?.[premises], rows[rowNo - 1]?.[premises]);
    return description === entry.counterparty
      ? { ...entry, description: ['Kira', place].filter(Boolean).join(' · ') }
      : entry;
  };
}

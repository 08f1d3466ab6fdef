// The tax that a tenant or a client withheld may have a row of its own beside the rent or the fee.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const TAX = /\bstopaj|\b(?:kesilen|tevkif edilen) (?:gelir )?vergi|\bgelir vergisi (?:kesinti|tevkifat)/;
/** What its payer owes for his staff. */
const OF_WAGES = /\b(?:muhtasar|muhsgk|ucret|maas|personel|isci|kapici)/;
const RENT = /\b(?:kira|icar)/;
/** "Muayenehane stopajı" and "Stopaj ödemesi" are what he withheld himself, whether the rent is named or not. */
const OWN_PLACES = /^(?:muayenehane|buro|ofis|klinik|is ?yeri)\w* stopaj|\bstopaj\w* ode(?:me|ndi)/;
const LIRA = 100;

const isShareOf = (taxMinor: number, wholeMinor: number): boolean =>
  WITHHELD_SHARES.some((share) => Math.abs(wholeMinor * share - taxMinor) <= LIRA);

/**
 * The entries with the tax that the rows beside them tell, and those rows. Only its figure proves what a tax is of: the share
 * of a rent as it is written, or of that and the tax together where a row has what was left.
 */
export function withTaxRows(
  entries: readonly ImportedEntry[],
  bookType: BookType,
): { entries: ImportedEntry[]; rows: ImportedEntry[] } {
  const texts = new Map(entries.map((entry) => [entry, normalizeImportText(entry.description)]));
  const textOf = (entry: ImportedEntry) => texts.get(entry) ?? '';
  // A fee bears VAT, a landlord's rent none.
  const ofFees = bookType === 'serbest_meslek';
  const open = entries.filter(
    ({ amountMinor, vatMinor, withholdingMinor }) =>
      amountMinor > 0 && (!vatMinor || ofFees) && !withholdingMinor,
  );
  const isTax = (entry: ImportedEntry) =>
    !entry.vatMinor && TAX.test(textOf(entry)) && !OF_WAGES.test(textOf(entry));
  const taxes = open.filter(isTax);
  if (!taxes.length) return { entries: [...entries], rows: [] };
  const taxed = new Map<ImportedEntry, ImportedEntry>();
  const rows: ImportedEntry[] = [];
  for (const tax of taxes) {
    const isNear = ({ entryDate }: ImportedEntry) => monthOf(entryDate) === monthOf(tax.entryDate);
    const isRent = (entry: ImportedEntry) => RENT.test(textOf(entry));
    // Who pays a rent himself has withheld its tax.
    const isOwn = open.some(
      (entry) =>
        SPENDING_KINDS.includes(entry.kind) &&
        !isTax(entry) &&
        isRent(entry) &&
        (isShareOf(tax.amountMinor, entry.amountMinor) ||
          isShareOf(tax.amountMinor, entry.amountMinor + tax.amountMinor)),
    );
    const received = open.filter(
      (entry) =>
        SALES_KINDS.includes(entry.kind) &&
        !taxed.has(entry) &&
        !isTax(entry) &&
        isNear(entry) &&
        (isRent(entry) ||
          (ofFees && entry.entryDate === tax.entryDate && !isRent(tax) && !OWN_PLACES.test(textOf(tax)))),
    );
    const bySameDay = received.toSorted(
      (one, other) =>
        Number(other.entryDate === tax.entryDate) - Number(one.entryDate === tax.entryDate) ||
        Math.abs(one.rowNo - tax.rowNo) - Math.abs(other.rowNo - tax.rowNo),
    );
    const wholeOf = ({ amountMinor, vatMinor }: ImportedEntry) =>
      [amountMinor, ...(vatMinor ? [] : [amountMinor + tax.amountMinor])].find((whole) =>
        isShareOf(tax.amountMinor, whole),
      );
    const of = isOwn ? undefined : bySameDay.find(wholeOf);
    if (!of) continue;
    rows.push(tax);
    taxed.set(of, {
      ...of,
      amountMinor: wholeOf(of) ?? of.amountMinor,
      withholdingMinor: tax.amountMinor,
    });
  }
  return {
    rows,
    entries: entries.flatMap((entry) => (rows.includes(entry) ? [] : (taxed.get(entry) ?? entry))),
  };
}

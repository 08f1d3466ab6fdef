// A wholesaler's account of his customer: what was bought on credit stands on one side, what was paid for it on the other.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { BOOK_ENTRY_KIND_DEFS } from '../../entries.ts';
import { numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { BANKS_HEADING, BANKS_TITLE, isOwnPayment, placesIn } from './bank-statement.ts';

/**
 * The optional space at the end is swallowed with the word, so putting "nakit " in its place turns
 * "kredi karti ile" into "nakit ile".
 */
const BY_CARD = /\b(?:(?:kredi )?kart\w*|cek|senet)\b ?/g;
const OF_ACCOUNT = /^cari\b/;

/**
 * Leaves what was sold, and none of its payments. Whose sales they are its user says, unless the account bears his client's name:
 * then the client has bought.
 */
export function withFirmsAccount(sheet: SheetData, client: string | null | undefined): SheetData {
  const { rows } = sheet;
  // Where no row fits, the index is -1 and the headings below come out empty.
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex(placesIn);
  const headings = Array.from(rows[headerRow] ?? []);
  const places = placesIn(headings);
  if (!places || Math.min(places.debit, places.credit) < 0 || isSaidOf(sheet)) return sheet;
  const { day, debit, credit, balance } = places;
  const titles = rows.slice(0, headerRow).flat().filter(cellText);
  const isBanks =
    headings.some((heading) => BANKS_HEADING.test(normalizeImportText(heading))) ||
    titles.some((title) => BANKS_TITLE.test(normalizeImportText(title)));
  // Only dated rows that name no total are judged. Their text is gathered from cells with three
  // letters in a row, so a number such as "A-12" adds nothing to it.
  const lines = rows
    .slice(headerRow + 1)
    .filter((row) => readDate(row[day] ?? null) !== null && !row.some(namesTotal))
    .map((row) => ({
      row,
      day: '',
      described: normalizeImportText(
        row
          .filter((cell, column) => typeof cell === 'string' && column !== day && /\p{L}{3}/u.test(cell))
          .join(' '),
      ),
      moved: ZERO,
      balance: null,
    }));
  const on = (column: number) => lines.filter(({ row }) => !numberIn(row, column).isZero());
  const isPayment = (line: (typeof lines)[number]) =>
    isOwnPayment({ ...line, described: line.described.replace(BY_CARD, 'nakit ') });
  // An empty column would pass `every`, hence the check of its length.
  const arePaid = (column: number) => on(column).length > 0 && on(column).every(isPayment);
  // If credit doesn't hold the payments, debit is merely assumed to: `isAccount` tests that below.
  const [sold, paid] = arePaid(credit) ? [debit, credit] : [credit, debit];
  // What is owed grows with what was sold.
  const isOwed = lines.slice(1).every(({ row }, at) => {
    // Each line is held against the one before it, without signs: from 1.000 a sale of 500 has to
    // lead to 1.500, and a payment of 300 then to 1.200. The first line has nothing to be compared
    // with. A list with its newest line first, or a balance that crosses zero, generally fails
    // here and the sheet stays as it was.
    const grown = numberIn(row, balance)
      .abs()
      .minus(numberIn(lines[at]?.row ?? [], balance).abs());
    return grown.eq(numberIn(row, sold).minus(numberIn(row, paid)));
  });
  // One line alone would leave `isOwed` true without any proof.
  const isAccount =
    balance >= 0 && !isBanks && lines.length > 1 && arePaid(paid) && on(sold).length > 0 && isOwed;
  if (!isAccount || on(sold).some(isPayment)) return sheet;
  const name = normalizeImportText(client);
  // Any title includes an empty name, so that is ruled out first.
  const isClients = name !== '' && titles.some((title) => normalizeImportText(title).includes(name));
  const kind = isClients ? [BOOK_IMPORT_COLUMN_LABELS.kind, BOOK_ENTRY_KIND_DEFS.emtia_alis.label] : [];
  const width = widthOf(rows);
  const isSale = new Set(on(sold).map(({ row }) => row));
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      // An emptied row keeps its place, so the rows below don't move.
      if (at < headerRow) return OF_ACCOUNT.test(normalizeImportText(row.find(cellText))) ? [] : row;
      const [heading, told] = kind;
      // Short rows are filled up to the full width, so that the added cell stands in the same
      // column everywhere.
      const cells = Array.from({ length: width }, (_, column): Cell => {
        // Payments keep their rows but lose their amounts.
        if (column === balance || column === paid) return null;
        return at === headerRow && column === sold ? 'Tutar' : (row[column] ?? null);
      });
      // Sales are found by the identity of their row, so `rows` must not be copied before this.
      return [...cells, (at === headerRow ? heading : isSale.has(row) ? told : null) ?? null];
    }),
  };
}

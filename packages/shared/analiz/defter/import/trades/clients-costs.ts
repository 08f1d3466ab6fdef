// What a lawyer lays out for his client stands beside his fee, and the client pays both together.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';

/**
 * Matched against normalized headings, and only at their start: "Dava no" counts, "Muvekkilden
 * alinan" doesn't, since the word must end there.
 */
const OF_CLIENT = /^(?:muvekkil|mukellef|dosya|dava)\b/;
const FEE = /\b(?:ucret|vekalet|bedel)i?$/;
/**
 * "Dava masrafi" and "Harclar" are costs; whatever has a word starting with "vekalet" is kept out,
 * so that "Vekalet harci" isn't taken for one.
 */
const OUTLAY = /^(?!.*\bvekalet)(?:.* )?(?:masraf|harc)(?:i|lar|lari)?(?: tutari?)?$/;
const PAID = /^(?:odenen|odeme|alinan|gelen|yatan|tahsilat|tahsil edilen)(?: (?:tutar|para|miktar)i?)?$/;
const REST = /^(?:kalan|bakiye|borc)\b/;
const TOTAL = /^(?:genel )?toplam(?: tutar)?$/;
/**
 * The most by which fee, taxes, costs, payment and rest may miss each other in a row, this amount
 * included.
 */
const ROUNDED = 0.02;

const ADVANCE =
  /^(?:(?:alinan|gelen) )?(?:\w+ )?avans(?:i|lar|lari)?(?: (?:tutari?|alinan|girisi))?$|^muvekkil(?:den|in) (?:alinan|gelen|odedigi|yatirdigi)(?: (?:para|tutar))?$/;
const SPENT = /^(?:harcanan|harcama)(?: (?:para|tutar))?$/;

/** What a client has advanced for his own costs, in rows without a fee, is neither earned nor spent (GVK md. 67). */
export function withAdvancesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const columnOf = (...names: readonly RegExp[]) =>
    texts.findIndex((text) => names.some((name) => name.test(text)));
  const [advance, outlay, fee] = [columnOf(ADVANCE), columnOf(OUTLAY, SPENT), columnOf(FEE)];
  const isFilled = (row: Row, column: number) => !numberIn(row, column).isZero();
  // One row with both an advance and a fee is enough to leave the sheet as it is; rows of totals
  // don't count, as they hold both sums.
  const isApart = rows
    .slice(headerRow + 1)
    .every((row) => row.some(namesTotal) || !isFilled(row, advance) || !isFilled(row, fee));
  // "Muvekkil avansi" fits both patterns, so the advance's own heading can't prove that the list
  // is about clients.
  const isOfClients = texts.some((text, column) => column !== advance && OF_CLIENT.test(text));
  // Has to come before the headings are replaced: with() takes −1 as the last row or column and
  // would overwrite that.
  if (headerRow < 0 || advance < 0 || outlay < 0 || fee < 0 || !isOfClients || !isApart) return sheet;
  const name = cellText(rows[headerRow]?.[advance]);
  // A heading that already begins with these words stays; "Alınan avans" becomes "Alınan avans
  // (masraf avansı)".
  const named = texts[advance]?.startsWith('masraf avans') ? name : `${name} (masraf avansı)`;
  return { ...sheet, rows: rows.with(headerRow, Array.from(rows[headerRow] ?? []).with(advance, named)) };
}

/** "Avans iadesi", "Artan masraf iadesi", "Kalan avans geri verildi" */
const GIVEN_BACK =
  /^(?:(?:kalan|artan|kullanilmayan|avans\w*|masraf\w*|harc\w*|bakiye\w*) )+(?:iade\w*|geri (?:ver|ode|gonder)\w*)$/;
const FOR_OUTLAYS = /\b(?:masraf|harc|gider)\w* avans/;

/** What is left of a client's advance for his costs, and goes back to him, is no cost either (GVK md. 67). */
export function withAdvancesReturned(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const party = texts.findIndex((text) => matchColumn(text, true) === 'counterparty');
  const isOfLawyer = texts.some((text) => /^muvekkil\b/.test(text));
  // Without a client's column, the same party must have an advance for costs somewhere in the
  // list, earlier or later. Names are compared as they stand in the cells, so another spelling is
  // another party.
  const hasAdvanced = ({ [party]: name }: Row) =>
    cellText(name) !== '' &&
    rows.some(
      (row) => row[party] === name && row.some((cell) => FOR_OUTLAYS.test(normalizeImportText(cell))),
    );
  const read = (row: Row): Row => {
    const at = row.findIndex((cell) => GIVEN_BACK.test(normalizeImportText(cell)));
    // Only the first cell that tells of the return is replaced; amounts and all other cells stay.
    return at >= 0 && (isOfLawyer || hasAdvanced(row)) ? row.with(at, 'Masraf avansı iadesi') : row;
  };
  return headerRow < 0
    ? sheet
    : { ...sheet, rows: rows.map((row, at) => (at > headerRow ? read(row) : row)) };
}

/**
 * Takes the costs out of what came and of what is left, where both are of the fee and its costs: these are paid first, and
 * neither earned nor spent (GVK md. 67).
 */
export function withClientsCosts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const isBelow = (row: Row, at: number) => at > headerRow && row.some(cellText) && !row.some(namesTotal);
  const below = rows.filter(isBelow);
  const columnsOf = (name: RegExp) =>
    texts.flatMap((text, column) => (name.test(text) && holdsAmounts(below, column) ? [column] : []));
  const costs = columnsOf(OUTLAY);
  const [paid = -1] = columnsOf(PAID);
  const [rest = -1] = columnsOf(REST);
  // "Kalan ucret" reads as a fee and as a rest, so columns already taken are left out first. If
  // two fees remain, nothing tells which one the costs belong to.
  const [fee = -1, another] = columnsOf(FEE).filter((column) => ![...costs, paid, rest].includes(column));
  if (
    !texts.some((text) => OF_CLIENT.test(text)) ||
    !costs.length ||
    paid < 0 ||
    fee < 0 ||
    another !== undefined
  )
    return sheet;
  const taxIn = (row: Row, field: 'vat' | 'withholding') =>
    numberIn(
      row,
      texts.findIndex((text) => matchColumn(text, true) === field),
    );
  const costsIn = (row: Row) => costs.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  // What the client owes for the work alone: a fee of 10,000 with 2,000 VAT and 2,000 withheld
  // makes 10,000.
  const dueOf = (row: Row) => numberIn(row, fee).plus(taxIn(row, 'vat')).minus(taxIn(row, 'withholding'));
  // With costs of 1,500 beside that 10,000, a payment of 8,000 and a rest of 3,500 add up.
  const isAll = (row: Row) =>
    dueOf(row).plus(costsIn(row)).minus(numberIn(row, paid)).minus(numberIn(row, rest)).abs().lte(ROUNDED);
  const isPart = (row: Row) => numberIn(row, paid).lte(dueOf(row).plus(costsIn(row)).plus(ROUNDED));
  const isUnpaid = below.every((row) => numberIn(row, paid).isZero());
  // Costs are taken out only where the numbers show that they were in. Some row with costs must
  // balance, unless nothing has been paid yet; besides, every row must balance, or without a rest,
  // no payment may exceed what was due.
  const isProven =
    (isUnpaid || below.some((row) => isAll(row) && !costsIn(row).isZero())) &&
    below.every(rest < 0 ? isPart : isAll);
  if (!isProven) return sheet;
  // Costs are paid first: of 8,000 paid with 1,500 costs, 6,500 came for the fee. A payment of
  // 1,000 doesn't even cover them, so nothing came, rather than −500.
  const cameOf = (row: Row) => {
    const came = numberIn(row, paid).minus(costsIn(row));
    return came.isNegative() ? ZERO : came;
  };
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      // The total loses its heading because its cells aren't calculated anew, while those of
      // payment and rest are.
      if (at === headerRow)
        return headings.map((heading, column) =>
          costs.includes(column) ? 'Masraf avansı' : TOTAL.test(texts[column] ?? '') ? '' : heading,
        );
      if (!isBelow(row, at)) return row;
      // The rest is counted from the fee alone: 10,000 less 6,500 leaves 3,500 as before, but
      // where only 1,000 was paid, 10,500 becomes 10,000. Without such a column, −1 matches none
      // and nothing is written.
      return headings.map((_, column) =>
        column === paid
          ? cameOf(row).toNumber()
          : column === rest
            ? dueOf(row).minus(cameOf(row)).toNumber()
            : row[column],
      );
    }),
  };
}

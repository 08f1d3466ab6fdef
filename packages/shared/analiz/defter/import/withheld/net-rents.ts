// A shop's rent may stand as what its tenant paid, with the tax that he withheld beside it (GVK md. 94).
import { D, type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const OF_PLACE =
  /^(?:ev|daire|konut|dukkan|magaza|is ?yeri|ofis|buro|depo)\w*(?: \d{1,2})?(?: (?:kira(?:si)?|tutari?|bedeli?|net|brut|ele gecen))*$/;
const HOME = /^(?:ev|daire|konut)/;
const RENT = /\bkira(?:si|lari)?\b/;
const MEASURE = /\b(?:net|brut|ele gecen)\b/;
const MEASURE_WORDS = /\s*[(/-]?\s*(?:\bnet\b|\bbr[üu]t\b|\bele ge[çc]en\b)\s*\)?/giu;
const [SHARE = 0] = WITHHELD_SHARES;
const ROUNDED = 0.05;
const LEAST_RENT = 100;

/**
 * "Dükkan Net" and "Daire 1" are rents where the tax of one of them is withheld; "İşyeri Net" beside "İşyeri Brüt" is the
 * same rent once more.
 */
export function withRentsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  // "Daire" may say which one it is.
  const places = texts.flatMap((text, column) => {
    const amounts = below.map((row) => numberIn(row, column)).filter((amount) => !amount.isZero());
    return OF_PLACE.test(text) && amounts.length && amounts.every((amount) => amount.gte(LEAST_RENT))
      ? [column]
      : [];
  });
  const taxes = texts.flatMap((text, column) => (matchColumn(text, true) === 'withholding' ? [column] : []));
  const measured = places.filter((column) => MEASURE.test(texts[column] ?? ''));
  if ((places.length < 2 && !measured.length) || !taxes.length) return sheet;
  const sumIn = (row: Row, columns: readonly number[]) =>
    columns.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const isNear = (one: Decimal, other: Decimal) => one.minus(other).abs().lte(ROUNDED);
  /** Whether some rents are what a tax was withheld from, or what that left of them. */
  const isTaxed = (columns: readonly number[], tax: readonly number[]) => {
    const taxed = below.filter((row) => sumIn(row, tax).gt(0));
    return (
      taxed.length > 0 &&
      [ZERO, D(1)].some((left) =>
        taxed.every((row) => {
          const withheld = sumIn(row, tax);
          return isNear(sumIn(row, columns).plus(withheld.times(left)).times(SHARE), withheld);
        }),
      )
    );
  };
  const isProven =
    isTaxed(measured, taxes) || places.some((column) => taxes.some((tax) => isTaxed([column], [tax])));
  const areNamed = places.filter((column) => RENT.test(texts[column] ?? '')).length;
  const isOpen =
    measured.some((column) => !/\bbrut\b/.test(texts[column] ?? '')) ||
    (areNamed > 0 && areNamed < places.length) ||
    places.some((column) => /^(?:ev|daire|konut)$/.test(texts[column] ?? ''));
  if (!isProven || !isOpen) return sheet;
  // Shops alone may be those that a business rents.
  const areLet = areNamed > 0 || places.some((column) => HOME.test(texts[column] ?? ''));
  const isRest = (column: number) =>
    places.some(
      (whole) =>
        whole !== column &&
        taxes.some(
          (tax) =>
            isTaxed([whole], [tax]) &&
            below.every((row) =>
              isNear(numberIn(row, whole).minus(numberIn(row, tax)), numberIn(row, column)),
            ),
        ),
    );
  const named = headings.map((heading, column) => {
    if (!places.includes(column)) return heading;
    if (isRest(column)) return '';
    const place = cellText(heading).replace(MEASURE_WORDS, ' ').trim();
    if (RENT.test(normalizeImportText(place))) return place.replace(/\bkira$/i, 'kirası');
    return areLet ? `${place} kirası` : place;
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}

const GROSS_WORDS = /\s*\(?\bbr[uü]t\b\)?\s*/iu;
const LET = /\bkira|^brut$|^(?:ev|daire|konut|dukkan|magaza|is ?yeri|ofis|buro|depo)\b/;
const RENTS = /\bkira/;
const RENT_WORDS = /\s*\bkira(?:s[ıi])?(?: gelir(?:i|leri)?)?$/iu;

/**
 * Beside a shop's gross rent, its tax and what that left the rent of a home may stand: the figures tell which column is gross and
 * which net, whatever they are called, and each other one is a rent of its own.
 */
export function withGrossRentNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const [tax = -1, another] = texts.flatMap((text, column) =>
    matchColumn(text, true) === 'withholding' ? [column] : [],
  );
  const rents = texts.flatMap((text, column) =>
    text &&
    column !== tax &&
    holdsAmounts(below, column) &&
    below.some((row) => numberIn(row, column).gte(LEAST_RENT))
      ? [column]
      : [],
  );
  if (tax < 0 || another !== undefined || rents.length < 3) return sheet;
  const isNet = (gross: number, net: number) =>
    below.some((row) => numberIn(row, tax).gt(0)) &&
    below.every(
      (row) =>
        numberIn(row, gross).times(SHARE).minus(numberIn(row, tax)).abs().lte(ROUNDED) &&
        numberIn(row, gross).minus(numberIn(row, tax)).eq(numberIn(row, net)),
    );
  const [pair] = rents.flatMap((gross) =>
    rents.flatMap((net) => (gross !== net && isNet(gross, net) ? [{ gross, net }] : [])),
  );
  const others = rents.filter((column) => column !== pair?.gross && column !== pair?.net);
  if (!pair || ![pair.gross, ...others].every((column) => LET.test(texts[column] ?? ''))) return sheet;
  // Where one of them is called income, so are the others: "İşyeri kirası" alone may be paid.
  const isEarned = texts.some((text) => /\bkira gelir/.test(text));
  const asRent = (column: number) => {
    const name = cellText(headings[column]).replace(GROSS_WORDS, ' ').trim();
    if (isEarned && !/\bgider/.test(texts[column] ?? ''))
      return `${name.replace(RENT_WORDS, '')} kira geliri`.trim();
    return RENTS.test(normalizeImportText(name)) ? name : `${name} kirası`.trim();
  };
  const named = headings.map((heading, column) => {
    if (column === pair.net) return '';
    return rents.includes(column) ? asRent(column) : heading;
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}

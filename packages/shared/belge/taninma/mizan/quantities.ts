import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { withoutSideMark } from './account-rows.ts';
import { normalSign } from './balances.ts';

/** Amounts of each account row that belong together: one column with signs, or one for each side. */
export interface Quantity {
  debit: number;
  credit: number | null;
  /** Debit less credit in kuruş. */
  net: Float64Array;
  /** Some account has amounts on both sides: turnovers, no balances. */
  isGross: boolean;
  /** Without any sign, though accounts of both sides have amounts: they stand on their usual side here. */
  isUnsigned: boolean;
  /** Small whole numbers below a heading that names no amount: only the figures can make balances of them. */
  isCount: boolean;
  /** Folded, of both columns. */
  heading: string;
}

/** Which columns belong together shows in a part of a long trial balance, too. */
const SAMPLE_ROWS = 3000;
const WIDEST_TABLE = 60;
/** Numbers below it without kuruş are counts, levels and branches. */
const SMALLEST_SUM = 1_000_000;
const KURUS = 100;

function kurusOf(cell: Cell): number | null {
  if (typeof cell === 'number') return Math.round(cell * KURUS);
  const text = withoutSideMark(cellText(cell));
  // "01" is a part of a code.
  if (!text || /^0\d/.test(text)) return null;
  const amount = parseAmount(text);
  return amount && Math.round(amount.toNumber() * KURUS);
}

const AMOUNT_HEADING = /\b(borc|alacak|bakiye|kalan|tutar|tl|try|devir|acilis|kapanis|donem|cari|net|\d{4})/;
const UNREADABLE_SHARE = 0.05;
/** Of a column that is headed as one of amounts. */
const UNREADABLE_AMOUNTS_SHARE = 0.5;

interface Column {
  amounts: Float64Array;
  isCount: boolean;
  isEmpty: boolean;
}

/** The numbers of a column; none where it holds texts, codes or counts. */
function amountsOf(rows: readonly Row[], column: number, heading: string): Column | null {
  const amounts = new Float64Array(rows.length);
  let unreadable = 0;
  let filled = 0;
  let hasKurus = false;
  let largest = 0;
  for (const [index, row] of rows.entries()) {
    const cell = row[column];
    if (cell === null || cell === undefined || cell === '') continue;
    const amount = kurusOf(cell);
    if (amount === null) {
      if (!/^[-–—]?$/.test(cellText(cell))) unreadable++;
      continue;
    }
    if (amount) filled++;
    amounts[index] = amount;
    hasKurus ||= amount % KURUS !== 0;
    largest = Math.max(largest, Math.abs(amount));
  }
  // One side may be empty.
  if (!filled && !sideOfHeading(heading)) return null;
  const isHeaded = AMOUNT_HEADING.test(heading);
  if (unreadable > (filled + unreadable) * (isHeaded ? UNREADABLE_AMOUNTS_SHARE : UNREADABLE_SHARE))
    return null;
  return { amounts, isCount: !hasKurus && largest < SMALLEST_SUM && !isHeaded, isEmpty: !filled };
}

type Side = 'borc' | 'alacak' | null;

export function sideOfHeading(heading: string): Side {
  const of = (debit: RegExp, credit: RegExp): Side => {
    const isDebit = debit.test(heading);
    return isDebit === credit.test(heading) ? null : isDebit ? 'borc' : 'alacak';
  };
  return (
    of(/\b(borc|debit)/, /\b(alacak|credit)/) ??
    (/borc|alacak/.test(heading) ? null : of(/(^| )b$|^b /, /(^| )a$|^a /))
  );
}

const withoutSide = (heading: string) =>
  heading
    .replace(/\b(borc|alacak|debit|credit)[a-z]*|\b[ab]\b/g, '')
    .replace(/ +/g, ' ')
    .trim();

interface AmountColumn extends Column {
  column: number;
  heading: string;
  side: Side;
}

/** "Borç | Alacak | Borç | Alacak", or "2024 Borç | 2025 Borç | 2024 Alacak | 2025 Alacak". */
function partnerOf(
  own: AmountColumn,
  at: number,
  columns: readonly AmountColumn[],
  taken: Set<AmountColumn>,
) {
  if (!own.side) return undefined;
  const free = columns
    .slice(at + 1)
    .filter((other) => other.side && other.side !== own.side && !taken.has(other));
  const next = columns[at + 1];
  return next && free.includes(next)
    ? next
    : free.find((other) => withoutSide(other.heading) === withoutSide(own.heading));
}

/** Programs print credits with a minus, too, where their column tells the side already. */
const plainCredits = (amounts: Float64Array): Float64Array =>
  amounts.some((amount) => amount > 0) ? amounts : amounts.map(Math.abs);

function quantityOf(
  debit: AmountColumn,
  credit: AmountColumn | undefined,
  signs: readonly (1 | -1)[],
): Quantity {
  if (!credit) {
    const { side, amounts } = debit;
    const isUnsigned =
      !side &&
      amounts.every((amount) => amount >= 0) &&
      amounts.some((amount, index) => amount > 0 && signs[index] === -1);
    const sign = (index: number) => (isUnsigned ? (signs[index] ?? 1) : side === 'alacak' ? -1 : 1);
    return {
      debit: debit.column,
      credit: null,
      net: amounts.map((amount, index) => amount * sign(index)),
      isGross: false,
      isUnsigned,
      isCount: debit.isCount,
      heading: debit.heading,
    };
  }
  const credits = plainCredits(credit.amounts);
  return {
    debit: debit.column,
    credit: credit.column,
    net: debit.amounts.map((amount, index) => amount - (credits[index] ?? 0)),
    isGross: debit.amounts.some((amount, index) => amount !== 0 && credits[index] !== 0),
    isUnsigned: false,
    isCount: false,
    heading: `${debit.heading} ${credit.heading}`,
  };
}

/** A merged heading covers columns of which a report fills one; an empty one beside it is no side of its own. */
const isLeftEmpty = ({ column, heading, isEmpty }: AmountColumn, columns: readonly AmountColumn[]) =>
  isEmpty &&
  columns.some(
    (other) => !other.isEmpty && other.heading === heading && Math.abs(other.column - column) === 1,
  );

/** All amounts that the account rows hold, whatever their headings say. `headings` are folded. */
export function quantitiesOf(
  accountRows: readonly Row[],
  headings: readonly string[],
  { code: codeColumn, name: nameColumn }: { code: number; name: number | undefined },
  isText: (column: number) => boolean,
): Quantity[] {
  const step = Math.ceil(accountRows.length / SAMPLE_ROWS);
  const rows = step > 1 ? accountRows.filter((_, index) => index % step === 0) : accountRows;
  const signs = rows.map((row) =>
    normalSign(cellText(row[codeColumn]), nameColumn === undefined ? '' : cellText(row[nameColumn])),
  );
  const width = Math.min(
    WIDEST_TABLE,
    rows.reduce((widest, row) => Math.max(widest, row.length), 0),
  );
  const found: AmountColumn[] = [];
  for (let column = 0; column < width; column++) {
    if (column === codeColumn || isText(column)) continue;
    const heading = headings[column] ?? '';
    const amounts = amountsOf(rows, column, heading);
    if (amounts) found.push({ ...amounts, column, heading, side: sideOfHeading(heading) });
  }
  const columns = found.filter((own) => !isLeftEmpty(own, found));
  const taken = new Set<AmountColumn>();
  return columns.flatMap((own, index) => {
    if (taken.has(own)) return [];
    const partner = partnerOf(own, index, columns, taken);
    if (partner) taken.add(partner);
    return own.side === 'alacak' && partner
      ? quantityOf(partner, own, signs)
      : quantityOf(own, partner, signs);
  });
}

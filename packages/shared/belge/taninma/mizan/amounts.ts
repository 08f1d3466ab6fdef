import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { fromMinor } from '../../../money/minor.ts';
import { readNumber } from '../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../sheets/sheet.ts';

/** "1.500,00 (A)", "Alacak 1.500,00", "1,500.00 CR": a balance with its side. */
const SIDE_MARK =
  /(?<=\d) ?\(?(a|b|alacak|bor[çc]|cr|dr)\)?$|^\(?(a|b|alacak|bor[çc]|cr|dr)\)?[ :]*(?=[-\d])/iu;

/** As most programs write it; others take a hundred times as long. */
const PLAIN = /^-?(\d{1,3}(\.\d{3})*|\d+),\d\d$/;
const NOTHING = /^[-–—]?$/;
/** A number cell may lie a hair below the half kuruş that it means. */
const HAIR = 1 + 4 * Number.EPSILON;

/** Amounts are summed as whole numbers: of kuruş, or of the smallest part where they are thousands or millions. */
export interface Unit {
  /** Decimal places of a lira. */
  places: number;
  /** Of a kuruş as the file prints it. */
  kurus: number;
}
export const KURUS: Unit = { places: 2, kurus: 1 };
/** A kuruş in millions. */
export const EXACT: Unit = { places: 8, kurus: 1_000_000 };

/** The amount of a cell, credits with a minus where it names its side; not a number where it can't be read. */
export function amountOf(cell: Cell, { places }: Unit): number {
  const scale = 10 ** places;
  if (cell === null || cell === undefined) return 0;
  if (typeof cell === 'number') return Math.sign(cell) * Math.round(Math.abs(cell) * scale * HAIR);
  const text = cellText(cell);
  if (NOTHING.test(text)) return 0;
  if (places === 2 && PLAIN.test(text)) return Number(text.replace(/[.,]/g, ''));
  // "01" is a part of a code.
  if (!/\d/.test(text) || /^0\d/.test(text)) return Number.NaN;
  const [, behind, before] = SIDE_MARK.exec(text) ?? [];
  const side = behind ?? before;
  const amount = readNumber(side ? text.replace(SIDE_MARK, '') : text).value;
  if (!amount) return Number.NaN;
  const minor = Math.sign(amount.toNumber()) * Math.round(amount.abs().times(scale).toNumber() * HAIR);
  return side && /^(a|cr)/i.test(side) ? -Math.abs(minor) : minor;
}

/** Why an amount can't be read. */
export const amountError = (cell: Cell): string =>
  readNumber(cell).error ?? `Sayı olarak okunamadı: "${cellText(cell)}"`;

/** Most accounts have nothing on one side: large trial balances share that one zero. */
export const moneyOf = (minor: number | undefined, { places }: Unit): Decimal =>
  !minor ? ZERO : places === 2 ? D(minor / 100) : fromMinor(minor, places);

// "Ayşe Toplam" is somebody, "Satış Toplam" the sum of a department: the amounts tell them apart.
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal, TOLERATED_MINOR } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';

const SURNAME = /^\p{L}.* (toplam|yekun)$/u;

/** What only a person has: a job, a date, a number of identity. */
export const isPersonal = (cell: Cell): boolean =>
  cellText(cell) !== '' &&
  (Boolean(readDate(cell)) || /^\d{11}$/.test(cellText(cell)) || Boolean(readNumber(cell).error));

export interface Paid {
  /** In whole kuruş. */
  gross: number;
  /** None where the list has no such column. */
  days: number | null;
}

/**
 * `names` are the columns of the name, `above` the people above it. A sum is that of one or more of them, and never less
 * than the last two together.
 */
export function isSurname(
  row: Row,
  name: string,
  names: readonly (number | undefined)[],
  { gross, days }: Paid,
  above: readonly Paid[],
): boolean {
  if (!SURNAME.test(foldText(name)) || isTotalLabel(name) || gross <= 0) return false;
  const others = row.filter((_, at) => !names.includes(at));
  if (others.some(namesTotal)) return false;
  const runs: Paid[] = [];
  for (const one of above.toReversed()) {
    const last = runs.at(-1);
    runs.push({ gross: (last?.gross ?? 0) + one.gross, days: (last?.days ?? 0) + (one.days ?? 0) });
  }
  const [only, two, ...longer] = runs;
  const isPerson = others.some(isPersonal);
  const addsUp = (run: Paid | undefined) => run && Math.abs(run.gross - gross) <= TOLERATED_MINOR;
  if ((addsUp(only) && !isPerson) || [two, ...longer].some(addsUp)) return false;
  // Beside a row that couldn't be read even a sum doesn't add up; its days may.
  const hasOwnDays = days !== null && ![two, ...longer].some((run) => run?.days === days);
  return isPerson || hasOwnDays || !two || gross < two.gross;
}

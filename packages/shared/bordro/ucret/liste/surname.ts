// "Ayşe Toplam" is somebody, "Satış Toplam" the sum of a department: the amounts tell them apart.
import { readDate, readNumber } from '../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal } from '../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldText } from '../../../text/folding.ts';

const SURNAME = /^\p{L}.* (toplam|yekun)$/u;

/** What only a person has: a job, a date, a number of identity. */
const isPersonal = (cell: Cell): boolean =>
  cellText(cell) !== '' &&
  (Boolean(readDate(cell)) || /^\d{11}$/.test(cellText(cell)) || Boolean(readNumber(cell).error));

/**
 * `names` are the columns of the name, `above` the wages of the people above it, in whole kuruş. A sum is that of one or
 * more of them, and never less than the last two together.
 */
export function isSurname(
  row: Row,
  name: string,
  names: readonly (number | undefined)[],
  gross: number,
  above: readonly number[],
): boolean {
  if (!SURNAME.test(foldText(name)) || isTotalLabel(name) || gross <= 0) return false;
  const others = row.filter((_, at) => !names.includes(at));
  if (others.some(namesTotal)) return false;
  let sum = 0;
  for (const [index, wage] of above.toReversed().entries()) {
    sum += wage;
    const isOwn = index === 0 && others.some(isPersonal);
    if (Math.abs(sum - gross) <= 100 && !isOwn) return false;
    if (index === 1 && gross >= sum && !others.some(isPersonal)) return false;
  }
  return true;
}

// Below the people of a list may stand what else is paid: rent, meals, a cleaning company. Their names and their rows look
// otherwise than a colleague's.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { cellText, isEmptyRow, type Row } from '../../../sheets/sheet.ts';
import { isPersonal } from './surname.ts';

/** What somebody pays for, as Turkish joins it to another noun: "Yemek gideri", "Ofis Kirası". */
const PAYMENT =
  /.\b(gider|masraf|bedel|fatura|ucret|maliyet|odeme|kira|prim|vergi|harc|aidat|kesinti|katki|taksit|kredi|pay|yardim)(s?i|s?u|leri|lari)$/;
/** What a list tells of its wages. */
const FIGURE = /^(ortalama|ort|fark|en (yuksek|dusuk|cok|az)|maks\w*|max|min|gecen (ay|yil)|artis)\b/;
/** "Ltd. Şti.", "A.Ş." */
const COMPANY = /\b(ltd|limited|sti|a s)\b/;

interface Listed {
  name: string;
  row: Row;
}

/** Without the number before a name and the remark behind it. */
const bareName = (name: string): string => name.replace(/^[\d\s.-]+|\s*[(/*].*$|\s[-–]\s.*$/gu, '').trim();

/** Who may be nobody; `all` are the list's rows, with the empty ones. */
export function strangersIn(
  people: readonly Listed[],
  all: readonly Row[],
  names: readonly number[],
): string[] {
  const wordsOf = people.map(({ name }) => bareName(name).split(/\s+/).filter(Boolean));
  const isCapital = (word: string) => /^[^\p{Ll}]/u.test(word);
  const areCapital = wordsOf.filter((words) => words.every(isCapital)).length * 3 >= people.length * 2;
  const areFull = wordsOf.filter((words) => words.length > 1).length * 3 >= people.length * 2;
  const columns = Array.from({ length: Math.max(0, ...people.map(({ row }) => row.length)) }, (_, at) => at);
  const personal = columns.filter(
    (column) =>
      !names.includes(column) &&
      people.filter(({ row }) => isPersonal(row[column] ?? null)).length * 3 >= people.length * 2,
  );
  const first = people[0];
  const list = first ? all.slice(all.indexOf(first.row)) : [];
  const isApart = ({ row }: Listed) => isEmptyRow(list[list.indexOf(row) - 1] ?? row);
  // A list with empty rows throughout says nothing by them.
  const gaps = people.slice(1).filter(isApart);
  const [gap] = gaps;
  // A further page of a payroll stands below one, too, but tells as much of its people.
  const apart = gap && gaps.length === 1 && !personal.length ? people.indexOf(gap) : people.length;
  const after = (people.length - apart) * 3 <= people.length ? apart : people.length;
  const isOdd = ({ name, row }: Listed, at: number): boolean => {
    const words = wordsOf[at] ?? [];
    return (
      (areFull && words.length === 1) ||
      (areCapital && !words.every(isCapital)) ||
      at >= after ||
      (personal.length > 0 && personal.every((column) => !cellText(row[column]))) ||
      !name
    );
  };
  // Costs stand below the people, all together.
  const tail = people.findLastIndex((one, at) => !isOdd(one, at)) + 1;
  return people.flatMap(({ name }, at) => {
    const text = normalizeImportText(name);
    const isStrange =
      PAYMENT.test(text) ||
      FIGURE.test(text) ||
      !wordsOf[at]?.length ||
      COMPANY.test(text) ||
      (at >= tail && people.length > 2);
    return isStrange && name ? [name] : [];
  });
}

// Below the people of a list may stand what else is paid: rent, meals, a cleaning company. Their names and their rows look
// otherwise than a colleague's.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { isPersonal } from './surname.ts';

/** What somebody pays for, as Turkish joins it to another noun: "Yemek gideri", "Ofis Kirası". */
const PAYMENT =
  /.\b(gider|masraf|bedel|fatura|ucret|maliyet|odeme|kira|prim|vergi|harc|aidat|kesinti|katki|taksit|kredi|pay|yardim)(s?i|s?u|leri|lari)$/;
/** "Araç Yakıt", "ELEKTRİK SU": nobody is called so. */
const EXPENSE =
  /\b((akar)?yakit|temizlik|elektrik|dogalgaz|internet|telefon|kargo|market|firma|hizmet(i|leri)|noter|muhtasar|kdv|sgk|aidat|kirtasiye|tadilat|onarim|danismanlik|reklam)\b/;
/** What a list tells of its wages. */
const FIGURE =
  /^(?:(?:aylik|yillik|gunluk|toplam|genel|tahmini) )*(ortalama|ort|fark|en (yuksek|dusuk|cok|az)|maks\w*|max|min|gecen (ay|yil)|artis|asgari|butce|kisi basi)\b/;
/** Whom a list still looks for: "Yeni eleman", "Açık pozisyon". */
const VACANT = /\b(eleman|pozisyon|kadro|alinacak)\b/;
/** "Ayşe Ak / Bora Er" */
const TWO_PEOPLE = /\p{L}{2,} \p{L}{2,} ?(\/|&|\+| ve ) ?\p{L}{2,} \p{L}{2,}/iu;
const NUMBER = /[\d%]/;
/** "Ltd. Şti.", "A.Ş." */
const COMPANY = /\b(ltd|limited|sti|a s)\b/;

interface Listed {
  name: string;
  row: Row;
  gross: number;
}

/** Where each row that is the sum of those below it stands, if they make up the whole list: "ÜRETİM", "GENEL". */
function headsOf(people: readonly Listed[]): ReadonlySet<number> {
  const heads = new Set<number>();
  let [at, longest] = [0, 0];
  while (at < people.length) {
    let rest = people[at]?.gross ?? 0;
    let next = at + 1;
    while (rest > 0 && next < people.length) rest -= people[next++]?.gross ?? 0;
    if (rest !== 0 || next === at + 1) return new Set();
    heads.add(at);
    longest = Math.max(longest, next - at - 1);
    at = next;
  }
  return longest > 1 ? heads : new Set();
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
  // A sum may stand above or below those whom it adds up.
  const below = [...headsOf(people.toReversed())].map((at) => people.length - 1 - at);
  const heads = new Set([...headsOf(people), ...below]);
  const others = wordsOf.filter((_, at) => !heads.has(at));
  // People stand above what isn't one.
  const upper = others.slice(0, Math.max(Math.ceil(others.length / 3), 2));
  const areFull = upper.every((words) => words.length > 1);
  const areCapital = upper.every((words) => words.every(isCapital));
  const haveNoNumber = upper.every((words) => !NUMBER.test(words.join(' ')));
  const isShout = (words: readonly string[]) => words.every((word) => !/\p{Ll}/u.test(word));
  // Whoever leads others may earn as much as they do, but has a name like theirs.
  const isHead = (at: number, words: readonly string[]) =>
    heads.has(at) &&
    ((words.length === 1 && others.every((one) => one.length > 1)) ||
      (isShout(words) && !others.some(isShout)));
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
  const filled = ({ row }: Listed) => row.filter((cell) => cellText(cell)).length;
  // A further page of a payroll stands below one, too, but tells as much of its people.
  const isThin = gap && first && (filled(first) <= 2 || filled(gap) < filled(first));
  const apart = isThin && gaps.length === 1 && !personal.length ? people.indexOf(gap) : people.length;
  const after = (people.length - apart) * 3 <= people.length ? apart : people.length;
  const isOdd = ({ name, row }: Listed, at: number): boolean => {
    const words = wordsOf[at] ?? [];
    return (
      (areFull && words.length === 1) ||
      (areCapital && !words.every(isCapital)) ||
      at >= after ||
      (personal.length > 1 && personal.every((column) => !cellText(row[column]))) ||
      !name
    );
  };
  // Costs stand below the people, all together.
  const tail = people.findLastIndex((one, at) => !isOdd(one, at)) + 1;
  return people.flatMap(({ name }, at) => {
    const text = normalizeImportText(name).replace(/[\d ]+$/, '');
    const isStrange =
      PAYMENT.test(text) ||
      EXPENSE.test(text) ||
      FIGURE.test(text) ||
      VACANT.test(text) ||
      TWO_PEOPLE.test(name) ||
      !wordsOf[at]?.length ||
      isHead(at, wordsOf[at] ?? []) ||
      COMPANY.test(text) ||
      (haveNoNumber && NUMBER.test((wordsOf[at] ?? []).join(' '))) ||
      (at >= tail && people.length > 2);
    return isStrange && name ? [name] : [];
  });
}

// A list that was read otherwise than the sums of its rows prove is read again as if its user had said so.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { holdsAmounts, holdsMoney } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { PAID_BY } from '../kinds/words.ts';
import { rateToldIn } from '../vat/vat-headings.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import { headingsRowOf } from './column-questions.ts';
import { NUMBERED } from './day-columns.ts';
import { datedOrMonthlyTable } from './equations.ts';
import { detectBookImportLayout } from './layout.ts';
import { isNamedCount, sidesProven, sumOn, sumsIn } from './proven-sides.ts';
import { columnsIn } from './read-as-proven.ts';
import { relationsIn, type Table } from './relations.ts';
import { isSaidOf, placedIn, type SaidColumn } from './said-columns.ts';
import {
  isCame,
  isLeft,
  isOfTakings,
  isOpening,
  isTaken,
  isWay,
  ON_CREDIT,
  SELLER,
  SUMMED,
} from './side-words.ts';

/** Its columns of money, also where a heading alone would name somebody: "Komisyoncu", "Hasta". */
function tableIn(sheet: SheetData): (Table & { counts: readonly number[] }) | null {
  const dated = datedOrMonthlyTable(sheet);
  // What VAT is in a column says nothing of what it holds.
  const nouns = Array.from(sheet.rows[dated.headerRow] ?? [], (heading = null) =>
    nounOf(rateToldIn(heading)?.bare ?? heading),
  );
  const given = { ...dated, texts: dated.texts.map((text, column) => nouns[column] ?? text) };
  const table = given.headerRow < 0 ? null : columnsIn(sheet, given);
  const isOfSellers = table?.texts.some(
    (text, column) => SELLER.test(text) && !holdsAmounts(table.below, column),
  );
  if (!table || isOfSellers) return null;
  const all = table.texts.flatMap((text, column) =>
    text && !NUMBERED.test(text) && holdsAmounts(table.below, column) ? [column] : [],
  );
  const summed = new Set(relationsIn({ ...table, money: all }).flat(2));
  const isMoney = (column: number) =>
    summed.has(column) || (table.money.includes(column) && holdsMoney(table.below, column, table.texts));
  const money = all.filter(isMoney);
  const counts = all.filter((column) => !money.includes(column) && !table.fields[column]);
  return { ...table, money, counts };
}

/** A balance, whatever it is called, that goes on from row to row tells what came and went between them, as if the other one stood beside it. */
function withOtherBalance(table: Table): Table {
  const { texts, below, money } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const other = texts.length;
  if (below.length <= 2) return table;
  const known = relationsIn(table).flat(2);
  // The signed amounts of an account, beside their texts, have readers of their own.
  const least = isOfTakings(table) ? 3 : 4;
  const withOther = (column: number) => {
    const step = isOpening(textOf(column)) ? 1 : -1;
    const rows = below.flatMap((row, at) => {
      const next = below[at + step];
      const own = texts.map((_, one) => row[one] ?? null);
      return next ? [[...own, numberIn(next, column).toNumber()]] : [];
    });
    return {
      ...table,
      texts: [
        ...texts.map((text, at) => (at === column ? (step > 0 ? 'devreden' : 'kasa sonu') : text)),
        step > 0 ? 'kasa sonu' : 'devreden',
      ],
      below: rows,
      money: [...money, other],
    };
  };
  const isCarriedOn = (column: number) =>
    relationsIn(withOther(column)).some((sums) => {
      const columns = sums.flat();
      return columns.length >= least && [column, other].every((own) => columns.includes(own));
    });
  // What grows by the same each day may do so by chance.
  const isMoved = (column: number) =>
    new Set(
      below.slice(1).map((row, at) => String(numberIn(row, column).minus(numberIn(below[at] ?? [], column)))),
    ).size > 1;
  const balance = money.find((column) => !known.includes(column) && isMoved(column) && isCarriedOn(column));
  return balance === undefined ? table : withOther(balance);
}

/** The VAT of each row is rounded by itself. */
const isSame = (amount: Decimal, sum: Decimal, { below }: Table): boolean =>
  amount.eq(sum) || isVatInLira(sum.minus(amount), amount, VAT_RATES, (below.length + 1) / 100);

/** What a sheet's rows come to on both sides as it is read. */
export function sumsOf({ rows }: SheetData): readonly [Decimal, Decimal] {
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const { amount = -1, expenseAmount = -1 } = mapping;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const sumIn = (column: number) =>
    below.reduce<Decimal>((sum, row) => sum.plus(numberIn(row, column)), ZERO);
  return [sumIn(amount), sumIn(expenseAmount)];
}

/** Ways to sell that only the other one tells from a cost. */
const SOLD_TOGETHER: readonly (readonly RegExp[])[] = [
  [/^(?:perakende|nakit)$/, /^toptan$/],
  [
    /^(?:dukkan|magaza|tezgah|salon|masa(?:lar)?|gel ?al)$/,
    /^(?:telefon|internet|whatsapp|instagram)\w*(?: (?:siparis|satis)\w*)?$/,
  ],
];
const BILLED = /^(?:telefon|internet)/;
const ALL_SOLD = /^satilan(?:lar)?$/;
/** Beside what was sold “Un parası” and “İp parası” are what that has cost, unless somebody pays it to a shop. */
const MONEY_FOR =
  /^(?!(?:kira|aidat|servis|kurs|ders|seans|siparis|satis|bahsis|depozito|kapora|giris|hizmet|musteri|oda|bilet)\b)\w+ parasi$/;

/** Where no sum tells the sides, what was taken home or to the bank, and which room or how many it was, counts for nothing all the same. */
function toldByWords({ rows }: SheetData, table: Table & { counts: readonly number[] }): SaidColumn[] {
  const { texts, below, money, counts } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const isSold = (column: number) => isWay(textOf(column)) || SUMMED.test(textOf(column));
  // “Banka” beside “Nakit” and “Kart” is another way to pay.
  const taken = money.filter((column) => isTaken(textOf(column)) && !PAID_BY.test(textOf(column)));
  const isBesideSales = money.some((column) => !taken.includes(column) && isSold(column));
  const isGivenOnCredit = (column: number) =>
    ON_CREDIT.test(textOf(column)) && money.some((other) => SUMMED.test(textOf(other)));
  const idle = [...money, ...counts].filter(
    (column) =>
      isNamedCount(table, column) || isGivenOnCredit(column) || (isBesideSales && taken.includes(column)),
  );
  // Alone “Toptan” may be what was bought, and “İnternet” now and then is a bill.
  const isBill = (column: number) =>
    BILLED.test(textOf(column)) &&
    below.filter((row) => !numberIn(row, column).isZero()).length * 2 <= below.length;
  const [told = []] = SOLD_TOGETHER.map((names) =>
    names.map((name) => money.find((column) => name.test(textOf(column)) && !isBill(column))),
  ).flatMap((columns) => {
    const found = columns.filter((column) => column !== undefined);
    return found.length === columns.length ? [found] : [];
  });
  const sold = money.filter((column) => ALL_SOLD.test(textOf(column)));
  const isSpentOn = (column: number) => MONEY_FOR.test(textOf(column));
  // “Toplam gider” beside it leaves it out, or a sum would tell.
  const spent =
    money.some(isSpentOn) && money.some((column) => SUMMED.test(textOf(column)))
      ? money.filter((column) => isSpentOn(column) || COST_NAMED.test(textOf(column)))
      : [];
  return idle.length < money.length
    ? placedIn(rows, [
        ...idle.map((column) => ({ column, side: 'sayilmaz' as const })),
        ...[...told, ...sold].map((column) => ({ column, side: 'gelir' as const })),
        ...spent.map((column) => ({ column, side: 'gider' as const })),
      ])
    : [];
}

export function isProvenBySums(sheet: SheetData): boolean {
  const table = tableIn(sheet);
  return table !== null && sidesProven(withOtherBalance(table)) !== null;
}

/** What the sums of a sheet's rows tell of its columns, where it was read otherwise; none where they tell nothing. */
export function saidBySums(sheet: SheetData, read: SheetData | undefined, countsPaid: boolean): SaidColumn[] {
  const table = isSaidOf(sheet) ? null : tableIn(sheet);
  const sides = table && sidesProven(withOtherBalance(table));
  if (!table || !sides) return table ? toldByWords(sheet, table) : [];
  const columns = [
    ...[...sides].filter(([column]) => column < table.texts.length),
    ...table.counts.map((column) => [column, 'sayilmaz'] as const),
  ].map(([column, side]) => ({ column, side }));
  const isPaidTold = columns.some(
    ({ column, side }) => side === 'sayilmaz' && [isCame, isLeft].some((is) => is(table.texts[column] ?? '')),
  );
  // What was paid of a fee is what its earner has to tell.
  if (countsPaid && isPaidTold) return [];
  const totals = sumsIn(table);
  const [income, costs] = [sumOn(totals, sides, 'gelir'), sumOn(totals, sides, 'gider')];
  const isOneSided = income.isZero() || costs.isZero();
  const [earned, spent] = read ? sumsOf(read) : [ZERO, ZERO];
  // Where the takings are told with their VAT and its rate, what counts of them is less.
  const headings = sheet.rows[headingsRowOf(sheet.rows)] ?? [];
  const isWithVat = [...sides].some(
    ([column, side]) => side === 'gelir' && rateToldIn(headings[column] ?? null)?.isWithin,
  );
  // What came into a till is income, and so are a day's takings; of another list of one side its user tells which.
  const isEarned = [...sides].some(
    ([column, side]) =>
      column >= table.texts.length ||
      isOpening(table.texts[column] ?? '') ||
      (side === 'gelir' && isOfTakings(table) && SUMMED.test(table.texts[column] ?? '')),
  );
  const isRead =
    !(isWithVat && earned.eq(income)) &&
    (isOneSided && !isEarned
      ? isSame(earned.plus(spent), income.plus(costs), table)
      : isSame(earned, income, table) && isSame(spent, costs, table));
  if (isRead) return [];
  return placedIn(
    sheet.rows,
    isOneSided && !isEarned ? columns.filter(({ side }) => side === 'sayilmaz') : columns,
  );
}

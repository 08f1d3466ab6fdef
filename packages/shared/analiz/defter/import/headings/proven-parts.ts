// What a day's columns are to each other, their figures prove: what its turnover holds, what its costs left of that and what a
// till had before and after bring nothing more.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { HOLDS_MEASURES, NO_KIND, OPENING, PAID_BY, PAID_OR_SOLD, RESULT, RETURNED } from '../kinds/words.ts';
import { LEFT, SHARED } from '../orders/kept-back.ts';
import { WITHIN_WAGE as WITHIN } from '../payroll/names.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, numberIn, synonymLookup } from './cells.ts';
import type { BookImportColumn } from './columns.ts';
import { datedTable } from './equations.ts';
import { detectBookImportLayout, matchColumn } from './layout.ts';

/** In the place of a heading whose amounts are never more than the turnover, and may be in it: its user is asked. */
export const MAYBE_WITHIN = `${WITHIN}${WITHIN}`;

/** Ends the heading of what was taken off a fee and may be a cost: its user is asked. */
export const MAYBE_COST = `${WITHIN}${WITHIN}gideri`;

/** "Toplam Satış", "Ciro", "Z Toplamı": all that a day brought. */
const TURNOVER =
  /^(?:(?:gunluk|gun|z|genel|toplam) )*(?:ciro|hasilat|satis|toplam)(?:su|i|lar|lari)?(?: (?:toplami?|tutari?|geliri))?$|^toplam gelir(?:ler)?$|^gelir(?:ler)? toplami$/;
/** Whatever was earned is in it. */
const ALL_EARNED = /^toplam gelir(?:ler)?$|^gelir(?:ler)? toplami$/;
/** It may as well be what came in cash alone. */
const BARE = /^(?:satis|hasilat|alis|alim|gider|masraf|harcama)(?:lar|ler)?$/;
/** "Kartlı Satış", "Sigara Cirosu", "Salon geliri" */
const SOLD = /^(.+) (?:satis|ciro|hasilat|tahsilat|gelir)(?:i|su|lar|lari|leri)?(?: tutari?)?$/;
/** What a patient or client owes for a row's work. */
const FEE = /^(?:\w+ )?(?:ucret|tutar|bedel)i?$/;
const OPENS = /^(?:acilis|sabah kasa|(?:kasa|gun) basi|devir|devreden|dunden|onceki)\b/;
const WENT_OUT = /\b(?:oden(?:en|di)|odeme|cikan|cikis|harcanan|verilen|giden)\b/;
const COSTS_TOTAL =
  /^(?:toplam|genel) (?:gider|masraf|harcama)(?:ler|lar|i)?(?: gideri)?$|^(?:gider|masraf|harcama)(?:ler|lar)? toplami$/;
/** "Toplam Alış", "Gider" */
const ALL_SPENT =
  /^(?:(?:toplam|genel|gunluk) )?(?:alis|alim|gider|masraf|harcama)(?:i|lar|ler|lari|leri)?(?: toplami)?$/;
/** "Sigara Alışı", "KDV’li Gider", "Kartla Ödenen", "Faturalı" */
const SOME_SPENT =
  /\w (?:alis|alim|gider|masraf|harcama)(?:i|lar|ler|lari|leri)?$|\boden(?:en|di)\b|^fatura|^(?:nakit|pesin|kart|veresiye|havale|banka)/;
/** How some of it was paid: "Kira Gideri" beside "Gider" may as well be another cost. */
const PAID_SOMEHOW = /\boden(?:en|di)\b|^fatura|^kdv ?li|^(?:nakit|pesin|kart|veresiye|havale|banka)/;
/** What a shop earns beside its sales is in none of them. */
const OTHER_INCOME =
  /\b(?:kira|faiz|komisyon|prim|destek|hibe|tesvik|aidat|bagis|reklam|demirbas|arac|hurda|(?:kur|vade|fiyat) fark)\w*(?: \w+)?$/;
/** Its user has told that it is in no total. */
const APART = /\bayri\b/;
/** What came of a fee, in whatever words, or what was let off or withheld of it. */
const NO_COST =
  /\b(?:oden|ode|alin|tahsil|yat|gel|pesin|kapora|avans|taksit|nakit|kart|pos\b|havale|eft|banka|elden|hasta|danisan|musteri|muvekkil|ogrenci|veli|sigorta|sgk|kurum|pay|katki|katilim|iskonto|indirim|iade|stopaj|vergi|onceki|eski|seans|kalan|toplam)/;
/** How many columns are tried with each other. */
const MOST_COLUMNS = 8;

interface Table {
  texts: readonly string[];
  below: readonly Row[];
  /** The columns of money. */
  money: readonly number[];
}

/** What the figures prove of a list: under which names it is read, and to what its rows come then. */
interface Proof {
  names: ReadonlyMap<number, Cell>;
  /** The column of all that was earned. */
  whole?: number;
  /** All that was spent, where what is left proves it. */
  costs?: readonly number[];
  /** What else is never more than the turnover, though neither its heading nor a figure tells that it is in it. */
  open: readonly number[];
}

const isSold = (text: string): boolean =>
  !TURNOVER.test(text) && (SOLD.test(text) || PAID_OR_SOLD.test(text) || text === 'kartla');

/** "Paket Servis" is a way to sell, though both words name costs. */
const isCost = (text: string): boolean => {
  if (isSold(text)) return false;
  const kind = kindNamed(text);
  const isNamed = COST_NAMED.test(text) || WENT_OUT.test(text);
  return kind === null
    ? isNamed || synonymLookup(CATEGORY_SYNONYMS, text) !== null || isOrdinaryCost(text)
    : !SALES_KINDS.includes(kind);
};

const sumOf = (row: Row, columns: readonly number[]): Decimal =>
  columns.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** All choices among some columns. */
const choicesOf = (columns: readonly number[]): (readonly number[])[] =>
  columns.length > MOST_COLUMNS
    ? []
    : Array.from({ length: 2 ** columns.length }, (_, choice) =>
        columns.filter((_column, bit) => Math.floor(choice / 2 ** bit) % 2),
      );

/** The one choice that makes an equation; none where several do. */
function onlyChoice(
  columns: readonly number[],
  isRight: (choice: readonly number[]) => boolean,
): readonly number[] | null {
  const [only = null, another] = choicesOf(columns).filter(isRight);
  return another === undefined ? only : null;
}

/** The columns that come to the turnover in each row. */
const partsOf = ({ below, money, texts }: Table, whole: number): readonly number[] =>
  onlyChoice(
    money.filter(
      (column) =>
        column !== whole && ![RESULT, RETURNED, LEFT, SHARED].some((name) => name.test(texts[column] ?? '')),
    ),
    (parts) => parts.length > 1 && below.every((row) => sumOf(row, parts).eq(numberIn(row, whole))),
  ) ?? [];

/** Nobody spends all that he takes: only where one of them may be what the others left can these be costs. */
const mayBeCosts = (parts: readonly string[]): boolean =>
  parts.some(isCost) && parts.some((text) => !isCost(text) && !isSold(text));

interface Spent {
  /** What the costs left. */
  rest: number;
  costs: readonly number[];
}

/** What was spent, where what it left of the turnover or of its cash proves it. */
function spentOf({ below, money, texts }: Table, wholes: readonly number[]): Spent | null {
  const rest = money.findLast((column) => !wholes.includes(column) && RESULT.test(texts[column] ?? ''));
  if (rest === undefined) return null;
  const others = money.filter((column) => !wholes.includes(column) && column !== rest);
  const isLeft = (whole: number) => (costs: readonly number[]) =>
    costs.some((column) => isCost(texts[column] ?? '')) &&
    below.every((row) => numberIn(row, whole).minus(sumOf(row, costs)).eq(numberIn(row, rest)));
  const [costs] = wholes.flatMap((whole) => {
    const found = onlyChoice(others, isLeft(whole));
    return found ? [found] : [];
  });
  return costs ? { rest, costs } : null;
}

/** With what it opened and closed with a till tells what came and went between: neither is any of it. */
function tillOf({
  below,
  money,
  texts,
}: Table): (Spent & { opening: number; came: readonly number[] }) | null {
  const opening = money.find((column) => [OPENS, OPENING].some((name) => name.test(texts[column] ?? '')));
  const others = money.filter((column) => column !== opening);
  if (opening === undefined) return null;
  for (const rest of others.toReversed()) {
    const text = texts[rest] ?? '';
    if (isCost(text) || TURNOVER.test(text) || (isSold(text) && !RESULT.test(text))) continue;
    const [moved] = choicesOf(others.filter((column) => column !== rest)).flatMap((some) => {
      const [costs = [], came = []] = [true, false].map((side) =>
        some.filter((column) => isCost(texts[column] ?? '') === side),
      );
      const isRight = (row: Row) =>
        numberIn(row, opening).plus(sumOf(row, came)).minus(sumOf(row, costs)).eq(numberIn(row, rest));
      return came.length && below.every(isRight) ? [{ costs, came }] : [];
    });
    if (moved) return { opening, rest, ...moved };
  }
  return null;
}

/** "Kartla Ödenen" is never more than "Toplam Gider", and so a part of it. */
function partOfCosts({ texts, below, money }: Table): Proof | null {
  const textOf = (column: number) => texts[column] ?? '';
  const [whole, another] = money.filter((column) => ALL_SPENT.test(textOf(column)));
  const open = money.filter((column) => column !== whole);
  const part = BARE.test(textOf(whole ?? -1)) ? PAID_SOMEHOW : SOME_SPENT;
  return whole !== undefined &&
    another === undefined &&
    open.length > 0 &&
    open.every((column) => part.test(textOf(column)) && !APART.test(textOf(column))) &&
    below.every((row) => sumOf(row, open).lte(numberIn(row, whole)))
    ? { names: new Map(), whole, open }
    : null;
}

/** "Ücret", "Laboratuvar" and "Kalan": what the fee was lowered by was spent, unless somebody has paid it. */
function costOfFee({ texts, below, money }: Table, fee: number): Proof | null {
  const others = money.filter((column) => column !== fee);
  const rest = others.find((column) => /^kalan$/.test(texts[column] ?? ''));
  const costs = others.filter((column) => column !== rest);
  const text = texts[costs[0] ?? -1] ?? '';
  return rest !== undefined &&
    costs.length === 1 &&
    !isCost(text) &&
    !NO_COST.test(text) &&
    below.every((row) => numberIn(row, fee).minus(sumOf(row, costs)).eq(numberIn(row, rest)))
    ? {
        names: new Map([[rest, WITHIN], ...costs.map((column) => [column, MAYBE_COST] as const)]),
        whole: fee,
        costs,
        open: [],
      }
    : null;
}

/** "Toplam Gider" that no column beside it is a part of: all that was spent holds each cost, and where others are more, they are none. */
function totalOfItsOwn({ texts, below, money }: Table): number | undefined {
  const total = money.find((column) => COSTS_TOTAL.test(texts[column] ?? ''));
  const costs = money.filter((column) => column !== total && isCost(texts[column] ?? ''));
  const areInTotal =
    costs.length > 0 && below.every((row) => sumOf(row, costs).lte(numberIn(row, total ?? -1)));
  return areInTotal ? undefined : total;
}

/** What its rows show of a list of days, fees or orders; null where they prove nothing. */
function proofOf(table: Table): Proof | null {
  const { texts, below } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const isApart = (column: number) =>
    APART.test(textOf(column)) || (OTHER_INCOME.test(textOf(column)) && !isCost(textOf(column)));
  const isAllIncome = table.money.some((column) => ALL_EARNED.test(textOf(column)));
  if (!isAllIncome && table.money.some(isApart)) return null;
  const till = tillOf(table);
  const balances = till ? [till.opening, till.rest] : [];
  const money = table.money.filter((column) => !balances.includes(column));
  const names = new Map<number, Cell>(balances.map((column) => [column, WITHIN]));
  const ofTill = balances.length ? { names, open: [] } : null;
  if (money.some((column) => [OPENS, OPENING].some((name) => name.test(textOf(column))))) return ofTill;
  const [whole, another] = money.filter((column) => TURNOVER.test(textOf(column)));
  if (another !== undefined) return ofTill;
  if (whole === undefined) {
    const ofCosts = partOfCosts({ ...table, money });
    if (ofCosts) return ofCosts;
    const total = totalOfItsOwn({ ...table, money });
    if (total !== undefined) return { names: names.set(total, 'Gider'), open: [] };
    const [fee, other] = money.filter((column) => FEE.test(textOf(column)));
    if (fee !== undefined && other === undefined) {
      const cost = costOfFee({ ...table, money }, fee);
      if (cost) return cost;
    }
    const spent = fee === undefined || other !== undefined ? null : spentOf({ ...table, money }, [fee]);
    // All else of a fee than its costs may have been paid by somebody.
    return spent?.costs.length === money.length - 2
      ? { names: names.set(spent.rest, WITHIN), whole: fee, costs: spent.costs, open: [] }
      : ofTill;
  }
  const parts = partsOf({ ...table, money }, whole);
  const ofCash = till?.came.some((column) => column === whole || parts.includes(column)) ? till : null;
  const spent =
    spentOf({ ...table, money: money.filter((column) => !parts.includes(column)) }, [whole]) ??
    spentOf({ ...table, money }, [whole, ...parts]) ??
    ofCash;
  if (!spent && mayBeCosts(parts.map(textOf))) return ofTill;
  const isLetOff = (column: number) => RETURNED.test(textOf(column));
  // A discount was taken off before its sales came to the turnover.
  const within = [...parts, ...(parts.length ? money.filter(isLetOff) : []), ...(spent ? [spent.rest] : [])];
  // Of two names that say nothing one may be what is left of the other.
  const areTold = spent !== null || parts.some((column) => isSold(textOf(column)) || isCost(textOf(column)));
  for (const column of within) names.set(column, areTold || !parts.includes(column) ? WITHIN : MAYBE_WITHIN);
  const others = money.filter(
    (column) => column !== whole && !names.has(column) && !spent?.costs.includes(column),
  );
  const isOpen = (column: number) =>
    !isCost(textOf(column)) && !RESULT.test(textOf(column)) && !isLetOff(column);
  const open = others.filter((column) => isOpen(column) || (spent && !bearsCost(textOf(column))));
  const isUnexplained = !spent && money.some((column) => RESULT.test(textOf(column)) || isLetOff(column));
  // Beside "Satış" services bring money of their own.
  const areOther = BARE.test(textOf(whole)) && open.some((column) => /\bgelir/.test(textOf(column)));
  const isWithin = !areOther && below.every((row) => sumOf(row, open).lte(numberIn(row, whole)));
  const total = totalOfItsOwn({ ...table, money: others });
  if (total !== undefined) names.set(total, 'Gider');
  // Beside what the till paid other costs may stand, or what all of them come to.
  if (spent && !others.every((column) => open.includes(column))) return ofTill;
  return {
    names,
    whole,
    ...(spent && { costs: spent.costs }),
    open: isWithin && !isUnexplained ? open : [],
  };
}

/** Its heading says that it was spent, and not merely on what. */
const bearsCost = (text: string): boolean =>
  isCost(text) &&
  (COST_NAMED.test(text) || WENT_OUT.test(text) || synonymLookup(CATEGORY_SYNONYMS, text) !== null);

const TAXES: readonly (BookImportColumn | undefined)[] = ['vat', 'vatRate', 'vatWithheld', 'withholding'];
const MONEY: readonly (BookImportColumn | undefined)[] = [undefined, 'amount', 'collected'];
/** "KDV’li Gider" beside "Toplam Gider" tells which of them, not what is in their amounts. */
const WITH_VAT = /^kdv['’]?li \p{L}/iu;
/** Whose goods were sold. */
const OTHERS = /^(?:mustahsil|uretici|ciftci|mal sahibi|satici|tedarikci|taseron)/;
/** Of whom a row tells: another may have earned a part of it. */
const PARTIES: readonly (BookImportColumn | undefined)[] = ['counterparty', 'documentNo'];

/** "Gündüz" and "Gece" are what its user sold or bought: whichever he chooses. */
const isUnnamed = (text: string): boolean =>
  isSold(text) ||
  ![RESULT, RETURNED, OPENING, OPENS, HOLDS_MEASURES, NO_KIND].some((other) => other.test(text));

/** Whether a heading alone tells that its amounts are in the whole. */
const isToldPart = (whole: string, part: string): boolean => {
  if (BARE.test(whole)) return PAID_BY.test(part);
  return ALL_SPENT.test(whole)
    ? SOME_SPENT.test(part)
    : [SOLD, PAID_BY, /^kartla$/].some((one) => one.test(part));
};

/** What each row has earned and spent as its list would be read. */
function sidesIn({ rows }: SheetData): { earned: Decimal; spent: Decimal }[] {
  const { amount = -1, expenseAmount = -1 } = detectBookImportLayout(rows)?.mapping ?? {};
  return rows.map((row) => ({ earned: numberIn(row, amount), spent: numberIn(row, expenseAmount) }));
}

/** Without the amounts that bring nothing more: no reader adds them up, or finds them to be what others make. */
function readAs(
  { rows, ...sheet }: SheetData,
  headerRow: number,
  names: ReadonlyMap<number, Cell>,
): SheetData {
  const isWithin = (column: number) => cellText(names.get(column) ?? null) === '' && names.has(column);
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at < headerRow) return row;
      return Array.from(row, (cell, column) => {
        const name = names.get(column);
        if (at === headerRow) return name === MAYBE_COST ? `${cellText(cell)}${name}` : (name ?? cell);
        return isWithin(column) ? null : cell;
      });
    }),
  };
}

/**
 * Reads a list, and where that comes to something else than its own figures prove, reads it without the columns that bring
 * nothing more.
 */
export function readAsProven(sheet: SheetData, read: (sheet: SheetData) => SheetData): SheetData {
  const own = read(sheet);
  const { headerRow, headings, below } = datedTable(sheet);
  const texts = headings.map((heading) =>
    WITH_VAT.test(cellText(heading)) ? normalizeImportText(heading) : nounOf(heading),
  );
  const fields = texts.map((text) => matchColumn(text, true));
  const isTaxed = headings.some(
    (heading, column) =>
      (fields[column] && TAXES.includes(fields[column])) ||
      (/%|kdv/i.test(cellText(heading)) && !WITH_VAT.test(cellText(heading))),
  );
  if (headerRow < 0 || below.length < 2 || isTaxed) return own;
  const money = headings.flatMap((_, column) =>
    texts[column] && MONEY.includes(fields[column]) && holdsAmounts(below, column) ? [column] : [],
  );
  if (
    !detectBookImportLayout(own.rows) &&
    money.length > 1 &&
    money.every((column) => isUnnamed(texts[column] ?? ''))
  )
    return withColumns(own, headerRow, [{ heading: 'Tutar', cellOf: (row) => sumOf(row, money).toNumber() }]);
  const proof = proofOf({ texts, below, money });
  const isOfOthers =
    texts.some((text) => OTHERS.test(text)) ||
    fields.some((field) => field === 'amount' || (field && PARTIES.includes(field)));
  if (!proof || (isOfOthers && TURNOVER.test(texts[proof.whole ?? -1] ?? ''))) return own;
  const { names, whole, costs, open } = proof;
  const isOfCosts = ALL_SPENT.test(texts[whole ?? -1] ?? '');
  const counted = new Set(below);
  const places = sheet.rows.flatMap((row, at) => (counted.has(row) ? [at] : []));
  const isProven = (sides: ReturnType<typeof sidesIn>) =>
    places.every((at) => {
      const [row, side] = [sheet.rows[at] ?? [], sides[at]];
      return (
        (whole === undefined ||
          (isOfCosts ? side?.earned.plus(side.spent) : side?.earned)?.eq(numberIn(row, whole))) &&
        (!costs || side?.spent.eq(sumOf(row, costs)))
      );
    });
  const ofOwn = sidesIn(own);
  if ((whole !== undefined && costs && isProven(ofOwn)) || own.rows.length !== sheet.rows.length) return own;
  const isTold = (column: number) => costs || isToldPart(texts[whole ?? -1] ?? '', texts[column] ?? '');
  const within = (columns: readonly number[]) =>
    new Map([
      ...names,
      ...columns.map((column) => [column, isTold(column) ? WITHIN : MAYBE_WITHIN] as const),
    ]);
  const tries = [within(open.filter((column) => costs || isSold(texts[column] ?? ''))), within(open)];
  for (const known of tries) {
    const other = known.size ? read(readAs(sheet, headerRow, known)) : own;
    const ofOther = sidesIn(other);
    const isSame = places.every(
      (at) =>
        ofOther[at]?.earned.eq(ofOwn[at]?.earned ?? ZERO) && ofOther[at]?.spent.eq(ofOwn[at]?.spent ?? ZERO),
    );
    if (detectBookImportLayout(other.rows) && isProven(ofOther)) return isSame ? own : other;
  }
  return own;
}

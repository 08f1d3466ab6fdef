// On which side each column of a handwritten day stands: what its rows add up to decides, and headings only what no sum does.
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { READ_AS_COST, READ_AS_INCOME } from '../kinds/kind-column.ts';
import {
  HOLDS_MEASURES,
  LANDLORD,
  MEMBER,
  OPENING,
  PAID_BY,
  PLAIN_COST,
  RESULT,
  RETURNED,
} from '../kinds/words.ts';
import { LEFT } from '../orders/kept-back.ts';
import { COST_NAMED, kindNamed, numberIn } from './cells.ts';
import { ALL_SPENT, APART, COSTS_TOTAL, FEE, isCost, isSold, OPENS, TURNOVER } from './day-columns.ts';
import { MAYBE_WITHIN, sumOf, type Table, WITHIN } from './proven-parts.ts';

/** Ends the heading of what counts as income though only its user knows: he is asked. */
export const MAYBE_INCOME = `${WITHIN}${WITHIN}geliri`;
/** Ends the heading of what counts as a cost though only its user knows: he is asked. */
export const MAYBE_SPENT = `${READ_AS_COST}${WITHIN}`;

const MOST_COLUMNS = 7;

const MONEY = '(?: (?:para|tutar|miktar|ucret)i?)?$';
/** "Giden", "Verilen", "Kasadan çıkan", "Harcanan para" */
const WENT =
  /^(?:(?:gunluk|bugun|toplam|kasadan|elden) )?(?:giden|gitti|verilen|verildi|verdigim|cikan|cikti|cikis|harca(?:nan(?:lar)?|ma|malar|di(?:gim)?)|oden(?:en|di)|odedigim|odeme(?:ler)?)(?: (?:para|tutar|miktar)i?)?$|^(?:dukkan|is ?yeri|isletme) (?:gider|masraf)(?:i|leri|lari)$/;
/** Of a fee or a bill it may be what was paid of it. */
const PAID = /\bode/;
/** "Alınan", "Müşteriden alınan", "Günlük tahsilat", "Hasta ödedi" */
const CAME = new RegExp(
  `^(?:(?:gunluk|toplam|elden) )?(?:tahsil(?:at| edilen)|alinan|alindi|aldigim|gelen|geldi|giren|giris)${MONEY}|^(?:musteri|hasta|danisan|muvekkil|ogrenci|veli)\\w* (?:alinan|gelen|oden?di|verdi|ode(?:nen|me|mesi))${MONEY}`,
);
/** Where or when something is sold: "Gündüz", "2. Vardiya", "Kasa 1", "Merkez" */
const SOLD_AT =
  /^(?:gunduz|gece|sabah|ogle|aksam|merkez|sube|salon|bahce|masa)\w*(?: \d)?$|^(?:\d )?(?:vardiya|kasa|sube|koltuk|masa)(?: \d)?$/;
const AT_TABLES = /^(?:salon|bahce|masa)/;
const PRICE =
  /^(?:(?:toplam|gunluk|brut|urun|siparis|sepet) )?(?:satis|siparis|sepet|ciro|hasilat|fiyat)(?:i|su|lar)?(?: (?:fiyat|tutar|bedel)i)?$/;
/** "Gelen para", "Elime geçen", "Hakediş", "Trendyol ödemesi" */
export const RECEIVED =
  /^(?:gelen|gecen|yatan|hakedis|odenecek|net)\b|\b(?:gecen|yatan|gelen|aktarilan)$|^\w+ odemesi$/;
const REST = /\b(?:kalan|kar|kazanc)$|^(?:bana|bize|dukkana|isletmeye)$/;
/** Money that goes to one's own bank is neither earned nor spent. */
const BANKED = /^(?:banka(?:ya)?|hesaba)(?: (?:giden|yat\w*|gonder\w*|verilen))?$/;
/** What somebody hands on after he has kept his own. */
const HANDED_ON = /^(?:net odeme|odenecek|odenen|ele gecen|hakedis|yatan|hesaba)/;
/** What lowers a price or is withheld of it is no cost. */
const NO_SIDE =
  /\b(?:ikram|iskonto|indirim|kampanya|iade|stopaj|vergi|kdv|brut maas|net maas|borc|bakiye|veresiye|depozito|kapora|avans|taksit|aidat|bagis|maas\b|hedef|butce|tahmin|beklenen|birik|kumulatif|onceki|gecen (?:yil|ay)\b)/;
/** Which row it is, and no money. */
const NUMBERED = /^(?:gun|adet|masa|belge|fis|makbuz|seans)$|\b(?:no|numara\w*|sira|belgesi|adedi|sayisi)$/;
const COUNTED = /\b(?:adet|adedi|sayisi|miktar\w*|kg|kilo|litre|metre)\b/;
/** It tells that the others are costs as well. */
const OTHER_COST = /^diger\b/;
const TOTAL = /^(?:(?:gunluk|genel) )?toplam$/;
const ALL_INCOME = /^gelir(?:ler)?$/;
const BILLED = /^(?:fatura|kdv ?li)/;
const ALSO_SOLD = /^(?:(?:yedek )?parca|lastik|urun|iscilik|servis|bakim|tamir|temizlik|yemek|malzeme)$/;
const GOODS = /^(?:diger|kirtasiye|ekmek|yemek|sut|cay|kahve|et|tavuk|balik|sebze|meyve)$/;
/** They say their side themselves. */
const PLAIN = /\b(?:gelir|gider|masraf)(?:i|ler|lar|leri|lari)?$/;

/** Columns of which both sides come to the same in each row. */
type Relation = readonly [readonly number[], readonly number[]];

/** All ways in which some columns make others in each row, without those that follow from shorter ones. */
function relationsIn({ below, money }: Table): Relation[] {
  const rows = below.map((row) => money.map((column) => Math.round(numberIn(row, column).toNumber() * 100)));
  if (money.length < 3 || money.length > MOST_COLUMNS || new Set(rows.map(String)).size < 2) return [];
  const found = Array.from({ length: 3 ** money.length }, (_, way) =>
    money.map((_column, at) => (Math.floor(way / 3 ** at) % 3) - 1),
  ).filter(
    (signs) =>
      signs.find(Boolean) === 1 &&
      signs.filter(Boolean).length > 2 &&
      signs.includes(-1) &&
      rows.every((row) => row.reduce((sum, value, at) => sum + value * (signs[at] ?? 0), 0) === 0),
  );
  const holds = (signs: readonly number[], others: readonly number[]) =>
    signs !== others && others.every((sign, at) => !sign || signs[at]);
  const sideOf = (signs: readonly number[], side: number) => money.filter((_, at) => signs[at] === side);
  return found
    .filter((signs) => !found.some((others) => holds(signs, others)))
    .map((signs) => [sideOf(signs, 1), sideOf(signs, -1)] as const);
}

const isSpentNamed = (text: string): boolean =>
  !CAME.test(text) && (WENT.test(text) || PLAIN_COST.test(text) || isCost(text));
const isAllSpent = (text: string): boolean => WENT.test(text) || ALL_SPENT.test(text);
const isEarnedNamed = (text: string): boolean => {
  const kind = kindNamed(text);
  return (
    CAME.test(text) ||
    TURNOVER.test(text) ||
    (!WENT.test(text) &&
      (isSold(text) || PAID_BY.test(text) || (kind !== null && SALES_KINDS.includes(kind))))
  );
};
const isRest = (text: string): boolean =>
  !SOLD_AT.test(text) &&
  !isSpentNamed(text.replace(PAID, '')) &&
  (REST.test(text) || RESULT.test(text) || LEFT.test(text));

/** What was earned and spent, what is only a part or the rest of it, and of what only its user knows its side. */
interface Sides {
  earned: readonly number[];
  spent: readonly number[];
  within: readonly number[];
  /** Those of which neither sums nor headings tell it. */
  asked: readonly number[];
  /** They may be in what was earned: whoever handed on the rest hasn't taken them off. */
  maybeWithin?: readonly number[];
  /** What came of the sales: who handed it on has kept the rest. */
  kept?: readonly number[];
}

export interface Solved extends Pick<Sides, 'earned' | 'spent' | 'kept'> {
  /** Sums tell it, and not headings alone. */
  isProven: boolean;
  /** All costs stand in columns of their own, called “Giden” or “Harcanan”. */
  isSaid: boolean;
  /** “Harcanan” names no cost: what stands beside it does, as beside “Gider”. */
  isNamedAnew: boolean;
  /** Under which headings its columns are read. */
  names: ReadonlyMap<number, Cell>;
}

/** Whether a column is for what was sold, of which somebody has handed on no more than others hold. */
const isPriceOf = ({ texts, below }: Table, column: number, received: readonly number[]): boolean =>
  PRICE.test(texts[column] ?? '') &&
  received.every((one) => RECEIVED.test(texts[one] ?? '')) &&
  below.every((row) => sumOf(row, received).lte(numberIn(row, column))) &&
  below.some((row) => sumOf(row, received).lt(numberIn(row, column)));

/** What was earned, where its costs and what they left are all that stands on the other side. */
function withRest(table: Table, [whole, parts]: Relation): Sides | null {
  const textOf = (column: number) => table.texts[column] ?? '';
  const rest = parts.findLast((column) => isRest(textOf(column)));
  const banked = parts.filter((column) => column !== rest && BANKED.test(textOf(column)));
  const spent = parts.filter((column) => column !== rest && !banked.includes(column));
  const isSale = (text: string) => !isSpentNamed(text) || (FEE.test(text) && !COST_NAMED.test(text));
  const paid = spent.filter((column) => PAID.test(textOf(column)));
  // Of a fee it may have been paid by who owes it, and so it was of a sale of which nothing is left.
  const mayBePaid =
    paid.length > 0 &&
    (whole.some((column) => FEE.test(textOf(column)) && !CAME.test(textOf(column))) ||
      arePaidOf(table, paid, whole));
  const areCosts = spent.every(
    (column) => WENT.test(textOf(column)) || !(isEarnedNamed(textOf(column)) || isRest(textOf(column))),
  );
  return rest !== undefined &&
    spent.length + banked.length > 0 &&
    areCosts &&
    !mayBePaid &&
    whole.some((one) => isSale(textOf(one)))
    ? {
        earned: whole,
        spent,
        within: [...banked, rest],
        asked: spent.filter((column) => !isSpentNamed(textOf(column))),
      }
    : null;
}

/** All takings, and the parts that come to them. */
function withParts({ texts }: Table, [whole, parts]: Relation): Sides | null {
  const textOf = (column: number) => texts[column] ?? '';
  const [total = -1, another] = whole;
  const areCosts = parts.some(
    (column) =>
      WENT.test(textOf(column)) ||
      COST_NAMED.test(textOf(column)) ||
      (isRest(textOf(column)) && !PAID_BY.test(textOf(column))),
  );
  return another === undefined && !areCosts && [TURNOVER, CAME].some((one) => one.test(textOf(total)))
    ? { earned: whole, spent: [], within: parts, asked: [] }
    : null;
}

/** The sides that sums tell, with the columns beside them. */
function solvedBySums(table: Table, relations: readonly Relation[]): Sides | null {
  const textOf = (column: number) => table.texts[column] ?? '';
  const ways = relations.flatMap(([one, other]): Relation[] => [
    [one, other],
    [other, one],
  ]);
  const [all] = ways.flatMap((way) => withParts(table, way) ?? []);
  const left = ways
    .flatMap((way) => withRest(table, way) ?? [])
    .find(({ earned }) => relations.length === 1 || String(earned) === String(all?.earned));
  if (relations.length > 1 && !(all && left)) return null;
  const parts = relations.length > 1 ? (all?.within ?? []) : [];
  const known = left ? { ...left, within: [...parts, ...left.within] } : all;
  if (!known) return null;
  const counted = [...known.earned, ...known.spent, ...known.within];
  const beside = table.money.filter((column) => !counted.includes(column));
  if (left) {
    // "Yakıt" may be in "Giderler".
    const mayBeTotal = beside.length > 0 && left.spent.some((column) => ALL_SPENT.test(textOf(column)));
    const sale = beside.find((column) => isPriceOf(table, column, left.earned));
    const costs = beside.filter((column) => column !== sale);
    if (mayBeTotal || !costs.every((column) => isSpentNamed(textOf(column)))) return null;
    if (sale !== undefined)
      return {
        ...known,
        earned: [sale],
        spent: [...left.spent, ...costs],
        within: [...known.within, ...left.earned],
        kept: left.earned,
      };
    const isHandedOn = left.within.some((column) => HANDED_ON.test(textOf(column)));
    return isHandedOn ? { ...known, maybeWithin: costs } : { ...known, spent: [...left.spent, ...costs] };
  }
  // All of its parts are known: nothing else is in it.
  const mayBeCost = (text: string) => WENT.test(text) || !(isEarnedNamed(text) || isRest(text));
  return beside.every((column) => mayBeCost(textOf(column)))
    ? { ...known, spent: beside, asked: beside.filter((column) => !isSpentNamed(textOf(column))) }
    : null;
}

/** Whether columns never hold more than others, and all of it in some row: they tell what was paid of these, or how. */
function arePaidOf({ below }: Table, paid: readonly number[], owed: readonly number[]): boolean {
  const isAll = (row: Row) => sumOf(row, paid).eq(sumOf(row, owed)) && !sumOf(row, owed).isZero();
  return paid.length > 0 && below.every((row) => sumOf(row, paid).lte(sumOf(row, owed))) && below.some(isAll);
}

/** The sides that headings tell: whoever has a column for his costs writes none into the others. */
function solvedByHeadings({ texts, money, below }: Table): Sides | null {
  const textOf = (column: number) => texts[column] ?? '';
  const named = money.filter((column) => isSpentNamed(textOf(column)));
  const others = money.filter((column) => !named.includes(column));
  const isUnknown = (column: number) =>
    ![SOLD_AT, REST].some((one) => one.test(textOf(column))) && !isEarnedNamed(textOf(column));
  // A kiosk that writes down what it spent sells bread as it sells cigarettes.
  const areGoods =
    named.some((column) => isAllSpent(textOf(column))) && others.length > 0 && others.every(isUnknown);
  // Beside all that came stands what was spent.
  const [all, another] = others.filter((column) => CAME.test(textOf(column)));
  const isBesideAll = (column: number) =>
    all !== undefined && another === undefined && !named.length && isUnknown(column);
  const spent = money.filter((column) =>
    named.includes(column) ? !(areGoods && GOODS.test(textOf(column))) : isBesideAll(column),
  );
  const taken = money.filter((column) => !spent.includes(column));
  const received = taken.filter((column) =>
    taken.some((sale) => isPriceOf({ texts, money, below }, sale, [column])),
  );
  const earned = taken.filter((column) => !received.includes(column));
  const isAny = (columns: readonly number[], ...names: readonly RegExp[]) =>
    columns.some((column) => names.some((name) => name.test(textOf(column))));
  const isTaken = (column: number) =>
    [CAME, TURNOVER, SOLD_AT, PRICE].some((name) => name.test(textOf(column)));
  const isBalance = (column: number) =>
    below.length > 1 &&
    below.every((row, at) => {
      const before = numberIn(below[at - 1] ?? [], column);
      const came = sumOf(
        row,
        earned.filter((other) => other !== column),
      );
      return !at || before.plus(came).minus(sumOf(row, spent)).eq(numberIn(row, column));
    });
  const paid = spent.filter((column) => PAID.test(textOf(column)));
  const ways = earned.filter((column) => PAID_BY.test(textOf(column)));
  const isUnclear =
    arePaidOf({ texts, money, below }, paid, earned) ||
    (ways.length === earned.length && arePaidOf({ texts, money, below }, ways, spent)) ||
    earned.some((column) => (isRest(textOf(column)) && !isTaken(column)) || isBalance(column)) ||
    money.some(
      (column) => FEE.test(textOf(column)) && !CAME.test(textOf(column)) && !SOLD_AT.test(textOf(column)),
    ) ||
    // Beside "Gelir" and "Gider" it is what came of them.
    (texts.some((text) => ALL_SPENT.test(text)) && isAny(earned, ALL_INCOME)) ||
    (below.length < 2 && (earned.length > 1 || !isAny(spent, WENT, COST_NAMED))) ||
    (earned.length > 1 && isAny(earned, TURNOVER)) ||
    isAny(spent, OTHER_COST) ||
    // "Toplam" and "Faturalı" may both be of what was bought, and a garage sells parts and work.
    (isAny(earned, TOTAL) &&
      !spent.every((column) => WENT.test(textOf(column)) && !PAID.test(textOf(column)))) ||
    isAny(earned, BILLED) ||
    // All that came in holds the labour, too; what goods were sold for doesn't.
    (isAny(spent, ALSO_SOLD) &&
      !earned.every((column) => [CAME, PAID_BY, SOLD_AT].some((name) => name.test(textOf(column))))) ||
    // A tea house sells tea beside what its tables bring.
    (earned.every((column) => AT_TABLES.test(textOf(column))) &&
      spent.every((column) => GOODS.test(textOf(column))));
  return !isUnclear && (isAny(spent, WENT, COST_NAMED) || earned.every(isTaken))
    ? {
        earned,
        spent,
        within: [],
        asked: [
          ...earned.filter((column) => !isEarnedNamed(textOf(column))),
          ...spent.filter((column) => !named.includes(column)),
        ],
        maybeWithin: received,
      }
    : null;
}

/** On which side the columns of a day are; null where neither sums nor headings tell it of each. */
export function solvedSides(given: Table): Solved | null {
  const { texts } = given;
  const isSame = (one: number, other: number) =>
    one !== other && given.below.every((row) => numberIn(row, one).eq(numberIn(row, other)));
  // Where nothing was spent all of it is left.
  const isLeftWhole = (column: number) =>
    isRest(texts[column] ?? '') && given.money.some((other) => isSame(column, other));
  const money = given.money.filter(
    (column) => !NUMBERED.test(texts[column] ?? '') && !(given.money.length > 3 && isLeftWhole(column)),
  );
  const table = { ...given, money };
  const textOf = (column: number) => texts[column] ?? '';
  const isOther = (text: string) =>
    [NO_SIDE, RETURNED, OPENING, OPENS, APART, HOLDS_MEASURES].some((one) => one.test(text)) ||
    // Where nothing else was spent it is no sum of others.
    (COSTS_TOTAL.test(text) &&
      money.some((column) => textOf(column) !== text && isSpentNamed(textOf(column))));
  // "Brüt", "Kesinti" and "Net" may be of a wage, of a fee or of what a farmer got: its user tells whose.
  if (money.some((column) => /^brut$/.test(textOf(column))) && texts.some((text) => /\bkesinti/.test(text)))
    return null;
  // A price beside how many were sold is that of one.
  const isOfOne = texts.some((text) => COUNTED.test(text)) && texts.some((text) => /\bfiyat/.test(text));
  if (isOfOne || texts.some((text) => MEMBER.test(text) || LANDLORD.test(text))) return null;
  if (money.some((column) => isOther(textOf(column)))) return null;
  const relations = relationsIn(table);
  const sides = relations.length ? solvedBySums(table, relations) : solvedByHeadings(table);
  const isBanked = sides?.within.some((column) => BANKED.test(textOf(column)));
  if (!sides?.earned.length || !(sides.spent.length || isBanked)) return null;
  const { earned, spent, within, asked, kept, maybeWithin = [] } = sides;
  const went = spent.filter((column) => WENT.test(textOf(column)));
  const isOnlyWent = went.length === 1 && spent.length === 1;
  const nameOf = (column: number): string => {
    if (isOnlyWent && spent.includes(column)) return 'Gider';
    if (earned.length === 1 && earned[0] === column && CAME.test(textOf(column))) return 'Gelir';
    if (earned.includes(column)) return asked.includes(column) ? MAYBE_INCOME : READ_AS_INCOME;
    return asked.includes(column) ? MAYBE_SPENT : READ_AS_COST;
  };
  const named = [...earned, ...spent].filter((column) => !PLAIN.test(textOf(column)));
  return {
    earned,
    spent,
    kept,
    isProven: relations.length > 0,
    isNamedAnew: isOnlyWent,
    isSaid: maybeWithin.length > 0 || went.length === spent.length,
    names: new Map([
      ...within.map((column) => [column, WITHIN] as const),
      ...maybeWithin.map((column) => [column, MAYBE_WITHIN] as const),
      ...named.map((column) => [column, nameOf(column)] as const),
    ]),
  };
}

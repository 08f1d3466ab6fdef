// On which side each column of money stands, where the sums of a list's rows allow one reading only: its words have to fit them.
import { type Decimal, ONE, ZERO } from '../../../../money/decimal.ts';
import { PAYS_FOR_IT } from '../kinds/words.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import { ALL_SPENT, ALSO_SOLD, GOODS } from './day-columns.ts';
import { type Relation, relationsIn, sumOf, type Table } from './relations.ts';
import type { SaidSide } from './said-columns.ts';
import {
  DIFFERENCE,
  isCame,
  isLeft,
  isOfTakings,
  isOpening,
  isTaken,
  isToldElsewhere,
  isWay,
  LEFT,
  LOWERED,
  NEUTRAL,
  namesPayer,
  ON_CREDIT,
  OWN_REST,
  SUMMED,
  textsMeant,
  WHOLE,
  wordsOf,
} from './side-words.ts';

export type Sides = ReadonlyMap<number, SaidSide>;

/** What others pay on top of one's earnings. */
const EARNED_BESIDE = /\bprim(?:i|ler|leri)?$/;

/** Whether a sum makes sense as the sides have it: what was sold is its parts, or its costs and what they left, and counts once. */
function makesSense(
  [one, other]: Relation,
  sides: Sides,
  texts: readonly string[],
  isOnly: boolean,
  shares: readonly number[],
): boolean {
  const textOf = (column: number) => texts[column] ?? '';
  const opens = (column: number) => isOpening(textOf(column));
  const isRestNamed = (column: number) =>
    shares.includes(column) ||
    ON_CREDIT.test(textOf(column)) ||
    [isLeft, isCame, isWay, isTaken].some((is) => is(textOf(column)));
  const isOf = (column: number, side: SaidSide) => sides.get(column) === side;
  const has = (columns: readonly number[], side: SaidSide) => columns.some((column) => isOf(column, side));
  const isAll = (columns: readonly number[], side: SaidSide) => columns.every((column) => isOf(column, side));
  const isLowered = (column: number) => LOWERED.test(textOf(column));
  // Of the day's sales, or paid for those of others.
  const isBeside = (column: number) =>
    [LOWERED, ON_CREDIT, DIFFERENCE].some((name) => name.test(textOf(column)));
  // Beside costs and what these left of a day's takings "Veli" was paid as "Ali" was.
  const isPaid = (column: number, whole: readonly number[], parts: readonly number[]) =>
    namesPayer(textOf(column)) &&
    whole.some((one) => SUMMED.test(textOf(one))) &&
    parts.some((one) => one !== column && isLeft(textOf(one)));
  // “Kazanç” and “Bonus” before “Toplam”: what is left stands behind its costs.
  const isAdded = (whole: readonly number[], parts: readonly number[]) => {
    const spent = parts.filter((column) => isOf(column, 'gider'));
    const left = parts.filter((column) => !spent.includes(column));
    return (
      spent.every((column) => EARNED_BESIDE.test(textOf(column)) || wordsOf(textOf(column)) === NEUTRAL) &&
      Math.min(...whole) > Math.max(...parts) &&
      Math.max(...left) < Math.min(...spent)
    );
  };
  const isSold = (whole: readonly number[], parts: readonly number[]) =>
    !parts.some(isLowered) &&
    has(whole, 'gelir') &&
    whole.every((column) => isOf(column, 'gelir') || isBeside(column)) &&
    !has(parts, 'gelir') &&
    has(parts, 'sayilmaz') &&
    ![...whole, ...parts].some(opens) &&
    (!has(parts, 'gider') ||
      (!isAdded(whole, parts) &&
        parts.every(
          (column) => isOf(column, 'gider') || (isRestNamed(column) && !isPaid(column, whole, parts)),
        )));
  const isSpent = (whole: readonly number[], parts: readonly number[]) =>
    isAll(whole, 'gider') &&
    isAll(parts, 'sayilmaz') &&
    !parts.some((column) => isCame(textOf(column)) || isLowered(column) || OWN_REST.test(textOf(column)));
  // A till's balance before what came in, and the one after what went out.
  const isTill = (before: readonly number[], after: readonly number[]) =>
    before.some(opens) &&
    has(before, 'gelir') &&
    !has(before, 'gider') &&
    !has(after, 'gelir') &&
    has(after, 'sayilmaz');
  if (has(one, 'gider') && has(other, 'gider')) return false;
  if (![...one, ...other].some((column) => isOf(column, 'gelir')) && !isOnly) return true;
  return [isSold, isSpent, isTill].some((fits) => fits(one, other) || fits(other, one));
}

const SIDES: readonly SaidSide[] = ['gelir', 'gider', 'sayilmaz'];

/** All ways in which some columns may stand on a side each. */
const waysOf = (columns: readonly number[]): Sides[] =>
  Array.from(
    { length: SIDES.length ** columns.length },
    (_, way) =>
      new Map(
        columns.map((column, at) => [
          column,
          SIDES[Math.floor(way / SIDES.length ** at) % SIDES.length] ?? 'sayilmaz',
        ]),
      ),
  );

const MOST_COUNTED = 1000;
const ROUND = 5;

/** So many points more than any other way has to have the one that is taken. */
const PROVEN_BY = 2;

/** What all rows come to on a side. */
export const sumOn = (sums: ReadonlyMap<number, Decimal>, sides: Sides, side: SaidSide): Decimal =>
  [...sides].reduce<Decimal>(
    (sum, [column, its]) => (its === side ? sum.plus(sums.get(column) ?? ZERO) : sum),
    ZERO,
  );

export const sumsIn = ({ below, money }: Table): ReadonlyMap<number, Decimal> =>
  new Map(
    money.map((column) => [
      column,
      below.reduce<Decimal>((sum, row) => sum.plus(numberIn(row, column)), ZERO),
    ]),
  );

/** A table whose headings are as they are meant, and what its rows prove. */
interface Proof {
  table: Table;
  relations: readonly Relation[];
  /** The columns that stand in a sum, and the others. */
  within: readonly number[];
  beside: readonly number[];
}

/** Who sells cakes sells bread. */
const isAlsoSold = (text: string) => [ALSO_SOLD, GOODS].some((name) => name.test(text));

/** The one way in which the columns of the sums make sense; null where there are several, or none. */
function wayOf({ table, relations, within, beside }: Proof): Sides | null {
  const textOf = (column: number) => table.texts[column] ?? '';
  const costsIn = (columns: readonly number[]) =>
    columns.filter((column) => wordsOf(textOf(column)).gider > NEUTRAL.gider);
  // “Mazot” beside a total that leaves it out: the others are no costs, unless most of them are called so.
  const isCostBeside =
    beside.some((column) => COST_NAMED.test(textOf(column))) ||
    (costsIn(beside).length > 0 && costsIn(within).length * 2 < within.length - 1);
  // “Ahmet” and “Mehmet” part what is left.
  const shares = relations.flatMap(([one, other]) => {
    const isShared = (rest: readonly number[], parts: readonly number[]) =>
      rest.length === 1 &&
      rest.every((column) => isLeft(textOf(column))) &&
      parts.every((column) => wordsOf(textOf(column)) === NEUTRAL);
    return [...(isShared(one, other) ? other : []), ...(isShared(other, one) ? one : [])];
  });
  const isSense = (sides: Sides) => {
    const told = relations.filter((sums) => sums.flat().some((column) => sides.get(column) === 'gelir'));
    const isOnly = !told.length;
    return relations.every((sums) => makesSense(sums, sides, table.texts, isOnly, shares));
  };
  // Beside what is left, what says nothing was spent.
  const isRestTold = (column: number) =>
    relations.some((sums) =>
      sums.some((side) => side.includes(column) && side.some((one) => isLeft(textOf(one)))),
    );
  const pointsOf = (column: number, side: SaidSide) => {
    const words = wordsOf(textOf(column));
    return words === NEUTRAL && side === 'gider' && isRestTold(column) ? 2 : words[side];
  };
  const totals = sumsIn(table);
  const ways = waysOf(within)
    .filter((sides) => isSense(sides) && (!isCostBeside || [...sides.values()].includes('gelir')))
    .map((sides) => {
      const sums = (['gelir', 'gider'] as const).map((side) => sumOn(totals, sides, side));
      const isOneSided = sums.some((sum) => sum.isZero()) && !beside.length;
      return {
        sides,
        counted: [...sides.values()].filter((side) => side !== 'sayilmaz').length,
        points: [...sides].reduce((sum, [column, side]) => sum + pointsOf(column, side), 0),
        // Of a list of one side its user tells which.
        sums: isOneSided ? String(sums[0]?.plus(sums[1] ?? ZERO)) : sums.join(),
      };
    })
    .sort((one, other) => other.points - one.points);
  // A whole stands for its parts.
  const [likeliest] = ways;
  const [best] = ways
    .filter(({ sums }) => sums === likeliest?.sums && !sums.includes(','))
    .sort((one, other) => one.counted - other.counted)
    .concat(likeliest ?? []);
  // Behind the takings “LPG”, “HGS” and “Patron” may be the costs and what they left; a total behind its parts is their sum.
  const isOpen = (side: readonly number[], others: readonly number[]) => {
    const [rest = -1, another] = side.filter((column) => wordsOf(textOf(column)) === NEUTRAL);
    return (
      another === undefined &&
      rest === Math.max(...side, ...others) &&
      side.some((column) => wordsOf(textOf(column)).gider > 2 && !isAlsoSold(textOf(column))) &&
      !side.some((column) => isLeft(textOf(column)))
    );
  };
  if (!isCostBeside && relations.some(([one, other]) => isOpen(one, other) || isOpen(other, one)))
    return null;
  const next = ways.find(({ sums }) => sums !== best?.sums);
  if (!best || !likeliest || (next && likeliest.points - next.points < PROVEN_BY)) return null;
  const placed = [...best.sides];
  const isTold = placed.some(([column, side]) => {
    const text = textOf(column);
    return side === 'gider' ? COST_NAMED.test(text) : wordsOf(text).gelir > (WHOLE.test(text) ? 2 : 0);
  });
  // “Toplam” beside “Yol” and “Yemek” may be a worker's; what a day left after them was taken in a shop.
  const isOwn =
    table.texts.some((text) => PAYS_FOR_IT.test(text)) ||
    placed.some(([column]) => OWN_REST.test(textOf(column))) ||
    (isOfTakings(table) && placed.some(([column]) => LEFT.test(textOf(column))));
  return placed.some(([, side]) => side === 'gider') && !isTold && !isOwn ? null : best.sides;
}

/** All that a day brought is known: what else was written down was spent, or counts something; null where that is open. */
function besideOf({ table, relations, within, beside }: Proof, sides: Sides): Sides | null {
  const { texts, below } = table;
  const textOf = (column: number) => texts[column] ?? '';
  // What a day left after its costs has all of them in its sum: beside it “Gece” is a part of the takings.
  const isNet = relations.some((sums) => {
    const columns = sums.flat();
    return (
      columns.some((column) => isLeft(textOf(column))) &&
      columns.some((column) => sides.get(column) === 'gider')
    );
  });
  const sold = within.filter((column) => sides.get(column) === 'gelir');
  const isLess = (column: number) => below.every((row) => numberIn(row, column).lt(sumOf(row, sold)));
  const ways = beside.filter((column) => isWay(textOf(column)));
  const areWithin = below.every((row) => sumOf(row, ways).lte(sumOf(row, sold)));
  const isOfTill = within.some((column) => isOpening(textOf(column)));
  const others = beside.map((column): [number, SaidSide | null] => {
    const words = wordsOf(textOf(column));
    const isIdle =
      isTaken(textOf(column)) ||
      isNamedCount(table, column) ||
      (!COST_NAMED.test(textOf(column)) && isCount(below, column, words.gider > 0));
    if (isIdle) return [column, 'sayilmaz'];
    // Cards don't come into the till, but where all sales are written into it, they are a part of these.
    if (isOfTill && isWay(textOf(column))) return [column, areWithin ? null : 'gelir'];
    const maySpend = isNet ? words.gider > words.sayilmaz : words.gider >= words.sayilmaz;
    return [column, sold.length && maySpend && isLess(column) ? 'gider' : null];
  });
  // “Süt” may be in “Toplam Gider”.
  const mayHoldOthers = [...sides].some(
    ([column, side]) => side === 'gider' && ALL_SPENT.test(textOf(column)),
  );
  const isOpenBeside = others.some(([, side]) => !side || (mayHoldOthers && side === 'gider'));
  return isOpenBeside ? null : new Map(others.map(([column, side]) => [column, side ?? 'sayilmaz']));
}

/** The only way in which both the sums and the words of a table make sense; null where there are several, or none. */
export function sidesProven(given: Table): Sides | null {
  const table = { ...given, texts: textsMeant(given) };
  const { below, money } = table;
  const relations = relationsIn(table).filter((_, at) => at % 2 === 0);
  const isNegative = below.some((row) =>
    money.some((column) => !DIFFERENCE.test(table.texts[column] ?? '') && numberIn(row, column).lt(ZERO)),
  );
  const within = money.filter((column) => relations.some((sides) => sides.flat().includes(column)));
  const beside = money.filter((column) => !within.includes(column));
  if (!relations.length || isNegative || isToldElsewhere(table, within)) return null;
  const proof = { table, relations, within, beside };
  const sides = wayOf(proof);
  const others = sides && besideOf(proof, sides);
  return others && new Map([...sides, ...others]);
}

/** "Oda" and "Dolap" tell which it was, and "Paket" how many, unless they brought as much as anything else. */
const PLACE = /^(?:oda|dolap|kabin)$/;
const PIECES = /^(?:paket|tur|sefer|musteri|kisi)$/;
const LEAST_TIMES = 20;

export function isNamedCount({ texts, below, money }: Table, column: number): boolean {
  const text = texts[column] ?? '';
  const isSmall = (row: Table['below'][number]) =>
    money.some((other) => numberIn(row, other).gte(numberIn(row, column).times(LEAST_TIMES)));
  return (
    below.every((row) => numberIn(row, column).isInteger() && numberIn(row, column).lt(MOST_COUNTED)) &&
    (PLACE.test(text) || (PIECES.test(text) && below.every(isSmall)))
  );
}

/** Nobody pays 101, 102 and 103 lira: these are slips, and where no word tells a cost, rooms or parcels. */
function isCount(below: Table['below'], column: number, mayBeCost: boolean): boolean {
  const amounts = below.map((row) => numberIn(row, column)).filter((amount) => !amount.isZero());
  const isRunning =
    amounts.length > 1 &&
    amounts.every((amount, at) => at === 0 || amount.minus(amounts[at - 1] ?? ZERO).eq(ONE));
  return (
    amounts.every((amount) => amount.isInteger() && amount.lt(MOST_COUNTED)) &&
    (isRunning ||
      (!mayBeCost && amounts.filter((amount) => !amount.mod(ROUND).isZero()).length * 2 > amounts.length))
  );
}

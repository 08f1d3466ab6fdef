// On which side each column of money stands, where the sums of a list's rows allow one reading only: its words have to fit them.
import { type Decimal, ONE, ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { holdsAmounts, holdsMoney } from '../kinds/measures.ts';
import { CONTRACTED, OPENING, PAID_BY, PAID_TO_SHOPS, PAYS_FOR_IT, PLAIN_COST } from '../kinds/words.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import {
  ALL_SPENT,
  CAME,
  isCost,
  isEarnedNamed,
  isRest,
  isSold,
  NUMBERED,
  OPENS,
  WENT,
} from './day-columns.ts';
import { datedOrMonthlyTable } from './equations.ts';
import { detectBookImportLayout } from './layout.ts';
import { columnsIn } from './read-as-proven.ts';
import { type Relation, relationsIn, sumOf, type Table } from './relations.ts';
import { isSaidOf, placedIn, type SaidColumn, type SaidSide } from './said-columns.ts';

/** What a column says for and against each side, in points; what a row's sums make of it adds to that. */
type Words = Readonly<Record<SaidSide, number>>;

/** What is left of a day, or still owed of a price. */
const LEFT =
  /\b(?:kalan|kapanis|odenecek|el(?:im)?[ei] gecen|kaldi|borcu?|alacak|kasada|elde|net|kar|fark|bana)\b|\bkasa$|^(?:kasa|gun) sonu/;
/** What a customer has paid so far, or how: a part of his price. */
const RECEIVED =
  /\b(?:alinan(?! (?:mal|malzeme)\b)|alindi|aldi(?:gim)?|aldim|gelen|yatan|tahsil\w*|kapora|avans|pesinat?|on odeme|taksit|verdi|karsila\w*)\b|^(?:sgk|kurum|sigorta)\w* payi$/;
const PATIENT = /^(?:hasta|danisan|musteri|ogrenci|veli)\w*(?: \w+)?$/;
/** Who pays for a patient, where he pays the rest: elsewhere it is a premium. */
const INSURER = /^(?:sgk|ssk|kurum|sigorta)\w*(?: \w+)?$/;
/** Of whom one buys, or perhaps. */
const SELLER = /^(?:toptanci|tedarikci|satici|bayi|kimden|gonderen|uretici|firma|cari)/;
const BY_CARD = /\b(?:pos|kart)\w*/;
const PAID = /\bode(?!v)/;
const GIVEN = /^verdi/;
/** “Malzemeye giden” */
const SPENT_ON = /[ae] (?:giden|harcanan)$/;
const INVOICED = /^(?:hakedis|fatura|makbuz)/;
/** What a platform or a bank keeps of a sale: its reports have readers of their own. */
const KEPT_OF_SALE =
  /\b(?:platform|site|pazaryeri|uygulama|pos|banka)\w* komisyon|\b(?:hizmet|islem|platform|kurye|kargo|teslimat)\w* (?:hizmet )?(?:bedel|ucret)/;
const PAYOUT = /^(?:net|hakedis|odenecek|kalan|bana|bize)\b|\b(?:gecen|yatan|aktarilan|gelen|net|odeme\w*)\b/;
/** What lowers a price, is withheld of it or only planned: other readers know it. */
const TOLD_ELSEWHERE =
  /\bkira|\b(?:ikram|kampanya|stopaj|vergi|kdv|matrah|kesinti|hedef|butce|tahmin|beklenen|birik|kumulatif)|\bkomisyon\b|^(?!(?:sgk|kurum|sigorta|hasta)).*\bpayi?$/;
/** “İade”, “İndirim”: what the takings have lost already where the rows say so. */
const LOWERED =
  /^(?:(?:gunluk|toplam|satis) )?(?:iade|iskonto|indirim|iptal)\w*(?: (?:iade|tutar|bedel)\w*)?$/;
/** What was taken to the bank, or home: neither earned nor spent. */
const TAKEN =
  /^(?:banka(?:ya)?|hesaba)(?: (?:giden|yat\w*|gonder\w*|verilen))?$|\b(?:patron|sahsi|eve|cekilen|cektigim)\b|^kasadan al/;
const EARNED = /\bkazanc/;
const PRICE = /\b(?:ucret|fiyat|bedel|tutar|yevmiye|navlun|kazandi\w*|hakedis|is|anlasilan)i?\b/;
const SUMMED = /^gun\w* toplam|\b(?:ciro|hasilat|gelir|satis|satilan|brut)\w*$/;
const WHOLE = /^(?!gun).*\btoplam/;

const NEUTRAL: Words = { gelir: 0, gider: 0, sayilmaz: 0 };

function wordsOf(text: string): Words {
  if (LOWERED.test(text)) return { gelir: -9, gider: -9, sayilmaz: 4 };
  if (TAKEN.test(text)) return { gelir: -4, gider: -2, sayilmaz: 4 };
  if (PAID.test(text) && !LEFT.test(text)) return { gelir: -2, gider: 2, sayilmaz: 2 };
  if ([COST_NAMED, WENT, SPENT_ON].some((one) => one.test(text)))
    return { gelir: -6, gider: 5, sayilmaz: -4 };
  if (isOpening(text)) return { gelir: -4, gider: -4, sayilmaz: 3 };
  if (EARNED.test(text)) return { gelir: 1, gider: -4, sayilmaz: 1 };
  if (CAME.test(text) || PAID_BY.test(text) || BY_CARD.test(text))
    return { gelir: 1, gider: -4, sayilmaz: 1 };
  if (isLeft(text)) return { gelir: -2, gider: -4, sayilmaz: 3 };
  if (isCame(text)) return { gelir: 0, gider: -3, sayilmaz: 2 };
  if (SUMMED.test(text)) return { gelir: 4, gider: -4, sayilmaz: -2 };
  if (WHOLE.test(text)) return { gelir: 2, gider: 0, sayilmaz: 1 };
  if (isSold(text) || isEarnedNamed(text)) return { gelir: 2, gider: -3, sayilmaz: 0 };
  if (PRICE.test(text)) return { gelir: 3, gider: -2, sayilmaz: -1 };
  if (PLAIN_COST.test(text) || isCost(text)) return { gelir: -1, gider: 3, sayilmaz: -1 };
  return NEUTRAL;
}

const isCame = (text: string): boolean => [CAME, RECEIVED, PATIENT].some((one) => one.test(text));
const isWay = (text: string): boolean => PAID_BY.test(text) || BY_CARD.test(text);
const isOpening = (text: string): boolean => OPENS.test(text) || OPENING.test(text);
const isTaken = (text: string): boolean => TAKEN.test(text);
const isLeft = (text: string): boolean => isRest(text) || LEFT.test(text);

type Sides = ReadonlyMap<number, SaidSide>;

/** Whether a sum makes sense as the sides have it: what was sold is its parts, or its costs and what they left, and counts once. */
function makesSense(
  [one, other]: Relation,
  sides: Sides,
  texts: readonly string[],
  isOnly: boolean,
): boolean {
  const textOf = (column: number) => texts[column] ?? '';
  const opens = (column: number) => isOpening(textOf(column));
  const isRestNamed = (column: number) => [isLeft, isCame, isWay, isTaken].some((is) => is(textOf(column)));
  const isOf = (column: number, side: SaidSide) => sides.get(column) === side;
  const has = (columns: readonly number[], side: SaidSide) => columns.some((column) => isOf(column, side));
  const isAll = (columns: readonly number[], side: SaidSide) => columns.every((column) => isOf(column, side));
  const isLowered = (column: number) => LOWERED.test(textOf(column));
  const isSold = (whole: readonly number[], parts: readonly number[]) =>
    !parts.some(isLowered) &&
    has(whole, 'gelir') &&
    whole.every((column) => isOf(column, 'gelir') || isLowered(column)) &&
    !has(parts, 'gelir') &&
    has(parts, 'sayilmaz') &&
    ![...whole, ...parts].some(opens) &&
    (!has(parts, 'gider') || parts.every((column) => isOf(column, 'gider') || isRestNamed(column)));
  const isSpent = (whole: readonly number[], parts: readonly number[]) =>
    isAll(whole, 'gider') && isAll(parts, 'sayilmaz') && !parts.some((column) => isCame(textOf(column)));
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
const sumOn = (sums: ReadonlyMap<number, Decimal>, sides: Sides, side: SaidSide): Decimal =>
  [...sides].reduce<Decimal>(
    (sum, [column, its]) => (its === side ? sum.plus(sums.get(column) ?? ZERO) : sum),
    ZERO,
  );

const sumsIn = ({ below, money }: Table): ReadonlyMap<number, Decimal> =>
  new Map(
    money.map((column) => [
      column,
      below.reduce<Decimal>((sum, row) => sum.plus(numberIn(row, column)), ZERO),
    ]),
  );

/** Whether a row holds a day and its money, and nothing that says of whom or for what it is. */
const isOfTakings = ({ texts, money }: Table): boolean => texts.filter(Boolean).length === money.length + 1;

/** The only way in which both the sums and the words of a table make sense; null where there are several, or none. */
export function sidesProven(table: Table): Sides | null {
  const { below, money } = table;
  const isShared = money.some((column) => PATIENT.test(table.texts[column] ?? ''));
  // A customer pays a part of his price; what a day's takings have paid is a cost.
  const isOfDays = isOfTakings(table);
  const isOfCustomers = table.texts.some((text) => PAYS_FOR_IT.test(text));
  const texts = table.texts.map((text) => {
    if ((PAID.test(text) || GIVEN.test(text)) && !LEFT.test(text)) {
      if (isOfCustomers) return 'alinan';
      if (isOfDays) return 'gider';
    }
    if (isOfDays && /^yat(?:an|irilan)$/.test(text)) return 'bankaya yatan';
    return isShared && INSURER.test(text) ? 'alinan' : text;
  });
  const relations = relationsIn(table).filter((_, at) => at % 2 === 0);
  const textOf = (column: number) => texts[column] ?? '';
  const isNegative = below.some((row) => money.some((column) => numberIn(row, column).lt(ZERO)));
  const within = money.filter((column) => relations.some((sides) => sides.flat().includes(column)));
  const beside = money.filter((column) => !within.includes(column));
  // Of what was agreed on, invoices are a part.
  const isInvoiced = money.some((column) => INVOICED.test(textOf(column)));
  // “Kargo ücreti” comes on top of a customer's price.
  const isPaidOut = !isOfCustomers || money.some((column) => PAYOUT.test(textOf(column)));
  const isElsewhere = (column: number) =>
    [
      TOLD_ELSEWHERE,
      PAID_TO_SHOPS,
      ...(isPaidOut ? [KEPT_OF_SALE] : []),
      ...(isInvoiced ? [CONTRACTED] : []),
    ].some((one) => one.test(textOf(column)));
  // Whether a discount beside the sums has been taken off already, they don't tell.
  const isLoweredBeside = money.some(
    (column) =>
      /\b(?:iade|iskonto|indirim|iptal)/.test(textOf(column)) &&
      !(LOWERED.test(textOf(column)) && within.includes(column)),
  );
  const isAccount = ['borc', 'alacak'].every((side) => texts.includes(side));
  if (!relations.length || isNegative || isAccount || isLoweredBeside || money.some(isElsewhere)) return null;
  const isCostBeside = beside.some((column) => COST_NAMED.test(textOf(column)));
  const isSense = (sides: Sides) => {
    const told = relations.filter((sums) => sums.flat().some((column) => sides.get(column) === 'gelir'));
    const isOnly = !told.length;
    return relations.every((sums) => makesSense(sums, sides, texts, isOnly));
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
  // “LPG”, “HGS” and “Patron” may be the costs and what they left of the takings.
  const isOpen = (side: readonly number[]) =>
    side.filter((column) => wordsOf(textOf(column)) === NEUTRAL).length === 1 &&
    side.some((column) => wordsOf(textOf(column)).gider > 2) &&
    !side.some((column) => isLeft(textOf(column)));
  if (!isCostBeside && relations.some((sums) => sums.some(isOpen))) return null;
  const next = ways.find(({ sums }) => sums !== best?.sums);
  if (!best || !likeliest || (next && likeliest.points - next.points < PROVEN_BY)) return null;
  // What a day left after its costs has all of them in its sum: beside it “Gece” is a part of the takings.
  const isNet = relations.some((sums) => {
    const columns = sums.flat();
    return (
      columns.some((column) => isLeft(textOf(column))) &&
      columns.some((column) => best.sides.get(column) === 'gider')
    );
  });
  const placed = [...best.sides];
  const isTold = placed.some(([column, side]) => {
    const text = textOf(column);
    return side === 'gider' ? COST_NAMED.test(text) : wordsOf(text).gelir > (WHOLE.test(text) ? 2 : 0);
  });
  // “Toplam” beside “Yol” and “Yemek” may be a worker's.
  if (placed.some(([, side]) => side === 'gider') && !isTold) return null;
  // All that a day brought is known: what else was written down was spent, or counts something.
  const sold = within.filter((column) => best.sides.get(column) === 'gelir');
  const isLess = (column: number) => below.every((row) => numberIn(row, column).lt(sumOf(row, sold)));
  const isOfTill = within.some((column) => isOpening(textOf(column)));
  const others = beside.map((column): [number, SaidSide | null] => {
    const words = wordsOf(textOf(column));
    const isIdle =
      TAKEN.test(textOf(column)) || isNamedCount(table, column) || isCount(below, column, words.gider > 0);
    if (isIdle) return [column, 'sayilmaz'];
    // Cards don't come into the till.
    if (isOfTill && isWay(textOf(column))) return [column, 'gelir'];
    const maySpend = isNet ? words.gider > words.sayilmaz : words.gider >= words.sayilmaz;
    return [column, sold.length && maySpend && isLess(column) ? 'gider' : null];
  });
  // “Süt” may be in “Toplam Gider”.
  const mayHoldOthers = placed.some(([column, side]) => side === 'gider' && ALL_SPENT.test(textOf(column)));
  const isOpenBeside = others.some(([, side]) => !side || (mayHoldOthers && side === 'gider'));
  return isOpenBeside
    ? null
    : new Map([...best.sides, ...others.map(([column, side]) => [column, side ?? 'sayilmaz'] as const)]);
}

/** "Oda" and "Dolap" tell which it was, and "Paket" how many, unless they brought as much as anything else. */
const PLACE = /^(?:oda|dolap|kabin)$/;
const PIECES = /^(?:paket|tur|sefer|musteri|kisi)$/;
const LEAST_TIMES = 20;

function isNamedCount({ texts, below, money }: Table, column: number): boolean {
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

/** Its columns of money, also where a heading alone would name somebody: "Komisyoncu", "Hasta". */
function tableIn(sheet: SheetData): (Table & { counts: readonly number[] }) | null {
  const given = datedOrMonthlyTable(sheet);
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

/** "Kasa", "Bakiye" */
const BALANCE = /\b(?:kasa|kasada|kalan|bakiye|kapanis)\b/;

/** A balance that goes on from row to row tells what came and went between them, as if the other one stood beside it. */
function withOtherBalance(table: Table): Table {
  const { texts, below, money } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const other = texts.length;
  // A row with a text of its own is of an account, which other readers know.
  if (below.length <= 2 || !isOfTakings(table)) return table;
  const known = relationsIn(table).flat(2);
  const withOther = (column: number) => {
    const step = isOpening(textOf(column)) ? 1 : -1;
    const rows = below.flatMap((row, at) => {
      const next = below[at + step];
      const own = texts.map((_, one) => row[one] ?? null);
      return next ? [[...own, numberIn(next, column).toNumber()]] : [];
    });
    return {
      ...table,
      texts: [...texts, step > 0 ? 'kasa sonu' : 'devreden'],
      below: rows,
      money: [...money, other],
    };
  };
  const isCarriedOn = (column: number) =>
    relationsIn(withOther(column)).some((sums) => [column, other].every((own) => sums.flat().includes(own)));
  const balance = money.find(
    (column) =>
      !known.includes(column) &&
      (BALANCE.test(textOf(column)) || isOpening(textOf(column))) &&
      isCarriedOn(column),
  );
  return balance === undefined ? table : withOther(balance);
}

const isSame = (amount: Decimal, sum: Decimal): boolean =>
  amount.eq(sum) || isVatInLira(sum.minus(amount), amount);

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
  [/^perakende$/, /^toptan$/],
  [/^(?:dukkan|magaza|tezgah)$/, /^(?:telefon|internet|whatsapp|instagram)\w*(?: (?:siparis|satis)\w*)?$/],
];
/** Goods given on credit are in the day's sales, and what comes for them later was. */
const ON_CREDIT = /^veresiye (?:verilen|gelen|alinan|odenen|tahsil\w*)$|^defter(?:e|den) \w+$/;

/** Where no sum tells the sides, what was taken home or to the bank, and which room or how many it was, counts for nothing all the same. */
function toldByWords({ rows }: SheetData, table: Table & { counts: readonly number[] }): SaidColumn[] {
  const { texts, below, money, counts } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const isSold = (column: number) => isWay(textOf(column)) || SUMMED.test(textOf(column));
  // “Banka” beside “Nakit” and “Kart” is another way to pay.
  const taken = money.filter((column) => TAKEN.test(textOf(column)) && !PAID_BY.test(textOf(column)));
  const isBesideSales = money.some((column) => !taken.includes(column) && isSold(column));
  const isGivenOnCredit = (column: number) =>
    ON_CREDIT.test(textOf(column)) && money.some((other) => SUMMED.test(textOf(other)));
  const idle = [...money, ...counts].filter(
    (column) =>
      isNamedCount(table, column) || isGivenOnCredit(column) || (isBesideSales && taken.includes(column)),
  );
  // Alone “Toptan” may be what was bought, and “İnternet” a bill.
  const isDaily = (column: number) =>
    below.filter((row) => !numberIn(row, column).isZero()).length * 2 > below.length;
  const [told = []] = SOLD_TOGETHER.map((names) =>
    names.map((name) => money.find((column) => name.test(textOf(column)) && isDaily(column))),
  ).flatMap((columns) => {
    const found = columns.filter((column) => column !== undefined);
    return found.length === columns.length ? [found] : [];
  });
  return idle.length < money.length
    ? placedIn(rows, [
        ...idle.map((column) => ({ column, side: 'sayilmaz' as const })),
        ...told.map((column) => ({ column, side: 'gelir' as const })),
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
  const isRead = isOneSided
    ? isSame(earned.plus(spent), income.plus(costs))
    : isSame(earned, income) && isSame(spent, costs);
  if (isRead) return [];
  // What came into a till is income; of another list of one side its user tells which.
  const isOfTill = [...sides.keys()].some(
    (column) => column >= table.texts.length || isOpening(table.texts[column] ?? ''),
  );
  return placedIn(
    sheet.rows,
    isOneSided && !isOfTill ? columns.filter(({ side }) => side === 'sayilmaz') : columns,
  );
}

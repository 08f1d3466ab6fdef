// A courier's "Kazanç", a customer's "Fiyat", a café's "Gün Sonu": all that came in. Beside it a column was spent, is idle, or is asked about.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { isSpentAtHome, uncountedBy } from '../../uncounted.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, numberIn, synonymLookup } from '../headings/cells.ts';
import { ALSO_SOLD, CAME, isEarnedNamed, SOLD_AT, WENT } from '../headings/day-columns.ts';
import type { datedTable } from '../headings/equations.ts';
import { relationsIn, sumOf } from '../headings/relations.ts';
import { wordsOf } from '../headings/side-words.ts';
import { holdsAmounts, isGivenAway } from '../kinds/measures.ts';
import { HOLDS_MEASURES, NO_KIND, OWN_PRICE, PAID_OR_SOLD, PAYS_FOR_IT, RESULT } from '../kinds/words.ts';
import { arePieces, isProduct } from './job-money.ts';
import { isSoldBy } from './own-work.ts';

type Table = ReturnType<typeof datedTable>;

/** "Ders Ücreti", "İşçilik": what work brings. */
export const FEE = /^(?:(?!net|brut|gecis)\w+ ){0,2}ucreti?$|^iscilik$/;
export const PLAIN = /^(?:\w+ )?(?:gider|masraf)(?:i|ler|lar|leri|lari)?$|^maliyeti?$/;
/** Who pays for work pays for its material and journeys as well, but not for what any business runs on. */
const OWN_COSTS: readonly (ExpenseCategory | null)[] = [
  'kira',
  'personel',
  'enerji_iletisim',
  'tasit',
  'sigorta',
];
const OWN_COST =
  /^(?:ogs|otoyol|kopru|otopark|yol|market|alisveris|lab(?:oratuvar)?|toptanci|reklam)$|^(?:usta|kalfa|cirak|eleman|sofor|garson)(?:lar)?[ny]?[ae]?$/;
/** What an insurer pays for a patient, and which car it was. */
const OF_OTHERS = /\bodeme|^arac\b/;

/** "Yakıt" and "HGS ücreti"; a mere "Ücret" is a wage elsewhere. */
export function isOwnCost(text: string): boolean {
  const noun = text.replace(/ ucreti$/, '');
  return (
    PLAIN.test(noun) ||
    OWN_COST.test(noun) ||
    (!FEE.test(noun) && !OF_OTHERS.test(noun) && OWN_COSTS.includes(synonymLookup(CATEGORY_SYNONYMS, noun)))
  );
}

/** "Muhasebe Ücreti", "Noter Ücreti" */
export const isChargedByOthers = (text: string): boolean =>
  !OWN_PRICE.test(text) && isOrdinaryCost(text.replace(/ ?ucreti?$/, ''));

/** Whether a heading says on what money was spent, and so not how many there were. */
const isCost = (text: string): boolean =>
  !PAID_OR_SOLD.test(text) &&
  (isOwnCost(text) || isOrdinaryCost(text) || synonymLookup(CATEGORY_SYNONYMS, text) !== null);

export const LABOUR = /^iscilik$/;
const EARNED = /^(?:(?:gunluk|aylik|toplam) )?(?:(?:kazanc|kase|hakedis)i?|kazandi(?:gim|m|k))$/;
const PRICE = /^(?:fiyat|para|bedel|ucret)i?$/;
const AMOUNT = /^(?:toplam )?tutari?$/;
const OF_JOB = /^(?:gelir|hasilat|ciro|satis)(?:ler|lar)?$/;
const OF_DAY =
  /^(?:(?:gun(?:luk|ku|un)?|bugun(?:ku)?|aksam|toplam|kasa) )*(?:gun ?sonu|gunluk|nakit|kasa|toplam)[iu]?$/;
/** Their readers know them, too, but neither how many parcels there were nor what was taken home. */
const TRADE = /^(?:gunluk )?(?:gelir|hasilat|ciro|satis)(?:ler|lar)?$/;
const COLLECTED = /^tahsil edilen$/;
const JOB = /^(?:(?:yapilan )?(?:is|islem)|ariza)$/;
/** Whose field was ploughed, or car mended: “Tarla Sahibi”. A shop's own landlord is paid. */
const OWNER = /^(?!(?:ev|mal|mulk|dukkan|bina|hesap|kart) )\w+ sahibi$/;

/** What came on top, was kept back or shared, or tells how it was paid. */
const NOT_SPENT =
  /\b(?:pay(?:i|im)?|hak ?edis\w*|kazanc\w*|prim(?:i|leri)?|bonus\w*|bahsis\w*|ek|deste[kg]\w*|toplam\w*|kar|kesinti\w*|indirim\w*|iskonto\w*|iade\w*|oden\w*|odeme|tahsil\w*|alin\w*|yatan|gelen|kalan|bakiye|borc\w*|avans|kapora|pesinat|devir|kasa|ciro|satis\w*|hasilat\w*|siparis\w*|gelir\w*|ucret\w*|fiyat\w*|bedel\w*|tutar\w*)\b/;
/** What a school sells besides. */
const FOR_PUPILS = /^(?:yemek|kahvalti|kitap|kirtasiye|forma|servis)/;
/** What an owner took home or put aside: "Eve götürdüğüm", "Ortağım", "Çekilen". */
const TAKEN =
  /\b(?:(?!harca|ode|ver|al|kazan)\w+[dt][iu]gim(?:iz)?|cek(?:ilen|tim)|kendi\w*|bana|ev[ei]?|es(?:im)?|orta(?:k|g)\w*|birik\w*|banka\w*|bozuk)\b/;

/** Wages and what a subcontractor is paid are called so, too. */
const WAGE_PART = /\b(?:sgk|ssk|issizlik|gv|dv|brut|net|gun)\b/;
const WORKER = /\b(?:personel|calisan|isci|taseron|soyad\w*|eleman)\b/;
const TURNOVER = /\b(?:toplam|ciro|hasilat|satis|gelir|kasa)/;

/** "Toptancıya ödenen", "Alınan mal", "Ekmek parası": who got it or what it was for. */
const PAID_OUT = /\b(?:oden(?:en|di)|odeme(?:si|leri)?|verilen|alinan|parasi)\b/;
const SELLER = /^(?:toptanci|firma|bayi|tedarikci|satici)\w*$/;
export const isPaidOut = (text: string): boolean => {
  const rest = text.replace(PAID_OUT, '').trim();
  return rest !== text && rest !== '' && (SELLER.test(rest) || isOrdinaryCost(rest) || isOwnCost(rest));
};

const PRICED = /^(?!toplam )(?:\w+ )?(?:tutar|bedel|ucret)i?$/;
const isTaken = (text: string): boolean => !isOrdinaryCost(text) && (TAKEN.test(text) || isSpentAtHome(text));

/** Neither earned nor spent, as "Geçen yıl" and "Hedef". */
const isIdle = (text: string): boolean =>
  isTaken(text) ||
  (!isOrdinaryCost(text) &&
    !PRICED.test(text) &&
    ([NO_KIND, HOLDS_MEASURES, RESULT].some((one) => one.test(text)) || uncountedBy(text) !== null));

/** A customer may have a number. */
const moneyIn = ({ texts, below, day }: Table): number[] =>
  texts.flatMap((text, column) =>
    text && column !== day && !PAYS_FOR_IT.test(text) && holdsAmounts(below, column) ? [column] : [],
  );

const sumIn = ({ below }: Table, column: number): Decimal =>
  below.reduce<Decimal>((sum, row) => sum.plus(numberIn(row, column)), ZERO);

/** Whether a list tells whose earnings it holds: a worker by his name, or parts of his wage. */
export function isOfOthers(table: Table): boolean {
  const money = moneyIn(table);
  return table.texts.some(
    (text, column) =>
      column !== table.day && (WAGE_PART.test(text) || (WORKER.test(text) && !money.includes(column))),
  );
}

/** A till's balance is what yesterday's left after its costs. */
const isCarriedOn = ({ below }: Table, till: number, costs: readonly number[]): boolean =>
  below.length > 2 &&
  [0, 1].some((later) =>
    (['minus', 'plus'] as const).some((moved) =>
      below.every((row, at) => {
        const before = below[at - 1];
        return (
          !before ||
          numberIn(before, till)
            [moved](sumOf(later ? row : before, costs))
            .eq(numberIn(row, till))
        );
      }),
    ),
  );

/** "Giren" and "Çıkan" have a balance beside them, also while one of them is empty. */
const isAccount = ({ texts }: Table): boolean =>
  [CAME, WENT].every((side) => texts.some((text) => side.test(text)));

/** "Günlük kira", "Gün" and "Toplam": the price of one is no cost. */
const isOfPieces = ({ below }: Table, whole: number, others: readonly number[]): boolean =>
  others.some((one) => others.some((count) => count > one && isProduct(below, count, one, whole)));

/** Costs make a total, too: but most days bring more than they cost, and where columns make each other these tell what they are. */
function isOfDays(table: Table, whole: number, money: readonly number[], isOfJobs: boolean): boolean {
  const { texts, below } = table;
  const others = money.filter((column) => column !== whole);
  const costs = others.filter((column) => !isIdle(texts[column] ?? ''));
  const isMore = (row: Row) => numberIn(row, whole).gt(sumOf(row, costs));
  // What was bought, or of whom.
  const isOfCosts = (row: Row) =>
    row.some((cell, column) => !money.includes(column) && isOrdinaryCost(normalizeImportText(cell)));
  return (
    below.filter(isMore).length * 2 > below.length &&
    !others.some((column) => TURNOVER.test(texts[column] ?? '')) &&
    !relationsIn({ below, money }).length &&
    !isAccount(table) &&
    !isOfPieces(table, whole, others) &&
    !isCarriedOn(table, whole, costs) &&
    !(FEE.test(texts[whole] ?? '') && others.some((column) => WAGE_PART.test(texts[column] ?? ''))) &&
    // Behind purchases "Toplam" is what all of them cost.
    !(
      others.length > 0 &&
      others.every((column) => column < whole && /\b(?:alis|alim)(?:i|lar|lari)?$/.test(texts[column] ?? ''))
    ) &&
    (isOfJobs ||
      !(texts.some((text, column) => !money.includes(column) && isOwnCost(text)) || below.some(isOfCosts)))
  );
}

const isSpent = (text: string): boolean =>
  FEE.test(text)
    ? isChargedByOthers(text)
    : [COST_NAMED, WENT].some((name) => name.test(text)) || isOwnCost(text) || isOrdinaryCost(text);

/** Each row has brought something, and only some of them cost anything: that tells it, whatever it is called. */
function filledIn(
  table: Table,
  money: readonly number[],
  naceCode: string | null | undefined,
): number | undefined {
  const { texts, below } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const open = money.filter((column) => !isIdle(textOf(column)) && !arePieces(table, money, column));
  const [only = -1, another] = open.filter((column) => below.every((row) => numberIn(row, column).gt(ZERO)));
  const costs = open.filter((column) => column !== only);
  const isPlain = (column: number) => PLAIN.test(textOf(column));
  const areCosts =
    costs.every((column) => isSpent(textOf(column)) && !(naceCode && isSoldBy(textOf(column), naceCode))) &&
    // Whoever has a column for his costs writes none into the others, and a garage sells its parts as well.
    (costs.every(isPlain) || !costs.some(isPlain)) &&
    !(LABOUR.test(textOf(only)) && costs.some((column) => ALSO_SOLD.test(textOf(column))));
  const isOnly = only >= 0 && another === undefined && below.length > 2;
  return isOnly && costs.length && areCosts && !isSpent(textOf(only)) ? only : undefined;
}

/** What somebody earns, a customer pays, each row or a day brings; of a mere price only its user knows. */
type Whole = 'earned' | 'job' | 'filled' | 'day' | 'asked';

function wholeIn(
  table: Table,
  money: readonly number[],
  naceCode: string | null | undefined,
): { whole: number; is: Whole } | null {
  const { texts } = table;
  const isOfCustomers = texts.some((text) => [PAYS_FOR_IT, OWNER].some((name) => name.test(text)));
  const isOfJobs = isOfCustomers || texts.some((text) => [JOB, COLLECTED].some((name) => name.test(text)));
  // A customer's amount is what he paid, where all beside it are costs.
  const isPaid =
    isOfCustomers &&
    money.every((column) => AMOUNT.test(texts[column] ?? '') || isSpent(texts[column] ?? ''));
  const [earned, price, job, day] = [EARNED, isPaid ? AMOUNT : PRICE, OF_JOB, OF_DAY].map((name) =>
    money.find((column) => name.test(texts[column] ?? '')),
  );
  const isTurnover = (text: string) => TURNOVER.test(text) && !EARNED.test(text);
  // Where it is what others leave, these tell it.
  const isProven = relationsIn({ below: table.below, money }).length > 0;
  // What is more than it came in before it: “Aldığım;Verilen;Kazanç”.
  const isMost = (column: number) => money.every((other) => sumIn(table, other).lte(sumIn(table, column)));
  const isWhole = earned !== undefined && isMost(earned) && !texts.some(isTurnover);
  if (isWhole && !isProven && !isOfOthers(table)) return { whole: earned, is: 'earned' };
  const filled = filledIn(table, money, naceCode);
  const ofJob = price ?? job ?? filled;
  if (isOfJobs && ofJob !== undefined)
    return { whole: ofJob, is: (price ?? job) === undefined ? 'filled' : 'job' };
  const isMisread = (column: number) =>
    isTaken(texts[column] ?? '') || (!isCost(texts[column] ?? '') && arePieces(table, money, column));
  const trade = money.some(isMisread) ? money.find((column) => TRADE.test(texts[column] ?? '')) : undefined;
  const ofDay = day ?? trade ?? price ?? filled;
  // "Günlük satış" and "Navlun" say themselves that they were earned; a mere price doesn't.
  const name = texts[ofDay ?? -1] ?? '';
  const isEarned = isEarnedNamed(name) || (price === undefined && wordsOf(name).gelir > 0);
  const isTold = (day ?? trade) !== undefined || isEarned;
  return ofDay !== undefined && isOfDays(table, ofDay, money, isOfJobs)
    ? { whole: ofDay, is: isTold ? 'day' : 'asked' }
    : null;
}

export type BesideWhole = 'gider' | 'sayilmaz' | 'sorulur';

export interface AllThatCame {
  /** Its column; −1 without one. */
  whole: number;
  /** Whether only its user knows that it came in. */
  isAsked: boolean;
  /** What a column beside it tells; null where it has other readers. */
  sideOf(column: number): BesideWhole | null;
  /** Whether a column may tell how many there were. */
  mayBePieces(column: number): boolean;
}

/** Of a customer's price an agent earns it. */
const COMMISSION = /\bkomisyon/;
const TAX = /\bvergi(?:si|ler)?$/;
/** “Elime geçen”: what is left after the costs. */
const IN_HAND = /\bel\w* gecen\b/;
/** Their numbers, what of the whole was invoiced, or bills. */
export const PAPER = /^(?:fatura|fis|makbuz|belge|evrak)$/;

export function allThatCame(table: Table, naceCode?: string | null): AllThatCame {
  const { texts, below } = table;
  const money = moneyIn(table);
  const { whole = -1, is = null } = wholeIn(table, money, naceCode) ?? {};
  const isOfPupils = texts.some((text) => /^(?:ogrenci|kursiyer)\b/.test(text));
  const isLess = (column: number) => below.every((row) => numberIn(row, column).lt(numberIn(row, whole)));
  const countsUp = (column: number) => {
    const numbers = below.map((row) => numberIn(row, column)).filter((number) => !number.isZero());
    const isRising = numbers.every((number, at) => number.isInteger() && number.gt(numbers[at - 1] ?? ZERO));
    return isRising && numbers.length * 2 > below.length;
  };
  const sideOf = (column: number): BesideWhole | null => {
    const text = texts[column] ?? '';
    if (whole < 0 || column === whole || !money.includes(column)) return null;
    if (is === 'day' && isPaidOut(text)) return 'gider';
    if (IN_HAND.test(text)) return 'sayilmaz';
    const isOther =
      [NOT_SPENT, PAID_OR_SOLD, SOLD_AT, FEE].some((name) => name.test(text)) ||
      (isOfPupils && FOR_PUPILS.test(text)) ||
      // Each sale has its VAT; what was paid to the state stands here and there.
      (TAX.test(text) && below.every((row) => !numberIn(row, column).isZero()));
    if (isOther) return null;
    if (isIdle(text) || isGivenAway(text, texts) || (PAPER.test(text) && countsUp(column))) return 'sayilmaz';
    const maybeSold = (is === 'filled' || is === 'asked') && isSoldBy(text, naceCode);
    if (maybeSold || [COMMISSION, PAPER].some((name) => name.test(text))) return 'sorulur';
    if (isSpent(text) || (is === 'earned' && isLess(column))) return 'gider';
    // Whoever has a column for his costs writes none into the others.
    return is === 'day' && money.some((other) => PLAIN.test(texts[other] ?? '')) ? null : 'sorulur';
  };
  const mayBePieces = (column: number) => {
    const text = texts[column] ?? '';
    return column !== whole && !NOT_SPENT.test(text) && !isCost(text);
  };
  // What stands beside “Gider” came in.
  const costs = money.filter((column) => sideOf(column) === 'gider');
  const isPlain = costs.length > 0 && costs.every((column) => PLAIN.test(texts[column] ?? ''));
  return { whole, isAsked: is === 'asked' && !isPlain, sideOf, mayBePieces };
}

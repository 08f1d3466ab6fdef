// Which side a column is on is told by its heading or proven by its figures: the user is asked where neither is so.
import { type Decimal, ONE, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { formatMoney } from '../../../../text/display.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { isSpentAtHome, mayBeUncounted, uncountedBy } from '../../uncounted.ts';
import { isReadByKinds, type KindColumn, READ_AS_COST, SUMS } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { DUES_OF_PLACE, NO_KIND, PAID_OR_SOLD, PAID_TO_SHOPS, RESULT } from '../kinds/words.ts';
import { OF_AMOUNT, READ_AS_SHARE, SHARED, shareNamed } from '../orders/kept-back.ts';
import { isOrderList } from '../orders/order-prices.ts';
import { COST_NAMED, kindNamed, numberIn } from './cells.ts';
import { type ColumnQuestion, columnQuestion } from './column-questions.ts';
import type { BookImportMapping } from './columns.ts';
import { matchColumn } from './layout.ts';
import { openColumns } from './open-columns.ts';

const isIncome = ({ kind }: KindColumn) => kind !== null && SALES_KINDS.includes(kind);
const isSpent = ({ kind }: KindColumn) => kind !== null && !SALES_KINDS.includes(kind);
const namesOf = (columns: readonly Pick<KindColumn, 'heading'>[]) =>
  columns.map(({ heading }) => heading).join(', ');

/** A card's charges are a cost, and so is what says that it is one. */
const OWN_COST =
  /\b(?:pos|banka|kart\w*|gider\w*|masraf\w*|odenen|platform\w*|site\w*|calisan\w*|personel\w*|isci\w*|kalfa\w*|usta\w*|eleman\w*|sofor\w*)\b/;
const COMMISSION = /\bkomisyon/;
const SERVICE = /^(?:hizmet|aracilik|danismanlik)(?: (?:bedel|ucret|tutar)i)?$/;
const MOST_EARNED = 0.1;
const MOST_PERCENT = 100;
/** Or what a client got of the money that came for him. */
const OUTLAY =
  /\b(?:masraf|harc|harcama|bilirkisi|kesif|noter|posta|tapu|pul)\w*\b|^muvekkil(?:e|ine|lere)\b/;
/** "Müstahsile ödenen" */
const HANDED_ON = /\w(?:a|e) (?:oden|gonder|aktar|yatir|veril|gec)\w*$/;
const PROFIT = /^(?:(?:net|gunluk|aylik) )*(?:kar|kazanc)$/;
/** What came of an amount; what is merely left may be owed. */
const PAID_OUT = /^(?:net|ele gecen|(?:hesaba|bankaya) (?:gecen|yatan|yatirilan|aktarilan|gelen))\b/;
const FEE_OF_STATE = /\bharc(?:i|lari)?$/;
const NO_MONEY = /\b(?:no|numara\w*|sira|yil|hafta|km|kilometre|sayac|kod\w*)\b/;
/** A gross that only its commission proves is called so; rents and dues are received or paid. */
const OF_EITHER = /^ciro$|\b(?:kira|aidat|bagis)(?:i|si|lari)?(?: (?:bedel|tutar)i)?$/;
const TEN = 10;
const MONEY_NAMED = /\b(?:ucret|bedel|tutar|gider|masraf|odeme|odenen|harcama|fiyat|para)/;
const PRINCIPAL = /^(?:muvekkil|mukellef)\b/;
const LARGEST_SHARE = 0.5;
const ROUNDED = 0.02;
const FEWEST_ALIKE = 3;
/** A bank gets what its owner has. */
const isGivenOn = (heading: string) => {
  const text = normalizeImportText(heading);
  return HANDED_ON.test(text) && !/^(?:banka|hesa[bp])/.test(text);
};
/** Another's part of a fee is no more of it, nor is what whoever did the work gets for it. */
const isShare = (heading: string) => {
  const text = normalizeImportText(heading);
  return SHARED.test(text) || /^prim(?:i|ler)?$/.test(text);
};

/** What is the same share of different sales is a commission, whatever it is called. */
export function isShareOf(rows: readonly Row[], part: number, whole: number): boolean {
  const filled = rows.filter((row) => !numberIn(row, part).isZero() || !numberIn(row, whole).isZero());
  const [first] = filled;
  if (!first || numberIn(first, whole).isZero()) return false;
  const share = numberIn(first, part).div(numberIn(first, whole));
  return (
    share.gt(0) &&
    share.lte(LARGEST_SHARE) &&
    new Set(filled.map((row) => numberIn(row, whole).toString())).size > 1 &&
    filled.every((row) => numberIn(row, whole).times(share).minus(numberIn(row, part)).abs().lte(ROUNDED))
  );
}

/** What a patient paid is his glasses less what the institution paid of them: two rows that agree are no chance. */
function isLeftOfThree(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const others = all.filter((other) => other.column < one.column && !other.isReturned);
  const whole = rows.map((row) => numberIn(row, one.column));
  if (isSpent(one) || new Set(whole.filter((value) => !value.isZero()).map(String)).size < 2) return false;
  const received = others.filter((other) => !isSpent(other));
  return received.some((less) =>
    received.some((first, at) =>
      received.slice(at + 1).some(
        (second) =>
          first !== less &&
          second !== less &&
          rows.every((row, place) =>
            numberIn(row, first.column)
              .plus(numberIn(row, second.column))
              .minus(numberIn(row, less.column))
              .eq(whole[place] ?? ZERO),
          ),
      ),
    ),
  );
}

/** Those right before a column to which they add up: in two different rows that is no chance. */
function partsBefore(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
): readonly KindColumn[] {
  const own = rows.map((row) => numberIn(row, one.column));
  const before = all.filter((other) => other.column < one.column);
  const areParts = (parts: readonly KindColumn[]) =>
    parts.filter((part) => !sumOfRows(rows, [part]).isZero()).length > 1 &&
    own.every((value, at) => sumOfRows(rows.slice(at, at + 1), parts).eq(value));
  return new Set(own.filter((value) => !value.isZero()).map(String)).size > 1
    ? (before.map((_, first) => before.slice(first)).find(areParts) ?? [])
    : [];
}

/** "Genel" behind a fee and the way to its client. */
const isSumOfBefore = (rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean =>
  partsBefore(
    rows,
    one,
    all.filter((other) => isSpent(other) === isSpent(one)),
  ).length > 0;

/** A month's rent as the fee for letting a home: more than chance makes two columns of different amounts the same. */
function isCopy(rows: readonly Row[], { column }: KindColumn, all: readonly KindColumn[]): boolean {
  const amounts = rows.map((row) => numberIn(row, column));
  return (
    new Set(amounts.filter((amount) => !amount.isZero()).map(String)).size >= FEWEST_ALIKE &&
    all.some(
      (other) =>
        other.column < column && rows.every((row, at) => numberIn(row, other.column).eq(amounts[at] ?? ZERO)),
    )
  );
}

const sumOfRows = (rows: readonly Row[], columns: readonly { column: number }[]): Decimal =>
  rows.reduce(
    (sum, row) => columns.reduce((whole, { column }) => whole.plus(numberIn(row, column)), sum),
    ZERO,
  );
const sumIn = (rows: readonly Row[], columns: readonly { column: number }[]): string =>
  formatMoney(sumOfRows(rows, columns));

/** An agent's premiums and his commission were added up: the list has nothing but both. */
function addedPrice(rows: readonly Row[], columns: readonly KindColumn[]): ColumnQuestion | null {
  const isNamed = ({ heading }: KindColumn) => COMMISSION.test(normalizeImportText(heading));
  const others = columns.filter((one) => !isNamed(one));
  return others.length &&
    others.length < columns.length &&
    columns.every((one) => !one.kind && (isNamed(one) || !one.category))
    ? columnQuestion(
        'Komisyonla birlikte toplanan sütunlar var (toplam {toplam}): {sütunlar}.',
        others,
        'Satış başkası adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçin.',
        sumIn(rows, others),
      )
    : null;
}

/** Whose money it may be: a customer's, or that of whoever insures, carries or owns what an agent sells. */
const OF_AGENT =
  /^(?:musteri|alici|kiraci|kiralayan|ad(?:i)? soyad|sigortali|yolcu|portfoy|gayrimenkul|tasinmaz|daire|konut|konsinye|emanet|mustahsil|uretici|ciftci)|\b(?:police|kasko|dask|sigorta|bilet|emlak|havayolu|acente|malik|konsinye|\w+ sahib)/;
const OF_OWNER =
  /\b(?:konsinye|emanet (?:eden|veren|sahib)|malik|(?:mal|urun|eser|esya) sahib)|^emanet(?:ci)?$/;
/** A bank or a platform keeps its commission of its customer's own sales. */
const OF_OWN_SALES =
  /\b(?:(?:kredi )?kart(?:i|la|li)?|pos|terminal|valor|provizyon|uye is ?yeri|siparis|paket|platform|taksit|misafir|konuk|konaklama|rezervasyon|gece|aidat)\b/;

/** Whether what is left after a commission may have gone to somebody else. */
function mayBeAgents(all: readonly Row[], headerRow: number): boolean {
  const texts = all.slice(headerRow).flatMap((row) => Array.from(row, normalizeImportText));
  return texts.some((text) => OF_AGENT.test(text)) && !texts.some((text) => OF_OWN_SALES.test(text));
}

/** Who sells for others earns the commission alone; who sells his own goods may pay one. */
export function commissionDoubt(
  all: readonly Row[],
  headerRow: number,
  { expenseAmount = -1 }: BookImportMapping,
  columns: readonly KindColumn[],
): ColumnQuestion | null {
  const rows = all.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  if (cellText(all[headerRow]?.[expenseAmount]) !== SUMS.spent) return addedPrice(rows, columns);
  // Every seller pays his marketplace.
  if (isOrderList(all[headerRow] ?? [])) return null;
  // A dealer's "Hizmet bedeli" beside prices that are many times as much.
  const isService = (one: KindColumn) =>
    SERVICE.test(normalizeImportText(one.heading)) &&
    columns.some((whole) =>
      rows.every((row) => numberIn(row, one.column).lte(numberIn(row, whole.column).times(MOST_EARNED))),
    );
  const isNamed = (one: KindColumn) => COMMISSION.test(normalizeImportText(one.heading)) || isService(one);
  const sold = columns.filter((one) => isIncome(one) && !isNamed(one));
  // Of whom shipping is kept back besides, he has sold goods of his own, unless the list names their owner.
  const isShipped =
    columns.some((one) => isSpent(one) && /^kargo\b/.test(normalizeImportText(one.heading))) &&
    !(all[headerRow] ?? []).some((heading) => OF_OWNER.test(normalizeImportText(heading))) &&
    !rows.some((row) => row.some((cell) => /\bkonsinye\b/.test(normalizeImportText(cell))));
  const isOfAgent = !isShipped && mayBeAgents(all, headerRow);
  const isProven = ({ isProven, heading }: KindColumn) => isProven === true || heading.endsWith(READ_AS_COST);
  const commissions = columns.filter(
    (one) =>
      (!isProven(one) || (isOfAgent && isNamed(one))) &&
      !OWN_COST.test(normalizeImportText(one.heading.replace(READ_AS_COST, ''))) &&
      sold.some((whole) => whole !== one && (isNamed(one) || isShareOf(rows, one.column, whole.column))),
  );
  // Where an airline's part and the agent's make the price, neither of them was counted.
  const unread = (all[headerRow] ?? []).flatMap((heading, column) =>
    (SERVICE.test(normalizeImportText(heading)) ||
      /^komisyon\b(?! orani)/.test(normalizeImportText(heading))) &&
    !columns.some((one) => one.column === column) &&
    rows.some((row) => numberIn(row, column).gt(MOST_PERCENT)) &&
    sold.some((whole) => rows.every((row) => numberIn(row, column).lte(numberIn(row, whole.column))))
      ? [{ column, heading: cellText(heading), kind: 'gelir' as const, category: null }]
      : [],
  );
  if (!commissions.length) commissions.push(...unread);
  const earned = columns.filter((one) => isIncome(one) && isNamed(one));
  // The price that was paid for a client is no cost of who earns a part of it.
  const isPriceOf = (whole: KindColumn) => (one: KindColumn) =>
    rows.some((row) => !numberIn(row, one.column).isZero()) &&
    rows.every(
      (row) =>
        numberIn(row, one.column).isZero() || numberIn(row, one.column).lt(numberIn(row, whole.column)),
    );
  if (!sold.length && !commissions.length)
    commissions.push(
      ...earned.filter((one) => columns.some((whole) => isSpent(whole) && isPriceOf(whole)(one))),
    );
  // What somebody gets of each price, and the most of it, is his: a wholesaler's goods are bought.
  const handedOn = columns.filter((one) => {
    const text = normalizeImportText(one.heading);
    const [all, own] = [sumOfRows(rows, sold), sumOfRows(rows, [one])];
    return (
      isSpent(one) &&
      HANDED_ON.test(text) &&
      !isOrdinaryCost(text) &&
      own.gt(all.times(LARGEST_SHARE)) &&
      own.lte(all)
    );
  });
  if (handedOn.length && !commissions.length)
    return columnQuestion(
      'Satışın çoğu başkasına ödenmiş görünüyor (toplam {toplam}): {sütunlar}.',
      handedOn,
      'Satış onun adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
      sumIn(rows, handedOn),
    );
  return rows.some((row) => commissions.some(({ column }) => !numberIn(row, column).isZero()))
    ? columnQuestion(
        'Satışın payı görünen sütun var (toplam {toplam}): {sütunlar}.',
        commissions,
        'Satış başkası adına yapıldıysa yalnız komisyon gelirdir: öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
        sumIn(rows, commissions),
      )
    : null;
}

/** Which of his places a landlord let. */
const LET = /^(?:ev|daire|kat|konut|villa|yazlik|dukkan|magaza|ofis|buro|depo|is ?yeri|arsa|tarla|otopark)\b/;
const isOfRent = (headings: Row): boolean =>
  headings.some((heading) => /\bkira(?:ci|si)?\b/.test(normalizeImportText(heading)));

/** The columns that part what counts as income among several, of whom only its user knows which one he is. */
function sharesOf(
  rows: readonly Row[],
  headings: Row,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[] | null,
): { column: number; heading: string }[] {
  const counted = kinds
    ? kinds.filter((one) => !one.kind || isIncome(one))
    : [{ column: mapping.amount ?? -1 }];
  const used = new Set([...Object.values(mapping), ...(kinds ?? counted).map(({ column }) => column)]);
  const columnsOf = (isOne: (text: string) => boolean) =>
    headings.flatMap((heading, column) =>
      !used.has(column) && isOne(normalizeImportText(heading)) && holdsAmounts(rows, column)
        ? [{ column, heading: cellText(heading) }]
        : [],
    );
  const named = columnsOf((text) => shareNamed(text) !== null);
  // "Ali" and "Ayşe" beside a rent are who owns the home.
  const isOwner = (text: string) =>
    text !== '' &&
    !LET.test(text) &&
    ![PAID_OR_SOLD, OF_AMOUNT, NO_KIND, RESULT].some((other) => other.test(text)) &&
    !matchColumn(text, false) &&
    !kindNamed(text) &&
    !isOrdinaryCost(text) &&
    !uncountedBy(text);
  const shares = named.length || !isOfRent(headings) ? named : columnsOf(isOwner);
  const isOwn = ({ heading }: { heading: string }) => shareNamed(normalizeImportText(heading)) === 'own';
  const areParts = rows.every((row) => {
    const [whole, parts] = [sumOfRows([row], counted), sumOfRows([row], shares)];
    return shares.length > 1
      ? [whole, whole.minus(numberIn(row, mapping.withholding ?? -1))].some((all) => all.eq(parts))
      : parts.lt(whole) || whole.isZero();
  });
  const isProven = ({ heading }: { heading: string }) => heading.endsWith(READ_AS_SHARE);
  return areParts && (shares.length > 1 || shares.some(isOwn) || shares.some(isProven)) ? shares : [];
}

/** Whoever chose his share of an amount has told that the whole and the others' shares aren't his. */
export function othersSharesIn(rows: readonly Row[], headings: Row, own: number): number[] {
  return headings.flatMap((_, amount) => {
    const shares = holdsAmounts(rows, amount) ? sharesOf(rows, headings, { amount }, null) : [];
    return shares.some(({ column }) => column === own) ? [amount, ...shares.map(({ column }) => column)] : [];
  });
}

/** What its user has to tell of a list with a column for each kind. */
export function toldColumns(
  all: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  columns: readonly KindColumn[],
  defaultKind: BookEntryKind | null,
  { ownsItsPlace = false, bookType }: { ownsItsPlace?: boolean; bookType: BookType },
): { doubts: string[]; questions: ColumnQuestion[]; asked: readonly { heading: string }[] } {
  const headings = all[headerRow] ?? [];
  const rows = all.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const { amount = -1, expenseAmount = -1 } = mapping;
  const isByKinds = cellText(headings[expenseAmount]) === SUMS.spent;
  const own = columns.filter(({ column }) => column !== amount && column !== expenseAmount);
  const sumOf = (some: readonly { column: number }[]) => sumIn(rows, some);
  const used = new Set([...Object.values(mapping), ...own.map(({ column }) => column)]);
  const others = headings.filter(
    (heading, column) => cellText(heading) && !used.has(column) && holdsAmounts(rows, column),
  );
  const open = openColumns(all, headerRow, mapping, columns);
  const isOfIncome = defaultKind !== null && SALES_KINDS.includes(defaultKind);
  // Whoever says that a list is of costs has told it.
  const isOfCosts = defaultKind !== null && !isOfIncome;
  const doubts: string[] = [];
  const questions: ColumnQuestion[] = [];
  const ask = (asked: string, some: readonly { column: number; heading: string }[], advice: string) =>
    questions.push(columnQuestion(asked, some, advice, sumOf(some)));
  // A haulier's freight and an agent's commission are earned, though others pay such; purchases are none of it.
  const spent = columns.filter(isSpent);
  const ownSpent = own.some(isSpent) ? own.filter(isSpent) : spent;
  const mayBeTaken = headings.some(
    (heading, column) =>
      isByKinds &&
      column < (spent[0]?.column ?? 0) &&
      cellText(heading) &&
      !used.has(column) &&
      !NO_MONEY.test(normalizeImportText(heading)) &&
      holdsAmounts(rows, column) &&
      sumOfRows(rows, [{ column }]).gt(sumOfRows(rows, spent)),
  );
  const isAllSpent =
    (isByKinds || (expenseAmount < 0 && isReadByKinds(headings, mapping, columns))) &&
    (isOfIncome || !defaultKind) &&
    (isOfIncome ||
      (mayBeTaken && !open.length) ||
      !spent.every(({ heading }) => COST_NAMED.test(normalizeImportText(heading)))) &&
    spent.length === columns.length &&
    (spent.length > 1 || (isByKinds && (isOfIncome || (others.length > 0 && !open.length))));
  // What a commission leaves proves a gross, but not whose sale it was: the chosen kind says that nothing was sold.
  const proven = own.filter((one) => isIncome(one) && OF_EITHER.test(normalizeImportText(one.heading)));
  const isCommissionAsked =
    isByKinds && isOfCosts && own.some(({ heading }) => COMMISSION.test(normalizeImportText(heading)));
  if (isCommissionAsked && proven.length)
    ask(
      'Seçilen kayıt türü gider, ama komisyonun düşüldüğü tutar gelir sayıldı (toplam {toplam}): {sütunlar}.',
      proven,
      'Ödediğiniz paraysa “Tutar” için bu sütunu seçip gider sütununu boş bırakın.',
    );
  if (isAllSpent)
    ask(
      'Gelir sütunu bulunamadı; bu sütunlar gider sayıldı (toplam {toplam}): {sütunlar}.',
      ownSpent,
      'Gelirse başlığına “geliri” ekleyip dosyayı yeniden seçin.',
    );
  // Whoever lists his costs pays dues.
  const received = own.filter(isIncome);
  const areDuesAlone =
    defaultKind !== null &&
    !isOfIncome &&
    received.length > 0 &&
    received.every(({ heading }) => DUES_OF_PLACE.test(normalizeImportText(heading)));
  const unsure = columns.filter(
    ({ column, heading, kind, isGuessed, isLikeCost, isSummed }) =>
      column !== expenseAmount &&
      (kind === null || SALES_KINDS.includes(kind)) &&
      isReadByKinds(headings, mapping, columns) &&
      // Of a single column whoever chose its kind has told it.
      (isGuessed ??
        (areDuesAlone ||
          (isSummed
            ? !isOfIncome
            : isOfIncome && (isGivenOn(heading) || (own.length > 1 && (isLikeCost || isShare(heading))))))),
  );
  const collected = mapping.collected ?? -1;
  const earned = own.filter((one) => (one.kind ? isIncome(one) : isOfIncome) && !one.isReturned);
  // An old rent beside the new one: what was received is one of them.
  const isOneOfThem = rows.some(
    (row) =>
      numberIn(row, collected).gt(0) &&
      earned.filter(({ column }) => numberIn(row, column).gt(0)).length > 1 &&
      earned.some(({ column }) => numberIn(row, column).eq(numberIn(row, collected))),
  );
  if (isOneOfThem)
    doubts.push(
      `Tahsil edilen tutar, birlikte sayılan gelir sütunlarının (toplam ${sumOf(earned)}) yalnız birine eşit: ${namesOf(earned)}. Öbürü ayrıca alınmadıysa sütununu silip dosyayı yeniden seçin.`,
    );
  const [guessed, taken] = [false, true].map((isPayment) =>
    unsure.filter(({ heading }) => PAID_OR_SOLD.test(normalizeImportText(heading)) === isPayment),
  ) as [KindColumn[], KindColumn[]];
  if (taken.length && !taken.some(({ heading }) => PAID_TO_SHOPS.test(normalizeImportText(heading))))
    ask(
      'Ödeme yollarının sütunları satışın tahsilatı olarak gelir sayıldı (toplam {toplam}): {sütunlar}.',
      taken,
      'Giderin nasıl ödendiğini ya da hesabın bakiyesini gösteriyorlarsa silip dosyayı yeniden seçin.',
    );
  if (guessed.length)
    ask(
      'Gelir sayılan sütunların (toplam {toplam}) başlığı gelir olduğunu söylemiyor: {sütunlar}.',
      guessed,
      'Giderse başlığına “gideri” ekleyip dosyayı yeniden seçin.',
    );
  // Whoever chose a cost for the list may have listed what he paid others.
  const otherwise = own.filter(
    (one) =>
      isOfCosts &&
      isByKinds &&
      isIncome(one) &&
      !one.isReturned &&
      !guessed.includes(one) &&
      !taken.includes(one) &&
      !(proven.includes(one) && isCommissionAsked) &&
      !kindNamed(one.heading),
  );
  if (otherwise.length)
    ask(
      'Kayıt türü olarak gider seçildi, ama gelir sayılan sütunlar var (toplam {toplam}): {sütunlar}.',
      otherwise,
      'Giderse başlığına “gideri” ekleyip dosyayı yeniden seçin.',
    );
  // Beside amounts with kuruş whole numbers that aren't round may be a measure or a code, unless their heading names a cost.
  const isWhole = ({ column }: KindColumn) => rows.every((row) => numberIn(row, column).isInteger());
  const isRound = ({ column }: KindColumn) => rows.every((row) => numberIn(row, column).mod(TEN).isZero());
  const unnamed = own.filter(
    (one) =>
      isOfCosts &&
      one.kind === null &&
      one.category === null &&
      isReadByKinds(headings, mapping, columns) &&
      !MONEY_NAMED.test(normalizeImportText(one.heading)) &&
      !isOrdinaryCost(normalizeImportText(one.heading)) &&
      isWhole(one) &&
      !isRound(one),
  );
  if (unnamed.length && !own.every(isWhole))
    ask(
      'Gider sayılan sütunların (toplam {toplam}) başlığı para olduğunu söylemiyor: {sütunlar}.',
      unnamed,
      'Ölçü, sayı ya da kodsa sütununu silip dosyayı yeniden seçin.',
    );
  const withVat =
    isReadByKinds(headings, mapping, columns) && bookType !== 'basit_usul'
      ? own.filter((one) => one.holdsVat)
      : [];
  if (withVat.length)
    ask(
      'KDV’si içinde olan sütunlar KDV’siyle birlikte sayıldı (toplam {toplam}): {sütunlar}.',
      withVat,
      withVat.length > 1
        ? 'Tutarları KDV’siz yazıp, başlığını da düzelterek dosyayı yeniden seçin.'
        : 'Oranını başlığına yazıp (“KDV %10 dahil”) ya da “KDV Oranı” sütunu ekleyip dosyayı yeniden seçin.',
    );
  // A building lets its store-room, and hardly ever rents one.
  const mayBeLet = ({ category, heading }: KindColumn) =>
    ownsItsPlace && category === 'kira' && !COST_NAMED.test(normalizeImportText(heading));
  const notTold =
    isByKinds && !isAllSpent && !isOfCosts
      ? columns.filter(
          (one) => (one.isAssumed || (isSpent(one) && mayBeLet(one))) && !sumOfRows(rows, [one]).isZero(),
        )
      : [];
  const [assumed, sentBack] = [false, true].map((isBack) =>
    notTold.filter(({ isReturned = false }) => isReturned === isBack),
  ) as [KindColumn[], KindColumn[]];
  if (sentBack.length)
    ask(
      'Alıştan iade sayılan sütunların (toplam {toplam}) başlığı kimin iade ettiğini söylemiyor: {sütunlar}.',
      sentBack,
      'Müşteriler iade ettiyse başlığını “Satış iadesi” yapıp dosyayı yeniden seçin.',
    );
  if (assumed.length)
    ask(
      'Gider sayılan sütunların (toplam {toplam}) başlığı gider olduğunu söylemiyor: {sütunlar}.',
      assumed,
      'Gelirse başlığına “geliri” ekleyip, ortakların kendileri için aldığı ya da bankaya yatırılan paraysa sütunu silip dosyayı yeniden seçin.',
    );
  const atHome = own.filter(
    (one) =>
      isByKinds && isSpent(one) && !assumed.includes(one) && isSpentAtHome(normalizeImportText(one.heading)),
  );
  if (atHome.length)
    ask(
      'Gider sayılan sütunlardan bazıları evin masrafı görünüyor (toplam {toplam}): {sütunlar}.',
      atHome,
      'Öyleyse gider değildir: sütununu silip dosyayı yeniden seçin.',
    );
  const ofClients = headings.findIndex((heading) => PRINCIPAL.test(normalizeImportText(heading)));
  const outlays = own.filter(
    (one) =>
      isByKinds &&
      ((isIncome(one) && FEE_OF_STATE.test(normalizeImportText(one.heading))) ||
        (OUTLAY.test(normalizeImportText(one.heading)) &&
          rows.some((row) => cellText(row[ofClients]) && !numberIn(row, one.column).isZero()))),
  );
  if (outlays.length)
    ask(
      'Müşteri ya da müvekkil adına ödenmiş olabilecek sütunlar var (toplam {toplam}): {sütunlar}.',
      outlays,
      'Ondan alınan harç ve masraf ile ona aktarılan para ne gelir ne giderdir: öyleyse “Tutar” için ücret sütununu seçip gider sütununu boş bırakın.',
    );
  const shares = isOfCosts
    ? []
    : sharesOf(rows, headings, mapping, isReadByKinds(headings, mapping, columns) ? own : null);
  if (shares.length && isOfRent(headings))
    ask(
      'Kiranın hepsi gelir sayıldı, ama paylara bölünmüş (toplam {toplam}): {sütunlar}.',
      shares,
      'Taşınmaz ortaksa herkes yalnız kendi payını bildirir: öyleyse “Tutar” için kendi payınızın sütununu seçin.',
    );
  else if (shares.length)
    ask(
      'Bedelin hepsi gelir sayıldı, ama paylara bölünmüş (toplam {toplam}): {sütunlar}.',
      shares.map((one) => ({ ...one, heading: one.heading.replace(READ_AS_SHARE, '') })),
      'Belgeyi siz kesiyorsanız doğrudur; öbür payı size fatura edildiğinde gider yazın. Size yalnız payınız ödeniyorsa “Tutar” için kendi payınızın sütununu seçin.',
    );
  const repeated = own.filter(
    (one) => isLeftOfThree(rows, one, own) || isSumOfBefore(rows, one, own) || isCopy(rows, one, own),
  );
  if (repeated.length)
    ask(
      'Birlikte sayılan sütunlardan biri öbürlerinden çıkıyor (toplam {toplam}): {sütunlar}.',
      repeated,
      'Aynı para iki kez sayıldıysa sütunu silip dosyayı yeniden seçin.',
    );
  // A stationer's "Kırtasiye" and "Oyuncak" before his "Ciro". Where nothing else was spent, that is asked about already.
  const departments = own.filter((one) => !isSpent(one)).flatMap((one) => partsBefore(rows, one, spent));
  if (departments.length && departments.length < spent.length)
    ask(
      'Gider sayılan sütunlar her satırda yanlarındaki gelire eşit (toplam {toplam}): {sütunlar}.',
      departments,
      'Satışların bölümleriyse sütunlarını silip dosyayı yeniden seçin.',
    );
  const results = headings.flatMap((heading, column) =>
    isByKinds && PROFIT.test(normalizeImportText(heading)) && !own.some((one) => one.column === column)
      ? [{ column, heading: cellText(heading) }]
      : [],
  );
  const leftIn = (row: Row): Decimal =>
    own.reduce((sum, one) => {
      const value = numberIn(row, one.column);
      return isIncome(one) === (one.isReturned === true)
        ? sum.minus(value.abs())
        : sum.plus(isIncome(one) || one.isReturned ? value : value.neg());
    }, ZERO);
  const isOther = ({ column }: { column: number }) =>
    rows.some(
      (row) => !numberIn(row, column).isZero() && leftIn(row).minus(numberIn(row, column)).abs().gt(ONE),
    );
  // What is left of a row without a column that wasn't counted proves that it belongs to it.
  const isOfTwo = own.some(isSpent) || mapping.withholding !== undefined;
  const left = isOfTwo ? RESULT : PAID_OUT;
  const missed = headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const isMoney =
      isByKinds &&
      text &&
      !used.has(column) &&
      !PAID_OR_SOLD.test(text) &&
      !RESULT.test(text) &&
      !uncountedBy(text);
    // Of what was sold a part that is called a sale, too, is no charge.
    const isSale = SALES_KINDS.some((kind) => kind === kindNamed(text));
    // A landlord's result is what the tax that was withheld leaves.
    const isIn = (result: number) =>
      [-1, mapping.withholding ?? -1].some((withheld) =>
        rows.every((row) => {
          const missing = leftIn(row).minus(numberIn(row, withheld)).minus(numberIn(row, result));
          return missing.abs().eq(numberIn(row, column).abs()) && !(isSale && missing.gt(0));
        }),
      );
    return isMoney &&
      rows.some((row) => !numberIn(row, column).isZero()) &&
      headings.some(
        (other, result) =>
          left.test(normalizeImportText(other)) && !own.some((one) => one.column === result) && isIn(result),
      )
      ? [{ column, heading: cellText(heading) }]
      : [];
  });
  const contradicted = results.filter(isOther);
  if (contradicted.length)
    doubts.push(
      `Sayılan gelirle giderin farkı listenin kendi sonucunu (toplam ${sumOf(contradicted)}) tutmuyor: ${namesOf(contradicted)}. Bir sütun okunmamış ya da yanlış tarafta sayılmış olabilir.`,
    );
  else if (missed.length && own.some(isIncome)) {
    // "Gelir vergisi" may be the owner's, or that of his workers' wages.
    const isRightly = missed.some(({ heading }) => mayBeUncounted(normalizeImportText(heading), 'gider'))
      ? 'Mükellefin kendi vergisi, borcu ya da kişisel harcamasıysa doğrudur. '
      : '';
    ask(
      'Listenin kendi sonucunda olan sütunlar sayılmadı (toplam {toplam}): {sütunlar}.',
      missed,
      `${isRightly}Giderse başlığına “gideri”, gelirse “geliri” ekleyip dosyayı yeniden seçin.`,
    );
  }
  return { doubts, questions, asked: [...open, ...missed, ...shares] };
}

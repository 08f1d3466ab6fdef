// A bank's statement is the bank's own account of its customer: money that came in is its debt, "Alacak". In the books of who
// has the account it is the other way round. Which of them a list is, its running balance tells, and whose account it is at
// all, what only a bank prints or the rows' own words.
import {
  currencyOfHeading,
  currencyOfTitles,
  headingWithoutCurrency,
} from '../../../../kur/heading-currency.ts';
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost, namesDues, namesIn } from '../../ordinary-words.ts';
import { isCardPaid } from '../../uncounted.ts';
import { headingKey } from '../headings/column-questions.ts';
import type { BookImportColumn } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import type { ConfirmedColumn } from '../outcome/reading-question.ts';
import { sideTold } from './both-sides.ts';

const DAY = /^(?:(?:islem|hareket) )?tarihi?(?: (?:ve )?saati?)?$/;
const OTHER_DAY = /\btarihi?\b|^valoru?$/;
const AMOUNT = /^(?:(?:islem|hareket|net) )?(?:tutar|miktar|meblag)i?$/;
const DEBIT = /^borc(?: tutari?)?$/;
const CREDIT = /^alacak(?: tutari?)?$/;
const BALANCE = /^(?:(?:hesap|son|guncel|kalan|islem sonrasi) )?bakiye(?:si)?$/;
const TEXT = /^(?:islem )?aciklama(?:si|lar)?$/;
const SIDES: Readonly<Record<string, 'debit' | 'credit'>> = {
  a: 'credit',
  alacak: 'credit',
  b: 'debit',
  borc: 'debit',
};
/** "B/A" and "Borç/Alacak" head letters that are sides, "Blok" heads letters of places. */
const HEADS_SIDES = /^(?:\w+ )?(?:b(?:orc)? a(?:lacak)?|a(?:lacak)? b(?:orc)?)(?: \w+)?$/;
const DIRECTION = /^(?:(?:islem|hareket) )?(?:tur|turu|tip|tipi|yon|yonu)$/;

/** Only a bank prints them. */
export const BANKS_HEADING =
  /\bdekont\b|^valor|^hesaba g|^muhasebe(?:lesme)? tarihi|^kanal(?: sube)?$|^ek hesap\b/;
export const BANKS_TITLE =
  /\biban\b|\btr\d\d(?: ?\d{4}){5}|\bvadesiz\b|\bhesap (?:hareket|ozet)|\b(?!banka(?:nin|ya|dan)\b)\w*bank(?:a(?:si)?)?\b/;
/** Accounts of customers, suppliers and others, whose sides are no money; a bank's statement has no VAT. */
const OTHER_TITLE =
  /^\W*(?:hesap kodu\W*)?(?!10[02])[1-7]\d\d(?:[. ]\d{2,3}(?!\d))+\W+\p{L}{4,}|\b(?:cari (?:kod|ad|[uü]nvan|hesap eks)|al[ıi]c[ıi]lar|sat[ıi]c[ıi]|tedarik[cç]i|mutabakat)/iu;
const OTHER_HEADING =
  /^(?:cari|firma|unvan|musteri|hasta|muvekkil|danisan|ogrenci|daire|malik|sakin|uye|kiraci)\b|^(?:evrak|fis|belge) t[iu]|\b(?<!karsi )hesap (?:kodu|adi)$|^(?:siparis|fatura)\b|\b(?:kdv|matrah|stopaj|tevkifat)\b/;

const CAME = /\bgelen\b|\byatan\b/;
const WENT = /\bgiden\b/;
/** What a bank takes for its own work, or hands out. */
const BANKS_ROW = /\b(?:bsmv|hesap isletim|atm|(?:eft|fast|havale) (?:masraf|ucret|komisyon)\w*)\b/;
const OF_MONEY = /\b(?:ode(?:me|n)\w*|tahsil\w*|eft|fast|havale\w*|pos|kart\w*|nakit)\b/;
const OF_LEDGER = /\b(?:fatura\w*|irsaliye\w*|tahakkuk\w*|alis\w*|alimi?)\b/;

/** A bank's slip is no document of a sale, nor its "İşlem türü" the kind of an entry. */
const NO_DOCUMENTS: Partial<Record<BookImportColumn, string>> = {
  documentNo: 'Dekont No',
  documentType: 'İşlem',
  kind: 'İşlem',
  collected: 'İşlem',
  collectedOn: 'Valör',
};

export interface Line {
  day: string;
  described: string;
  /** What Alacak or a plus says that it moved. */
  moved: Decimal;
  balance: Decimal | null;
}

/** Of a statement's rows a few may stand in another order than its balances. */
const SHARE_THAT_RUNS = 0.8;

/** Whether the balance grows with what the lines moved (1) or gets smaller (−1); 0 where it doesn't tell. */
function growthOf(lines: readonly Line[]): number {
  const provenBy = (ordered: readonly Line[]) => {
    const steps = ordered.flatMap(({ moved, balance }, at) => {
      const before = ordered[at - 1]?.balance;
      return before && balance && !moved.isZero() ? [{ moved, grown: balance.minus(before) }] : [];
    });
    const grows = steps.filter(({ moved, grown }) => grown.eq(moved)).length;
    const falls = steps.filter(({ moved, grown }) => grown.eq(moved.neg())).length;
    const isProven = steps.length > 0 && Math.max(grows, falls) >= steps.length * SHARE_THAT_RUNS;
    return isProven && !(grows && falls) ? (grows ? 1 : -1) : 0;
  };
  const [first = '', last = ''] = [lines.at(0)?.day, lines.at(-1)?.day];
  const [oldestFirst, newestFirst] = [provenBy(lines), provenBy(lines.toReversed())];
  if (first !== last) return first < last ? oldestFirst : newestFirst;
  return oldestFirst && newestFirst && oldestFirst !== newestFirst ? 0 : oldestFirst || newestFirst;
}

/** A shop pays it, and a landlord is paid. */
const RENT = /\bkira(?:si|lari|lar)?\b/;

/** What lines say themselves of their side, and whether they stand on it. */
const sidesTold = (lines: readonly Line[]) =>
  lines.flatMap(({ described, moved }) => {
    if (RENT.test(described)) return [];
    const side = sideTold(described, false) ?? (isOrdinaryCost(described) ? 'spent' : null);
    return side ? [{ side, isTrue: (side === 'received') === moved.gt(ZERO) }] : [];
  });

const isReceived = ({ moved }: Line): boolean => moved.gt(ZERO);
const isOfLedger = ({ described }: Line): boolean => OF_LEDGER.test(described) && !OF_MONEY.test(described);

/** Whether the rows' own words say that these are money which came and went. */
function isToldByRows(lines: readonly Line[]): boolean {
  const moving = lines.filter(({ moved }) => !moved.isZero());
  if (moving.some((line) => isReceived(line) && isOfLedger(line))) return false;
  if (moving.some((line) => (isReceived(line) ? CAME : BANKS_ROW).test(line.described))) return true;
  const told = sidesTold(moving);
  // A customer's account has sales and payments, but no costs.
  return told.some(({ side }) => side === 'spent') && told.every(({ isTrue }) => isTrue);
}

/** To a supplier's account his invoices are added, and no payments. */
const isOfPayments = (lines: readonly Line[]): boolean => {
  const received = lines.filter(isReceived);
  return (
    received.length > 0 &&
    received.every(({ described }) => OF_MONEY.test(described) && !OF_LEDGER.test(described))
  );
};

/** A bank's statement names who paid or was paid; an account of one firm needn't. */
const namesSomebody = ({ described }: Line): boolean =>
  namesIn(described).some(
    (word) => /^[^\d]{2,}$/.test(word) && ![OF_MONEY, CAME, WENT].some((plain) => plain.test(word)),
  );
/** Books begin with the paper: "Fatura Ali Er"; a bank with the payer. */
const isOwnInvoice = (line: Line): boolean =>
  isOfLedger(line) && (line.described.search(OF_LEDGER) === 0 || !namesSomebody(line));
export const isOwnPayment = (line: Line): boolean =>
  OF_MONEY.test(line.described) && !/\bkart/.test(line.described) && !namesSomebody(line);

/** A supplier's account has what he brought, and what he was paid for it. */
function isOfSupplier(lines: readonly Line[]): boolean {
  const moving = lines.filter(({ moved }) => !moved.isZero());
  const received = moving.filter(isReceived);
  const spent = moving.filter((line) => !isReceived(line));
  const isFromNothing = received.some(({ moved, balance }) => balance?.eq(moved));
  const isSettled =
    spent.length > 0 &&
    spent.every(isOwnPayment) &&
    !received.some(({ described }) => OF_MONEY.test(described));
  return received.some(isOwnInvoice) || (isSettled && (isFromNothing || received.every(isOfLedger)));
}

/** A day, a text and an amount. */
const BARE_COLUMNS = 3;
/** Without a balance, too, a statement's own words and signs prove its sides: all that came is called so, and the rest has a minus. */
const areSignedAsTold = (lines: readonly Line[], livesOfDues: boolean): boolean =>
  lines.some(isReceived) &&
  lines.some(({ moved }) => moved.isNegative()) &&
  lines.every(
    (line) => !isReceived(line) || CAME.test(line.described) || (livesOfDues && namesDues(line.described)),
  ) &&
  sidesTold(lines).every(({ isTrue }) => isTrue);

/** A lone "A" below "Tür" may be "Alış". */
function areSidesHeaded(heading: string, cells: readonly string[]): boolean {
  const told = new Set(cells);
  return (
    HEADS_SIDES.test(heading) ||
    (DIRECTION.test(heading) && (told.size > 1 || [...told].some((text) => text.length > 1)))
  );
}

interface Places {
  day: number;
  amount: number;
  debit: number;
  credit: number;
  balance: number;
}

export function placesIn(row: Row): Places | null {
  const texts = Array.from(row, (cell) => normalizeImportText(headingWithoutCurrency(cellText(cell))));
  const at = (pattern: RegExp) => texts.findIndex((text) => pattern.test(text));
  const places = {
    day: at(DAY),
    amount: at(AMOUNT),
    debit: at(DEBIT),
    credit: at(CREDIT),
    balance: at(BALANCE),
  };
  const { day, amount, debit, credit, balance } = places;
  const hasSides = Math.min(debit, credit) >= 0;
  const isBare = amount >= 0 && texts.filter(Boolean).length === BARE_COLUMNS;
  const isTold =
    amount >= 0 && (balance >= 0 || texts.some((text) => HEADS_SIDES.test(text) || DIRECTION.test(text)));
  return day >= 0 && (hasSides || isTold || isBare) ? places : null;
}

/** The column whose letters say on which side the amounts stand. */
function letterColumn(headings: Row, below: readonly Row[]): number {
  return headings.findIndex(
    (heading, column) =>
      cellText(heading) &&
      below.length > 0 &&
      below.every((row) => normalizeImportText(row[column]) in SIDES),
  );
}

const turned = (lines: readonly Line[], growth: number): Line[] =>
  lines.map((line) => ({ ...line, moved: line.moved.times(growth) }));
const isContradictedBy = (lines: readonly Line[]): boolean =>
  lines.some(({ described, moved }) => (moved.gt(ZERO) ? WENT : CAME).test(described));

/** Rows may have been taken out of a statement: then no balance follows another, and only one way fits the words of the rest. */
function growthTold(lines: readonly Line[]): number {
  // A customer's account has what was sold to him, too.
  if (lines.some(isOfLedger)) return 0;
  const ways = [1, -1].filter((growth) => {
    const inBooks = turned(lines, growth);
    return (
      isToldByRows(inBooks) &&
      !isContradictedBy(inBooks) &&
      sidesTold(inBooks.filter(({ moved }) => !moved.isZero())).every(({ isTrue }) => isTrue)
    );
  });
  return ways.length === 1 ? (ways[0] ?? 0) : 0;
}

/** Whether a letter beside each amount tells the account of one firm: mostly papers on one side of it, or nobody's name anywhere. */
function isOfFirm(lines: readonly Line[]): boolean {
  const moving = lines.filter(({ moved }) => !moved.isZero());
  const sides = [moving.filter(isReceived), moving.filter((line) => !isReceived(line))];
  const areInvoices = (side: readonly Line[]) =>
    side.filter((line) => isOwnInvoice(line) && sideTold(line.described, false) !== 'spent').length * 2 >
    side.length;
  return (
    sides.some(areInvoices) ||
    !moving.some((line) => namesSomebody(line) || RENT.test(line.described) || sidesTold([line]).length)
  );
}

/** A cash book, or the account of the bank or the cash in its owner's books. */
const OWN_TITLE = /\bkasa\b|^(?:hesap kodu )?10[02]\b/;

/** A single row may have come back, or say something else: most of them tell whether money came in as the bank's debt. */
function growthOfLetters(lines: readonly Line[], titles: readonly string[]): number {
  const moving = lines.filter(({ moved, described }) => !moved.isZero() && described !== 'pos');
  const told = sidesTold(moving);
  const wrong = told.filter(({ isTrue }) => !isTrue);
  const isOwn = titles.some((title) => OWN_TITLE.test(normalizeImportText(title)));
  // What was bought may have come back; what was sold doesn't go out.
  const sold = told.filter(({ side }) => side === 'received');
  const isSoldWrong = sold.filter(({ isTrue }) => !isTrue).length * 2 > sold.length;
  if (!isOwn && !isSoldWrong && wrong.length * 2 <= moving.length) return isOfFirm(lines) ? 0 : 1;
  // There both what was sold and what was spent stand on the other side.
  const areBoth = sold.length > 0 && sold.length < told.length;
  return wrong.length === told.length && (isOwn || areBoth) ? -1 : 0;
}

/** "POS KOMİSYON BORÇ": that a fee was debited is no debt. */
const DEBITED = /\b(?:komisyon|ucret|masraf|bsmv)\w* borc(?: kayd\w*)?$/;
const withoutMark = (cell: Cell = null): Cell =>
  DEBITED.test(normalizeImportText(cell))
    ? cellText(cell).replace(/\s+bor[çc](?:\s+kayd\S*)?\s*$/iu, '')
    : cell;

/** As what a column of this list has counted, as its user has confirmed it. */
export type KnownSide = Pick<ConfirmedColumn, 'column' | 'side' | 'isMinus'>;

/** Gives a bank's statement the columns "Giriş" and "Çıkış", and leaves it no others that a document has. */
export function withStatementSides(
  sheet: SheetData,
  known: readonly KnownSide[] = [],
  livesOfDues = false,
): SheetData {
  const { name, rows } = sheet;
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex(placesIn);
  const headings = Array.from(rows[headerRow] ?? []);
  const places = placesIn(headings);
  if (!places) return sheet;
  const { day, amount, debit, credit, balance } = places;
  const texts = headings.map(normalizeImportText);
  const titles = [name, ...rows.slice(0, headerRow).flat()].map(cellText);
  const currencies = [currencyOfTitles(titles), ...headings.map((one) => currencyOfHeading(cellText(one)))];
  if (currencies.some((currency) => (currency ?? 'TRY') !== 'TRY')) return sheet;

  const valueIn = (row: Row, column: number) => readNumber(row[column] ?? null).value ?? ZERO;
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => readDate(row[day] ?? null) !== null && !row.some(namesTotal));
  const hasSides = Math.min(debit, credit) >= 0;
  const isSigned = !hasSides && below.some((row) => valueIn(row, amount).isNegative());
  const moving = below.filter((row) => !valueIn(row, amount).isZero());
  const letters = hasSides || isSigned ? -1 : letterColumn(headings, moving);
  const movedIn = (row: Row): Decimal => {
    if (hasSides) return valueIn(row, credit).abs().minus(valueIn(row, debit).abs());
    const value = valueIn(row, amount);
    return SIDES[normalizeImportText(row[letters])] === 'debit' ? value.neg() : value;
  };
  const described = texts.findIndex((text) => TEXT.test(text));
  const lines = below.map((row) => ({
    day: readDate(row[day] ?? null) ?? '',
    described: normalizeImportText(
      described < 0 ? row.filter((cell) => typeof cell === 'string').join(' ') : row[described],
    ),
    moved: movedIn(row),
    balance: readNumber(row[balance] ?? null).value,
  }));
  const isBanks = texts.some((text) => BANKS_HEADING.test(text));
  // Nobody else thanks for the payment of a card.
  const isOfCard = hasSides && lines.some((line) => isReceived(line) && isCardPaid(line.described));
  const isPrintedByBank =
    isBanks || isOfCard || titles.some((title) => BANKS_TITLE.test(normalizeImportText(title)));
  // Where no balance follows another, a bank's own list stands as banks print it, and a single cost with its minus went out.
  const isOneCost = isSigned && balance >= 0 && lines.length === 1;
  const isAsPrinted = isBanks ? lines.length === 1 || isToldByRows(lines) : isOneCost && isToldByRows(lines);
  const areSides = (received: number, spent: number) =>
    [received, spent].every((column, at) =>
      known.some(
        (one) =>
          one.column === headingKey(headings[column]) &&
          one.side === (at ? 'gider' : 'gelir') &&
          (hasSides || one.isMinus === (at === 1)),
      ),
    );
  const [isAsBefore, isTurnedAsBefore] = hasSides
    ? [areSides(credit, debit), areSides(debit, credit)]
    : [isSigned && areSides(amount, amount), false];
  const before = isAsBefore === isTurnedAsBefore ? 0 : isAsBefore ? 1 : -1;
  const sides = moving.map((row) => normalizeImportText(row[letters]));
  const areHeaded = letters >= 0 && areSidesHeaded(texts[letters] ?? '', sides);
  const isOpen = hasSides || (balance >= 0 && isSigned);
  // Two sides and a balance are a bank's as long as nothing says that they are a firm's account.
  const isPlain = (hasSides || isSigned) && balance >= 0 && !isOfSupplier(lines);
  const isPlainAlone = isPlain && !lines.some(isOwnInvoice) && sidesTold(lines).every(({ isTrue }) => isTrue);
  const isSignedAsTold = isSigned && areSignedAsTold(lines, livesOfDues);
  if (!hasSides && balance < 0 && !isSignedAsTold && !areHeaded) return sheet;
  const growth =
    growthOf(lines) ||
    (areHeaded ? growthOfLetters(lines, titles) : 0) ||
    (isAsPrinted || isSignedAsTold || isOfCard ? 1 : 0) ||
    (isOpen ? before || growthTold(lines) : 0) ||
    (isPlainAlone ? 1 : 0);
  const inBooks = turned(lines, growth);
  // "Gelen havale masrafı" goes out.
  const isContradicted = !areHeaded && isContradictedBy(inBooks);
  const isOther =
    titles.some((title) => OTHER_TITLE.test(title)) || texts.some((text) => OTHER_HEADING.test(text));
  // Amounts that only add up may be anybody's.
  const isTwoSided = hasSides || isSigned || letters >= 0;
  const isOfMoney =
    (before !== 0 && growth === before) ||
    (growth > 0
      ? isPrintedByBank ||
        isPlain ||
        (areHeaded && !isOfFirm(lines)) ||
        (isTwoSided && (isToldByRows(inBooks) || isOfPayments(inBooks)))
      : growth < 0 && (hasSides || letters >= 0) && isToldByRows(inBooks));
  if (!isOfMoney || isOther || isContradicted) return sheet;

  const [received, spent] = growth > 0 ? [credit, debit] : [debit, credit];
  const used = [amount, letters];
  const plain = headings.map((heading, column): Cell => {
    const text = texts[column] ?? '';
    if (column === day) return 'Tarih';
    if (column === described) return 'Açıklama';
    if (column === balance) return 'Bakiye';
    if (hasSides && column === received) return 'Giriş';
    if (hasSides && column === spent) return 'Çıkış';
    if (used.includes(column)) return null;
    if (OTHER_DAY.test(text)) return 'Valör';
    return NO_DOCUMENTS[matchColumn(text, false) ?? 'amount'] ?? heading;
  });
  const named = {
    ...sheet,
    rows: rows
      .map((row) =>
        described >= 0 && described < row.length ? row.with(described, withoutMark(row[described])) : row,
      )
      .with(headerRow, plain),
  };
  if (hasSides) {
    // Some print what went out with a minus.
    const unsigned = (row: Row) =>
      [debit, credit].reduce(
        (given, side) =>
          valueIn(row, side).isNegative() ? given.with(side, valueIn(row, side).abs().toNumber()) : given,
        row,
      );
    return { ...sheet, rows: named.rows.map((row, at) => (at > headerRow ? unsigned(row) : row)) };
  }
  const sideOf = (isReceived: boolean) => (row: Row) => {
    const moved = movedIn(row).times(growth);
    if (readNumber(row[amount] ?? null).error !== undefined) return isReceived ? row[amount] : null;
    return row.some(namesTotal) || moved.isZero() || moved.gt(ZERO) !== isReceived
      ? null
      : moved.abs().toNumber();
  };
  return withColumns(named, headerRow, [
    { heading: 'Giriş', cellOf: sideOf(true) },
    { heading: 'Çıkış', cellOf: sideOf(false) },
    // An account has one, though its list doesn't show it.
    ...(balance < 0 ? [{ heading: 'Bakiye', cellOf: () => null }] : []),
  ]);
}

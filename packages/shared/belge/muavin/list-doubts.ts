// What a list says of itself that its amounts can't tell: only the user knows whether they were read as they are meant.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { otherDocuments } from '../../sheets/other-documents.ts';
import { isBeforeInvoice, isReturnPaper } from '../../sheets/paper-names.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';
import { VAT_RATES } from '../../sheets/vat-rates.ts';
import { isDisputed, isVoid, saysCancelled } from '../../sheets/void-rows.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../text/dates.ts';
import { formatInteger } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { PAYMENT_WORDS } from '../../text/payment-words.ts';
import { accountsAboveOthers, countPrintedTwice } from './repeated-lines.ts';
import type { LedgerLine, RowRules } from './rows.ts';

/** A column of what each account began with, which none of its lines holds: "2024 Devir". */
function openingColumn(rows: readonly Row[], { headerRow, mapping }: RowRules, lines: readonly LedgerLine[]) {
  // A column that the mapping already reads is left out, since its amounts are in the lines.
  const used = Object.values(mapping);
  // The headings become text before the search, so the user is shown the heading as the file
  // writes it, and undefined when no column fits.
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    if (used.includes(column) || !/\b(devir|devreden|onceki|acilis)\b/.test(foldText(heading))) return false;
    // rowNo counts from one and rows from zero, hence the minus one. An unreadable cell gives
    // undefined, not false, so a column with nothing but blanks and zeros raises no doubt.
    return lines.some(({ rowNo }) => readNumber(rows[rowNo - 1]?.[column]).value?.isZero() === false);
  });
}

/**
 * These patterns are tested on folded text, so they are written without Turkish letters. The
 * missing boundary at the end lets suffixes through: "satislar" matches as well as "satis".
 */
const INVOICED = /\b(fatura|satis|alis)/;
const RETURNED = /\biade/;
/**
 * One word may stand before the plural, as in "kesilen faturalar"; a longer sentence that mentions
 * invoices further on isn't taken for a heading.
 */
const SALES = /^(\p{L}+ )?(fatura|satis)lar/u;
const PAYMENTS = /^(\p{L}+ )?(tahsilat|odeme|cek)ler|^(\p{L}+ )?(tahsilat|odeme|havale)lar/u;
/**
 * The dollar sign binds only the English words, which count just at the end of a text, while the
 * Turkish ones may stand anywhere in it.
 */
const PAID = new RegExp(String.raw`${PAYMENT_WORDS}|\b(?:dekont|makbuz|virman|payments?$|collections?$)`);

/** Whether one column calls some of a list's rows invoices and others payments or returns. */
function namesPayments(rows: readonly Row[], lines: readonly LedgerLine[]): boolean {
  // Kinds are kept per column, because only a column that holds both tells its rows apart.
  // "Fatura" throughout one column and "Dekont" throughout another prove nothing.
  const kinds = new Map<number, Set<'fatura' | 'odeme'>>();
  for (const { rowNo } of lines)
    for (const [column, cell] of (rows[rowNo - 1] ?? []).entries()) {
      // Cells without a letter, such as numbers and dates, are spared the folding and leave the
      // patterns an empty text.
      const text = typeof cell === 'string' && /\p{L}/u.test(cell) ? foldText(cell) : '';
      const isReturn = RETURNED.test(text) || isReturnPaper(cell);
      const [isInvoice, isPayment] = [INVOICED.test(text) || isReturn, PAID.test(text)];
      // A cell that names both kinds, like "fatura dekont", says as little as one that names
      // neither.
      if (isInvoice === isPayment) continue;
      const own = kinds.get(column) ?? new Set();
      // A return passed the test above as an invoice, but is filed with the payments, as it too
      // belongs on the side opposite to an invoice.
      kinds.set(column, own.add(isInvoice && !isReturn ? 'fatura' : 'odeme'));
    }
  // Or they stand below headings of their own.
  const headings = rows.flatMap((row) => {
    // Blank cells drop out here, so a row counts as a heading only if a single cell of it is
    // filled, in whichever column.
    const [only = '', another] = row.flatMap((cell) => cellText(cell) || []);
    return another === undefined && !/\d/.test(only) ? foldText(only) : [];
  });
  const areApart = headings.some((text) => SALES.test(text)) && headings.some((text) => PAYMENTS.test(text));
  return areApart || [...kinds.values()].some((own) => own.size > 1);
}

const STATE = /^(fis |kayit |belge |fatura )?(durum|statu)|^iptal/;
const NOT_BOOKED = /^(taslak|onaysiz|onay bekliyor|beklemede|gecici|silindi)/;

/** Lines whose own state says that they were cancelled or never booked. */
function notBooked(rows: readonly Row[], { headerRow }: RowRules, lines: readonly LedgerLine[]): number {
  const columns = (rows[headerRow] ?? []).flatMap((heading, column) => {
    const words = foldText(cellText(heading));
    // A heading that begins with "iptal" is itself the question whether a row was cancelled; the
    // flag keeps that for reading the answers below it.
    return STATE.test(words) ? { column, asks: words.startsWith('iptal') } : [];
  });
  const isNone = ({ rowNo }: LedgerLine) =>
    columns.some(({ column, asks }) => {
      const cell = rows[rowNo - 1]?.[column];
      const mark = foldText(cellText(cell));
      // A bare answer means a cancellation only under such a question, so saysCancelled isn't
      // asked of the other state columns.
      return isVoid(cell) || isDisputed(cell) || NOT_BOOKED.test(mark) || (asks && saysCancelled(cell));
    });
  // A line counts once even if two state columns agree. Zero, also for a list without such a
  // column, lets listDoubts go on to withoutBooking.
  return columns.length ? lines.filter(isNone).length : 0;
}

/** A second column of amounts, "Tahsilat" beside "Tutar": each row has only one of both. */
function otherSide(rows: readonly Row[], { headerRow, mapping }: RowRules): string | undefined {
  const { amount, date = -1 } = mapping;
  if (amount === undefined) return;
  const used = Object.values(mapping);
  const isFilled = (row: Row, column: number) => readNumber(row[column]).value?.isZero() === false;
  // Only rows with a digit in their date column are compared. A total without a date may have both
  // columns filled and would otherwise rule the column out.
  const dated = rows.slice(headerRow + 1).filter((row) => /\d/.test(cellText(row[date])));
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    if (used.includes(column) || !/\p{L}/u.test(heading) || NO_AMOUNT.test(foldText(heading))) return false;
    const alone = dated.filter((row) => isFilled(row, column) && !isFilled(row, amount));
    // One row with both amounts is enough to reject the column. Rows of 100 and blank, then blank
    // and 40, pass; a row of 100 and 20 shows that the second figure merely accompanies the first.
    return alone.length > 0 && !dated.some((row) => isFilled(row, column) && isFilled(row, amount));
  });
}
/**
 * "bakiye" and "kalan" exclude a heading wherever they occur in it, the others only as whole
 * words, so that "no" doesn't match inside a longer one.
 */
const NO_AMOUNT =
  /bakiye|kalan|\b(no|numara\w*|kod\w*|sira|vade|gun|miktar|adet|oran|kur|doviz\w*|dvz|usd|eur|gbp)\b/;

/** Nobody books an order, an offer or a guarantee. */
const GUARANTEE = /^teminat( mektubu| senedi| ceki)?$/;

/**
 * Lines whose text says that they never counted, or were cancelled without a line that takes them back; in a statement also
 * those that name no movement.
 */
function* withoutBooking(
  rows: readonly Row[],
  lines: readonly LedgerLine[],
  isStatement: boolean,
  printedBalance: (line: LedgerLine) => number | null,
): Steps<LedgerLine[]> {
  // With a sign of -1 this gives the key that a line taking this one back would have: a debit of
  // 5000 yields -5000, just what a credit of 5000 yields by itself.
  const netOf = ({ accountCode, counterpartyCode, debitMinor, creditMinor }: LedgerLine, sign = 1n) =>
    `${accountCode} ${counterpartyCode} ${sign * (debitMinor - creditMinor)}`;
  // Cancelled lines are kept apart from those found, because the line that takes one back may come
  // later and can be looked for only after all have been read.
  const cancelled = new Set<LedgerLine>();
  const found = new Set<LedgerLine>();
  yield* forEachInSteps(lines, (line) => {
    // A balance printed beside the line shows that the list itself counted it, whatever its text
    // says.
    if (printedBalance(line) !== null) return;
    const row = rows[line.rowNo - 1] ?? [];
    // Outside a statement this stays empty, so there only isVoid can mark a line.
    const texts = row.flatMap((cell) =>
      isStatement && typeof cell === 'string' && MAYBE_NONE.test(cell) ? foldText(cell) : [],
    );
    if (row.some(isVoid) || texts.some((text) => /\biptal\b/.test(text))) cancelled.add(line);
    if (texts.some((text) => GUARANTEE.test(text)) || (isStatement && row.some(isBeforeInvoice)))
      found.add(line);
  });
  if (!cancelled.size) return [...found];
  const nets = new Set<string>();
  yield* forEachInSteps(lines, (line) => nets.add(netOf(line)));
  // Filtering the lines anew keeps their order, which decides the one that listDoubts quotes. A
  // cancelled line of 5000 is dropped if any line of the same account and counterparty has -5000;
  // one with a net of zero matches itself and is dropped, too.
  return lines.filter((line) => found.has(line) || (cancelled.has(line) && !nets.has(netOf(line, -1n))));
}
/** Spares the cells of a long list from being folded. */
const MAYBE_NONE = /[iİ]ptal|tem[iİ]nat/i;

const NEARLY_ALL = 0.6;

/** The first voucher whose sides differ, where those of nearly all others are equal. */
function* unevenVoucher(lines: readonly LedgerLine[]): Steps<LedgerLine | undefined> {
  // The date is part of the key, so a number used again on another day is another voucher. The
  // first line is kept to tell the user where to look.
  const vouchers = new Map<string, { first: LedgerLine; debit: bigint; credit: bigint }>();
  yield* forEachInSteps(lines, (line) => {
    if (!line.documentNo) return;
    const key = `${line.txDate} ${line.documentNo}`;
    const { first, debit, credit } = vouchers.get(key) ?? { first: line, debit: 0n, credit: 0n };
    vouchers.set(key, { first, debit: debit + line.debitMinor, credit: credit + line.creditMinor });
  });
  const all = [...vouchers.values()];
  const uneven = all.filter(({ debit, credit }) => debit !== credit);
  // A ledger of some accounts has only one side of most vouchers.
  const isWhole = all.every(({ debit, credit }) => debit && credit);
  // Fewer than four in ten may be uneven: of ten vouchers three still raise the doubt, four don't.
  // A single uneven voucher has no others to compare with and stays unmentioned.
  return isWhole && uneven.length < all.length * (1 - NEARLY_ALL) ? uneven[0]?.first : undefined;
}

/** The heading of the VAT that an invoice list has beside its amounts, where these are what it is reckoned of. */
function vatBeside(rows: readonly Row[], { headerRow, mapping }: RowRules): string | undefined {
  // Signs are dropped so that a return with both figures negative still compares. What can't be
  // read becomes zero, and the filter below leaves it out.
  const numberIn = (row: Row, column: number) => Math.abs(readNumber(row[column]).value?.toNumber() ?? 0);
  const { amount = -1 } = mapping;
  return (rows[headerRow] ?? []).map(cellText).find((heading, column) => {
    if (column === amount || !/\bkdv\b/.test(foldText(heading))) return false;
    const taxed = rows.slice(headerRow + 1).filter((row) => numberIn(row, column) && numberIn(row, amount));
    // At a rate of 20, a tax of 200 beside 1.000 fits and means that the amount is without tax.
    // Beside 1.200 that rate would need 240, so the row doesn't fit. The tolerance absorbs
    // rounding.
    const isOnTop = (row: Row) =>
      VAT_RATES.some((rate) => Math.abs(numberIn(row, column) - (numberIn(row, amount) * rate) / 100) < 0.02);
    // More than half of the taxed rows must fit: two of three are enough, one of two isn't.
    return taxed.length > 0 && taxed.filter(isOnTop).length * 2 > taxed.length;
  });
}

const MONTH = new RegExp(`\\b(${FOLDED_MONTH_NAMES.join('|')})\\b`);

/** Below a statement's movements a heading may begin a list of other things: open cheques, orders, deliveries. */
export function otherSection(
  rows: readonly Row[],
  { headerRow, fallbackAccountCode }: RowRules,
  lines: readonly LedgerLine[],
  printedBalance: (line: LedgerLine) => number | null,
): string | null {
  // The search between these two relies on the lines being in the order of their rows.
  const [first, last] = [lines[0], lines.at(-1)];
  if (!fallbackAccountCode || !first || !last) return null;
  const onlyOf = (row: Row) => {
    const [only = '', another] = row.flatMap((cell) => cellText(cell) || []);
    return another === undefined ? only : '';
  };
  // A page's title stands above the first one, too.
  const titles = new Set(rows.slice(0, headerRow).map((row) => foldText(onlyOf(row))));
  const at = rows.findIndex((row, index) => {
    const text = foldText(onlyOf(row));
    // The index counts from zero, so one equal to first.rowNo is the row just after the first
    // line.
    const isBetween = index >= first.rowNo && index < last.rowNo;
    // Digits and month names are ruled out because a date or a month's name between movements only
    // divides the same list.
    return isBetween && /\p{L}{3}/u.test(text) && !/\d/.test(text) && !MONTH.test(text) && !titles.has(text);
  });
  // A heading at index 9 is row 10, so the lines below it, from row 11 on, all have a rowNo above
  // 9.
  const below = at < 0 ? [] : lines.filter(({ rowNo }) => rowNo > at);
  // One line below without a printed balance is enough for the doubt; where each has one, the
  // statement goes on under the heading.
  return below.some((line) => printedBalance(line) === null)
    ? `"${onlyOf(rows[at] ?? [])}" başlığının altındaki ${formatInteger(below.length)} satır da hareket olarak okundu. Başka bir listeyse (açık çekler, siparişler gibi) bu satırları silip yeniden yükleyin.`
    : null;
}

/**
 * Each check gives a heading, a line, a count or a flag, and the sentences are made only at the
 * end. Their order in the array is the order in which the user reads them, whichever check ran
 * first.
 */
export function* listDoubts(
  rows: readonly Row[],
  rules: RowRules,
  lines: readonly LedgerLine[],
  hasOpenings: boolean,
  printedBalance: (line: LedgerLine) => number | null,
): Steps<string[]> {
  const { headerRow, mapping, fallbackAccountCode } = rules;
  // A list here has one amount column and an account given for all its lines. The advice on
  // payments, document numbers and VAT makes sense only there.
  const isList = fallbackAccountCode !== undefined && mapping.amount !== undefined;
  const isOneSided =
    !lines.some(({ debitMinor }) => debitMinor) || !lines.some(({ creditMinor }) => creditMinor);
  // The cheap conditions come first, so that namesPayments goes through the cells only when no
  // column tells the side and all amounts did fall on one.
  const paidWithoutSide = isList && mapping.side === undefined && isOneSided && namesPayments(rows, lines);
  const vat = isList && vatBeside(rows, rules);
  const numbers =
    isList && mapping.documentNo === undefined && otherDocuments(rows, headerRow, Object.values(mapping));
  const printedTwice = yield* countPrintedTwice(lines);
  // Where openings were read, a column of them left aside takes nothing from the balances, so it
  // isn't looked for.
  const unread = hasOpenings ? undefined : openingColumn(rows, rules, lines);
  const [above] = accountsAboveOthers(lines);
  const withoutForce = notBooked(rows, rules, lines);
  const uneven = yield* unevenVoucher(lines);
  const second = otherSide(rows, rules);
  // Once a state column has told of cancelled lines, their texts aren't searched as well, or the
  // same lines could be reported twice.
  const [unbooked, ...others] = withoutForce
    ? []
    : yield* withoutBooking(rows, lines, fallbackAccountCode !== undefined, printedBalance);
  return [
    withoutForce > 0 &&
      `${formatInteger(withoutForce)} satırın durumu iptal ya da taslak ya da hatalı görünüyor, ama hareket olarak okundu. Deftere geçmediyse bu satırları silip yeniden yükleyin.`,
    second &&
      `"${second}" sütunundaki tutarlar okunmadı; satırlarında başka tutar yok. İki sütunu Borç ve Alacak olarak seçin.`,
    unbooked &&
      `${unbooked.rowNo}. satır ("${unbooked.description ?? unbooked.documentNo ?? ''}")${others.length ? ` ve ${formatInteger(others.length)} satır daha` : ''} hareket olarak okundu, ama iptal edilmiş ya da deftere yazılmayan bir belge olabilir. Öyleyse silip yeniden yükleyin.`,
    uneven &&
      `${formatDateTR(uneven.txDate)} tarihli ${uneven.documentNo} no.lu fişin borcu alacağına eşit değil (${uneven.rowNo}. satır); bir satırı eksik ya da tutarı yanlış okunmuş olabilir.`,
    paidWithoutSide &&
      'Listede faturaların yanında ödemeler ya da iadeler de var, ama tutarların işareti ve yönü yok; hepsi aynı tarafa yazılıyor. Ödemeleri ve iadeleri eksi yazın ya da "Tutarın yönü" sütununu seçin.',
    numbers &&
      `Listede fatura numarası yok; satırları "${numbers}" ayırıyor. Fatura değil başka belgelerse (sipariş, çek, gümrük beyannamesi gibi) bu listeyi yüklemeyin.`,
    vat &&
      `Seçilen tutarlar KDV hariç: "${vat}" sütunundaki vergi bunların üstüne ekleniyor. KDV dahil tutarın sütununu seçin; böyle bir sütun yoksa dosyaya ekleyin.`,
    statedUnit(rows.slice(0, headerRow + 1)) &&
      'Dosya tutarların bin ya da milyon lira olarak yazıldığını söylüyor; lira olarak okundular. Tutarları lira olarak yazıp yeniden yükleyin.',
    printedTwice > 0 &&
      `${formatInteger(printedTwice)} satır dosyada aynı sırayla iki kez geçiyor; bir sayfa iki kez yazdırılmış ya da kopyalanmış olabilir. Öyleyse tekrarını silip yeniden yükleyin.`,
    unread &&
      `"${unread}" sütunu okunmadı; hesapların açılış bakiyesi eksik kalır. Devri her hesabın ilk satırı olarak, tarihiyle yazıp yeniden yükleyin.`,
    above &&
      `${above} hesabının hem kendi satırları hem alt hesaplarının satırları hareket olarak okundu; kendi satırları alt hesapların toplamıysa tutarlar iki kez sayılır. Toplamsa bu satırları dosyadan silip yeniden yükleyin.`,
  ].flatMap((doubt) => doubt || []);
}

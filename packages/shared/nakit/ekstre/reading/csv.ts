/*
 * Turns the text of a bank's CSV export into one or more readings of its movements, each with
 * amounts, balances, period, currency, errors and doubts. The heading row is found first, since it
 * fixes the delimiter and the column numbers that later steps use to index cells. Rows are then
 * cut, repaired, dated and sorted into those that count and those left out; a row is left out by
 * clearing its txDate. From there readingsOf splits the rows by account and settles the currency,
 * while readRows turns dated rows into movements. Where the file leaves a choice open, several
 * labelled readings are returned, and their order matters because parseEkstreCsvText takes the
 * first.
 */
import { parseImportCurrency } from '../../../banka/liste/cells.ts';
import { currencyOfHeading, namedCurrency } from '../../../kur/heading-currency.ts';
import { minorToDecimal } from '../../../money/minor.ts';
import { DELIMITERS, wholeLines } from '../../../sheets/csv.ts';
import { withDaysFirst } from '../../../sheets/day-order.ts';
import { readDate } from '../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal, totalDoubts } from '../../../sheets/list-total.ts';
import { comesAgain } from '../../../sheets/repeated-block.ts';
import { normalizeText } from '../../../sheets/sheet.ts';
import { isCarriedBalance } from '../../../text/carried-balance.ts';
import { formatInteger, formatNumber } from '../../../text/display.ts';
import { foldChars, foldText } from '../../../text/folding.ts';
import { accountsOf, severalAccounts, type TableRow } from './accounts.ts';
import type { StatementTable } from './amount-sources.ts';
import { deriveBalances } from './balances.ts';
import { balanceColumns, namesDate, type StatementColumns, sideOf, statementColumns } from './columns.ts';
import {
  EkstreFormatError,
  type EkstreParseResult,
  ibanEndOf,
  isUnreadable,
  NO_DESCRIPTION,
  type ParsedMovement,
  periodOfMovements,
  readMinor,
  type SkippedRow,
  type StatementReading,
} from './parsed.ts';
import { pendingRows, rowsByState, speaksOfPending } from './pending.ts';
import { type AmountReading, readAmounts } from './proof.ts';
import { statedRange } from './range.ts';
import { statedSums, sumDoubts } from './stated-sums.ts';

/** Only quotes around a whole cell protect a delimiter: descriptions hold stray ones. */
function cutterOf(delimiter: string): (line: string) => string[] {
  // The sticky flag makes each match start where the last one ended, and the delimiter added to
  // the line closes its last cell. A quote that isn't followed by the delimiter fails the first
  // alternative, so the cell is read as plain text: `a;"b;c";5" boru` gives `a`, `b;c` and `5"
  // boru`.
  const cell = new RegExp(`(?: *"((?:[^"]|"")*)" *|([^${delimiter}]*))[${delimiter}]`, 'gy');
  return (line) =>
    Array.from(`${line}${delimiter}`.matchAll(cell), ([, quoted, plain]) =>
      normalizeText(quoted?.replaceAll('""', '"') ?? plain),
    );
}

/**
 * Built once; matchAll works on a copy of the expression, so lines don't disturb each other's
 * position.
 */
const CUTTERS = DELIMITERS.map((delimiter) => ({ delimiter, cut: cutterOf(delimiter) }));

const noHeader = () =>
  new EkstreFormatError(
    'Ekstre başlığı tanınamadı. Beklenen kolonlar: Tarih + Tutar (işaretli) YA DA Tarih + Borç/Alacak (Çıkan/Giren). Açıklama ve Bakiye isteğe bağlıdır.',
  );

/** The heading row tells the delimiter too: the titles above it may hold none. */
function findHeader(lines: readonly string[]) {
  // The weaker test, a date and a balance without amounts, gets its turn only after every line has
  // failed the stricter one. In a single pass, a line above with a date and a balance would win
  // over the real headings below it.
  for (const balanceIsEnough of [false, true])
    for (const [index, line] of lines.entries()) {
      if (!namesDate(line)) continue;
      // The delimiter that gives the most cells wins; on a tie the earlier one in DELIMITERS
      // stays, as the comparison is strict.
      const cutter = CUTTERS.reduce((best, other) =>
        other.cut(line).length > best.cut(line).length ? other : best,
      );
      const headings = cutter.cut(line);
      const columns = statementColumns(headings, balanceIsEnough);
      if (columns) return { index, ...cutter, headings, columns };
    }
  throw noHeader();
}

/**
 * A separator and exactly two digits at the end, whatever currency follows: "1.250,00 TL" fits,
 * "1.250" doesn't.
 */
const WITH_KURUS = /[.,]\d\d\D*$/;

/**
 * A description that holds the delimiter without quotes pushes the amounts behind it out of their columns. A further
 * number may as well stand in a column without a heading: only the form of amounts tells it then.
 */
function withWholeDescription(
  cells: string[],
  width: number,
  description: number,
  amounts: readonly number[],
): string[] {
  // For Tarih;Açıklama;Tutar;Bakiye and the cells 01.02, Kira, Ocak, -500,00, 1.000,00 the surplus
  // is 1 and end is 3: "Kira Ocak" becomes one cell and -500,00 is back in column 2. Only amounts
  // to the right of the description can be pushed, so without one of those the row stays as it is.
  const surplus = cells.length - width;
  const money = amounts.filter((column) => column > description);
  if (surplus <= 0 || description < 0 || !money.length) return cells;
  const end = description + surplus + 1;
  const whole = [
    ...cells.slice(0, description),
    cells.slice(description, end).join(' '),
    ...cells.slice(end),
  ];
  const filledIn = (row: readonly string[]) => money.flatMap((column) => row[column] || []);
  const [split, joined] = [filledIn(cells), filledIn(whole)];
  // The joined row must have readable amounts to be considered at all, and it wins outright when
  // the row as cut has none. If both can be read, kuruş decide: "Fatura;2024;-500,00;1.000,00"
  // puts 2024 in the amount column, which has no kuruş, while the joined row has them in both
  // columns.
  if (!joined.length || joined.some(isUnreadable)) return cells;
  if (!split.length || split.some(isUnreadable)) return whole;
  const haveKurus = (texts: readonly string[]) => texts.every((text) => WITH_KURUS.test(text));
  return haveKurus(joined) && !haveKurus(split) ? whole : cells;
}

/** Above the movements of a credit card, whose purchases mostly stand without a sign. */
const CARD =
  /\b(kredi karti|kart no|kart numarasi|hesap kesim|asgari|donem borcu|kart(i)? (ekstre|hesap|hareket|harcama)\w*)\b/;
/**
 * Tested against the headings, not the titles, since a repayment plan shows itself by its columns.
 */
const REPAYMENTS = /\btaksit no\b.*\banapara\b|\banapara\b.*\bfaiz\b.*\bkalan\b/;
/** Folded: what the books call a customer's or supplier's account. Banks have current accounts, too. */
const PARTNER = /\bcari (hesap )?(kod|unvan|adi|kart)|\b(satici|tedarikci) (hesap )?ekstresi\b/;
/**
 * Weaker than PARTNER: it counts only where neither a word of OF_BANK nor an IBAN stands in the
 * titles.
 */
const PARTNER_TITLE = /\bcari (hesap )?(ekstre|hareket|dokum)/;
const OF_BANK =
  /\b(iban|ozel cari|vadesiz|katilim|sube(si)?|hesap (no|numarasi)|musteri (no|numarasi)|banka(si|lar)?)\b/;
/**
 * Takes "120.01.001" but not "120.000.000,00": the lookahead refuses a comma or a further digit
 * behind the last group, so the match can't stop in the middle of a number either.
 */
const PARTNER_CODE = /(^|[^\d.,])(12[0178]|159|32[019]|340)[. -]\d{2,3}[. -]\d{2,}(?! ?\d|,)/;
const NAMES_CODE = /^(?!.*\b(no|numarasi|iban|sube)\b).*\b(cari|hesap|musteri|kod|muavin)/;
const BANK_CODE = /(^|[^\d.,])102[. -]\d/;

/** The books' account of a customer or supplier looks like a bank's list of movements, but no money moved at the bank. */
function isOfPartner(titles: readonly (readonly string[])[]): boolean {
  const cells = titles.flat();
  const text = foldText(cells.join(' '));
  // One such code anywhere in the titles outweighs every sign of a partner, so this has to come
  // before the other tests.
  if (cells.some((cell) => BANK_CODE.test(cell))) return false;
  return (
    PARTNER.test(text) ||
    (PARTNER_TITLE.test(text) && !OF_BANK.test(text) && !ibanEndOf(cells.join(';'))) ||
    titles.some((row) => {
      // The label and its code may stand in neighbouring cells, so the words are taken from the
      // whole row while the code is looked for cell by cell.
      const words = foldText(row.join(' '));
      // "Limit: 320.000.000"
      const isCode = (cell: string) =>
        PARTNER_CODE.test(cell) && (/\bkod/.test(words) || readMinor(cell.split(':').at(-1) ?? '') === null);
      return NAMES_CODE.test(words) && row.some(isCode);
    })
  );
}

/**
 * These texts go onto a row as leftOut and come out of readRows as its message among the errors.
 */
const PENDING = 'Bekleyen işlem; banka henüz hesaba işlememiş.';
const NO_MOVEMENT = 'Toplam, devir ya da bakiyeyi değiştirmeyen satır; hareket sayılmadı.';
const FAILED = 'İptal edilmiş ya da gerçekleşmemiş işlem; hesaba alınmadı.';

/**
 * The keys are folded words. "gram" is a unit rather than a metal, so metalOf falls back on it
 * only when no metal is named.
 */
const METALS: Readonly<Record<string, string>> = {
  xau: 'XAU',
  gau: 'XAU',
  alt: 'XAU',
  altin: 'XAU',
  xag: 'XAG',
  gumus: 'XAG',
  xpt: 'XPT',
  platin: 'XPT',
  gr: 'gram',
  gram: 'gram',
};
const BESIDE_METAL = /^(has|vadesiz|vadeli|depo|mevduat|hesap|hesabi)$/;

/**
 * Accounts of metal are kept in grams: no account of money may take in their movements. "Gram Altın (XAU)", but not the
 * name of a firm or a street.
 */
function metalOf(text: string): string | null {
  const words = foldText(text).split(' ').filter(Boolean);
  const metals = words.flatMap((word) => METALS[word] ?? []);
  // One unknown word is enough to refuse the text. "Gram Altın" gives gram and XAU, of which XAU
  // is returned; "gram" alone stays "gram", and "vadesiz hesap" passes this test but names no
  // metal, so it gives null.
  if (!words.every((word) => METALS[word] || BESIDE_METAL.test(word))) return null;
  return metals.find((metal) => metal !== 'gram') ?? metals[0] ?? null;
}

/**
 * Gives an empty string rather than null when nothing is recognised, so callers test it for truth.
 */
const accountCurrency = (cell: string | undefined): string =>
  parseImportCurrency(cell) || (metalOf(cell ?? '') ?? '');

const AMOUNT_HEADING = /\b(tutar|miktar|bakiye|borc|alacak)/;

/** In grams are only statements whose amounts all say so: a purchase of gold names its weight beside the money. */
function metalOfHeadings(headings: readonly string[]): string | null {
  // An amount heading without a metal leaves an undefined in the list instead of dropping out, and
  // every() then fails. "Miktar gr" with "Bakiye gr" gives gram; a plain "Tutar" beside them gives
  // null.
  const units = headings.flatMap((heading) => {
    const folded = foldText(heading);
    return AMOUNT_HEADING.test(folded) ? [folded.split(' ').flatMap((word) => METALS[word] ?? [])[0]] : [];
  });
  return units.every(Boolean) ? (units[0] ?? null) : null;
}

/** "Hesap No: 1234-5678 / EUR", "Hesap No: 1234 Vadesiz Altın", in one cell or in two */
const ACCOUNT_IN_CURRENCY =
  /\b(?:hesap|hesap (?:no|numarasi)|iban)\b.*\d[^a-z\d]+(?:vade(?:siz|li) )?([a-z]{2,5})(?: hesabi)?\W*$/;
const CURRENCY_LABEL = /^(hesap )?(para birimi|para cinsi|doviz (cinsi|kodu|turu|tipi)|currency)$/;

const ACCOUNT_KIND = /\b(vadesiz|vadeli|mevduat|dth|doviz tevdiat|hesap (hareket|ekstre|ozet|dokum)[a-z]*)\b/;
const BALANCE_LABEL = /^([a-z]+ )?bakiye(si)?$/;

/** "Vadesiz USD Hesabı", "Hesap Hareketleri (USD)", "Güncel Bakiye: 4.600,00 USD" */
function currencyOfKind(cell: string): string | null {
  const [label = '', ...rest] = cell.split(':');
  // Joined again because the value may hold colons of its own.
  const value = rest.join(':');
  const isBalance = BALANCE_LABEL.test(foldText(label).trim()) && readMinor(value) !== null;
  if (!isBalance && !ACCOUNT_KIND.test(foldText(cell))) return null;
  // With a colon only the value is searched, otherwise the whole cell. Two different currencies in
  // it settle nothing and give null.
  const named = new Set(
    (value || cell).split(/[^\p{L}₺$€£]+/u).flatMap((word) => parseImportCurrency(word) || []),
  );
  return named.size === 1 ? ([...named][0] ?? null) : null;
}

/** The currency that the titles state for the account: behind the label's colon or in the next cell that is filled. */
function statedCurrency(titles: readonly (readonly string[])[]): string | null {
  // The evidence is tried from the strongest down: a currency label, a currency behind the account
  // number, the kind of account or its balance, and last a metal. Each step returns at once, so
  // changing their order changes which title wins when they disagree.
  for (const cells of titles)
    for (const [at, cell] of cells.entries()) {
      const [label = '', ...rest] = cell.split(':');
      if (!CURRENCY_LABEL.test(foldText(label).trim())) continue;
      // "Para Birimi:" with nothing behind the colon passes on to the next cell of the row that is
      // filled.
      const value = [rest.join(':'), ...cells.slice(at + 1)].find((text) => text.trim());
      const currency = value && accountCurrency(value);
      if (currency) return currency;
    }
  for (const cells of titles)
    for (const [at, cell] of cells.entries())
      for (const text of [cell, `${cell} ${cells.slice(at + 1).find(Boolean)}`]) {
        const currency = accountCurrency(ACCOUNT_IN_CURRENCY.exec(foldChars(text))?.[1]);
        if (currency) return currency;
      }
  const ofKind = new Set(titles.flat().flatMap((cell) => currencyOfKind(cell) ?? []));
  if (ofKind.size === 1) return [...ofKind][0] ?? null;
  // A surname may be that of a metal.
  const kinds = titles.flat().map((cell) => cell.split(':').at(-1) ?? '');
  // A metal counts only in a text with a space or a digit, or one that starts with "xa". If no
  // title fits, the empty text makes metalOf return null.
  return metalOf(kinds.find((kind) => /[ \d]|^xa/i.test(kind.trim()) && metalOf(kind)) ?? '');
}

/** The currency that stands beside each movement, unless it is that of further amounts beside the plain ones. */
function currencyInRows(headings: readonly string[], rows: readonly TableRow[]): string | null {
  const column = headings.findIndex((heading) => CURRENCY_LABEL.test(foldText(heading)));
  // If another heading names a currency itself, this column can't be relied on to speak for the
  // plain amounts.
  const areOthers = headings.some((heading, at) => at !== column && namedCurrency(heading));
  if (column < 0 || areOthers) return null;
  const movements = rows.filter(({ txDate }) => txDate);
  // Two distinct values are enough to know that the rows disagree, so no more than two are taken
  // out of the set.
  const [only, another] = new Set(movements.map(({ cells }) => accountCurrency(cells[column])));
  return another === undefined ? only || null : null;
}

/** "1.000,00 USD", "€5": the currency that each of the amounts names. */
function currencyInAmounts(
  rows: readonly Pick<TableRow, 'cells'>[],
  source: readonly number[],
): string | null {
  // Zero and unreadable cells are passed over, so they can't stand against the currency of the
  // others.
  const amounts = rows.flatMap(({ cells }) =>
    source.flatMap((column) => (readMinor(cells[column] ?? '') ? [cells[column] ?? ''] : [])),
  );
  const [only, another] = new Set(
    amounts.map((amount) => accountCurrency(amount.replace(/[\d\s.,+−()-]+/g, ' ').trim())),
  );
  return another === undefined ? only || null : null;
}

/** A day that is printed once holds for the rows below it whose amounts lead from one balance to the next. */
function withDaysAbove(rows: readonly TableRow[], columns: StatementColumns): TableRow[] {
  const { date, balance, amount, debit, credit } = columns;
  const minorIn = ({ cells }: TableRow, column: number) => readMinor(cells[column] ?? '');
  const movedIn = (row: TableRow) =>
    Math.abs([amount, debit, credit].map((column) => minorIn(row, column)).find(Boolean) ?? 0);
  let day: string | null = null;
  return rows.map((row, at) => {
    // The day stays in force until a row brings its own. Rows that don't qualify below stay
    // undated but don't end it.
    day = row.txDate ?? day;
    const above = rows[at - 1];
    // A date cell with any text in it blocks the day from above: a date that can't be read has to
    // be reported, not replaced.
    if (row.txDate || row.cells[date] || !day || !above) return row;
    // Oldest first, 1.000,00 above and 800,00 here differ by this row's own 200,00. Newest first,
    // 800,00 above and 1.000,00 here differ by the amount of the row above, so either may match.
    // Sizes are compared without their signs because debit columns often have none.
    const [before, after] = [minorIn(above, balance), minorIn(row, balance)];
    if (before === null || after === null || before === after) return row;
    // The newest may stand first.
    const isMoved = [row, above].some((one) => movedIn(one) === Math.abs(after - before));
    return isMoved && movedIn(row) ? { ...row, txDate: day } : row;
  });
}

/** Each way to read a table of movements; more than one where neither balances nor headings choose. */
export function readEkstreTable(text: string): StatementReading[] {
  const lines = text
    .replace(/^\ufeff/, '')
    .split(/\r\n|\n|\r/)
    .filter((line) => line.trim());
  if (lines.length < 2)
    throw new EkstreFormatError('Ekstre CSV boş görünüyor (en az başlık + 1 hareket satırı gerekir).');
  const { index: header, delimiter, cut, headings, columns } = findHeader(lines);
  if (REPAYMENTS.test(foldText(headings.join(' '))))
    throw new EkstreFormatError('Dosya bir geri ödeme planı; hesap hareketleri içermiyor.');
  const titles = lines.slice(0, header).map(cut);
  if (isOfPartner(titles))
    throw new EkstreFormatError(
      'Dosya bir müşterinin ya da satıcının cari hesap ekstresi; banka hesabının hareketlerini içermiyor.',
    );
  const cutRows = Array.from(wholeLines(lines.slice(header + 1), delimiter), ({ line, firstLine }) => ({
    rowNo: header + firstLine + 2,
    cells: cut(line),
  }));
  const { amount, debit, credit } = columns;
  const money = [amount, debit, credit, ...balanceColumns(headings).named];
  // Some banks end each row, but not the headings, with a delimiter.
  const dated = cutRows.filter(({ cells }) => readDate(cells[columns.date]));
  // With 4 headings and rows of 5 cells whose last is empty, the width becomes 5 and no row has a
  // surplus; against 4, each description would swallow the cell behind it. Without dated rows
  // every() holds and Math.min() gives Infinity, which leaves all rows as they are.
  const areClosed = dated.every(({ cells }) => cells.length > headings.length && !cells.at(-1));
  const width = areClosed ? Math.min(...dated.map(({ cells }) => cells.length)) : headings.length;
  const written = cutRows
    .map(({ rowNo, cells }) => ({
      rowNo,
      cells: withWholeDescription(cells, width, columns.description, money),
    }))
    .filter(({ cells }) => cells.some(Boolean));
  // The dates are passed as a whole column, not one by one, because a single 03.04 can't tell
  // which part is the day.
  const dates = withDaysFirst(written.map(({ cells }) => cells[columns.date] ?? ''));
  const found = withDaysAbove(
    written.map((row, index): TableRow => ({ ...row, txDate: readDate(dates[index]) })),
    columns,
  );
  // This and the sets below hold the row objects of found themselves. Look rows up before copying
  // them, as a spread copy is no longer a member.
  const pending = new Set(pendingRows(titles, found, columns));
  const { failed, waiting, unclear, stateOf } = rowsByState(headings, found, columns);
  const whyWithout = (row: TableRow, left: ReadonlySet<TableRow>) => {
    // Pending comes before failed, and a total among such rows is reported as no movement rather
    // than as a waiting one.
    if (pending.has(row) || waiting.has(row)) return row.cells.some(namesTotal) ? NO_MOVEMENT : PENDING;
    return failed.has(row) || left.has(row) ? FAILED : null;
  };
  // Clearing txDate is what takes a row out of the movements; leftOut keeps it visible in the
  // errors with its reason.
  const without = (left: ReadonlySet<TableRow>) =>
    found.map((row) => {
      const leftOut = whyWithout(row, left);
      return leftOut ? { ...row, txDate: null, leftOut } : row;
    });
  const read = (rows: readonly TableRow[]) => readingsOf({ titles, headings, columns }, rows);
  // The callback is a trial: it reads the table without the given rows, and an opening balance
  // that isn't null shows that the balances of the rest run through.
  const { within, atEnd } = withoutBalance(
    found,
    columns,
    new Set([...pending, ...failed, ...waiting, ...unclear]),
    (left) => {
      const rest = found.map((row) => (left.has(row) ? { ...row, txDate: null, leftOut: PENDING } : row));
      return read(rest).some((reading) => deriveBalances(reading).openingMinor !== null);
    },
  );
  // Has to happen before the first call of without, which looks into pending each time it runs.
  for (const row of within) pending.add(row);
  const whole = read(without(new Set()));
  // Rows with an unclear state take precedence; those without a balance at the ends are offered as
  // a choice only when there are none.
  const open = unclear.size ? unclear : atEnd;
  const others = without(open);
  // A second reading needs at least one movement once the open rows are gone; otherwise only the
  // whole one is returned.
  if (!open.size || !others.some(({ txDate }) => txDate)) return whole;
  const states = [...new Set(Array.from(unclear, stateOf))].map((state) => `“${state}”`).join(', ');
  const noted = (readings: StatementReading[], note: string) =>
    readings.map((reading) => ({
      ...reading,
      label: `${reading.label} · ${states || 'bakiyesi yazmayan'} satırları ${note}`,
    }));
  // The reading that includes the open rows comes first and so becomes the one that
  // parseEkstreCsvText returns.
  return [...noted(whole, 'dahil'), ...noted(read(others), 'hariç')];
}

/**
 * The rows without a balance where those of all others run without them: among these the account doesn't hold them, but
 * before the first or behind the last it may, unless they add up others or their words tell.
 */
function withoutBalance(
  rows: readonly TableRow[],
  { balance }: StatementColumns,
  told: ReadonlySet<TableRow>,
  runsWithout: (left: ReadonlySet<TableRow>) => boolean,
): { within: readonly TableRow[]; atEnd: ReadonlySet<TableRow> } {
  const dated = rows.filter((row) => row.txDate && !told.has(row));
  const hasBalance = ({ cells }: TableRow) => Boolean(cells[balance]);
  const left = dated.flatMap((row, at) => (hasBalance(row) ? [] : [{ row, at }]));
  // At least two rows must keep a balance, since a single one proves no run.
  const isOpen = balance >= 0 && left.length && dated.length - left.length > 1;
  if (!isOpen || !runsWithout(new Set(left.map(({ row }) => row)))) return { within: [], atEnd: new Set() };
  const [first, last] = [dated.findIndex(hasBalance), dated.findLastIndex(hasBalance)];
  // With balances in rows 0, 1 and 3 of five, row 2 lies within and is left out for good, while
  // row 4 is at the end and stays open, unless its words name a total or something pending.
  const rowsWhere = (isWithin: boolean) =>
    left.flatMap(({ row, at }) =>
      ((at > first && at < last) || row.cells.some(namesTotal) || speaksOfPending(row)) === isWithin
        ? [row]
        : [],
    );
  return { within: rowsWhere(true), atEnd: new Set(rowsWhere(false)) };
}

interface CutTable {
  titles: readonly (readonly string[])[];
  headings: readonly string[];
  columns: StatementColumns;
}

/** Each way to read the movements below the headings, of each account that they hold. */
function readingsOf({ titles, headings, columns }: CutTable, rows: readonly TableRow[]): StatementReading[] {
  // Figures outside the movements, such as "Bakiye: 1.000,00" in a title: the part behind the last
  // colon is read, and what gives null is dropped.
  const others = [...titles, ...rows.flatMap(({ txDate, cells }) => (txDate ? [] : [cells]))]
    .flat()
    .flatMap((cell) => readMinor(cell.split(':').at(-1) ?? '') ?? []);
  const isCard = CARD.test(foldText(titles.flat().join(' ')));
  const table = { headings, columns, others, isCard, titles };
  const whole = readRows(table, rows);
  const isInOneCurrency = whole.some(({ amountCurrency }) => amountCurrency);
  // The reading of all rows is reused when accountsOf asks about that very array; a copy of it
  // would only be read again.
  const accounts = accountsOf({ titles, headings, rows, isInOneCurrency }, (own) =>
    (own === rows ? whole : readRows(table, own)).some(
      (reading) => deriveBalances(reading).openingMinor !== null,
    ),
  );
  if (!accounts.length) {
    const accountEnd = ibanEndOf(titles.map((cells) => cells.join(';')).join('\n'));
    // What the titles state comes before the currency column, and both come before what the
    // amounts or the headings tell.
    const stated = statedCurrency(titles) ?? currencyInRows(headings, rows);
    const ofSeveral = columns.counterparty < 0 ? severalAccounts(headings, rows) : [];
    return whole.map((reading) => ({
      ...reading,
      doubts: [...reading.doubts, ...ofSeveral],
      accountEnd,
      currency: stated ?? reading.amountCurrency ?? metalOfHeadings(headings),
    }));
  }
  // With several accounts only the account's own name is searched for a currency, because a title
  // could belong to another of them.
  return accounts.flatMap(({ name, accountEnd, rows: own }) => {
    const readings = readRows(table, own);
    return readings.map((reading) => ({
      ...reading,
      // The titles may speak of all accounts together.
      doubts: accounts.length > 1 ? [] : reading.doubts,
      accountEnd,
      currency: accountCurrency(name) || statedCurrency(accounts.length > 1 ? [[name]] : titles),
      part: name,
      label: readings.length > 1 ? `${name} · ${reading.label}` : name,
      amountCurrency: reading.amountCurrency ?? currencyOfHeading(name),
    }));
  });
}

/** Whether a card's purchases have a plus or a minus, only its user can tell where no balance below zero stands beside them. */
function waysOfCard(reading: AmountReading): AmountReading[] {
  const { amounts, balances, label } = reading;
  // Null and zero pass through unchanged, so an unreadable amount stays unreadable and no -0
  // arises.
  const turned = (column: AmountReading['amounts']) => column.map((amount) => amount && -amount);
  const known = balances.filter((balance) => balance !== null);
  // What is owed on a card is seldom printed as less than nothing, but it is.
  const areDebts = known.filter((balance) => balance > 0).length * 2 > known.length;
  // Balances of 1.200, 900 and -50 are mostly above zero (2 × 2 > 3) and count as debts, so both
  // ways are offered; at exactly half the reading stays single. Amounts and balances are turned
  // together, which keeps the balances running.
  return known.length && !areDebts
    ? [reading]
    : [
        {
          ...reading,
          amounts: turned(amounts),
          balances: turned(balances),
          label: `${label} · artı tutarlar harcama`,
        },
        { ...reading, label: `${label} · artı tutarlar karta ödeme` },
      ];
}

/** Nobody misses a row that only repeats its balance. */
const isLeftOut = (minor: number | null, balance: number | null) =>
  Boolean(minor) && Math.abs(minor ?? 0) !== Math.abs(balance ?? 0);

function severalCurrencies(rows: readonly Pick<TableRow, 'cells'>[], source: readonly number[]): string[] {
  // Each row is asked on its own, as currencyInAmounts gives null for a mixture and would hide the
  // very case looked for.
  const named = new Set(rows.flatMap((row) => currencyInAmounts([row], source) ?? []));
  return named.size > 1
    ? [
        `Tutarların yanında farklı para birimleri yazıyor (${[...named].join(', ')}); hepsi seçtiğiniz hesabın parası sayıldı. Her para biriminin hesabını ayrı yükleyin.`,
      ]
    : [];
}

function twiceDoubts(lines: readonly ParsedMovement[]): string[] {
  // The balance is part of the text, so two equal payments that left different balances aren't
  // taken for a repetition.
  const count = comesAgain(
    lines.map(({ txDate, amountMinor, description, balanceAfterMinor }) => ({
      day: txDate,
      text: `${amountMinor} ${balanceAfterMinor} ${description}`,
    })),
  );
  return count
    ? [
        `${formatInteger(count)} hareket dosyada başka günlerden sonra yeniden geçiyor; liste iki kez kopyalanmış olabilir. Öyleyse tekrarını silip dosyayı yeniden seçin.`,
      ]
    : [];
}

/** Below payments and receipts their totals may stand without any other word. */
function totalsOfSides(
  headings: readonly string[],
  rows: readonly TableRow[],
  source: readonly number[],
): string[] {
  if (source.length < 2) return [];
  // The entries are numbered before they are filtered, so that the keys still point into the full
  // list of rows given to totalDoubts.
  const read = [...rows.entries()].filter(([, { txDate }]) => txDate);
  const columns = source.map((column) => ({
    label: `“${headings[column]}”`,
    column,
    amounts: new Map(read.map(([at, { cells }]) => [at, readMinor(cells[column] ?? '') ?? 0])),
  }));
  return totalDoubts(
    rows.map(({ cells }) => cells),
    -1,
    columns,
    (minor) => formatNumber(minorToDecimal(minor), 2),
  ).map((doubt) => `${doubt} Dosyayı bankanın ekstresiyle karşılaştırın.`);
}

/** Each way to read some rows of a table. */
function readRows(
  { headings, columns, others, isCard, titles }: Omit<StatementTable, 'rows' | 'stated'>,
  rows: readonly TableRow[],
): StatementReading[] {
  // From here on amounts, balances and fees run parallel to dated by index, so nothing may be
  // filtered out of it later.
  const dated = rows.flatMap(({ txDate, ...row }) => (txDate ? [{ ...row, txDate }] : []));
  const undated = rows.filter(({ txDate }) => !txDate);
  // Rows left out with a reason are kept away from the stated sums; only titles and plain undated
  // rows may state one.
  const stated = statedSums([
    ...titles,
    ...rows.flatMap(({ txDate, leftOut, cells }) => (txDate || leftOut ? [] : [cells])),
  ]);
  const readings = readAmounts({ headings, columns, rows: dated, others, isCard, titles, stated });
  if (!readings.length) throw noHeader();
  const areSided = dated.every(({ cells }) => sideOf(cells[columns.side] ?? ''));
  // The sign is settled by separate columns for both sides, by a side told in every row, or by a
  // single "+" in the amounts. Only a card without any of these goes through waysOfCard.
  const isSigned = ({ source }: AmountReading) =>
    source.length > 1 || areSided || dated.some(({ cells }) => cells[source[0] ?? -1]?.includes('+'));
  // A card's other currency may have moved nothing.
  const moving = readings.filter(({ amounts }) => amounts.some(Boolean));
  const ways = (moving.length ? moving : readings).flatMap((reading) =>
    isCard && !isSigned(reading) ? waysOfCard(reading) : reading,
  );
  return ways.map(({ source, amounts, balances, fees, isNewestFirst, label, currency, isGuess }) => {
    const lines: ParsedMovement[] = [];
    const unread: SkippedRow[] = [];
    for (const [index, { rowNo, txDate, cells }] of dated.entries()) {
      const amountMinor = amounts[index];
      const cell = (column: keyof StatementColumns) => cells[columns[column]] ?? '';
      const fee = fees[index] || 0;
      const balance = balances[index] ?? null;
      const description = cell('description') || NO_DESCRIPTION;
      const counterparty = cell('counterparty') || null;
      // The printed balance stands after the fee. With 890,00 printed, -100,00 moved and a fee of
      // -10,00, the movement itself left 900,00 and the fee 890,00, so the two still follow each
      // other. A part that is zero or null yields no movement.
      const movements = [
        {
          amountMinor,
          description,
          counterparty,
          balanceAfterMinor: balance === null ? null : balance - fee,
        },
        {
          amountMinor: fee,
          description: `${description} (masraf)`,
          counterparty: null,
          balanceAfterMinor: balance,
        },
      ].flatMap(({ amountMinor: moved, ...movement }) =>
        moved ? [{ rowNo, txDate, amountMinor: moved, ...movement }] : [],
      );
      // In a list with the newest first the fee has to stand above its movement, or the balances
      // would break within the row.
      lines.push(...(isNewestFirst ? movements.reverse() : movements));
      if (amountMinor === null || (!amountMinor && source.some((column) => isUnreadable(cells[column]))))
        unread.push({ rowNo, message: 'Tutar okunamadı.' });
      else if (!amountMinor && source.some((column) => isLeftOut(readMinor(cells[column] ?? ''), balance)))
        unread.push({
          rowNo,
          message: NO_MOVEMENT,
        });
    }
    const period = periodOfMovements(lines, 'Ekstrede okunabilir hareket satırı bulunamadı (0 satır).');
    const closingMinor =
      lines.findLast(({ txDate }) => txDate === period.periodEnd)?.balanceAfterMinor ?? null;
    // A footnote, a carried balance or a total moves nothing.
    const mayMove = (cell = '') => isUnreadable(cell) || Boolean(readMinor(cell));
    // Rows left out are reported whatever they hold. Other undated rows need something in an
    // amount column that could move money, and no cell that marks a total or a carried balance.
    const withoutDay = undated.flatMap(({ rowNo, cells, leftOut }) =>
      leftOut ||
      (source.some((column) => mayMove(cells[column])) &&
        !cells.some((cell) => isTotalLabel(cell) || isCarriedBalance(cell)))
        ? [{ rowNo, message: leftOut ?? `Tarih okunamadı: "${cells[columns.date] ?? ''}"` }]
        : [],
    );
    // Dated and undated rows are gathered separately, so sorting brings the messages back into the
    // order of the file.
    const errors = [...withoutDay, ...unread].sort((a, b) => a.rowNo - b.rowNo);
    // accountEnd stays null until readingsOf fills it in, and the opening balance is left to
    // deriveBalances. Since period is spread after statedRange, its values win wherever both have
    // the same key.
    const found = {
      lines,
      accountEnd: null,
      titles: titles.flat().filter(Boolean),
      openingMinor: null,
      closingMinor,
      ...statedRange(titles, period),
      ...period,
      errors,
      doubts: [
        ...sumDoubts(stated, lines),
        ...totalsOfSides(headings, rows, source),
        ...twiceDoubts(lines),
        ...severalCurrencies(dated, source),
      ],
      isGuess,
    };
    // The balance column is asked last, for tables that print the currency only beside the
    // balance.
    const amountCurrency =
      currency ?? currencyInAmounts(dated, source) ?? currencyInAmounts(dated, [columns.balance]);
    return { label, amountCurrency, part: null, format: 'CSV', currency: null, ...found };
  });
}

/** The likeliest reading. */
export function parseEkstreCsvText(text: string): EkstreParseResult {
  const [first] = readEkstreTable(text);
  if (!first) throw noHeader();
  return first;
}

import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { currencyOfSection, currencyOfTitle } from '../../kur/title-currency.ts';
import { toMinor } from '../../money/minor.ts';
import { dayNumbered, readDate, readNumber } from '../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal } from '../../sheets/list-total.ts';
import { foreignCurrencyIn, statedCurrency } from '../../sheets/money-cell.ts';
import { type Cell, cellText, isEmptyRow, normalizeText, type Row } from '../../sheets/sheet.ts';
import { isVoid, saysCancelled } from '../../sheets/void-rows.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { readTitleDates } from '../taninma/title-dates.ts';
import {
  accountAbove,
  accountOfRow,
  codeAndNameIn,
  type LedgerAccount,
  withNameOfRow,
} from './account-rows.ts';
import { sidesByBalance } from './balance-sides.ts';
import { CARI_ANA_HESAPLAR } from './cari-accounts.ts';
import { withDetails } from './detail-rows.ts';
import {
  AMOUNT_FIELDS,
  classifyHeader,
  LEDGER_FIELD_LABELS,
  type LedgerField,
  type LedgerMapping,
  liraAmounts,
  sidesBy,
} from './layout.ts';
import { listDoubts, otherSection } from './list-doubts.ts';
import { holdsLiraUnproven } from './named-currency.ts';
import { negatedColumn } from './negated-column.ts';
import { OPENS, printedBalances, unprintedOpenings, withOpeningBalances } from './opening-balances.ts';
import { type LedgerTotal, proveLedger } from './proof.ts';
import { accountSummaries, accountTotals, repeatedLines, totalLines } from './repeated-lines.ts';
import { type AmountSide, sidedAmount, sideOfWord } from './sided-amount.ts';
import { standingLines } from './standing-lines.ts';
import { undatedOpenings } from './undated-openings.ts';
import { carryingVoucher, type Voucher, voucherAbove, voucherOfRow } from './voucher-rows.ts';

const WHOLE_DATE = /^(\d{1,2}[./-]\d{1,2}[./-]\d{4}|\d{4}-\d{1,2}-\d{1,2})(?!\d)/;

export const parseLedgerDate = (cell: Cell): string | null =>
  dayNumbered(cell) ?? (WHOLE_DATE.test(cellText(cell)) ? readDate(cell) : null);

/** Also "05.01.26", "5 Ocak 2026" and "20260105", as some programs print their days. */
export const dayOfLine = (cell: Cell): string | null => parseLedgerDate(cell) ?? readDate(cell);

type AmountCell = { kind: 'bos' } | { kind: 'hata'; message: string } | { kind: 'deger'; minor: bigint };

export function readAmount(cell: Cell): AmountCell {
  const { value, error } = readNumber(cell);
  if (error) return { kind: 'hata', message: error };
  if (!value) return { kind: 'bos' };
  const minor = toMinor(value);
  return Number.isSafeInteger(Number(minor))
    ? { kind: 'deger', minor }
    : { kind: 'hata', message: 'Tutar çok büyük.' };
}

export interface LedgerLine {
  /** As the sheet numbers its rows. */
  rowNo: number;
  accountCode: string;
  accountName: string | null;
  counterpartyCode: string | null;
  counterpartyName: string | null;
  txDate: string;
  debitMinor: bigint;
  creditMinor: bigint;
  description: string | null;
  documentNo: string | null;
}

export interface RowRules {
  headerRow: number;
  mapping: LedgerMapping;
  amountSide: AmountSide;
  fallbackAccountCode?: string | undefined;
  /** How the cells of its column name the side. */
  sideOf?: (cell: Cell) => AmountSide | null;
  /** That of the amounts. In lira all lines have one, whatever they were agreed in. */
  currency?: string;
  /** The currencies in which the same amounts were read already: their lines are none of this one. */
  readElsewhere?: ReadonlySet<string> | undefined;
  /** The columns beside them that hold the same movements in lira. */
  liraColumns?: readonly number[];
  /** The column whose amounts are all printed with a minus, so that it tells their side once more. */
  negated?: LedgerField | null;
  /** What these tell of the side of each row's amount. */
  sides?: ReadonlyMap<number, AmountSide> | undefined;
  /** The balance that is printed beside a row. */
  printed?: ReturnType<typeof printedBalances>;
  /** The day of openings that have none; in books without a title only a guess. */
  opensOn?: string | undefined;
  isOpeningGuessed?: boolean;
  /** Then these stand at the end. */
  isNewestFirst?: boolean;
}

/** What became of a row: a line, or none with what the user should know of it. */
interface RowOutcome {
  line?: LedgerLine;
  /** In books the line opens its account without a day of its own. */
  isUndated?: boolean;
  warning?: string;
  /** The account whose opening such a row would be. */
  misses?: string;
  /** The account of the rows below when they name none. */
  heading?: LedgerAccount | undefined;
  /** What a journal prints once, above a voucher's lines; null where that no longer holds. */
  voucher?: Voucher | null | undefined;
  /** Both sums of a row that adds up the lines above it. */
  total?: LedgerTotal | undefined;
  /** The line's own currency, which isn't that of the upload. */
  otherCurrency?: string;
  /** The account that such a line opens. */
  opens?: { on: string; code: string | null } | undefined;
}

const OPENING = /\bacilis\b/;
const codeOf = ({ counterpartyCode, accountCode }: Pick<LedgerAccount, 'counterpartyCode' | 'accountCode'>) =>
  counterpartyCode ?? accountCode;

const PAGE_NUMBER = /^sayfa( no)?( \d+)*$/;
/** Below an account's movements, where no day stands. */
const BALANCE = /^((borc|alacak|hesap|son) )?bakiye(si)?$/;
/** Without a day and a document such a row adds up others, whatever else its program writes beside the word. */
const SUMS_UP = /\b(toplam|yekun|bakiye|kalan)/;
const DAY = /^\d{1,2}[./-]\d{1,2}[./-]\d|^\d{1,2}[ -]\p{L}{3,}[ -]\d/u;
export const CARRIED_FORWARD = /\b(devir|devri|devreden|acilis|nakli|nakil)\b/;

/** The voucher's type, or its text: "KAPANIŞ", "2025 Kapanış Fişi". Every movement is asked, so it is compared unfolded. */
const CARRYING_VOUCHER =
  /^\s*(a[çc][ıiİ]l[ıiİ][şs]|kapan[ıiİ][şs])\s*$|(^|\P{L})(a[çc][ıiİ]l[ıiİ][şs]|kapan[ıiİ][şs])\s+(f[ıiİ][şs]|kayd)/iu;

/** The movement's text, which also tells what only another column says of an opening or closing voucher. */
function descriptionOf(row: Row, described: string | null): string | null {
  const told = row.find((cell) => typeof cell === 'string' && CARRYING_VOUCHER.test(cell));
  return ofVoucher(told === undefined ? undefined : carryingVoucher(foldText(String(told))), described);
}

function ofVoucher(carries: string | undefined, described: string | null): string | null {
  if (!carries || /acilis|kapanis/.test(foldText(described ?? ''))) return described;
  return described ? `${carries} · ${described}` : carries;
}

/** What a row says by itself. */
interface RowCells {
  description(): string | null;
  rowNo: number;
  text(field: LedgerField): string | null;
  says(pattern: RegExp): boolean;
  txDate: string | null;
  /** Something stands there that is meant as a day. */
  isDated: boolean;
  own: LedgerAccount;
  /** The account that it names for the rows below. */
  named: LedgerAccount | undefined;
  /** The debit and the credit, or a single amount. */
  amounts: readonly [bigint, bigint];
  side: AmountSide | null;
  /** Its amount is the same in lira. */
  isLira: boolean;
}

type RowKind =
  | { kind: 'toplam'; total: LedgerTotal | undefined }
  | { kind: 'sayfa' }
  /** It names an account or a voucher for the rows below, or nothing. */
  | { kind: 'baslik'; voucher: Voucher | null | undefined }
  /** A voucher's day beside no amount. */
  | { kind: 'gun' }
  | { kind: 'okunamadi'; why: string }
  | { kind: 'hareket' };

const minorIn = (cell: Cell): bigint | null => {
  const amount = readAmount(cell);
  return amount.kind === 'deger' ? amount.minor : null;
};

function amountOf(cell: Cell, isNegated: boolean): AmountCell {
  const amount = readAmount(cell);
  return isNegated && amount.kind === 'deger' ? { ...amount, minor: -amount.minor } : amount;
}

function cellsOf(
  row: Row,
  rowNo: number,
  { mapping, amountSide, sideOf = sideOfWord, negated, sides, liraColumns = [] }: RowRules,
) {
  // Where the days stand in lines above the vouchers, each voucher's lines have something else in that column.
  const isDatedAbove = Object.entries(mapping).some(
    ([field, column]) => field !== 'date' && column === mapping.date,
  );
  const cell = (field: LedgerField) =>
    field === 'date' && isDatedAbove ? undefined : row[mapping[field] ?? -1];
  const text = (field: LedgerField) => normalizeText(cell(field)) || null;
  const own: LedgerAccount = {
    accountCode: text('accountCode'),
    accountName: text('accountName'),
    counterpartyCode: text('counterpartyCode'),
    counterpartyName: text('counterpartyName'),
  };
  const inOneCell = own.accountName ? null : codeAndNameIn(own.accountCode ?? '');
  if (inOneCell) Object.assign(own, { accountCode: inOneCell.code, accountName: inOneCell.name });
  const txDate = dayOfLine(cell('date'));
  const isDated = Boolean(txDate) || DAY.test(text('date') ?? '');
  const ofColumn = hasCode(own) && !text('date') ? own : undefined;
  const fields = mapping.amount === undefined ? (['debit', 'credit'] as const) : (['amount'] as const);
  const sided = sidedAmount(cell('amount'));
  const read = fields.map((field) => ({
    field,
    amount: amountOf(field === 'amount' ? sided.amount : cell(field), field === negated),
  }));
  const [first = 0n, second = 0n] = read.map(({ amount }) => (amount.kind === 'deger' ? amount.minor : 0n));
  const moved = first || second;
  const cells: RowCells = {
    isLira: moved !== 0n && liraColumns.some((column) => minorIn(row[column]) === moved),
    rowNo,
    text,
    description: () => descriptionOf(row, text('description')),
    says: (pattern) => row.some((value) => typeof value === 'string' && pattern.test(foldText(value))),
    txDate,
    isDated,
    own,
    named: isDated ? undefined : (accountOfRow(row, mapping) ?? ofColumn),
    amounts: [first, second],
    side:
      mapping.side === undefined ? (sided.side ?? sides?.get(rowNo - 1) ?? amountSide) : sideOf(cell('side')),
  };
  const unread = read.find(({ amount }) => amount.kind === 'hata')?.field;
  const total = () =>
    totalOf(
      row.some(isTotalLabel),
      ...(['debit', 'credit'] as const).map((field) => amountOf(cell(field), field === negated)),
    );
  return { cells, unread, total };
}

const hasCode = ({ accountCode, counterpartyCode }: LedgerAccount) =>
  Boolean(accountCode || counterpartyCode);

/** What a row is, whatever stands above it. */
function kindOf(row: Row, { cells, unread, total }: ReturnType<typeof cellsOf>): RowKind {
  const { text, says, txDate, isDated, amounts } = cells;
  // A movement has a date and mostly a document; only a row without one of them may be a total.
  const maybeNone = !txDate || !text('documentNo');
  if ((maybeNone && row.some(isTotalLabel)) || (!isDated && (row.some(namesTotal) || says(BALANCE))))
    return { kind: 'toplam', total: total() };
  if (maybeNone && says(PAGE_NUMBER)) return { kind: 'sayfa' };
  const hasAmount = amounts.some(Boolean);
  // The headings of a page and the names of accounts are printed across all columns.
  if (!isDated && !hasAmount) {
    const isOther = /\d/.test(text('date') ?? '');
    return { kind: 'baslik', voucher: voucherOfRow(row) ?? (isOther ? null : undefined) };
  }
  if (unread)
    return {
      kind: 'okunamadi',
      why: `${LEDGER_FIELD_LABELS[unread]} sütunundaki "${text(unread)}" tutar olarak okunamadı.`,
    };
  return { kind: hasAmount ? 'hareket' : 'gun' };
}

/** What the rows above hand down. */
interface Above {
  heading: LedgerAccount | undefined;
  /** The last movement, and whether no row between the two was left unread. */
  last: LedgerLine | undefined;
  isNext: boolean;
  voucher: Voucher | undefined;
  /** What the account of the last movement has had so far. */
  sums: AccountSums;
  /** What all accounts have had. */
  all: Pick<AccountSums, 'debit' | 'credit'>;
}

interface AccountSums {
  debit: bigint;
  credit: bigint;
  count: number;
}

/** Below an account's movements its sums or its balance, also where nothing but the amount tells it. */
function repeatsSums(
  { text, says, isDated, own, amounts }: RowCells,
  { last, heading, sums }: Above,
  printedBalance: number | null,
): boolean {
  if (isDated || hasCode(own) || !last || (heading && !isOf(last, heading))) return false;
  const [debit, credit] = amounts;
  const before = Number(sums.debit - sums.credit);
  const after = before + Number(debit - credit);
  // A movement has moved the balance beside it.
  if (printedBalance === Math.abs(after) && Math.abs(after) !== Math.abs(before)) return false;
  const isOneSided = !(debit && credit);
  const isSame = debit === sums.debit && credit === sums.credit;
  const isBalance = isOneSided && debit - credit === sums.debit - sums.credit;
  const documentNo = text('documentNo') ?? '';
  const isDocument = /\d/.test(documentNo) && !SUMS_UP.test(foldText(documentNo));
  // Where no movement has a document, an amount alone tells nothing.
  const isBare = isOneSided && !text('date') && !isDocument && /\d/.test(last.documentNo ?? '');
  return (isSame || isBalance) && ((says(SUMS_UP) && !isDocument) || (isBare && sums.count > 1));
}

/** The day of a movement: its own, that of the movement above, or its voucher's. */
function dayOf(
  cells: RowCells,
  account: LedgerAccount,
  accountCode: string | null,
  above: Above,
): string | null {
  const { text, says, txDate, own, named, amounts } = cells;
  if (txDate || text('date')) return txDate;
  // A sum has both sides, or says nothing of itself.
  const isSum = amounts.every(Boolean);
  const isMovement = !isSum && (text('documentNo') || (text('description') && !hasCode(own)));
  const isBelow = !named || named === above.heading || named === own;
  const { last } = above;
  if (
    isMovement &&
    isBelow &&
    !says(CARRIED_FORWARD) &&
    !says(SUMS_UP) &&
    above.isNext &&
    last?.accountCode === accountCode &&
    last?.counterpartyCode === account.counterpartyCode
  )
    return last?.txDate ?? null;
  return (own.accountCode && !isSum && above.voucher?.txDate) || null;
}

/** Whose a movement is, and of which day. */
function movementOf(
  cells: RowCells,
  rules: RowRules,
  above: Above,
  balanceSide: 1 | -1 | null = null,
): RowOutcome {
  const { mapping, fallbackAccountCode, opensOn, isNewestFirst, currency = 'TRY' } = rules;
  const { rowNo, text, says, own, named, amounts, side } = cells;
  const { heading, last, sums } = above;
  const below = named ?? heading;
  const skipped = (why: string, account = below) => ({
    warning: `${rowNo}. satır atlandı: ${why}`,
    heading: account,
  });
  // Many programs leave the currency of lira empty, and repeat the amount.
  const agreed = text('currency') ?? (cells.isLira ? 'TL' : null);
  const ofLine = statedCurrency(agreed);
  if (agreed && ofLine !== currency && (currency !== 'TRY' || rules.readElsewhere?.has(ofLine ?? '')))
    return {
      heading: below,
      otherCurrency: agreed,
      opens: cells.txDate && says(OPENING) ? { on: cells.txDate, code: codeOf(own) } : undefined,
    };
  const account = fallbackAccountCode ? own : accountOfLine(own, heading ?? goneOnWith(cells, above));
  const accountCode = account.accountCode ?? fallbackAccountCode ?? account.counterpartyCode;
  const ownDate = dayOf(cells, account, accountCode, above);
  // Any other column may be the first.
  const isCarried = !ownDate && !cells.isDated && says(OPENS);
  const isSumSoFar =
    isCarried &&
    last &&
    (!below || isOf(last, below) || isSumOfPages(amounts, above)) &&
    !(isNewestFirst && amounts[0] - amounts[1] !== sums.debit - sums.credit);
  // Where its balance is on the other side, the first movement's tells which is right.
  const isDoubted =
    balanceSide && mapping.amount === undefined && balanceSide * Number(amounts[0] - amounts[1]) < 0;
  const txDate = ownDate ?? ((isCarried && !isSumSoFar && !isDoubted && opensOn) || null);
  if (!txDate) {
    // Above an account's first movement it is the opening balance, later the sum of the pages before.
    if (isSumSoFar) {
      const [debitMinor, creditMinor] = amounts;
      return { heading: below, total: debitMinor && creditMinor ? { debitMinor, creditMinor } : undefined };
    }
    if (!isCarried) return skipped(`tarih okunamadı${text('date') ? ` ("${text('date')}")` : ''}.`);
    const ofBelow = codeOf(account) ?? (below && codeOf(below)) ?? fallbackAccountCode;
    return { ...skipped(MISSED_OPENING), ...(ofBelow && { misses: ofBelow }) };
  }
  if (!accountCode) return skipped('hesap ya da cari kodu yok.', heading);
  if (!side) return skipped(`tutarın borç mu alacak mı olduğu okunamadı ("${text('side') ?? ''}").`, heading);
  const isOfVoucher = !text('date') && own.accountCode && !amounts.every(Boolean);
  const voucher = (isOfVoucher && above.voucher) || null;
  return {
    heading: account === own ? undefined : heading,
    voucher,
    isUndated: !ownDate && !fallbackAccountCode,
    line: {
      ...account,
      rowNo,
      txDate,
      accountCode,
      description: ofVoucher(voucher?.carries, cells.description()),
      documentNo: text('documentNo') ?? voucher?.documentNo ?? null,
      ...(mapping.amount === undefined
        ? { debitMinor: amounts[0], creditMinor: amounts[1] }
        : onSide(side === 'borc' ? amounts[0] : -amounts[0])),
    },
  };
}

/** Between an account's name and its opening a new page may begin with the sums of those before it. */
const isSumOfPages = ([debit, credit]: RowCells['amounts'], { sums, all }: Above): boolean =>
  debit !== 0n && credit !== 0n && [sums, all].some((sum) => sum.debit === debit && sum.credit === credit);

const MISSED_OPENING =
  'Devir satırının tarihi yok; açılış bakiyesi eksik kalır. Dosyada bu satıra tarih yazıp yeniden yükleyin.';

const onSide = (net: bigint) => ({ debitMinor: net > 0n ? net : 0n, creditMinor: net < 0n ? -net : 0n });

/**
 * Carried forward to an account without movements so far, a sum is what it was opened with: none of its rows hold it. So is
 * a "Toplam borç" that stands there on the ledger's first day.
 */
function opensAccount(
  { says, amounts, own, named, txDate }: RowCells,
  { heading, last }: Above,
  { fallbackAccountCode, opensOn }: RowRules,
): boolean {
  const isOnFirstDay = txDate !== null && txDate === opensOn && hasCode(own) && !amounts.every(Boolean);
  if (!amounts.some(Boolean) || !(isOnFirstDay || says(CARRIED_FORWARD))) return false;
  const account = hasCode(own) ? own : (named ?? heading);
  // A statement is of one account, which it needn't name.
  if (!account) return fallbackAccountCode !== undefined && !last;
  return !(last && isOf(last, account));
}

function readRow(row: Row, rowNo: number, rules: RowRules, above: Above): RowOutcome {
  const read = cellsOf(row, rowNo, rules);
  const { own, named, txDate, text } = read.cells;
  const { heading } = above;
  const found = kindOf(row, read);
  if (found.kind === 'toplam' && opensAccount(read.cells, above, rules))
    return movementOf(read.cells, rules, above);
  switch (found.kind) {
    case 'toplam':
      return { heading, total: found.total };
    case 'sayfa':
      return { heading: named ?? heading };
    case 'baslik':
      return {
        heading: found.voucher ? heading : withNameOfRow(named ?? heading, row),
        voucher: found.voucher,
      };
    case 'gun':
      return {
        heading,
        voucher: txDate && !hasCode(own) ? { txDate, documentNo: text('documentNo') } : null,
      };
    case 'okunamadi':
      return { heading: named ?? heading, warning: `${rowNo}. satır atlandı: ${found.why}` };
    case 'hareket':
      if (
        rules.mapping.amount === undefined &&
        repeatsSums(read.cells, above, rules.printed?.(row).balance ?? null)
      )
        return { heading, total: read.total() };
      return movementOf(read.cells, rules, above, rules.printed?.(row).side);
  }
}

/** A row with one sum may as well hold a balance, or the sum of something else, unless it is merely called a total. */
function totalOf(isLabelled: boolean, ...amounts: readonly AmountCell[]): LedgerTotal | undefined {
  const [debitMinor = 0n, creditMinor = 0n] = amounts.map((amount) =>
    amount.kind === 'deger' ? amount.minor : 0n,
  );
  const isSum = isLabelled ? debitMinor || creditMinor : debitMinor && creditMinor;
  return isSum ? { debitMinor, creditMinor } : undefined;
}

/** A line's own code counts before the one above it; a counterparty's stands beside the account's. */
function accountOfLine(own: LedgerAccount, heading: LedgerAccount | undefined): LedgerAccount {
  if (!heading || own.accountCode) return own;
  if (!own.counterpartyCode) return heading;
  const { accountCode, accountName } = heading;
  return accountCode ? { ...own, accountCode, accountName } : own;
}

/** An account may be printed in its first line alone: another document below it, without any name, is its own, too. */
function goneOnWith({ own, text }: RowCells, { last, isNext }: Above): LedgerAccount | undefined {
  const isOther = own.accountName || own.counterpartyName || text('documentNo') === last?.documentNo;
  if (!last || !isNext || isOther) return;
  const { accountCode, accountName, counterpartyCode, counterpartyName } = last;
  return { accountCode, accountName, counterpartyCode, counterpartyName };
}

const isOf = (line: LedgerLine, { accountCode, counterpartyCode }: LedgerAccount): boolean =>
  line.accountCode === (accountCode ?? counterpartyCode) &&
  (!counterpartyCode || line.counterpartyCode === counterpartyCode);

/** Tells which documents of a list no longer count. A statement has a line of its own that takes each of them back. */
function voidInvoices(headings: Row, { mapping, fallbackAccountCode }: RowRules): (row: Row) => boolean {
  if (!fallbackAccountCode || mapping.amount === undefined) return () => false;
  const used = Object.values(mapping);
  const asking = headings.findIndex((heading) => foldText(cellText(heading)).startsWith('iptal'));
  return (row) =>
    row.some((cell, column) => {
      if (used.includes(column)) return false;
      return isVoid(cell) || (column === asking && (saysCancelled(cell) || dayOfLine(cell) !== null));
    });
}

/** Whether a row names the columns of a table; null where it names none. Below the movements other things may be listed. */
function beginsTable(row: Row, headings: Row, { mapping }: RowRules): 'own' | 'other' | null {
  const cells = row.map(cellText).filter(Boolean);
  if (cells.length < 3 || cells.some((cell) => /\d/.test(cell))) return null;
  const fields = new Set(row.map(classifyHeader));
  if (!AMOUNT_FIELDS.some((field) => fields.has(field))) return null;
  const isSame = (field: LedgerField) => {
    const column = mapping[field];
    return column === undefined || classifyHeader(row[column]) === classifyHeader(headings[column]);
  };
  return AMOUNT_FIELDS.every(isSame) ? 'own' : 'other';
}

/** "T O P L A M" */
const withoutSpacing = (text: string) =>
  /^\s*(\p{L} ){3,}\p{L}\s*$/u.test(text) ? text.replaceAll(' ', '') : text;

const MOST_ROW_WARNINGS = 100;

export interface ParsedLedger {
  lines: LedgerLine[];
  periodStart: string | null;
  periodEnd: string | null;
  /** The days of all rows, where a ledger in another currency holds only some of them. */
  ofAllCurrencies: { from: string; to: string } | null;
  /** The day of an opening voucher that opens only accounts in other currencies: those of this one began with nothing. */
  openedOn: string | null;
  totalDebitMinor: bigint;
  totalCreditMinor: bigint;
  warnings: string[];
  /** Where the file's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  skippedCount: number;
}

/** Adds what the accounts had before their first lines, where only the balances beside these tell it. */
function* openingsOf(
  rows: readonly Row[],
  rules: RowRules,
  parsed: ParsedLedger,
  known: ReadonlySet<LedgerLine>,
): Steps<ReadonlySet<LedgerLine>> {
  const { periodStart, periodEnd, lines } = parsed;
  const { printed } = rules;
  if (!printed || !periodStart || !periodEnd) return new Set();
  // All accounts are opened on the first day that the ledger covers.
  const titled = readTitleDates(rows.slice(0, rules.headerRow));
  const isTitled = titled && titled.from < periodStart && titled.to >= periodEnd;
  const txDate = isTitled ? titled.from : periodStart;
  const opens = { txDate, rowNo: rules.headerRow + 1 };
  const printedBeside = ({ rowNo }: LedgerLine) => printed(rows[rowNo - 1] ?? []);
  const opened = yield* unprintedOpenings(lines, printedBeside, opens, known);
  const [first] = opened.values();
  if (!first) return new Set();
  parsed.lines = lines.flatMap((line) => [opened.get(line) ?? [], line].flat());
  parsed.periodStart = txDate;
  for (const { debitMinor, creditMinor } of opened.values()) {
    parsed.totalDebitMinor += debitMinor;
    parsed.totalCreditMinor += creditMinor;
  }
  const { accountCode, counterpartyCode, debitMinor, creditMinor } = first;
  parsed.warnings.push(
    `${formatInteger(opened.size)} hesabın açılış satırı yok; açılış bakiyesi ilk hareketin yanındaki bakiyeden bulundu (örneğin ${counterpartyCode ?? accountCode}: ${formatMoneyMinor(debitMinor || creditMinor, rules.currency)} ${debitMinor ? 'borç' : 'alacak'}).`,
  );
  return new Set(opened.values());
}

/** Whether each account begins with its newest line, as far as these stand below one another. */
function areNewestFirst(
  rows: readonly Row[],
  { date = -1, accountCode = -1, counterpartyCode = -1 }: LedgerMapping,
): boolean {
  let falls = false;
  for (const [index, row] of rows.entries()) {
    const next = rows[index + 1];
    if (!next || [accountCode, counterpartyCode].some((column) => row[column] !== next[column])) continue;
    const [day, nextDay] = [dayOfLine(row[date]), dayOfLine(next[date])];
    if (!day || !nextDay) continue;
    if (day < nextDay) return false;
    falls ||= day > nextDay;
  }
  return falls;
}

/** What has no day of its own opens the days that the title names; a statement begins with its first movement. */
function openingDay(
  rows: readonly Row[],
  { headerRow, mapping, fallbackAccountCode }: RowRules,
): Pick<RowRules, 'opensOn' | 'isOpeningGuessed' | 'isNewestFirst'> {
  const below = rows.slice(headerRow + 1);
  const dayOfRow = (row: Row | undefined) => dayOfLine(row?.[mapping.date ?? -1]) ?? '';
  const [upper, lower] = [dayOfRow(below.find(dayOfRow)), dayOfRow(below.findLast(dayOfRow))];
  const [first = ''] = [upper, lower].sort();
  const isNewestFirst = upper > lower || areNewestFirst(below, mapping);
  const titled = readTitleDates(rows.slice(0, headerRow));
  if (titled && titled.from <= first && titled.to >= first) return { opensOn: titled.from, isNewestFirst };
  return first ? { opensOn: first, isOpeningGuessed: !fallbackAccountCode, isNewestFirst } : {};
}

export function* parseLedgerRows(given: readonly Row[], asked: RowRules): Steps<ParsedLedger> {
  const printed = printedBalances(given, asked);
  const rules = {
    ...asked,
    sideOf: sidesBy(given[asked.headerRow]?.[asked.mapping.side ?? -1]),
    negated: yield* negatedColumn(given, asked),
    liraColumns: (asked.currency ?? 'TRY') === 'TRY' ? [] : liraAmounts(given, asked.headerRow),
    sides: yield* sidesByBalance(given, { ...asked, printed }),
    printed,
    ...openingDay(given, asked),
  };
  const detailed = yield* withDetails(given, rules.headerRow, rules.mapping);
  const rows = yield* withOpeningBalances(detailed, rules);
  const parsed: ParsedLedger = {
    lines: [],
    periodStart: null,
    periodEnd: null,
    ofAllCurrencies: null,
    openedOn: null,
    totalDebitMinor: 0n,
    totalCreditMinor: 0n,
    warnings: [],
    doubts: [],
    skippedCount: 0,
  };
  let total: (LedgerTotal & { rowNo: number }) | undefined;
  const outsideGroups: string[] = [];
  const otherCurrencies = new Map<string, number>();
  const mayBeForeign = holdsLiraUnproven(rows[rules.headerRow] ?? [], rules);
  const mayBePart = (rules.currency ?? 'TRY') !== 'TRY' || Boolean(rules.readElsewhere?.size);
  const agreedCurrencies = new Set<string>();
  const namedInBooks = new Set<string>();
  const ofBooks = !rules.fallbackAccountCode;
  let ofSection = mayBeForeign ? currencyOfTitle(rows.slice(0, rules.headerRow)) : null;
  let isOtherTable = false;
  const withoutDay = new Set<LedgerLine>();
  const missedOpenings = new Map<string, string>();
  let elsewhereCount = 0;
  const openedElsewhere = new Map<string | null, string>();
  const codes = new Set<string | null>();
  const accountsWith = { code: new Set<string>(), none: new Set<string>() };
  // The first account and the first voucher may stand above the headings of its columns.
  let isNext = false;
  let sums: AccountSums = { debit: 0n, credit: 0n, count: 0 };
  let voucher = voucherAbove(rows.slice(0, rules.headerRow));
  let heading = accountAbove(rows.slice(0, rules.headerRow), rules.mapping);
  const isVoid = voidInvoices(rows[rules.headerRow] ?? [], rules);
  let voidCount = 0;
  yield* forEachInSteps(rows.entries(), ([index, row]) => {
    if (index <= rules.headerRow || isEmptyRow(row)) return;
    if (isVoid(row)) {
      voidCount++;
      parsed.skippedCount++;
      return;
    }
    const table = beginsTable(row, rows[rules.headerRow] ?? [], rules);
    if (table) isOtherTable = table === 'other';
    if (isOtherTable) {
      if (!table) elsewhereCount++;
      parsed.skippedCount++;
      return;
    }
    if (mayBeForeign && !ofBooks) ofSection = currencyOfSection(row) ?? ofSection;
    const outcome = readRow(row, index + 1, rules, {
      heading,
      last: parsed.lines.at(-1),
      isNext,
      voucher,
      sums,
      all: { debit: parsed.totalDebitMinor, credit: parsed.totalCreditMinor },
    });
    heading = outcome.heading;
    if (outcome.line || outcome.warning) isNext = outcome.line !== undefined;
    if (outcome.voucher !== undefined) voucher = outcome.voucher ?? undefined;
    if (outcome.total) total = { ...outcome.total, rowNo: index + 1 };
    if (outcome.otherCurrency) {
      const { otherCurrency } = outcome;
      otherCurrencies.set(otherCurrency, (otherCurrencies.get(otherCurrency) ?? 0) + 1);
      if (outcome.opens) openedElsewhere.set(outcome.opens.code, outcome.opens.on);
    }
    const day = mayBePart && dayOfLine(row[rules.mapping.date ?? -1]);
    if (day) {
      const { from, to } = parsed.ofAllCurrencies ?? { from: day, to: day };
      parsed.ofAllCurrencies = { from: day < from ? day : from, to: day > to ? day : to };
    }
    if (!outcome.line) {
      parsed.skippedCount++;
      if (outcome.warning) parsed.warnings.push(outcome.warning);
      if (outcome.warning && outcome.misses) missedOpenings.set(outcome.misses, outcome.warning);
      return;
    }
    const named = mayBeForeign ? statedCurrency(row[rules.mapping.currency ?? -1]) : null;
    if (ofBooks && named && named !== 'TRY') namedInBooks.add(named);
    const ofLine = ofBooks ? null : named;
    const ofAmount = AMOUNT_FIELDS.map((field) => foreignCurrencyIn(row[rules.mapping[field] ?? -1])).find(
      Boolean,
    );
    const agreed = mayBeForeign && (ofAmount ?? ofLine ?? ofSection);
    if (agreed && agreed !== 'TRY') agreedCurrencies.add(agreed);
    const { txDate, accountCode, counterpartyCode, debitMinor, creditMinor } = outcome.line;
    accountsWith[counterpartyCode ? 'code' : 'none'].add(accountCode);
    const last = parsed.lines.at(-1);
    const begun = last && isOf(last, outcome.line) ? sums : { debit: 0n, credit: 0n, count: 0 };
    sums = {
      debit: begun.debit + debitMinor,
      credit: begun.credit + creditMinor,
      count: begun.count + 1,
    };
    parsed.lines.push(outcome.line);
    if (outcome.isUndated) withoutDay.add(outcome.line);
    codes.add(codeOf(outcome.line));
    parsed.totalDebitMinor += debitMinor;
    parsed.totalCreditMinor += creditMinor;
    if (!parsed.periodStart || txDate < parsed.periodStart) parsed.periodStart = txDate;
    if (!parsed.periodEnd || txDate > parsed.periodEnd) parsed.periodEnd = txDate;
    if (!rules.fallbackAccountCode && !/^\d{3}/.test(accountCode)) outsideGroups.push(accountCode);
  });

  const leaveOut = (left: ReadonlySet<LedgerLine>, why?: string) => {
    if (!left.size) return;
    parsed.lines = parsed.lines.filter((line) => !left.has(line));
    for (const { debitMinor, creditMinor } of left) {
      parsed.totalDebitMinor -= debitMinor;
      parsed.totalCreditMinor -= creditMinor;
    }
    parsed.skippedCount += left.size;
    if (why) leftOut.push(`${formatInteger(left.size)} ${why} atlandı.`);
  };
  const leftOut: string[] = [];
  if (rules.negated)
    leftOut.push(
      `${LEDGER_FIELD_LABELS[rules.negated]} sütunundaki tutarların hepsi eksi yazılmış; eksi işareti yok sayıldı.`,
    );
  const namesSum = ({ rowNo }: LedgerLine) =>
    Boolean(
      rows[rowNo - 1]?.some((cell) => namesTotal(cell) && !CARRIED_FORWARD.test(foldText(cellText(cell)))),
    );
  const isCarried = ({ rowNo }: LedgerLine) =>
    Boolean(rows[rowNo - 1]?.some((cell) => typeof cell === 'string' && OPENS.test(foldText(cell))));
  leaveOut(
    yield* totalLines(parsed.lines, namesSum, isCarried),
    'satır, üstündeki hareketlerin toplamı olduğu için',
  );
  leaveOut(yield* accountTotals(parsed.lines), 'satır, bir hesabın hareketlerinin toplamı olduğu için');
  leaveOut(yield* accountSummaries(parsed.lines), 'satır, bir hesabın hareketlerinin toplamı olduğu için');
  const undated = yield* undatedOpenings(parsed.lines, withoutDay, isCarried);
  leaveOut(undated.repeated);
  const unclearOpenings = rules.isOpeningGuessed ? undated.unclear : [];
  leaveOut(new Set(unclearOpenings));
  for (const line of unclearOpenings) {
    const warning = `${line.rowNo}. satır atlandı: ${MISSED_OPENING}`;
    parsed.warnings.push(warning);
    missedOpenings.set(codeOf(line) ?? '', warning);
  }
  if (rules.isOpeningGuessed && undated.openings.size) {
    const firstDay = parsed.periodStart ?? '';
    for (const line of undated.openings) line.txDate = firstDay;
    leftOut.push(
      `${formatInteger(undated.openings.size)} devir satırının tarihi yok; defterin ilk gününün (${formatDateTR(firstDay)}) açılışı olarak okundu.`,
    );
  }
  const openings = yield* openingsOf(rows, rules, parsed, undated.openings);
  const found = new Set(Array.from(openings, (line) => missedOpenings.get(codeOf(line) ?? '')));
  parsed.warnings = parsed.warnings.filter((warning) => !found.has(warning));
  const printedBalance = (line: LedgerLine) =>
    openings.has(line)
      ? Math.abs(Number(line.debitMinor - line.creditMinor))
      : (rules.printed?.(rows[line.rowNo - 1] ?? []).balance ?? null);
  const standing = yield* standingLines(parsed.lines, {
    printedBalance,
    texts: ({ rowNo }) =>
      (rows[rowNo - 1] ?? []).flatMap((cell) =>
        typeof cell === 'string' && /\p{L}/u.test(cell) ? foldText(withoutSpacing(cell)) : [],
      ),
    isDated: ({ rowNo }) => dayOfLine(rows[rowNo - 1]?.[rules.mapping.date ?? -1]) !== null,
  });
  leaveOut(
    standing.found,
    'satır, hareket değil toplam, devir, döküm ya da iptal olduğu ve bakiyeyi değiştirmediği için',
  );
  leaveOut(yield* repeatedLines(parsed.lines), 'ana hesap satırı, altındaki hesapların toplamı olduğu için');
  for (const [name, count] of otherCurrencies)
    leftOut.push(`${formatInteger(count)} satır ${name} cinsinden olduğu için atlandı.`);
  if (elsewhereCount)
    leftOut.push(
      `${formatInteger(elsewhereCount)} satır, hareketlerin altındaki başka bir tabloda olduğu için atlandı.`,
    );
  if (voidCount) leftOut.push(`${formatInteger(voidCount)} belge iptal edilmiş olduğu için atlandı.`);
  // An account that was opened in lira alone may have had dollars, too.
  if (![...openedElsewhere.keys()].some((code) => codes.has(code)))
    parsed.openedOn = [...openedElsewhere.values()].sort()[0] ?? null;
  // The file's own sums are of all currencies and documents.
  const isPart = otherCurrencies.size > 0 || voidCount > 0;
  const proof = yield* proveLedger(rows, rules, parsed, {
    total: isPart ? undefined : total,
    hasOtherCurrencies: otherCurrencies.size > 0,
  });
  parsed.doubts = proof.doubts;
  const [unclear] = standing.unclear;
  if (unclear)
    parsed.doubts.push(
      `${unclear.rowNo}. satır ("${unclear.description ?? unclear.documentNo ?? ''}") hareket olarak okundu, ama hesabın bir özeti ya da yeniden açılışı olabilir. Hareket değilse satırı dosyadan silip yeniden yükleyin.`,
    );
  parsed.doubts.push(...(yield* listDoubts(rows, rules, parsed.lines, openings.size > 0, printedBalance)));
  const section =
    parsed.doubts.length || total ? null : otherSection(rows, rules, parsed.lines, printedBalance);
  if (section) parsed.doubts.push(section);
  if (agreedCurrencies.size)
    parsed.doubts.push(
      `Bazı satırların para birimi ${[...agreedCurrencies].join(', ')}, ama tutarların lira olduğu dosyadan anlaşılmıyor; lira olarak okundular. Lira değillerse her para birimini ayrı yükleyin.`,
    );
  // Whole books are kept in lira, in whatever currency a line was agreed; customers' cards may be printed in their own.
  if (namedInBooks.size && parsed.totalDebitMinor !== parsed.totalCreditMinor)
    parsed.doubts.push(
      `Bazı satırların para birimi ${[...namedInBooks].join(', ')}, ama tutarların lira olduğu dosyadan anlaşılmıyor; lira olarak okundular. Lira değillerse dosyayı önce bu para birimleriyle yükleyin; lira yüklemesi o satırları atlar.`,
    );
  parsed.warnings.push(...proof.warnings);
  parsed.warnings.push(...leftOut);
  const [mixed, ...moreMixed] = [...accountsWith.none].filter(
    (code) => accountsWith.code.has(code) && CARI_ANA_HESAPLAR.includes(anaHesapKodu(code)),
  );
  const unlisted = parsed.warnings.splice(MOST_ROW_WARNINGS).length;
  if (unlisted) parsed.warnings.push(`${formatInteger(unlisted)} satır daha okunamadığı için atlandı.`);
  if (mixed)
    parsed.warnings.push(
      `${formatInteger(moreMixed.length + 1)} hesabın bazı satırlarında cari kodu yok (örneğin ${mixed}); bunlar ayrı bir cari sayılır ve carinin bakiyesi eksik kalır. Her cari kendi hesabındaysa Cari kodu sütununu eşlemeden çıkarın.`,
    );
  if (outsideGroups.length)
    parsed.warnings.push(
      `${formatInteger(outsideGroups.length)} satırın kodu üç rakamla başlamıyor (örneğin "${outsideGroups[0]}"); 120 ya da 320 gibi bir hesap grubu bu satırları bulamaz.`,
    );
  return parsed;
}

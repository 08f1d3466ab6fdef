import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { addDays } from '../../dates/iso-date.ts';
import { currencyOfHeading } from '../../kur/heading-currency.ts';
import { toMinor } from '../../money/minor.ts';
import { readDate, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, normalizeText, type Row } from '../../sheets/sheet.ts';
import { formatInteger } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import {
  accountAbove,
  accountOfRow,
  codeAndNameIn,
  type LedgerAccount,
  withNameOfRow,
} from './account-rows.ts';
import { CARI_ANA_HESAPLAR } from './cari-accounts.ts';
import { withDetails } from './detail-rows.ts';
import {
  type AmountSide,
  LEDGER_FIELD_LABELS,
  type LedgerField,
  type LedgerMapping,
  sideOfWord,
} from './layout.ts';
import { type LedgerTotal, proveLedger } from './proof.ts';
import { repeatedLines, totalLines } from './repeated-lines.ts';
import { type Voucher, voucherOfRow } from './voucher-rows.ts';

/** 1 January 1970 to 31 December 2099: a smaller number is rather a count or an amount. */
export const EXCEL_SERIAL_MIN = 25_569;
export const EXCEL_SERIAL_MAX = 73_050;
const SERIAL_EPOCH = '1899-12-30';
const WHOLE_DATE = /^(\d{1,2}[./-]\d{1,2}[./-]\d{4}|\d{4}-\d{1,2}-\d{1,2})(?!\d)/;

export function parseLedgerDate(cell: Cell): string | null {
  if (typeof cell === 'number')
    return cell >= EXCEL_SERIAL_MIN && cell <= EXCEL_SERIAL_MAX
      ? addDays(SERIAL_EPOCH, Math.floor(cell))
      : null;
  return WHOLE_DATE.test(cellText(cell)) ? readDate(cell) : null;
}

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
  /** That of the amounts. In lira all lines have one, whatever they were agreed in. */
  currency?: string;
}

/** What became of a row: a line, or none with what the user should know of it. */
interface RowOutcome {
  line?: LedgerLine;
  warning?: string;
  /** The account of the rows below when they name none. */
  heading?: LedgerAccount | undefined;
  /** What a journal prints once, above a voucher's lines; null where that no longer holds. */
  voucher?: Voucher | null | undefined;
  /** Both sums of a row that adds up the lines above it. */
  total?: LedgerTotal | undefined;
  /** The line's own currency, which isn't that of the upload. */
  otherCurrency?: string;
}

const TOTAL_ROW =
  /^((genel|ara|hesap|sayfa|cari|donem|ay|fis) )?(toplam|toplami|toplamlar|yekun)$|^nakli yekun$/;
const PAGE_NUMBER = /^sayfa( no)?( \d+)*$/;
/** "120.01 Çelik Yapı Toplamı", "Borç Bakiyesi": only in a row that isn't dated. */
const UNDATED_TOTAL =
  /\b(toplam|toplami|toplamlar|toplamlari|yekun|yekunu)$|^((borc|alacak|hesap|son) )?bakiye(si)?$/;
const DAY = /^\d{1,2}[./-]\d{1,2}[./-]\d|^\d{1,2}[ -]\p{L}{3,}[ -]\d/u;
export const CARRIED_FORWARD = /\b(devir|devri|devreden|acilis|nakli|nakil)\b/;

function readRow(
  row: Row,
  rowNo: number,
  { mapping, amountSide, fallbackAccountCode, currency = 'TRY' }: RowRules,
  heading: LedgerAccount | undefined,
  last: LedgerLine | undefined,
  /** The movement above, unless a row between the two couldn't be read. */
  above: LedgerLine | undefined,
  voucher: Voucher | undefined,
): RowOutcome {
  // Where the days stand in lines above the vouchers, each voucher's lines have something else in that column.
  const isDatedAbove = Object.entries(mapping).some(
    ([field, column]) => field !== 'date' && column === mapping.date,
  );
  const cell = (field: LedgerField) =>
    field === 'date' && isDatedAbove ? undefined : row[mapping[field] ?? -1];
  const text = (field: LedgerField) => normalizeText(cell(field)) || null;
  const says = (pattern: RegExp) =>
    row.some((value) => typeof value === 'string' && pattern.test(foldText(value)));
  const skipped = (why: string, below = heading) => ({
    warning: `${rowNo}. satır atlandı: ${why}`,
    heading: below,
  });

  const txDate = dayOfLine(cell('date'));
  const isDated = Boolean(txDate) || DAY.test(text('date') ?? '');
  // A movement has a date and mostly a document; only a row without one of them may be a total.
  const maybeNone = !txDate || !text('documentNo');
  if ((maybeNone && says(TOTAL_ROW)) || (!isDated && says(UNDATED_TOTAL)))
    return { heading, total: totalOf(cell('debit'), cell('credit')) };

  const own: LedgerAccount = {
    accountCode: text('accountCode'),
    accountName: text('accountName'),
    counterpartyCode: text('counterpartyCode'),
    counterpartyName: text('counterpartyName'),
  };
  const inOneCell = own.accountName ? null : codeAndNameIn(own.accountCode ?? '');
  if (inOneCell) Object.assign(own, { accountCode: inOneCell.code, accountName: inOneCell.name });
  const hasCode = Boolean(own.accountCode || own.counterpartyCode);
  const below = isDated
    ? heading
    : (accountOfRow(row, mapping) ?? (hasCode && !text('date') ? own : heading));
  if (maybeNone && says(PAGE_NUMBER)) return { heading: below };

  const single = mapping.amount !== undefined;
  const fields = single ? (['amount'] as const) : (['debit', 'credit'] as const);
  const amounts = fields.map((field) => ({ field, amount: readAmount(cell(field)) }));
  // The headings of a page and the names of accounts are printed across all columns.
  if (!isDated && !amounts.some(({ amount }) => amount.kind === 'deger' && amount.minor)) {
    const printed = voucherOfRow(row);
    if (printed) return { heading, voucher: printed };
    return {
      heading: withNameOfRow(below, row),
      voucher: /\d/.test(text('date') ?? '') ? null : undefined,
    };
  }
  const minors: bigint[] = [];
  for (const { field, amount } of amounts) {
    if (amount.kind === 'hata')
      return skipped(
        `${LEDGER_FIELD_LABELS[field]} sütunundaki "${text(field)}" tutar olarak okunamadı.`,
        below,
      );
    minors.push(amount.kind === 'deger' ? amount.minor : 0n);
  }
  const [first = 0n, second = 0n] = minors;
  const agreed = text('currency');
  if ((first || second) && currency !== 'TRY' && agreed && currencyOfHeading(agreed) !== currency)
    return { heading: below, otherCurrency: agreed };
  if (!first && !second)
    return { heading, voucher: txDate && !hasCode ? { txDate, documentNo: text('documentNo') } : null };

  const account = fallbackAccountCode ? own : accountOfLine(own, heading);
  const accountCode = account.accountCode ?? fallbackAccountCode ?? account.counterpartyCode;
  // A day may be printed once, beside its first movement. A sum has both sides, or says nothing of itself.
  const isMovement = !(first && second) && (text('documentNo') || (text('description') && !hasCode));
  const sameDay =
    !text('date') && isMovement && !says(CARRIED_FORWARD) && (below === heading || below === own);
  const voucherOfLine = !text('date') && own.accountCode && !(first && second) ? voucher : undefined;
  const date =
    txDate ??
    (sameDay && above?.accountCode === accountCode && above.counterpartyCode === account.counterpartyCode
      ? above.txDate
      : null) ??
    voucherOfLine?.txDate;
  if (!date) {
    const isCarried = !text('date') && says(CARRIED_FORWARD);
    // Above an account's first movement it is the opening balance, later the sum of the pages before.
    if (isCarried && last && (!below || isOf(last, below))) return { heading: below };
    return skipped(
      isCarried
        ? 'Devir satırının tarihi yok; açılış bakiyesi eksik kalır. Dosyada bu satıra tarih yazıp yeniden yükleyin.'
        : `tarih okunamadı${text('date') ? ` ("${text('date')}")` : ''}.`,
      below,
    );
  }

  if (!accountCode) return skipped('hesap ya da cari kodu yok.');
  const side = mapping.side === undefined ? amountSide : sideOfWord(cell('side'));
  if (!side) return skipped(`tutarın borç mu alacak mı olduğu okunamadı ("${text('side') ?? ''}").`);
  const net = side === 'borc' ? first : -first;
  return {
    heading: account === own ? undefined : heading,
    voucher: voucherOfLine ?? null,
    line: {
      ...account,
      rowNo,
      txDate: date,
      accountCode,
      description: text('description'),
      documentNo: text('documentNo') ?? voucherOfLine?.documentNo ?? null,
      debitMinor: single ? (net > 0n ? net : 0n) : first,
      creditMinor: single ? (net < 0n ? -net : 0n) : second,
    },
  };
}

/** A row with one sum may as well hold a balance. */
function totalOf(...cells: readonly [debit: Cell, credit: Cell]): LedgerTotal | undefined {
  const [debitMinor = 0n, creditMinor = 0n] = cells.map((cell) => {
    const amount = readAmount(cell);
    return amount.kind === 'deger' ? amount.minor : 0n;
  });
  return debitMinor && creditMinor ? { debitMinor, creditMinor } : undefined;
}

/** A line's own code counts before the one above it; a counterparty's stands beside the account's. */
function accountOfLine(own: LedgerAccount, heading: LedgerAccount | undefined): LedgerAccount {
  if (!heading || own.accountCode) return own;
  if (!own.counterpartyCode) return heading;
  const { accountCode, accountName } = heading;
  return accountCode ? { ...own, accountCode, accountName } : own;
}

const isOf = (line: LedgerLine, { accountCode, counterpartyCode }: LedgerAccount): boolean =>
  line.accountCode === (accountCode ?? counterpartyCode) &&
  (!counterpartyCode || line.counterpartyCode === counterpartyCode);

const MOST_ROW_WARNINGS = 100;

export interface ParsedLedger {
  lines: LedgerLine[];
  periodStart: string | null;
  periodEnd: string | null;
  totalDebitMinor: bigint;
  totalCreditMinor: bigint;
  warnings: string[];
  /** Where the file's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  skippedCount: number;
}

export function* parseLedgerRows(given: readonly Row[], rules: RowRules): Steps<ParsedLedger> {
  const rows = yield* withDetails(given, rules.headerRow, rules.mapping);
  const parsed: ParsedLedger = {
    lines: [],
    periodStart: null,
    periodEnd: null,
    totalDebitMinor: 0n,
    totalCreditMinor: 0n,
    warnings: [],
    doubts: [],
    skippedCount: 0,
  };
  let total: (LedgerTotal & { lineCount: number }) | undefined;
  const outsideGroups: string[] = [];
  const otherCurrencies = new Map<string, number>();
  const accountsWith = { code: new Set<string>(), none: new Set<string>() };
  // The first account may stand above the headings of its columns.
  let above: LedgerLine | undefined;
  let voucher: Voucher | undefined;
  let heading = accountAbove(rows.slice(0, rules.headerRow), rules.mapping);
  yield* forEachInSteps(rows.entries(), ([index, row]) => {
    if (index <= rules.headerRow || isEmptyRow(row)) return;
    const outcome = readRow(row, index + 1, rules, heading, parsed.lines.at(-1), above, voucher);
    heading = outcome.heading;
    if (outcome.line || outcome.warning) above = outcome.line;
    if (outcome.voucher !== undefined) voucher = outcome.voucher ?? undefined;
    if (outcome.total) total = { ...outcome.total, lineCount: parsed.lines.length };
    if (outcome.otherCurrency) {
      const { otherCurrency } = outcome;
      otherCurrencies.set(otherCurrency, (otherCurrencies.get(otherCurrency) ?? 0) + 1);
    }
    if (!outcome.line) {
      parsed.skippedCount++;
      if (outcome.warning) parsed.warnings.push(outcome.warning);
      return;
    }
    const { txDate, accountCode, counterpartyCode, debitMinor, creditMinor } = outcome.line;
    accountsWith[counterpartyCode ? 'code' : 'none'].add(accountCode);
    parsed.lines.push(outcome.line);
    parsed.totalDebitMinor += debitMinor;
    parsed.totalCreditMinor += creditMinor;
    if (!parsed.periodStart || txDate < parsed.periodStart) parsed.periodStart = txDate;
    if (!parsed.periodEnd || txDate > parsed.periodEnd) parsed.periodEnd = txDate;
    if (!rules.fallbackAccountCode && !/^\d{3}/.test(accountCode)) outsideGroups.push(accountCode);
  });

  const leaveOut = (left: ReadonlySet<LedgerLine>, why: string) => {
    if (!left.size) return;
    parsed.lines = parsed.lines.filter((line) => !left.has(line));
    for (const { debitMinor, creditMinor } of left) {
      parsed.totalDebitMinor -= debitMinor;
      parsed.totalCreditMinor -= creditMinor;
    }
    parsed.skippedCount += left.size;
    if (total) total.lineCount = parsed.lines.length;
    leftOut.push(`${formatInteger(left.size)} ${why} atlandı.`);
  };
  const leftOut: string[] = [];
  const namesSum = ({ rowNo }: LedgerLine) => Boolean(rows[rowNo - 1]?.some(namesTotal));
  leaveOut(yield* totalLines(parsed.lines, namesSum), 'satır, üstündeki hareketlerin toplamı olduğu için');
  leaveOut(yield* repeatedLines(parsed.lines), 'ana hesap satırı, altındaki hesapların toplamı olduğu için');
  for (const [name, count] of otherCurrencies)
    leftOut.push(`${formatInteger(count)} satır ${name} cinsinden olduğu için atlandı.`);
  // The file's own sums are of all currencies.
  const proof = yield* proveLedger(rows, rules, parsed, otherCurrencies.size ? undefined : total);
  parsed.doubts = proof.doubts;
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

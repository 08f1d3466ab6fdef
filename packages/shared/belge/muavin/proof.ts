// A ledger proves its reading with its own figures: the sums below its lines, the balances beside them, and the
// vouchers, whose debits equal their credits.
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, cellText, normalizeText, type Row } from '../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import type { LedgerLine, ParsedLedger, RowRules } from './rows.ts';

export type LedgerTotal = Pick<LedgerLine, 'debitMinor' | 'creditMinor'>;

interface LedgerProof {
  doubts: string[];
  warnings: string[];
}

/** Kuruş that sums lose where each line was rounded. */
const TOLERATED_MINOR = 100n;
const FEWEST_STEPS = 5;
const NEARLY_ALL = 0.9;

const near = (a: bigint, b: bigint) => a - b <= TOLERATED_MINOR && b - a <= TOLERATED_MINOR;
const money = (minor: bigint) => formatMoneyMinor(Number(minor));

export function proveLedger(
  rows: readonly Row[],
  rules: RowRules,
  parsed: Pick<ParsedLedger, 'lines' | 'warnings' | 'totalDebitMinor' | 'totalCreditMinor'>,
  total: (LedgerTotal & { lineCount: number }) | undefined,
): LedgerProof {
  const { lines, warnings, totalDebitMinor, totalCreditMinor } = parsed;
  const balances = proveBalances(rows, rules, lines);
  const { amount, side } = rules.mapping;
  const isOneSided = lines.length > 1 && !(totalDebitMinor && totalCreditMinor);
  const isJournal = rows
    .slice(0, rules.headerRow)
    .some((row) => row.some((cell) => foldText(cellText(cell)).includes('yevmiye defteri')));
  const doubts = [
    isOneSided &&
      amount !== undefined &&
      side === undefined &&
      !rules.fallbackAccountCode &&
      'Tutarların işareti yok ve yönlerini gösteren bir sütun seçilmedi; hepsi aynı tarafa yazılıyor. Eşleme adımında "Tutarın yönü" sütununu seçin.',
    // Rows that couldn't be read are missing from the sum, and are named already.
    total && !warnings.length && !sumsUpTo(lines, total)
      ? `Dosyadaki toplam ${money(total.debitMinor)} borç ve ${money(total.creditMinor)} alacak, okunan ${money(totalDebitMinor)} borç ve ${money(totalCreditMinor)} alacak.`
      : null,
    isJournal && !warnings.length && !near(totalDebitMinor, totalCreditMinor)
      ? `Yevmiyenin borcu alacağına eşit olmalı: okunan ${money(totalDebitMinor)} borç, ${money(totalCreditMinor)} alacak.`
      : null,
    balances.doubt,
  ];
  return { doubts: doubts.filter((doubt) => typeof doubt === 'string'), warnings: balances.warnings };
}

/** A row sums up a page, an account, a voucher or the whole file: always the lines right above it. */
function sumsUpTo(
  lines: readonly LedgerLine[],
  { lineCount, ...total }: LedgerTotal & { lineCount: number },
): boolean {
  let [debit, credit] = [0n, 0n];
  for (const line of lines.slice(0, lineCount).reverse()) {
    debit += line.debitMinor;
    credit += line.creditMinor;
    if (near(debit, total.debitMinor) && near(credit, total.creditMinor)) return true;
  }
  return false;
}

/** "70,00 B" */
function balanceOf(cell: Cell): number | null {
  const text = typeof cell === 'string' ? normalizeText(cell).replace(/ ?\(?[BA]\)?$/i, '') : cell;
  const { value } = readNumber(text);
  return value && Math.round(Math.abs(value.toNumber()) * 100);
}

/** Each balance is the one before plus the line, whichever side it has and wherever the ledger begins. */
function proveBalances(rows: readonly Row[], { headerRow, mapping }: RowRules, lines: readonly LedgerLine[]) {
  const used = Object.values(mapping);
  const columns = Array.from(rows[headerRow] ?? [], cellText).flatMap((heading, column) =>
    /bakiye/.test(foldText(heading)) && !used.includes(column) ? [column] : [],
  );
  const none = { doubt: null, warnings: [] };
  const [column, another] = columns;
  if (column === undefined || another !== undefined) return none;
  const steps = lines.flatMap((line, index) => {
    const before = lines[index - 1];
    if (before?.accountCode !== line.accountCode) return [];
    const [from, to] = [before, line].map(({ rowNo }) => balanceOf(rows[rowNo - 1]?.[column]));
    if (from == null || to == null || from === to) return [];
    const follows = ({ debitMinor, creditMinor }: LedgerLine, start: number, end: number) => {
      const net = Number(debitMinor - creditMinor);
      return [start + net, start - net].some((balance) => Math.abs(balance) === end);
    };
    return [{ line, down: follows(line, from, to), up: follows(before, to, from) }];
  });
  if (steps.length < FEWEST_STEPS) return none;
  const failedOf = (order: 'down' | 'up') => steps.filter((step) => !step[order]);
  const failed = [failedOf('down'), failedOf('up')].sort((a, b) => a.length - b.length)[0] ?? [];
  const [first] = failed;
  if (!first) return none;
  const where = `${formatInteger(failed.length)} satırda bakiye, önceki bakiye ile hareketten çıkmıyor (ilki ${first.line.rowNo}. satır)`;
  return failed.length > steps.length * (1 - NEARLY_ALL)
    ? { doubt: `${where}. Borç, alacak ya da hesap sütunu yanlış eşlenmiş olabilir.`, warnings: [] }
    : { doubt: null, warnings: [`${where}; aralarında eksik hareket olabilir.`] };
}

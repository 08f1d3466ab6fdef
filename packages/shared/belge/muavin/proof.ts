// A ledger proves its reading with its own figures: the sums below its lines, the balances beside them, and the
// vouchers, whose debits equal their credits.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { columnCurrencies } from '../../kur/heading-currency.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { ownerOf } from './account-lines.ts';
import { letterOfBalance } from './balance-letter.ts';
import { LIST_ACCOUNT_CODE } from './layout.ts';
import type { LedgerLine, ParsedLedger, RowRules } from './rows.ts';
import { sidedAmount } from './sided-amount.ts';
import { balanceDoubt, totalBalanceDoubt } from './stated-balance.ts';

export type LedgerTotal = Pick<LedgerLine, 'debitMinor' | 'creditMinor'>;

const CARRIED = /\b(devir|devreden|acilis|nakli|onceki|evvelki)\b/;

interface LedgerProof {
  doubts: string[];
  warnings: string[];
}

const TOLERATED = BigInt(TOLERATED_MINOR);
const FEWEST_STEPS = 5;
const NEARLY_ALL = 0.9;

const near = (a: bigint, b: bigint) => a - b <= TOLERATED && b - a <= TOLERATED;

/** "Son İşlem Tarihi", "Son Fatura Tarihi" */
const LAST_MOVEMENT = /\bson (islem|hareket|\p{L}+ tarih)/u;

/** Whether a list sums up each account or customer in one row of its own: it holds no movements. */
export function isBalanceList(
  rows: readonly Row[],
  { headerRow, mapping }: Pick<RowRules, 'headerRow' | 'mapping'>,
  lines: readonly LedgerLine[],
): boolean {
  const owners = new Set(lines.map(ownerOf));
  if (lines.length < 2 || owners.size < lines.length) return false;
  const hasBothSides = ({ debitMinor, creditMinor }: LedgerLine) => debitMinor !== 0n && creditMinor !== 0n;
  return (
    lines.filter(hasBothSides).length * 2 > lines.length ||
    LAST_MOVEMENT.test(foldText(cellText(rows[headerRow]?.[mapping.date ?? -1])))
  );
}

/** Balances of one day, without a word beside them, and not as a year's opening: each account's only line. */
function mayBeBalances(lines: readonly LedgerLine[]): boolean {
  const [first] = lines;
  const owners = new Set(lines.map(ownerOf));
  const net = lines.reduce((sum, { debitMinor, creditMinor }) => sum + debitMinor - creditMinor, 0n);
  return (
    first !== undefined &&
    lines.length > 1 &&
    (owners.size === lines.length || lines.every(({ accountCode }) => accountCode === LIST_ACCOUNT_CODE)) &&
    net !== 0n &&
    !first.txDate.endsWith('-01') &&
    lines.every(
      ({ txDate, description, documentNo }) => txDate === first.txDate && !description && !documentNo,
    )
  );
}

export function* proveLedger(
  rows: readonly Row[],
  rules: RowRules,
  parsed: Pick<ParsedLedger, 'lines' | 'warnings' | 'totalDebitMinor' | 'totalCreditMinor'>,
  {
    total,
    hasOtherCurrencies,
  }: {
    total: (LedgerTotal & { rowNo: number }) | undefined;
    /** Then some totals and balances are those of lines that weren't read. */
    hasOtherCurrencies: boolean;
  },
): Steps<LedgerProof> {
  const { lines, warnings, totalDebitMinor, totalCreditMinor } = parsed;
  const money = (minor: bigint) => formatMoneyMinor(minor, rules.currency);
  const balances = yield* proveBalances(rows, rules, lines);
  // Some books close an account with its balance on the smaller side.
  const sides = [totalDebitMinor, totalCreditMinor];
  const isBalanced =
    total !== undefined &&
    total.debitMinor === total.creditMinor &&
    sides.includes(total.debitMinor) &&
    sides.every((side) => side <= total.debitMinor);
  const isSummedUp = !total || isBalanced || warnings.length > 0 || (yield* sumsUpTo(lines, total));
  const { amount, side } = rules.mapping;
  const hasNegative = Boolean(rules.amountSide === 'borc' ? totalCreditMinor : totalDebitMinor);
  const isJournal = rows
    .slice(0, rules.headerRow)
    .some((row) => row.some((cell) => foldText(cellText(cell)).includes('yevmiye defteri')));
  const balanceIn = (row: Row) => rules.printed?.(row).balance ?? null;
  const ofTotals =
    !rules.printed || warnings.length > 0 || hasOtherCurrencies
      ? null
      : yield* totalBalanceDoubt(rows, rules, lines, balanceIn);
  const doubts = [
    lines.length > 1 &&
      !hasNegative &&
      amount !== undefined &&
      side === undefined &&
      !rules.fallbackAccountCode &&
      !rules.sides &&
      !lines.some(({ rowNo }) => sidedAmount(rows[rowNo - 1]?.[amount]).side) &&
      'Tutarların işareti yok ve yönlerini gösteren bir sütun seçilmedi; hepsi aynı tarafa yazılıyor. Eşleme adımında "Tutarın yönü" sütununu seçin.',
    // Rows that couldn't be read are missing from the sum, and are named already.
    total && !isSummedUp
      ? `Dosyadaki toplam ${money(total.debitMinor)} borç ve ${money(total.creditMinor)} alacak, okunan ${money(totalDebitMinor)} borç ve ${money(totalCreditMinor)} alacak.`
      : null,
    isJournal && !warnings.length && !near(totalDebitMinor, totalCreditMinor)
      ? `Yevmiyenin borcu alacağına eşit olmalı: okunan ${money(totalDebitMinor)} borç, ${money(totalCreditMinor)} alacak.`
      : null,
    balances.doubt,
    mayBeBalances(lines) &&
      'Satırların hepsi aynı gün, belgesiz ve açıklamasız: bu bir bakiye ya da toplam listesi olabilir. Hareketlerin tek tek yazdığı muavini ya da cari ekstreyi yükleyin.',
    balances.doubt || hasOtherCurrencies ? null : (balanceDoubt(rows, rules, lines) ?? ofTotals),
  ];
  return { doubts: doubts.filter((doubt) => typeof doubt === 'string'), warnings: balances.warnings };
}

/** A row sums up a page, an account, a voucher or the whole file: the lines right above it, or all where none are. */
function* sumsUpTo(
  lines: readonly LedgerLine[],
  { rowNo, debitMinor, creditMinor }: LedgerTotal & { rowNo: number },
): Steps<boolean> {
  let [debit, credit, isFound] = [0n, 0n, false];
  // Some add up the movements alone, without what was carried forward.
  let [moved, paid] = [0n, 0n];
  const above = lines.filter((line) => line.rowNo < rowNo);
  yield* forEachInSteps((above.length ? above : lines).toReversed(), (line) => {
    debit += line.debitMinor;
    credit += line.creditMinor;
    if (!CARRIED.test(foldText(line.description ?? ''))) {
      moved += line.debitMinor;
      paid += line.creditMinor;
    }
    isFound ||= near(moved, debitMinor) && near(paid, creditMinor);
    // A single figure is the sum of its side, or what is left of both.
    const one = debitMinor && creditMinor ? 0n : debitMinor + creditMinor;
    isFound ||=
      (near(debit, debitMinor) && near(credit, creditMinor)) ||
      (one > 0n && [debit, credit, debit - credit, credit - debit].some((sum) => near(sum, one)));
  });
  return isFound;
}

/** What stood before a line is none that it leaves. */
const BEFORE = /\b(onceki|evvelki|devir|devreden|acilis)\b/;

/** The one column that prints a balance beside each line. */
export function balanceColumn(
  rows: readonly Row[],
  { headerRow, mapping }: Pick<RowRules, 'headerRow' | 'mapping'>,
): number | undefined {
  const used = Object.values(mapping);
  const headings = Array.from(rows[headerRow] ?? [], (heading) => foldText(cellText(heading)));
  const named = (name: RegExp) =>
    headings.flatMap((heading, at) =>
      name.test(heading) && !BEFORE.test(heading) && !used.includes(at) ? [at] : [],
    );
  // Amounts in dollars don't run up to a balance in lira.
  const columnsOf = (name: RegExp) => {
    const [own, columns] = [mapping.debit ?? mapping.amount, named(name)];
    if (own === undefined || !columns.length) return columns;
    const currencies = columnCurrencies(rows[headerRow] ?? [], [own, ...columns], rows.slice(headerRow + 1));
    const isLira = (column: number) => currencies.get(column) === 'TRY';
    return columns.filter((column) => !currencies.get(column) || isLira(column) === isLira(own));
  };
  const balances = columnsOf(/bakiye/);
  const [column, another] = balances.length ? balances : columnsOf(/^kalan( tutar)?$/);
  if (column === undefined) return;
  if (another !== undefined) return runningOf(rows, { headerRow, mapping }, balances);
  return balances.length || !isLeftOfEach(rows, { headerRow, mapping }, column) ? column : undefined;
}

/** As many rows tell it. */
const COMPARED_ROWS = 500;

/** Of the balances of a day, in another currency and of the account the one that goes on with each line. */
function runningOf(
  rows: readonly Row[],
  { headerRow, mapping: { debit, credit } }: Pick<RowRules, 'headerRow' | 'mapping'>,
  columns: readonly number[],
): number | undefined {
  const minorOf = (row: Row | undefined, at: number | undefined) => balanceOf(row?.[at ?? -1]) ?? 0;
  const moved = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => minorOf(row, debit) !== minorOf(row, credit) && !row.some(namesTotal));
  const isRunning = (column: number) =>
    moved.slice(1).every((row, at) => {
      const [before, net] = [minorOf(moved[at], column), minorOf(row, debit) - minorOf(row, credit)];
      return [before + net, before - net].some((sum) => Math.abs(sum) === minorOf(row, column));
    });
  const headings = rows[headerRow] ?? [];
  const ofBoth = columns.filter((column) => !/^(borc|alacak)/.test(foldText(cellText(headings[column]))));
  const [running, another] = moved.length > 1 ? ofBoth.filter(isRunning) : [];
  return another === undefined ? running : undefined;
}

/** Whether a column tells what is still open of each line, and not of all so far. */
function isLeftOfEach(
  rows: readonly Row[],
  { headerRow, mapping: { debit, credit, amount, date } }: Pick<RowRules, 'headerRow' | 'mapping'>,
  column: number,
): boolean {
  const minorOf = (row: Row, at: number | undefined) => balanceOf(row[at ?? -1]) ?? 0;
  const dated = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => cellText(row[date ?? -1]));
  const isNegative = (cell: Cell) => readNumber(cell).value?.isNegative() === true;
  // What is open of a line has no side but that of its amount.
  const hasSide = (row: Row) =>
    sidedAmount(row[column]).side !== null || (isNegative(row[column]) && !isNegative(row[amount ?? -1]));
  const used = [debit, credit, amount, date];
  if (dated.some(hasSide) || letterOfBalance(rows, headerRow, column, used) !== undefined) return false;
  const lines = dated
    .map((row) => ({
      net: amount === undefined ? minorOf(row, debit) - minorOf(row, credit) : minorOf(row, amount),
      left: minorOf(row, column),
    }))
    .filter(({ net }) => net);
  const goesOn = ({ net, left }: (typeof lines)[number], at: number) => {
    const before = lines[at - 1]?.left ?? 0;
    const sums = amount === undefined ? [before + net, -before + net] : [before + net, before - net];
    return sums.some((sum) => Math.abs(sum) === left);
  };
  return (
    lines.length > 1 &&
    lines.every(({ net, left }) => left <= Math.abs(net)) &&
    lines.filter(goesOn).length * 2 <= lines.length
  );
}

/** "70,00 B" */
export function balanceOf(cell: Cell): number | null {
  const { value } = readNumber(sidedAmount(cell).amount);
  return value && Math.round(Math.abs(value.toNumber()) * 100);
}

interface BalanceProof {
  doubt: string | null;
  warnings: string[];
}

/** By how much balances in whole lira may differ from amounts with kuruş, where each account begins with its first line. */
function* roundedBy(
  lines: readonly LedgerLine[],
  balanceIn: (line: LedgerLine) => number | null,
): Steps<number> {
  const begun = new Set<string>();
  let [areWhole, isExact, goesOn] = [true, true, false];
  yield* forEachInSteps(lines, (line) => {
    const [net, balance] = [Math.abs(Number(line.debitMinor - line.creditMinor)), balanceIn(line) ?? 0];
    areWhole &&= balance % TOLERATED_MINOR === 0;
    isExact &&= net % TOLERATED_MINOR === 0;
    const key = ownerOf(line);
    goesOn ||= !begun.has(key) && Math.abs(balance - net) > TOLERATED_MINOR;
    begun.add(key);
  });
  return areWhole !== isExact && !goesOn ? TOLERATED_MINOR : 0;
}

/** Each balance is the one before plus the line, whichever side it has and wherever the ledger begins. */
function* proveBalances(
  rows: readonly Row[],
  rules: RowRules,
  lines: readonly LedgerLine[],
): Steps<BalanceProof> {
  const none = { doubt: null, warnings: [] };
  const { printed } = rules;
  if (!printed) return none;
  const balanceIn = ({ rowNo }: LedgerLine) => printed(rows[rowNo - 1] ?? []).balance;
  const tolerated = yield* roundedBy(lines, balanceIn);

  const follows = ({ debitMinor, creditMinor }: LedgerLine, from: number, to: number) => {
    const net = Number(debitMinor - creditMinor);
    return [from + net, from - net].some((sum) => Math.abs(Math.abs(sum) - to) <= tolerated);
  };
  /** Of the account or its counterparty, and of the list as it stands: a statement has one balance for all. */
  const chains = [ownerOf, (line: LedgerLine) => line.accountCode, () => ''].flatMap((keyOf, at) =>
    // The ledger may begin with its oldest line or with its newest.
    [true, false].map((isOldestFirst) => ({
      keyOf,
      isOfAll: at === 2,
      isOldestFirst,
      last: new Map<string, { line: LedgerLine; balance: number }>(),
      begins: 0,
      steps: 0,
      odd: [] as number[],
    })),
  );
  /** Where every account has moved once, from nothing, none goes on from another. */
  let moveOnce = true;
  yield* forEachInSteps(lines, (line) => {
    const balance = balanceIn(line);
    moveOnce &&= balance === Math.abs(Number(line.debitMinor - line.creditMinor));
    for (const chain of chains) {
      const key = chain.keyOf(line);
      // A balance of zero may be left blank: what follows has none to go on from.
      if (balance === null) {
        chain.last.delete(key);
        continue;
      }
      const before = chain.last.get(key);
      if (!chain.last.size && !chain.steps)
        chain.begins = balance - Math.abs(Number(line.debitMinor - line.creditMinor));
      chain.last.set(key, { line, balance });
      if (!before || before.balance === balance) continue;
      chain.steps++;
      const runs = chain.isOldestFirst
        ? follows(line, before.balance, balance)
        : follows(before.line, balance, before.balance);
      if (!runs) chain.odd.push(line.rowNo);
    }
  });
  const [best] = chains
    .filter((chain) => chain.steps > 0)
    .sort(
      (a, b) =>
        a.odd.length / a.steps - b.odd.length / b.steps ||
        // Where an account ends with nothing, the next seems to go on from it.
        Number(a.isOfAll) - Number(b.isOfAll) ||
        b.steps - a.steps,
    );
  // Beside single amounts a few balances may be what is left of each, unless one of them follows.
  const isOther =
    best?.odd.length === best?.steps &&
    (rules.mapping.amount !== undefined || (!rules.fallbackAccountCode && best?.isOfAll));
  if (!best || (best.isOfAll && moveOnce) || (best.steps < FEWEST_STEPS && isOther)) return none;
  const { steps, odd } = best;
  const [first] = odd;
  if (first === undefined)
    return best.isOfAll && best.isOldestFirst && best.begins && !rules.fallbackAccountCode
      ? {
          doubt: `Bakiye sütunu bütün hesapların ortak bakiyesi ve ${formatMoneyMinor(Math.abs(best.begins), rules.currency)} ile başlıyor; bunun hangi hesabın açılışı olduğu dosyada yazmıyor.`,
          warnings: [],
        }
      : none;
  const where = `${formatInteger(odd.length)} satırda bakiye, önceki bakiye ile hareketten çıkmıyor (ilki ${first}. satır)`;
  return odd.length > steps * (1 - NEARLY_ALL)
    ? { doubt: `${where}. Borç, alacak ya da hesap sütunu yanlış eşlenmiş olabilir.`, warnings: [] }
    : { doubt: null, warnings: [`${where}; aralarında eksik hareket olabilir.`] };
}

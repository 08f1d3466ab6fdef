// What can only be told of whole vouchers, whose lines needn't follow each other.
import { tekduzenAccount } from '../../analiz/tablolar/chart/accounts.ts';
import { normalSideOf } from '../../analiz/tablolar/chart/normal-side.ts';
import {
  type ClassificationRule,
  closesIncome,
  isResultAccount,
  opensBalances,
} from '../../belge/yevmiye/line-class.ts';
import type { TalliedLine } from './tally.ts';

type Side = 'debit' | 'credit';

interface RoundedLine {
  line: TalliedLine;
  side: Side;
  /** What its rounding took from debit less credit, in hundredths of a kuruş. */
  off: number;
}

interface Voucher {
  /** Debit less credit, in kuruş. */
  net: number;
  rounded?: RoundedLine[];
  /** All lines as long as the voucher may open or close the year, else none: there may be millions. */
  lines?: TalliedLine[] | null;
}

const HALF_KURUS = 50;

function withItem<Item>(list: Item[] | undefined, item: Item): Item[] {
  if (!list) return [item];
  list.push(item);
  return list;
}

const codesOf = (lines: readonly TalliedLine[]) => [...new Set(lines.map(({ accountCode }) => accountCode))];

const debitOf = (lines: readonly TalliedLine[]) => lines.reduce((sum, { debit }) => sum + debit, 0);

/** What only the year's result passes through. */
const RESULT_ON_ITS_WAY = /^69[02]/;

/** Against the side on which the account normally carries its balance. */
const takesBack = ({ accountCode, debit, credit }: TalliedLine) =>
  normalSideOf(accountCode, tekduzenAccount(accountCode.slice(0, 3))?.name ?? '') ===
  (debit > credit ? 'alacak' : 'borc');

const mayCloseIncome = (line: TalliedLine) =>
  RESULT_ON_ITS_WAY.test(line.accountCode) ||
  (line.accountCode.startsWith('59') && !takesBack(line)) ||
  (line.accountCode.startsWith('6') && takesBack(line));

const holdsBalance = ({ accountCode }: TalliedLine) => /^[1-5]/.test(accountCode);

/**
 * Numbers may begin anew in each branch or for each kind of voucher, or be missing: then several vouchers of a day look
 * like one. The lines that open or close a year are the largest of each account, as long as they balance.
 */
function wholeVoucher(
  lines: readonly TalliedLine[],
  mayClose: (line: TalliedLine) => boolean,
): TalliedLine[] {
  const part = [...Map.groupBy(lines.filter(mayClose), ({ accountCode }) => accountCode)].flatMap(
    ([code, own]) =>
      RESULT_ON_ITS_WAY.test(code)
        ? own
        : own
            .toSorted(
              (a, b) =>
                b.debit + b.credit - a.debit - a.credit || Number(takesBack(b)) - Number(takesBack(a)),
            )
            .slice(0, 1),
  );
  const net = netOf(part);
  if (!net) return part;
  // An account of the other vouchers alone.
  const stranger = part.findIndex(({ debit, credit }) => debit - credit === net);
  return stranger < 0 ? [] : part.toSpliced(stranger, 1);
}

const netOf = (lines: readonly TalliedLine[]) =>
  lines.reduce((sum, { debit, credit }) => sum + debit - credit, 0);

/** Vouchers of a day that no number parts may be told by their texts: each group that balances. */
const byText = (lines: readonly TalliedLine[]): TalliedLine[][] =>
  [...Map.groupBy(lines, ({ text }) => text).values()].filter((some) => !netOf(some));

/** Takes equity from its account and assets from theirs, as only the end of a year does. */
const closesBalances = (lines: readonly TalliedLine[]) =>
  lines.some(({ accountCode, debit, credit }) => accountCode.startsWith('5') && debit > credit) &&
  lines.some(({ accountCode, debit, credit }) => /^[12]/.test(accountCode) && credit > debit);

/** Only the end of a year takes it from its account. */
const CAPITAL = /^50/;

/** No voucher closes an account on both of its sides. */
const isOneVoucher = (lines: readonly TalliedLine[]) =>
  [...Map.groupBy(lines, ({ accountCode }) => accountCode).values()].every(
    (own) => own.every(({ debit }) => !debit) || own.every(({ credit }) => !credit),
  );

export class Vouchers {
  /** The voucher that closed the books couldn't be told from the others of its day, so that all of these were left out. */
  losesLastDay = false;
  readonly #rule: ClassificationRule;
  readonly #all = new Map<string, Voucher>();

  constructor(rule: ClassificationRule) {
    this.#rule = rule;
  }

  get count(): number {
    return this.#all.size;
  }

  add(key: string, line: TalliedLine, off: Readonly<Record<Side, number>>): void {
    let voucher = this.#all.get(key);
    if (!voucher) {
      voucher = { net: 0 };
      this.#all.set(key, voucher);
    }
    voucher.net += line.debit - line.credit;
    if (off.debit) voucher.rounded = withItem(voucher.rounded, { line, side: 'debit', off: off.debit });
    if (off.credit) voucher.rounded = withItem(voucher.rounded, { line, side: 'credit', off: -off.credit });
    if (!this.#mayTurn(line)) voucher.lines = null;
    else if (voucher.lines !== null) voucher.lines = withItem(voucher.lines, line);
  }

  /** The amounts of rounded lines with which vouchers balance that did so before they were rounded. */
  *balanced(): Generator<[TalliedLine, Partial<Record<Side, number>>]> {
    for (const { net, rounded } of this.#all.values()) {
      if (!net || !rounded) continue;
      const exact = rounded.reduce((sum, { off }) => sum + off, net * 100);
      if (Math.abs(exact) >= HALF_KURUS) continue;
      const step = Math.sign(net);
      const most = rounded.toSorted((a, b) => (a.off - b.off) * step);
      for (const { line, side } of most.slice(0, Math.abs(net)))
        yield [line, { [side]: line[side] + (side === 'debit' ? -step : step) }];
    }
  }

  /** Of vouchers that close the fiscal year's income statement. The next year counts them as they were booked. */
  incomeClosings(): TalliedLine[] {
    const { periodStart, yearStart = periodStart, asPrinted } = this.#rule;
    if (asPrinted) return [];
    return this.#kept()
      .filter((lines) => lines.every(({ date }) => date >= yearStart))
      .flatMap((lines) => {
        const part = wholeVoucher(lines, mayCloseIncome);
        if (closesIncome(codesOf(part))) return part;
        if (closesIncome(codesOf(lines))) return lines;
        return byText(lines)
          .filter((some) => closesIncome(codesOf(some)))
          .flat();
      });
  }

  /** Of the last day's voucher that closed the balances, in books that have none left. */
  lastClosing(): TalliedLine[] {
    const closing = this.#kept()
      .filter((lines) => lines.every(({ date }) => date === this.#rule.periodEnd) && closesBalances(lines))
      .reduce<TalliedLine[]>((most, lines) => (debitOf(lines) >= debitOf(most) ? lines : most), []);
    const part = wholeVoucher(closing, holdsBalance);
    if (part.length) return part;
    if (isOneVoucher(closing)) return closing;
    const named = byText(closing).find(
      (lines) => isOneVoucher(lines) && lines.some(({ accountCode }) => CAPITAL.test(accountCode)),
    );
    this.losesLastDay = !named;
    return named ?? closing;
  }

  /** Vouchers that may have brought balances along on the fiscal year's first day. */
  openings(): TalliedLine[][] {
    const { periodStart, yearStart = periodStart } = this.#rule;
    return this.#kept()
      .filter((lines) => lines.every(({ date }) => date === yearStart))
      .flatMap((lines) => {
        const opening = [lines, wholeVoucher(lines, holdsBalance), ...byText(lines)].find((some) =>
          opensBalances(codesOf(some)),
        );
        return opening ? [opening] : [];
      });
  }

  #mayTurn({ date, accountCode }: TalliedLine): boolean {
    const { periodStart, periodEnd, yearStart = periodStart } = this.#rule;
    return date === periodEnd || date === yearStart || (date >= yearStart && isResultAccount(accountCode));
  }

  #kept(): TalliedLine[][] {
    return [...this.#all.values()].flatMap(({ lines }) => (lines?.length ? [lines] : []));
  }
}

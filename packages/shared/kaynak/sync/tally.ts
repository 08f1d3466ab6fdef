// Adds up a source's voucher lines one by one, so that millions of them need not be held at once.
import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import { type Balance, type CarriedLine, carryOver, type NettedVat } from '../../analiz/accounts/carried.ts';
import type { MonthOfBooks } from '../../belge/taninma/outcome.ts';
import {
  type ClassificationRule,
  type JournalLineClass,
  satirSiniflandirici,
} from '../../belge/yevmiye/line-class.ts';
import { addDays } from '../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../dates/months.ts';
import { isAmountText, kurusOf, roundedOff } from './amounts.ts';
import { Vouchers } from './vouchers.ts';

/** Date, voucher number, account code, debit, credit, voucher type, description and document number, as they are read. */
export type SourceLine = Record<'d' | 'v' | 'a' | 'dr' | 'cr' | 't' | 'x' | 'b', string | null>;

export interface Sums {
  debit: number;
  credit: number;
  lines: number;
}

export const noSums = (): Sums => ({ debit: 0, credit: 0, lines: 0 });

export function addTo(sums: Sums, { debit, credit, lines }: Sums): void {
  sums.debit += debit;
  sums.credit += credit;
  sums.lines += lines;
}

/** The postings of one account that may count: its opening vouchers of the period, and the rest of it. */
export interface Postings extends Record<'opening' | 'period', Sums> {
  /** Those dated before the period, by the first day of their month; where the fiscal year began in it, also by that day. */
  earlier: Map<string, Sums>;
}

export interface TalliedLine extends Omit<Sums, 'lines'> {
  /** From 1, in the order of the reading. */
  rowNo: number;
  date: string;
  accountCode: string;
  lineClass: JournalLineClass;
  text: string | null;
  /** Whether it stands in the trial balance itself, or only in the balance that is carried into the period. */
  counts: 'mizan' | 'devir' | null;
}

/** The day as of which a line counts: an opening voucher of a year's last day opens the next one. */
export function countedDay(date: string, lineClass: JournalLineClass, periodStart: string): string {
  if (lineClass !== 'acilis' || date.slice(5) !== addDays(periodStart, -1).slice(5)) return date;
  return addDays(date, 1);
}

const MONTHS_OF_A_QUARTER = 3;
const MONTHS_OF_A_YEAR = 12;
/** What the partners owe of it is there on the same day. */
const CAPITAL = /^50[01]/;
/** What closing a year moves: income and costs, the result and its tax. */
const MOVED_BY_CLOSING = /^([67]|59[01]|37[01]|193)/;

/** A prime: sums stay exact whatever a firm books. */
const MARKS = 999_999_937;
const marked = (sum: number) => ((sum % MARKS) + MARKS) % MARKS;

const earlierOf = (known: string | null, date: string) => (known && known < date ? known : date);

const netOf = ({ debit, credit }: Sums) => debit - credit;

/** Most balances come again. Of a few, last year's end was corrected since; money that came in is none of them. */
function repeats(opening: readonly TalliedLine[], carried: readonly CarriedLine[]): boolean {
  const netsOf = (lines: readonly Pick<CarriedLine, 'accountCode' | 'debit' | 'credit'>[]) => {
    const nets = new Map<string, number>();
    for (const { accountCode, debit, credit } of lines)
      nets.set(accountCode, (nets.get(accountCode) ?? 0) + debit - credit);
    return nets;
  };
  const before = netsOf(carried);
  const now = [...netsOf(opening)];
  return !before.size || now.filter(([code, net]) => before.get(code) === net).length * 2 > now.length;
}

export class JournalTally {
  readonly rule: ClassificationRule;
  readonly accounts = new Map<string, Postings>();
  readonly counts = { read: 0, invalid: 0, unreadableAmounts: 0, normal: 0, acilis: 0, kapanis: 0 };
  firstDate: string | null = null;
  lastDate: string | null = null;
  /** Whether the period has its own opening voucher. */
  opened = false;
  #lastOpening: string | null = null;
  #firstCapital: string | null = null;
  /** Of the period's own lines. */
  #firstOpening: string | null = null;
  #firstMovement: string | null = null;
  readonly #months = new Map<string, Required<Pick<MonthOfBooks, 'balanceMark'>> & MonthOfBooks>();
  /** By month, what was taken from it: only closing the balances does. */
  readonly #capitalTaken = new Map<string, number>();
  readonly #vouchers: Vouchers;
  readonly #classify: ReturnType<typeof satirSiniflandirici>;

  constructor(rule: ClassificationRule) {
    this.rule = rule;
    this.#classify = satirSiniflandirici(rule);
    this.#vouchers = new Vouchers(rule);
  }

  /** None for a line without a date or an account. */
  add({ d: date, v, a, dr, cr, t, x: text }: SourceLine): TalliedLine | null {
    const { sinif, gecerli, mizandaMi } = this.#classify({ accountCode: a, voucherType: t, date });
    this.counts.read++;
    if (!gecerli || !date || !a) {
      this.counts.invalid++;
      return null;
    }
    if (!isAmountText(dr) || !isAmountText(cr)) this.counts.unreadableAmounts++;
    if (!this.firstDate || date < this.firstDate) this.firstDate = date;
    if (!this.lastDate || date > this.lastDate) this.lastDate = date;
    const isEarlier = countedDay(date, sinif, this.rule.periodStart) < this.rule.periodStart;
    const line: TalliedLine = {
      rowNo: this.counts.read,
      date,
      accountCode: canonicalCode(a),
      lineClass: sinif,
      text,
      debit: kurusOf(dr),
      credit: kurusOf(cr),
      counts: mizandaMi ? (isEarlier ? 'devir' : 'mizan') : null,
    };
    if (line.counts && CAPITAL.test(line.accountCode) && date < (this.#firstCapital ?? '9'))
      this.#firstCapital = date;
    if (line.counts === 'mizan') {
      if (sinif === 'acilis') this.#firstOpening = earlierOf(this.#firstOpening, date);
      else this.#firstMovement = earlierOf(this.#firstMovement, date);
    }
    this.#book(line);
    this.#vouchers.add(`${date}|${t ?? ''}|${v ?? ''}`, line, {
      debit: roundedOff(dr),
      credit: roundedOff(cr),
    });
    return line;
  }

  /**
   * What only whole vouchers tell, once all lines are read: which of them close the year or open it without saying so,
   * and where rounding alone parts debits from credits. Gives the lines that changed, by their rows.
   */
  settle(): Map<number, TalliedLine> {
    const changed = new Map<number, TalliedLine>();
    const change = (line: TalliedLine, to: Partial<TalliedLine>) => {
      const current = changed.get(line.rowNo) ?? line;
      const next = { ...current, ...to };
      this.#book(current, -1);
      this.#book(next);
      changed.set(line.rowNo, next);
    };
    for (const [line, amounts] of this.#vouchers.balanced()) change(line, amounts);
    const closed = this.#isClosed() ? this.#vouchers.lastClosing() : [];
    const counts = this.rule.closingRule === 'haric' ? { counts: null } : {};
    for (const line of new Set([...closed, ...this.#vouchers.incomeClosings()]))
      if (line.lineClass === 'normal') change(line, { lineClass: 'kapanis', ...counts });
    const untyped = this.opened || this.rule.openingValues.length ? [] : this.#vouchers.openings();
    const carried = this.carried();
    for (const voucher of untyped.filter((lines) => repeats(lines, carried)))
      for (const line of voucher)
        change(line, {
          lineClass: 'acilis',
          ...(this.rule.openingRule === 'haric' && { counts: null }),
        });
    return changed;
  }

  /** What the earlier lines leave to the period: balances without their turnovers, as an opening voucher has them. */
  carried(): CarriedLine[] {
    if (this.opened || !this.reachesPeriod) return [];
    const { periodStart, asPrinted, yearStart = periodStart } = this.rule;
    // A part of a year has an income statement of its own; a printed trial balance adds up the year's.
    const begins = asPrinted ? yearStart : periodStart;
    const balances: Balance[] = [];
    for (const [accountCode, { earlier }] of this.accounts)
      for (const [day, sums] of earlier)
        if (day >= (this.countsFrom ?? ''))
          balances.push({ accountCode, net: netOf(sums), isConcluded: day < begins });
    return carryOver(balances, this.rule, this.nettedVat);
  }

  get nettedVat(): NettedVat {
    const netted = { deducted: 0, reckoned: 0 };
    for (const [code, { period }] of this.accounts)
      if (code.startsWith('191')) netted.deducted += period.credit;
      else if (code.startsWith('391')) netted.reckoned += period.debit;
    return netted;
  }

  /** Neither a voucher nor earlier years tell with what the fiscal year began. */
  get lacksOpening(): boolean {
    const { periodStart, yearStart = periodStart } = this.rule;
    return !this.opened && !this.#lastOpening && (this.firstDate ?? '') >= yearStart;
  }

  /** The books begin with their capital: nothing came before them. */
  get isFounding(): boolean {
    return this.lacksOpening && this.#firstCapital !== null && this.#firstCapital === this.firstDate;
  }

  /**
   * The month with which the books begin within the period: until then they were kept elsewhere. An opening voucher
   * tells it, or a whole quarter without any voucher.
   */
  get movedFrom(): string | null {
    const { periodStart, yearStart = periodStart } = this.rule;
    const [opening, movement] = [this.#firstOpening, this.#firstMovement];
    if (opening && (movement ?? opening) >= opening) {
      const month = `${addDays(opening, 1).slice(0, 7)}-01`;
      return month > periodStart ? month : null;
    }
    if (opening || !movement || !this.lacksOpening || this.isFounding) return null;
    const month = monthOf(movement);
    return month >= addMonths(monthOf(yearStart), MONTHS_OF_A_QUARTER) && month > monthOf(periodStart)
      ? `${month}-01`
      : null;
  }

  /** Books that began within the period didn't bring along what had been earned and spent until then. */
  get lacksIncome(): boolean {
    const openings = [...this.accounts].filter(([, { opening }]) => opening.lines);
    const isCapital = openings.every(([code, { opening }]) => netOf(opening) >= 0 || CAPITAL.test(code));
    return (
      this.movedFrom !== null &&
      !openings.some(([code]) => /^[67]/.test(code)) &&
      !(openings.length && isCapital)
    );
  }

  /** The accounts with entries before the period, and those with entries in it. */
  get codes(): Record<'before' | 'moved', ReadonlySet<string>> {
    const withLines = (has: (postings: Postings) => boolean) =>
      new Set([...this.accounts].flatMap(([code, postings]) => (has(postings) ? code : [])));
    return {
      before: withLines(({ earlier }) => earlier.size > 0),
      moved: withLines(({ period }) => period.lines > 0),
    };
  }

  get months(): MonthOfBooks[] {
    return [...this.#months.values()]
      .map(({ balanceMark, ...sums }) =>
        (this.#capitalTaken.get(sums.month) ?? 0) > 0 ? sums : { ...sums, balanceMark },
      )
      .sort((a, b) => (a.month < b.month ? -1 : 1));
  }

  get voucherCount(): number {
    return this.#vouchers.count;
  }

  get losesLastDay(): boolean {
    return this.#vouchers.losesLastDay;
  }

  /** Without a line of the period itself, its trial balance would be an earlier year's. */
  get reachesPeriod(): boolean {
    return (this.lastDate ?? '') >= this.rule.periodStart;
  }

  /**
   * An opening voucher carries the lines before it forward itself: with both, every balance would count twice. Some
   * are cut days after the year's first entries, so all of their month counts.
   */
  get countsFrom(): string | null {
    return this.opened ? this.rule.periodStart : this.#lastOpening;
  }

  /** No account has a balance, though the period moved some. */
  #isClosed(): boolean {
    const from = this.countsFrom ?? '';
    let moved = false;
    for (const { earlier, opening, period } of this.accounts.values()) {
      let net = netOf(opening) + netOf(period);
      for (const [day, sums] of earlier) if (day >= from) net += netOf(sums);
      if (net) return false;
      moved ||= period.lines > 0;
    }
    return moved;
  }

  #book({ accountCode, date, lineClass, debit, credit, counts }: TalliedLine, times: 1 | -1 = 1): void {
    this.counts[lineClass] += times;
    if (lineClass === 'normal' && (counts === 'mizan' || (counts && this.#isShortlyBefore(date))))
      this.#bookMonth(date.slice(0, 7), accountCode, (debit - credit) * times);
    if (counts)
      addTo(this.#sumsOf(accountCode, date, lineClass), {
        debit: debit * times,
        credit: credit * times,
        lines: times,
      });
  }

  /**
   * Corrections of the year's earlier months and of the year before come with a period's own books. Without types their
   * openings would be among them.
   */
  #isShortlyBefore(date: string): boolean {
    const { periodStart, yearStart = periodStart, openingValues } = this.rule;
    const month = monthOf(date);
    return (
      openingValues.length > 0 &&
      month < monthOf(periodStart) &&
      month >= addMonths(monthOf(yearStart), -MONTHS_OF_A_YEAR)
    );
  }

  #bookMonth(month: string, code: string, net: number): void {
    const sums = this.#months.get(month) ?? { month, result: 0, mark: 0, balanceMark: 0 };
    if (/^69[02]/.test(code)) sums.closes = true;
    if (/^[67]/.test(code)) sums.result -= net;
    if (/^6[01]/.test(code)) sums.sales = (sums.sales ?? 0) - net;
    if (/^62[0-3]/.test(code)) sums.costOfSales = (sums.costOfSales ?? 0) + net;
    if (CAPITAL.test(code)) this.#capitalTaken.set(month, (this.#capitalTaken.get(month) ?? 0) + net);
    const share = marked(net) * (Number.parseInt(code, 10) || 0);
    sums.mark = marked(sums.mark + share);
    if (!MOVED_BY_CLOSING.test(code)) sums.balanceMark = marked(sums.balanceMark + share);
    this.#months.set(month, sums);
  }

  #sumsOf(code: string, date: string, lineClass: JournalLineClass): Sums {
    const postings = this.#postingsOf(code);
    const isOpening = lineClass === 'acilis';
    const day = countedDay(date, lineClass, this.rule.periodStart);
    if (day >= this.rule.periodStart) {
      this.opened ||= isOpening;
      return postings[isOpening ? 'opening' : 'period'];
    }
    const month = `${day.slice(0, 7)}-01`;
    if (isOpening && month > (this.#lastOpening ?? '')) this.#lastOpening = month;
    const { yearStart } = this.rule;
    const from = yearStart && day >= yearStart && month < yearStart ? yearStart : month;
    const sums = postings.earlier.get(from) ?? noSums();
    postings.earlier.set(from, sums);
    return sums;
  }

  #postingsOf(code: string): Postings {
    const known = this.accounts.get(code);
    if (known) return known;
    const postings = { earlier: new Map(), opening: noSums(), period: noSums() };
    this.accounts.set(code, postings);
    return postings;
  }
}

// Adds up a source's voucher lines one by one, so that millions of them need not be held at once.
import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import {
  type ClassificationRule,
  type JournalLineClass,
  satirSiniflandirici,
} from '../../belge/yevmiye/line-class.ts';
import { addDays } from '../../dates/iso-date.ts';
import { isAmountText, kurusOf } from './amounts.ts';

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

export interface TalliedLine extends Sums {
  date: string;
  accountCode: string;
  lineClass: JournalLineClass;
  /** Whether it stands in the trial balance itself, or only in the balance that is carried into the period. */
  counts: 'mizan' | 'devir' | null;
}

/** A balance with which an account begins the period where no opening voucher tells it. */
export interface CarriedLine extends Omit<Sums, 'lines'> {
  accountCode: string;
  date: string;
  description: string;
  documentNo: string | null;
}

const CARRIED = 'Önceki dönemden devir';
export const CARRIED_RESULT = 'Geçmiş yılın gelir ve gider sonucu';
/** Income and cost accounts begin each fiscal year at zero: their result stands in the equity. */
const YEARLY_ACCOUNT = /^[67]/;
export const RESULT_ACCOUNTS = { profit: '570', loss: '580' };
/** VAT is netted each month: what earlier ones left open is owed, or carried on. As a balance it would pass for new VAT. */
const VAT_ACCOUNT = /^[13]91/;
const CARRIED_VAT = 'Önceki dönemin mahsup edilmemiş KDV’si';
export const VAT_ACCOUNTS = { carried: '190', owed: '360' };

/** The day as of which a line counts: an opening voucher of a year's last day opens the next one. */
export function countedDay(date: string, lineClass: JournalLineClass, periodStart: string): string {
  if (lineClass !== 'acilis' || date.slice(5) !== addDays(periodStart, -1).slice(5)) return date;
  return addDays(date, 1);
}

/** With a debit net, or a credit one below zero. */
export const carriedLine = (
  accountCode: string,
  net: number,
  date: string,
  {
    description,
    documentNo = null,
  }: { description?: string | null | undefined; documentNo?: string | null } = {},
): CarriedLine => ({
  accountCode,
  date,
  debit: Math.max(net, 0),
  credit: Math.max(-net, 0),
  description: description ?? CARRIED,
  documentNo,
});

export class JournalTally {
  readonly rule: ClassificationRule;
  readonly accounts = new Map<string, Postings>();
  readonly counts = { read: 0, invalid: 0, unreadableAmounts: 0, normal: 0, acilis: 0, kapanis: 0 };
  firstDate: string | null = null;
  lastDate: string | null = null;
  /** Whether the period has its own opening voucher. */
  opened = false;
  #lastOpening: string | null = null;
  readonly #vouchers = new Set<string>();
  readonly #classify: ReturnType<typeof satirSiniflandirici>;

  constructor(rule: ClassificationRule) {
    this.rule = rule;
    this.#classify = satirSiniflandirici(rule);
  }

  /** None for a line without a date or an account. */
  add({ d: date, v, a, dr, cr, t }: SourceLine): TalliedLine | null {
    const { sinif, gecerli, mizandaMi } = this.#classify({ accountCode: a, voucherType: t, date });
    this.counts.read++;
    this.counts[gecerli ? sinif : 'invalid']++;
    if (!gecerli || !date || !a) return null;
    if (!isAmountText(dr) || !isAmountText(cr)) this.counts.unreadableAmounts++;
    if (!this.firstDate || date < this.firstDate) this.firstDate = date;
    if (!this.lastDate || date > this.lastDate) this.lastDate = date;
    this.#vouchers.add(`${date}|${t ?? ''}|${v ?? ''}`);
    const amounts = { debit: kurusOf(dr), credit: kurusOf(cr), lines: 1 };
    const accountCode = canonicalCode(a);
    if (mizandaMi) addTo(this.#sumsOf(accountCode, date, sinif), amounts);
    const isEarlier = countedDay(date, sinif, this.rule.periodStart) < this.rule.periodStart;
    const counts = mizandaMi ? (isEarlier ? 'devir' : 'mizan') : null;
    return { ...amounts, date, accountCode, lineClass: sinif, counts };
  }

  /** What the earlier lines leave to the period: balances without their turnovers, as an opening voucher has them. */
  carried(): CarriedLine[] {
    if (this.opened || !this.reachesPeriod) return [];
    const { periodStart, yearStart = periodStart, vatAsBooked } = this.rule;
    const carried: CarriedLine[] = [];
    let [result, vat] = [0, 0];
    const carry = (accountCode: string, net: number, description?: string) => {
      if (net) carried.push(carriedLine(accountCode, net, periodStart, { description }));
    };
    for (const [code, { earlier }] of this.accounts) {
      let own = 0;
      for (const [day, { debit, credit }] of earlier) {
        if (day < (this.countsFrom ?? '')) continue;
        if (YEARLY_ACCOUNT.test(code) && day < yearStart) result += debit - credit;
        else own += debit - credit;
      }
      if (!vatAsBooked && VAT_ACCOUNT.test(code)) vat += own;
      else carry(code, own);
    }
    carry(vat < 0 ? VAT_ACCOUNTS.owed : VAT_ACCOUNTS.carried, vat, CARRIED_VAT);
    carry(result < 0 ? RESULT_ACCOUNTS.profit : RESULT_ACCOUNTS.loss, result, CARRIED_RESULT);
    return carried;
  }

  get voucherCount(): number {
    return this.#vouchers.size;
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

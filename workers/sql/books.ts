// A source's voucher lines on their way to the journal: added up, digested and packed page by page.
import { createHash } from 'node:crypto';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import {
  type CarriedLine,
  carriedLine,
  carryOver,
  type LastYear,
  renumberedWithin,
  underNewCodes,
} from '#shared/analiz/accounts/carried.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { ClassificationRule, JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import { QUERY_IDS, type SqlRow, type SqlTask, type SqlValue } from '#shared/kaynak/sql/task.ts';
import {
  type ChartAccount,
  type DerivedTrialBalance,
  deriveTrialBalance,
} from '#shared/kaynak/sync/derive.ts';
import { DERIVE_VERSION } from '#shared/kaynak/sync/fingerprint.ts';
import { countedDay, JournalTally, type SourceLine, type TalliedLine } from '#shared/kaynak/sync/tally.ts';
import type { SqlDriver } from './driver.ts';
import { runSqlTask, type SqlProgress } from './run-task.ts';

/**
 * Fields are known by position only. `corrected`, `#packedOpening`, `#withOpenItems` and `#pack`
 * each rely on this order, so a new or moved field has to be changed in all of them and wherever
 * packs are read.
 */
export type PackedLine = [
  rowNo: number,
  date: string,
  voucherNo: string | null,
  voucherType: string | null,
  lineClass: JournalLineClass,
  accountCode: string,
  debitMinor: number,
  creditMinor: number,
  description: string | null,
  documentNo: string | null,
  counts: 'mizan' | 'devir' | null,
];

export interface ReadJournal {
  /** Each the JSON of a list of `PackedLine`: bytes cross a thread's border at no cost. */
  packs: Uint8Array[];
  /** Of the rule, the lines and the accounts' names. */
  sha256: string;
  /**
   * Both dates come from the tally of the lines read; balances carried in from the year before
   * don't move them.
   */
  firstDate: string | null;
  lastDate: string | null;
}

export interface Books {
  rule: ClassificationRule;
  derived: DerivedTrialBalance;
  journal: ReadJournal;
}

/** The main thread unpacks one within a frame. */
const LINES_PER_PACK = 5000;

/**
 * Undoes `packOf`. The parsed JSON is taken as `PackedLine[]` without a check.
 */
export const linesOf = (pack: Uint8Array): PackedLine[] => JSON.parse(new TextDecoder().decode(pack));

const packOf = (lines: readonly PackedLine[]) => new TextEncoder().encode(JSON.stringify(lines));

/**
 * Only class, amounts and `counts` come from the tally's second verdict; the rest stays as packed.
 * A line whose row isn't in `changed` is returned as it is.
 */
function corrected(line: PackedLine, changed: ReadonlyMap<number, TalliedLine>): PackedLine {
  const [rowNo, date, voucherNo, voucherType, , accountCode, , , description, documentNo] = line;
  const to = changed.get(rowNo);
  return to
    ? [
        rowNo,
        date,
        voucherNo,
        voucherType,
        to.lineClass,
        accountCode,
        to.debit,
        to.credit,
        description,
        documentNo,
        to.counts,
      ]
    : line;
}

const isCari = (code: string) => CARI_ANA_HESAPLAR.includes(anaHesapKodu(code));

/** The newest items that make up a balance, the oldest of them as far as it is open. */
function openItems(items: CarriedLine[], balance: number): CarriedLine[] {
  const open: CarriedLine[] = [];
  // With a balance of 100 and items of 80, 50 and 30 from oldest to newest, 30 and 50 are taken
  // whole, which leaves 20 of the oldest. Items must have the sign of the balance, or `left`
  // wouldn't run towards zero.
  let left = balance;
  // Reversing first makes the later of two items of one day come first, as the sort keeps the
  // order of equals. It changes the caller's array in place.
  for (const item of items.reverse().sort((a, b) => (a.date === b.date ? 0 : a.date < b.date ? 1 : -1))) {
    if (!left) break;
    const net = item.debit - item.credit;
    const part = Math.abs(net) < Math.abs(left) ? net : left;
    open.push(carriedLine(item.accountCode, part, item.date, item));
    left -= part;
  }
  return open.reverse();
}

/** Takes the lines in their order, from whatever source. */
export class BooksBuilder {
  readonly #tally: JournalTally;
  readonly #keepLines: boolean;
  /**
   * Fed in a fixed order: rule, lines, last year's balances, account names. Its digest can be
   * taken only once, so a builder is spent after `finish`.
   */
  readonly #hash = createHash('sha256');
  readonly #packs: Uint8Array[] = [];
  /** The row with which each pack ends. */
  readonly #lastRows: number[] = [];

  constructor(rule: ClassificationRule, keepLines = true) {
    this.#tally = new JournalTally(rule);
    this.#keepLines = keepLines;
    // The derive version is part of the digest, so the same lines give another one once the
    // derivation changes.
    this.#hash.update(`${JSON.stringify({ ...rule, deriveVersion: DERIVE_VERSION })}\n`);
  }

  add(lines: readonly SourceLine[]): void {
    // 12,000 lines become packs of 5000, 5000 and 2000. Where the cuts fall doesn't affect the
    // digest, since the hash sees one continuous text.
    for (let from = 0; from < lines.length; from += LINES_PER_PACK)
      this.#pack(lines.slice(from, from + LINES_PER_PACK));
  }

  /** Without balances of their own, the books begin with those of the year before, if they are known. */
  finish(chart: readonly ChartAccount[] | null, lastYear: LastYear | null = null): Books {
    // Has to come first: settling can change lines already packed, and `#withOpenItems` reads the
    // packs again further down.
    this.#correct(this.#tally.settle());
    const { rule, firstDate, lastDate, opened, lacksOpening, isFounding, reachesPeriod, movedFrom } =
      this.#tally;
    const own = this.#tally.carried();
    // A founding has nothing before it. Otherwise the books begin anew if the tally lacks an
    // opening, or if there was neither an opening nor anything carried within the lines
    // themselves.
    const begins = !isFounding && (lacksOpening || (!opened && !own.length));
    // If one of these conditions fails, the list stays empty and nothing of last year is used.
    const balances =
      lastYear && begins && reachesPeriod && !movedFrom && rule.openingRule === 'devir'
        ? underNewCodes(lastYear.balances, chart ?? [])
        : [];
    const ofLastYear = carryOver(balances, rule, this.#tally.nettedVat);
    // They are no lines of this reading, but change what comes of it.
    if (ofLastYear.length) this.#hash.update(JSON.stringify(ofLastYear));
    // A second loan or machine may bear the first one's name.
    const parties = own.length ? (chart ?? []).filter(([code]) => isCari(code)) : [];
    const newCodes = renumberedWithin(parties, this.#tally.codes);
    const carried = [
      ...(this.#keepLines ? this.#withOpenItems(own) : own).map((line) => ({
        ...line,
        accountCode: newCodes.get(line.accountCode) ?? line.accountCode,
      })),
      ...ofLastYear,
    ];
    // These lines form a pack of their own without an entry in `#lastRows`; that is harmless only
    // because `#correct` has already run. The method is passed unbound, so `this` goes along as
    // the second argument.
    if (this.#keepLines && carried.length) this.#keep(carried.map(this.#packedOpening, this));
    const names = new Map(balances.map(({ accountCode, accountName }) => [accountCode, accountName]));
    const derived = deriveTrialBalance(this.#tally, chart, carried, names);
    if (isFounding) derived.opening = 'kurulus';
    else if (begins && !ofLastYear.length) derived.opening = null;
    // The ledger names each account: with a new name it is another one.
    for (const { accountCode, accountName } of derived.lines)
      this.#hash.update(`${accountCode}|${accountName}\n`);
    // The digest is taken after the loop above, so that the account names are in it.
    const journal = { packs: this.#packs, sha256: this.#hash.digest('hex'), firstDate, lastDate };
    if (ofLastYear.length)
      derived.warnings.push(
        `Bakiyeler ${lastYear?.label} döneminin programdaki mizanından alındı. O yıl düzeltilirse ya da açılış fişi kesilirse bu dönemi yeniden senkronlayın.`,
      );
    return { rule, derived, journal };
  }

  #packedOpening({ date, accountCode, debit, credit, description, documentNo }: CarriedLine, index: number) {
    // Continues the numbering of the lines read: after 1200 of them the first carried line is
    // 1201, so no row number occurs twice.
    const rowNo = this.#tally.counts.read + index + 1;
    return [
      rowNo,
      date,
      null,
      null,
      'acilis',
      accountCode,
      debit,
      credit,
      description,
      documentNo,
      'mizan',
    ] satisfies PackedLine;
  }

  /** A customer's balance is carried item by item, for each ages from its own day: payments settle the oldest first. */
  #withOpenItems(carried: readonly CarriedLine[]): CarriedLine[] {
    const ofParties = carried.filter(({ accountCode }) => isCari(accountCode));
    // Every party account gets its list before the scan; lines of other accounts find none and are
    // passed over.
    const items = new Map(ofParties.map((line) => [line.accountCode, [] as CarriedLine[]]));
    if (!items.size) return [...carried];
    const { countsFrom, rule } = this.#tally;
    const nets = new Map(carried.map(({ accountCode, debit, credit }) => [accountCode, debit - credit]));
    for (const pack of this.#packs)
      for (const [, date, , , kind, code, debit, credit, description, documentNo, counts] of linesOf(pack)) {
        const net = debit - credit;
        const isCarried =
          counts === 'devir' && countedDay(date, kind, rule.periodStart) >= (countsFrom ?? '');
        // Keeps only lines on the side of the balance. With invoices of 80 and 50 and a payment of
        // 30, the balance is 100: the payment is left out here, and `openItems` then takes the 50
        // whole and 50 of the 80.
        if (isCarried && net * (nets.get(code) ?? 0) > 0)
          items.get(code)?.push(carriedLine(code, net, date, { description, documentNo }));
      }
    // A party's single line gives way to its open items; every other account keeps its one line.
    return carried.flatMap((line) => {
      const found = items.get(line.accountCode);
      return found ? openItems(found, line.debit - line.credit) : line;
    });
  }

  #keep(lines: readonly PackedLine[]): void {
    this.#packs.push(packOf(lines));
  }

  /** Packs the lines anew that turned out otherwise. */
  #correct(changed: ReadonlyMap<number, TalliedLine>): void {
    // Row numbers rise from pack to pack, so the first pack that ends at or after a row holds it:
    // with ends at 5000, 10000 and 12000, row 7300 is in the second. Where no pack was kept the
    // index is -1, which the loop skips.
    const packs = [...changed.keys()].map((rowNo) => this.#lastRows.findIndex((last) => rowNo <= last));
    // The set makes sure that a pack with several changed lines is unpacked and written only once.
    for (const index of new Set(packs)) {
      const pack = this.#packs[index];
      if (pack) this.#packs[index] = packOf(linesOf(pack).map((line) => corrected(line, changed)));
    }
  }

  #pack(lines: readonly SourceLine[]): void {
    const packed: PackedLine[] = [];
    let text = '';
    for (const line of lines) {
      const { d, v, a, dr, cr, t, x, b } = line;
      // Hashed as received and before the tally decides, so a line that the tally drops still
      // changes the digest.
      text += `${[d, v, a, dr, cr, t, x, b].join('|')}\n`;
      const tallied = this.#tally.add(line);
      if (!tallied) continue;
      const { date, lineClass, accountCode, debit, credit, counts } = tallied;
      // The tally's count right after adding the line serves as its row number, the key by which
      // `#correct` finds it again.
      packed.push([this.#tally.counts.read, date, v, t, lineClass, accountCode, debit, credit, x, b, counts]);
    }
    this.#hash.update(text);
    // Digest and tally are complete by now; without kept lines only the packs are missing.
    if (!this.#keepLines) return;
    this.#keep(packed);
    // Goes in step with `#keep`, also for a pack that turned out empty, since `#correct` uses an
    // index of this list for `#packs`.
    this.#lastRows.push(this.#tally.counts.read);
  }
}

export interface BooksOrder {
  task: SqlTask;
  rule: ClassificationRule;
  chart: readonly ChartAccount[] | null;
  includeJournal: boolean;
  lastYear?: LastYear | null;
}

/**
 * Blank texts and missing values both become null, while a 0 stays as "0".
 */
const cell = (value: SqlValue | undefined) => String(value ?? '').trim() || null;

const lineOf = ({ d, v, a, dr, cr, t, x, b }: SqlRow): SourceLine => ({
  d: cell(d),
  v: cell(v),
  a: cell(a),
  dr: cell(dr),
  cr: cell(cr),
  t: cell(t),
  x: cell(x),
  b: cell(b),
});

/** Runs a task whose one step reads the lines. */
export async function readBooks(
  { task, rule, chart, includeJournal, lastYear }: BooksOrder,
  driver: SqlDriver,
  onProgress: SqlProgress,
  signal?: AbortSignal,
): Promise<Books & { truncated: boolean }> {
  const builder = new BooksBuilder(rule, includeJournal);
  // Each page is added as it arrives, so the raw rows needn't be held until the end; the balances
  // can be derived only after the last one.
  const { truncated } = await runSqlTask(task, driver, onProgress, signal, (page) =>
    builder.add(page.map(lineOf)),
  );
  onProgress('Mizan türetiliyor', null);
  return { ...builder.finish(chart, lastYear), truncated: truncated[QUERY_IDS.lines] ?? false };
}

// A source's voucher lines on their way to the journal: added up, digested and packed page by page.
import { createHash } from 'node:crypto';
import type { ClassificationRule, JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import { QUERY_IDS, type SqlRow, type SqlTask, type SqlValue } from '#shared/kaynak/sql/task.ts';
import {
  type ChartAccount,
  type DerivedTrialBalance,
  deriveTrialBalance,
} from '#shared/kaynak/sync/derive.ts';
import { JournalTally, type SourceLine } from '#shared/kaynak/sync/tally.ts';
import type { SqlDriver } from './driver.ts';
import { runSqlTask, type SqlProgress } from './run-task.ts';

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
  counts: 0 | 1,
];

export interface ReadJournal {
  /** Each the JSON of a list of `PackedLine`: bytes cross a thread's border at no cost. */
  packs: Uint8Array[];
  /** Of the rule and the lines. */
  sha256: string;
  /** Lines before this day stay out of the trial balance, whatever they say of themselves. */
  countsFrom: string | null;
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

/** Takes the lines in their order, from whatever source. */
export class BooksBuilder {
  readonly #tally: JournalTally;
  readonly #keepLines: boolean;
  readonly #hash = createHash('sha256');
  readonly #packs: Uint8Array[] = [];

  constructor(rule: ClassificationRule, keepLines = true) {
    this.#tally = new JournalTally(rule);
    this.#keepLines = keepLines;
    this.#hash.update(`${JSON.stringify(rule)}\n`);
  }

  add(lines: readonly SourceLine[]): void {
    for (let from = 0; from < lines.length; from += LINES_PER_PACK)
      this.#pack(lines.slice(from, from + LINES_PER_PACK));
  }

  finish(chart: readonly ChartAccount[] | null): Books {
    const { rule, countsFrom, firstDate, lastDate } = this.#tally;
    const journal = { packs: this.#packs, sha256: this.#hash.digest('hex'), countsFrom, firstDate, lastDate };
    return { rule, derived: deriveTrialBalance(this.#tally, chart), journal };
  }

  #pack(lines: readonly SourceLine[]): void {
    const packed: PackedLine[] = [];
    let text = '';
    for (const line of lines) {
      const { d, v, a, dr, cr, t, x, b } = line;
      text += `${[d, v, a, dr, cr, t, x, b].join('|')}\n`;
      const tallied = this.#tally.add(line);
      if (!tallied) continue;
      const { date, lineClass, accountCode, debit, credit, counts } = tallied;
      packed.push([
        this.#tally.counts.read,
        date,
        v,
        t,
        lineClass,
        accountCode,
        debit,
        credit,
        x,
        b,
        counts ? 1 : 0,
      ]);
    }
    this.#hash.update(text);
    if (this.#keepLines) this.#packs.push(new TextEncoder().encode(JSON.stringify(packed)));
  }
}

export interface BooksOrder {
  task: SqlTask;
  rule: ClassificationRule;
  chart: readonly ChartAccount[] | null;
  includeJournal: boolean;
}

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
  { task, rule, chart, includeJournal }: BooksOrder,
  driver: SqlDriver,
  onProgress: SqlProgress,
  signal?: AbortSignal,
): Promise<Books & { truncated: boolean }> {
  const builder = new BooksBuilder(rule, includeJournal);
  const { truncated } = await runSqlTask(task, driver, onProgress, signal, (page) =>
    builder.add(page.map(lineOf)),
  );
  onProgress('Mizan türetiliyor', null);
  return { ...builder.finish(chart), truncated: truncated[QUERY_IDS.lines] ?? false };
}

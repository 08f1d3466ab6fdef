import type { ParsedMizan, ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { AmountScale, TrialBalanceSource } from '#shared/analiz/trial-balance.ts';
import { isBalancingLine } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { checkRecords } from '#shared/belge/taninma/kontroller/records.ts';
import type { ParseOutcome, SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { toMinor } from '#shared/money/minor.ts';
import { wireJson } from '#shared/wire/worker-wire.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { insertRows, recordTable } from '../../db/record-table.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { type TrialBalanceLineOrigin, trialBalanceLines, trialBalances } from '../../db/schema/index.ts';
import { insertChecks } from '../../db/stores/analiz/run-results.ts';
import { maxTrialBalanceRowNo } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { WriteContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { beyannameKaydiYaz } from '../declarations/record.ts';
import { scaleDeep } from './scale.ts';

const LONGEST_NAME = 160;

/** A reading that has lines. */
type ReadOutcome = ParseOutcome & { result: ParsedMizan; sourceInfo: SourceInfo };

export function withLines(outcome: ParseOutcome): ReadOutcome {
  const { ok, result, sourceInfo, message } = outcome;
  if (!ok || !result?.lines.length || !sourceInfo)
    throw new ZvError('DOGRULAMA', message || 'Dosyadan mizan satırı okunamadı.');
  return { ...outcome, result, sourceInfo };
}

/** What a draft is made of. */
export interface DraftSource {
  sourceType: TrialBalanceSource;
  /** Names the source and what was read from it. */
  sourceLabel: string;
  outcome: ReadOutcome;
  fileId?: string;
  /** Of a trial balance: it may name the month. */
  fileName?: string;
  /** Of the lines, when they were not read from a file. */
  originOverride?: TrialBalanceLineOrigin;
}

export interface DraftPlace {
  companyId: string;
  periodId: string;
  scale: AmountScale;
}

/** Who loads the lines, and when. */
export type Writer = Pick<RepoContext, 'now' | 'userId'>;
type ReadLines = Pick<DraftSource, 'outcome' | 'originOverride'>;
type NewLine = typeof trialBalanceLines.$inferInsert;

/** The lines of a draft, and what its record tells of them. */
export interface DraftLines {
  trialBalanceId: string;
  totals: Pick<TrialBalanceRow, 'rowCount' | 'totalDebitMinor' | 'totalCreditMinor'>;
  /** Those that are yet to be written. */
  rows: NewLine[];
}

/** Tens of thousands of lines would hold up the window, so they come before their trial balance. */
export async function writeLinesAhead(
  rows: RowsAhead,
  writer: Writer,
  scale: AmountScale,
  source: ReadLines,
): Promise<DraftLines> {
  const trialBalanceId = rows.newId();
  const reader = new LineReader(writer, trialBalanceId, scale, source);
  const table = recordTable(rows.handle.db, trialBalanceLines);
  await rows.write(source.outcome.result.lines, (line) => void table.insert(reader.rowOf(line)));
  return { trialBalanceId, totals: reader.totals, rows: [] };
}

function linesAtOnce({ repo }: WriteContext, scale: AmountScale, source: DraftSource): DraftLines {
  const trialBalanceId = newId();
  const reader = new LineReader(repo, trialBalanceId, scale, source);
  const rows = source.outcome.result.lines.map((line) => reader.rowOf(line));
  return { trialBalanceId, totals: reader.totals, rows };
}

/** Stores what was read as a draft trial balance, with its lines and the checks of the reading. */
export function createDraft(
  ctx: WriteContext,
  place: DraftPlace,
  source: DraftSource,
  lines: DraftLines = linesAtOnce(ctx, place.scale, source),
): TrialBalanceRow {
  const { trialBalanceId, totals, rows } = lines;
  // A restore may have put other data in place meanwhile.
  if (!rows.length && !maxTrialBalanceRowNo(ctx.db, trialBalanceId))
    throw new ZvError('DOGRULAMA', 'Veriler bu sırada değişti, taslak oluşturulmadı. Yeniden deneyin.');
  const { outcome, sourceType, sourceLabel, fileId } = source;
  const { result, sourceInfo, beyannameMeta, previousLines } = outcome;
  const detectedKind = sourceInfo.kind;
  const factor = D(place.scale);
  const draft = saveWithHistory(
    trialBalances,
    {
      ...place,
      fileId,
      sourceType,
      sourceProgram: result.kaynakProgram,
      detectedKind,
      ...totals,
      headerMetaJson: wireJson(scaleDeep(beyannameMeta, factor)),
      sourceInfoJson: wireJson(scaleDeep(sourceInfo, factor)),
      previousLinesJson: previousLines?.length ? wireJson(scaleDeep(previousLines, factor)) : null,
      sourceLabel,
      status: 'taslak',
    },
    ctx.repo,
    null,
    { createId: trialBalanceId },
  );
  insertRows(ctx.db, trialBalanceLines, rows);
  insertChecks(ctx.repo, { trialBalanceId: draft.id, runId: null }, checkRecords(outcome.checks));
  auditRecord(ctx, {
    table: 'trial_balances',
    id: draft.id,
    companyId: draft.companyId,
    after: {
      periodId: draft.periodId,
      sourceType,
      detectedKind,
      scale: draft.scale,
      rowCount: draft.rowCount,
      sourceLabel,
    },
  });
  const { companyId, periodId } = draft;
  veriDegisti(ctx, { companyId, periodId, turler: fileId ? ['mizan', 'belge'] : ['mizan'] });
  return beyannameKaydiYaz(ctx, draft, outcome.printedLines ?? []);
}

/** Gives the lines of a reading the form in which they are stored. */
class LineReader {
  readonly #writer: Writer;
  readonly #trialBalanceId: string;
  readonly #factor: Decimal;
  readonly #origin: TrialBalanceLineOrigin;
  /** Of all amounts: with them every sum of a part can be stored, too. */
  #sum = 0;
  readonly totals = { rowCount: 0, totalDebitMinor: 0, totalCreditMinor: 0 };

  constructor(writer: Writer, trialBalanceId: string, scale: AmountScale, source: ReadLines) {
    this.#writer = writer;
    this.#trialBalanceId = trialBalanceId;
    this.#factor = D(scale);
    this.#origin = source.originOverride ?? 'dosya';
  }

  rowOf(read: ParsedMizanLine): NewLine {
    const { now, userId } = this.#writer;
    const line = scaleDeep(read, this.#factor);
    const row = {
      id: newId(),
      trialBalanceId: this.#trialBalanceId,
      rowNo: line.rowNo,
      accountCode: line.accountCode,
      accountName: lineName(line),
      debitTotalMinor: this.#minorOf(line.debitTotal),
      creditTotalMinor: this.#minorOf(line.creditTotal),
      debitBalanceMinor: this.#minorOf(line.debitBalance),
      creditBalanceMinor: this.#minorOf(line.creditBalance),
      origin: isBalancingLine(line) ? 'dengeleme' : this.#origin,
      createdAt: now,
      createdBy: userId,
      updatedAt: now,
      updatedBy: userId,
    } as const;
    this.totals.rowCount++;
    this.totals.totalDebitMinor += row.debitBalanceMinor;
    this.totals.totalCreditMinor += row.creditBalanceMinor;
    return row;
  }

  #minorOf(amount: Decimal | undefined): number {
    if (!amount || amount.isZero()) return 0;
    const minor = Number(toMinor(amount));
    this.#sum += Math.abs(minor);
    if (!Number.isSafeInteger(this.#sum))
      throw fieldError('scale', 'Tutarlar bu ölçekle saklanamayacak kadar büyük. Ölçeği denetleyin.');
    return minor;
  }
}

/** The name as it is stored: not endless, and the code where there is none. */
export const lineName = ({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>) =>
  accountName.trim().slice(0, LONGEST_NAME) || accountCode;

import type { ParsedMizan, ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { sumBalances, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { AmountScale, TrialBalanceSource } from '#shared/analiz/trial-balance.ts';
import { BALANCING_ACCOUNT, BALANCING_LABEL } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { checkRecords } from '#shared/belge/taninma/kontroller/records.ts';
import type { ParseOutcome, SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { wireJson } from '#shared/wire/worker-wire.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { insertRows } from '../../db/record-table.ts';
import { type TrialBalanceLineOrigin, trialBalanceLines, trialBalances } from '../../db/schema/index.ts';
import { insertChecks } from '../../db/stores/analiz/run-results.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { WriteContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { beyannameKaydiYaz } from '../declarations/record.ts';
import { LARGEST_AMOUNT } from './amounts.ts';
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
  /** Of the lines, when they were not read from a file. */
  originOverride?: TrialBalanceLineOrigin;
}

export interface DraftPlace {
  companyId: string;
  periodId: string;
  scale: AmountScale;
}

/** Stores what was read as a draft trial balance, with its lines and the checks of the reading. */
export function createDraft(ctx: WriteContext, place: DraftPlace, source: DraftSource): TrialBalanceRow {
  const { outcome, sourceType, sourceLabel, fileId } = source;
  const { result, sourceInfo, beyannameMeta, previousLines } = outcome;
  const detectedKind = sourceInfo.kind;
  const lines = scaledLines(result.lines, place.scale);
  const { debit, credit } = sumBalances(lines);
  const factor = D(place.scale);
  const draft = saveWithHistory(
    trialBalances,
    {
      ...place,
      fileId,
      sourceType,
      sourceProgram: result.kaynakProgram,
      detectedKind,
      rowCount: lines.length,
      totalDebitMinor: decimalToMinor(debit),
      totalCreditMinor: decimalToMinor(credit),
      headerMetaJson: wireJson(scaleDeep(beyannameMeta, factor)),
      sourceInfoJson: wireJson(scaleDeep(sourceInfo, factor)),
      previousLinesJson: previousLines?.length ? wireJson(scaleDeep(previousLines, factor)) : null,
      sourceLabel,
      status: 'taslak',
    },
    ctx.repo,
  );
  insertLines(ctx, draft.id, lines, source.originOverride ?? 'dosya');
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
  return beyannameKaydiYaz(ctx, draft);
}

function scaledLines(read: readonly ParsedMizanLine[], scale: AmountScale): readonly ParsedMizanLine[] {
  const lines = scaleDeep(read, D(scale));
  const largest = sumOf(lines, ({ debitTotal, creditTotal, debitBalance, creditBalance }) =>
    sumOf([debitTotal, creditTotal, debitBalance, creditBalance], (amount) => amount?.abs() ?? D(0)),
  );
  if (largest.greaterThan(LARGEST_AMOUNT))
    throw fieldError('scale', 'Tutarlar bu ölçekle saklanamayacak kadar büyük. Ölçeği denetleyin.');
  return lines;
}

const isBalancingLine = ({ accountCode, accountName }: ParsedMizanLine) =>
  accountCode === BALANCING_ACCOUNT && accountName.startsWith(BALANCING_LABEL);

function insertLines(
  { db, repo }: WriteContext,
  trialBalanceId: string,
  lines: readonly ParsedMizanLine[],
  origin: TrialBalanceLineOrigin,
): void {
  const { now, userId } = repo;
  insertRows(
    db,
    trialBalanceLines,
    lines.map((line) => ({
      id: newId(),
      trialBalanceId,
      rowNo: line.rowNo,
      accountCode: line.accountCode,
      accountName: lineName(line),
      debitTotalMinor: line.debitTotal && decimalToMinor(line.debitTotal),
      creditTotalMinor: line.creditTotal && decimalToMinor(line.creditTotal),
      debitBalanceMinor: decimalToMinor(line.debitBalance),
      creditBalanceMinor: decimalToMinor(line.creditBalance),
      origin: isBalancingLine(line) ? 'dengeleme' : origin,
      createdAt: now,
      createdBy: userId,
      updatedAt: now,
      updatedBy: userId,
    })),
  );
}

/** The name as it is stored: not endless, and the code where there is none. */
export const lineName = ({
  accountCode,
  accountName,
}: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>) =>
  accountName.trim().slice(0, LONGEST_NAME) || accountCode;

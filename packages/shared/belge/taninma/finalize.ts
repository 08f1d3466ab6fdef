/*
 * Turns the lines of a reader into the outcome that users see. The lines that count are selected
 * first; the checks, both statements and the summary are then built from that selection, not from
 * the raw lines. What the reader knows beside the lines comes in as extras and is passed on or
 * handed to the checks.
 */
import { buildBalanceSheet } from '../../analiz/tablolar/balance/build.ts';
import { buildIncomeStatement } from '../../analiz/tablolar/income/build.ts';
import type { ParsedMizan } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { formatInteger, formatTRY } from '../../text/display.ts';
import { DETECTED_KIND_LABELS, type MizanKind } from './detected-kind.ts';
import type { ReadingQuestion } from './kontroller/question.ts';
import { sourceChecks } from './kontroller/source.ts';
import { applyStatementSourceRules } from './kontroller/statement-source.ts';
import { runTrialBalanceChecks } from './kontroller/trial-balance.ts';
import { applyLeafSelection, type LeafSelection } from './mizan/leaf-selection.ts';
import { withNamesAbove } from './mizan/names-above.ts';
import type { MizanReading } from './mizan/reading.ts';
import { emptyOutcome, type ParseOutcome, type SourceInfo } from './outcome.ts';

type OutcomeExtras = Partial<
  Pick<
    ParseOutcome,
    'beyannameMeta' | 'previousLines' | 'previousLabel' | 'calibration' | 'hints' | 'amountColumns'
  >
>;

/** What the reader knows beside the lines. */
export interface ReadingExtras
  extends OutcomeExtras,
    Partial<Pick<SourceInfo, 'unmatchedLabels' | 'checksumWarnings' | 'ocr'>> {
  /**
   * Ends the summary in brackets; null leaves it out.
   */
  docNote: string | null;
  /** What the reader of a statement leaves open. */
  questions?: readonly ReadingQuestion[];
  companyNaceCode?: string | null | undefined;
  companyType?: string | null | undefined;
}

/**
 * Keys that must all be among the columns before a trial balance is said to print its turnovers.
 */
const TURNOVERS_AND_BALANCES = ['debit', 'credit', 'debitBalance', 'creditBalance'];

function sourceInfoOf(
  kind: MizanKind,
  mizan: ParsedMizan,
  { hiyerarsikMi, aciklama }: LeafSelection,
  { docNote, unmatchedLabels = [], checksumWarnings = [], ocr = false }: ReadingExtras,
): SourceInfo {
  // Rows marked as totals stay in skippedRows but aren't counted: five skipped rows with two
  // totals give a count of 3. The key printsTurnovers is absent rather than false when it doesn't
  // apply.
  return {
    kind,
    statementSource: kind !== 'MIZAN',
    docNote,
    kaynakProgram: mizan.kaynakProgram,
    skippedRowCount: mizan.skippedRows.filter(({ total }) => !total).length,
    skippedRows: mizan.skippedRows,
    unmatchedLabels,
    checksumWarnings,
    hierarchyApplied: hiyerarsikMi,
    hierarchyNote: aciklama,
    totalDebit: mizan.totalDebit,
    totalCredit: mizan.totalCredit,
    parseErrors: mizan.parseErrors,
    ocr,
    ...(kind === 'MIZAN' &&
      TURNOVERS_AND_BALANCES.every((key) => key in mizan.columns) && { printsTurnovers: true }),
  };
}

/**
 * Gives the number of lines after selection and the totals of the balances, not of the turnovers.
 */
function summary(kind: MizanKind, mizan: ParsedMizan, docNote: string | null): string {
  const { lines, totalDebitBalance, totalCreditBalance } = mizan;
  const note = docNote ? ` (${docNote})` : '';
  return `${DETECTED_KIND_LABELS[kind]} olarak okundu: ${formatInteger(lines.length)} satır; borç bakiyeleri ${formatTRY(totalDebitBalance)}, alacak bakiyeleri ${formatTRY(totalCreditBalance)}.${note}`;
}

interface ReadingParts extends Partial<Pick<MizanReading, 'counting' | 'amountColumns'>> {
  whole: ParsedMizan;
  questions: readonly ReadingQuestion[];
}

/** The trial balance apart from what its reader tells of it: a long one crosses to the main thread but once. */
function partsOf(reading: MizanReading): ReadingParts {
  // What is named here is kept out of the rest, so it doesn't travel inside the result; readSheets
  // is dropped altogether.
  const { counting, countingQuestions, questions, amountColumns, readSheets: _, ...whole } = reading;
  return { whole, counting, amountColumns, questions: [...questions, ...countingQuestions] };
}

/** Selects the lines that count, checks them and tells the user what was read. */
export function finalize(
  raw: ParsedMizan | MizanReading,
  kind: MizanKind,
  extras: ReadingExtras,
): ParseOutcome {
  // The presence of the key decides, not its value: a reading whose counting is undefined still
  // goes through partsOf, while a plain trial balance is taken whole and has no questions.
  const reading: ReadingParts = 'counting' in raw ? partsOf(raw) : { whole: raw, questions: [] };
  const { mizan: counted, selection } = applyLeafSelection(reading.whole, reading.counting);
  // The names are looked up in the lines before selection, because headings above the counted
  // lines may no longer be among those that were selected.
  const lines = withNamesAbove(counted.lines, reading.whole.lines);
  const mizan = { ...counted, lines };
  const sourceInfo = sourceInfoOf(kind, mizan, selection, extras);
  const { beyannameMeta = null, previousLines = null, previousLabel = null, calibration = null } = extras;
  // The line count is that of the selected lines, the same number that the summary prints.
  const mizanChecks = runTrialBalanceChecks({ ...mizan, lineCount: lines.length });
  const { front, back } = sourceChecks({
    sourceInfo,
    lines,
    balanceSheet: buildBalanceSheet(lines),
    incomeStatement: buildIncomeStatement(lines),
    beyannameMeta,
    companyNaceCode: extras.companyNaceCode ?? null,
    companyType: extras.companyType,
  });
  // Without lines the outcome isn't ok, yet it still carries the result and the checks. Questions
  // of the extras come before those of the reading. An empty list of amount columns from the
  // reading wins over the extras, as only a missing one falls through.
  return emptyOutcome(kind, summary(kind, mizan, extras.docNote), {
    ok: lines.length > 0,
    result: mizan,
    sourceInfo,
    checks: [
      ...front,
      ...(sourceInfo.statementSource ? applyStatementSourceRules(mizanChecks) : mizanChecks),
      ...back,
    ],
    beyannameMeta,
    previousLines,
    previousLabel,
    calibration,
    hints: extras.hints ?? [],
    questions: [...(extras.questions ?? []), ...reading.questions],
    amountColumns: reading.amountColumns ?? extras.amountColumns ?? [],
  });
}

/*
 * Counts what became of a file's rows and words it for the user. It takes the parsed file as it
 * was before known rows were left out, and those separately as history issues; mixing the two up
 * would make the figures disagree. The sentences are derived from the same figures that are
 * returned beside them.
 */
import { formatInteger } from '../../text/display.ts';
import type { ImportSummary } from './import-runs.ts';
import type { ImportIssue, ImportSpec, ParsedImport } from './import-spec.ts';
import type { TotalCheck } from './totals.ts';

interface SummaryInput extends Pick<ImportSummary, 'fileName' | 'companyLabel' | 'periodLabel' | 'currency'> {
  spec: Pick<ImportSpec, 'kind'>;
  /**
   * Its rows must still include those that an earlier import brought in.
   */
  parsed: ParsedImport;
  /** Of the rows that an earlier import has brought in. */
  historyIssues: readonly ImportIssue[];
  acceptedRowCount: number;
  total: Pick<TotalCheck, 'status' | 'computedMinor'>;
  differenceAcceptedReason: string;
}

/**
 * Counts rows, not issues: a row with an unreadable number and an unreadable amount has two issues
 * but is one faulty row.
 */
const countOf = (issues: readonly ImportIssue[], kind: ImportIssue['kind']): number =>
  new Set(issues.filter((issue) => issue.kind === kind).map(({ rowNo }) => rowNo)).size;

/** What became of a file's rows, in figures and in sentences. */
export function summarizeImport({
  spec,
  parsed,
  historyIssues,
  acceptedRowCount,
  total,
  differenceAcceptedReason,
  ...labels
}: SummaryInput): ImportSummary {
  const errorRows = countOf(parsed.issues, 'hatali');
  const duplicateInFileRows = countOf(parsed.issues, 'mukerrer-dosya');
  // Needs no such care, as excludeKnownIdentities gives one issue for each row.
  const duplicateHistoryRows = historyIssues.length;
  const blankRows = parsed.blankRowNos.length;
  // Known rows are among the parsed ones, so they aren't added again: 1 faulty + 1 repeated + 3
  // parsed = 5.
  const filledRows = errorRows + duplicateInFileRows + parsed.rows.length;
  // A reason typed for a difference that no longer exists is dropped.
  const reason = total.status === 'fark' ? differenceAcceptedReason.trim() : null;
  // A sentence that doesn't apply is `false` here and is filtered out below. An import without a
  // money column gets none about its total.
  const sentences = [
    `${formatInteger(filledRows)} dolu satır okundu; ${formatInteger(acceptedRowCount)} satır uygulandı.`,
    errorRows > 0 &&
      `${formatInteger(errorRows)} satır hatalı olduğu için uygulanmadı; neden ve düzeltme yolu satır listesindedir.`,
    duplicateInFileRows > 0 &&
      `${formatInteger(duplicateInFileRows)} satır dosya içinde tekrar ettiği için bir kez sayıldı.`,
    duplicateHistoryRows > 0 &&
      `${formatInteger(duplicateHistoryRows)} satır daha önce aktarıldığı için tekrar eklenmedi.`,
    blankRows > 0 && `${blankRows} boş satır atlandı.`,
    total.status === 'eslesiyor' && 'Toplam, kaynak belgedeki kontrol toplamıyla birebir eşleşti.',
    total.status === 'fark' && `Toplam farkı gerekçeyle kabul edildi: ${reason}.`,
    total.status === 'girilmedi' && 'Toplam kaynak belgeyle doğrulanmadı.',
  ];
  return {
    ...labels,
    kind: spec.kind,
    totalRows: filledRows + blankRows,
    acceptedRows: acceptedRowCount,
    errorRows,
    duplicateInFileRows,
    duplicateHistoryRows,
    blankRows,
    totalStatus: total.status,
    totalMinor: total.computedMinor,
    differenceAcceptedReason: reason,
    sentences: sentences.filter((sentence) => sentence !== false),
  };
}

/*
 * Holds the state of one import and carries it out. A picked file yields a header row and a
 * suggested mapping; from these the rows are parsed, compared with earlier imports and totalled,
 * and the result is derived again on render, not stored. Applying goes in a fixed order: reserve
 * the run, let the caller write the rows, record the run. If the last call fails, the prepared run
 * is kept so that a retry records it without writing again.
 */
import { useMemo, useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { ImportSummary } from '#shared/belge/imports/import-runs.ts';
import type {
  ImportIssue,
  ImportMapping,
  ImportSpec,
  ParsedImport,
  ParsedImportRow,
} from '#shared/belge/imports/import-spec.ts';
import {
  guessHeaderRow,
  type MappingConfidence,
  suggestMapping,
  validateMapping,
} from '#shared/belge/imports/mapping.ts';
import { excludeKnownIdentities, parseImportRows } from '#shared/belge/imports/rows.ts';
import { summarizeImport } from '#shared/belge/imports/summary.ts';
import { canApplyImport, checkTotals } from '#shared/belge/imports/totals.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import { call } from '../../app/api/call.ts';
import { type PickedFile, readCsvFile } from './read-file.ts';

/**
 * What the caller supplies. Without a `companyId` the history isn't checked and no run can be
 * prepared.
 */
export interface ImportTarget {
  spec: ImportSpec;
  companyId: string | null;
  companyLabel: string;
  periodKey: string | null;
  periodLabel: string;
  /** For whom the rows are, where one file may hold those of several: each of them takes the file once. */
  part?: string;
  /**
   * Writes the rows: with the caller's own operation, under its own rights and month lock. The `known` ones came with an
   * earlier file.
   */
  onApply(rows: readonly ParsedImportRow[], known: readonly ParsedImportRow[]): Promise<unknown>;
  /** The caller's own way to choose a file. */
  pickFile?(): Promise<PickedFile | null>;
  /**
   * Called after the run is recorded, not when the rows are merely written.
   */
  onDone?(summary: ImportSummary): void;
}

interface History {
  /** The reading that was checked: an answer for an earlier one doesn't count. */
  parsed: ParsedImport;
  /** Why the file can't be applied again. */
  fileMessage: string | null;
  otherCompany: string | null;
  /**
   * Identities, of the same form as those of the parsed rows, that the company already has from
   * earlier files.
   */
  known: ReadonlySet<string>;
}

type RunInput = OperationInput<'veriAkisi.islemKaydet'>;
/** What is left to record once the rows are written. */
type Written = { run: RunInput; summary: ImportSummary };

/**
 * Null has to stay null: `Number(null)` would be 0 and record a total that nobody computed or
 * declared.
 */
const minorOrNone = (text: string | null) => (text === null ? null : Number(text));

/** The state of one import, from the picked file to the recorded run. */
export function useImport(target: ImportTarget) {
  const { spec, companyId } = target;
  const [file, setFile] = useState<PickedFile | null>(null);
  const [fileError, setFileError] = useState<string | null>(null);
  // Zero-based index into `file.rows`; the page shows and takes it counted from 1.
  const [headerRow, setHeaderRow] = useState(0);
  const [mapping, setMapping] = useState<ImportMapping>({});
  const [confidence, setConfidence] = useState<Readonly<Record<string, MappingConfidence | null>>>({});
  const [currency, setCurrency] = useState('TRY');
  const [controlTotal, setControlTotal] = useState('');
  const [differenceReason, setDifferenceReason] = useState('');
  // May belong to an earlier reading; use `history` below, which drops an outdated answer.
  const [lastHistory, setHistory] = useState<History | null>(null);
  const [applying, setApplying] = useState(false);
  // Set from the moment the rows are written until their run is recorded. While it is set, `apply`
  // skips the writing.
  const [written, setWritten] = useState<Written | null>(null);
  const [summary, setSummary] = useState<ImportSummary | null>(null);

  // The memo does more than save work: `history` is matched by the identity of this object, so a
  // new one on each render would make every answer look outdated. Row numbers are those of the
  // file: with the header at index 2, data starts at index 3, which is row 4 counted from 1, and
  // `headerRow + 2` gives that 4.
  const parsed = useMemo(
    () =>
      file &&
      parseImportRows(file.rows.slice(headerRow + 1), mapping, spec, {
        firstDataRowNo: headerRow + 2,
        defaultCurrency: currency,
      }),
    [file, headerRow, mapping, spec, currency],
  );
  const history = lastHistory?.parsed === parsed ? lastHistory : null;
  // Until the history is known, the set is empty and no row is left out on its account.
  const accepted = useMemo(
    () => excludeKnownIdentities(parsed?.rows ?? [], history?.known ?? new Set()),
    [parsed, history],
  );
  const issues: readonly ImportIssue[] = [...(parsed?.issues ?? []), ...accepted.issues];
  // Counts rows, not issues: issues on rows 4, 4 and 7 leave out two rows.
  const leftOut = new Set(issues.map(({ rowNo }) => rowNo)).size;
  // Sums the accepted rows alone, so rows dropped as errors or duplicates can show up as a
  // difference from the total the user typed.
  const total = checkTotals(accepted.rows, spec, controlTotal, leftOut);
  const mappingIssues = validateMapping(mapping, spec);
  const decision = canApplyImport({
    mappingIssues,
    acceptedRowCount: accepted.rows.length,
    total,
    differenceAcceptedReason: differenceReason,
  });

  // Suggests from the titles and from the rows below them. The mapping is replaced as a whole,
  // since column positions chosen under another header row may no longer fit.
  function takeHeader(rows: PickedFile['rows'], index: number) {
    const suggested = suggestMapping(rows[index] ?? [], spec, rows.slice(index + 1));
    setHeaderRow(index);
    setMapping(suggested.mapping);
    setConfidence(suggested.confidence);
  }

  // Shared by both ways of choosing a file. Null means nothing was chosen and changes nothing. If
  // `read` fails, the earlier file stays in place, because the state is set after the reading. On
  // success, what belonged to the old file is cleared: history, summary, control total and reason;
  // the currency is kept.
  async function startFrom(read: () => Promise<PickedFile | null>) {
    try {
      const picked = await read();
      if (!picked) return;
      setFile(picked);
      takeHeader(picked.rows, guessHeaderRow(picked.rows));
      setHistory(null);
      setSummary(null);
      setControlTotal('');
      setDifferenceReason('');
      setFileError(null);
    } catch (error) {
      setFileError((error instanceof Error && error.message) || 'Dosya okunamadı.');
    }
  }

  /** Asks which of the rows were imported before. */
  async function checkHistory() {
    if (!file || !parsed || !companyId) return;
    try {
      // The titles are the filled cells above the header row: with the header at index 2, those of
      // the first two rows; with it at 0, none.
      const answer = await call('veriAkisi.gecmisDenetle', {
        companyId,
        kind: spec.kind,
        fileSha256: file.sha256,
        identities: parsed.rows.map(({ identity }) => identity),
        titles: file.rows.slice(0, headerRow).flat().map(cellText).filter(Boolean),
      });
      const { fileMessage, otherCompany, knownIdentities } = answer;
      // Stores the reading the question was asked for. If the mapping or currency changed
      // meanwhile, it no longer equals the current one and the answer is ignored.
      setHistory({ parsed, fileMessage, otherCompany, known: new Set(knownIdentities) });
    } catch (error) {
      notifyError(error);
    }
  }

  // Builds what `apply` will send, without sending it. Null means the import isn't allowed or
  // lacks a file or company, and `apply` then does nothing.
  function prepareRun(): Written | null {
    if (!file || !parsed || !companyId || !decision.allowed) return null;
    const code = currency.toUpperCase();
    const made = summarizeImport({
      spec,
      parsed,
      total,
      fileName: file.fileName,
      companyLabel: target.companyLabel,
      periodLabel: target.periodLabel,
      currency: code,
      historyIssues: accepted.issues,
      acceptedRowCount: accepted.rows.length,
      differenceAcceptedReason: differenceReason,
    });
    // Blank rows don't count as read, and duplicates within the file and from history are added
    // into one count. The identities are those of the accepted rows, so rows left out aren't
    // recorded as imported by this run.
    const run: RunInput = {
      companyId,
      kind: spec.kind,
      periodKey: target.periodKey,
      fileName: file.fileName,
      fileSha256: file.sha256,
      currency: code,
      rowCount: made.totalRows - made.blankRows,
      acceptedCount: made.acceptedRows,
      errorCount: made.errorRows,
      duplicateCount: made.duplicateInFileRows + made.duplicateHistoryRows,
      totalMinor: minorOrNone(total.computedMinor),
      totalStatus: total.status,
      declaredTotalMinor: minorOrNone(total.declaredMinor),
      differenceReason: made.differenceAcceptedReason,
      mapping,
      summary: made,
      identities: accepted.rows.map(({ identity, rowNo }) => ({ identity, rowNo })),
    };
    return { run, summary: made };
  }

  /** Reserves the run, then lets the caller write: a file that can't be recorded must not be written either. */
  async function writeRows(prepared: Written): Promise<void> {
    // Comes before the writing: if it is refused, the error leaves here and `onApply` is never
    // called.
    const { id } = await call('veriAkisi.islemAyir', prepared.run);
    try {
      await target.onApply(
        accepted.rows,
        parsed?.rows.filter(({ identity }) => history?.known.has(identity)) ?? [],
      );
    } catch (error) {
      // What the user must hear is why nothing was written.
      await call('veriAkisi.islemBirak', { id }).catch(() => {});
      // Passed on so that `apply` reports it. `written` stays null, so the next press reserves a
      // new run and tries the writing again.
      throw error;
    }
    // Reached only when the caller's writing succeeded; from here on a retry must not write.
    setWritten(prepared);
  }

  async function apply() {
    // A retry uses the run prepared before the writing, not one built from the present state, so
    // the record matches the rows that were written.
    const prepared = written ?? prepareRun();
    if (!prepared) return;
    setApplying(true);
    try {
      if (!written) await writeRows(prepared);
      await call('veriAkisi.islemKaydet', prepared.run);
      // Follows a recorded run. Had the call above failed, `written` would still be set and the
      // button would offer to save the record again.
      setWritten(null);
      setSummary(prepared.summary);
      notifySuccess('İçe aktarma uygulandı ve işlem özeti kaydedildi.');
      target.onDone?.(prepared.summary);
    } catch (error) {
      notifyError(error);
    } finally {
      setApplying(false);
    }
  }

  return {
    spec,
    companyId,
    file,
    fileError,
    chooseFile: (chosen: File) => startFrom(() => readCsvFile(chosen, target.part)),
    pickFile: target.pickFile && (() => startFrom(async () => (await target.pickFile?.()) ?? null)),
    headerRow,
    /** As the user counts: from 1. */
    setHeaderRowNo: (rowNo: number) => file && takeHeader(file.rows, Math.max(0, Math.trunc(rowNo) - 1)),
    headerCells: file?.rows[headerRow] ?? [],
    mapping,
    confidence,
    // A choice by the user is no longer a suggestion, so its confidence is cleared. The new
    // mapping leads to a new reading, which makes the last history answer outdated.
    mapColumn(key: string, index: number | null) {
      setMapping({ ...mapping, [key]: index });
      setConfidence({ ...confidence, [key]: null });
    },
    mappingIssues,
    currency,
    setCurrency,
    parsed,
    issues,
    acceptedRows: accepted.rows,
    history,
    checkHistory,
    controlTotal,
    setControlTotal,
    total,
    differenceReason,
    setDifferenceReason,
    decision,
    applying,
    /** The rows are written, their run isn't recorded yet. */
    unrecorded: written !== null,
    summary,
    apply,
  };
}
/**
 * Derived from the hook, so the steps see a change in what it returns at once.
 */
export type Import = ReturnType<typeof useImport>;

/*
 * Turns a workbook or the rows of a CSV file into one ParseOutcome. Sheets of dated movements are
 * set aside first; the rest is tried as a trial balance, then as a cash flow table, printout or
 * statement, and at last by its account codes. A null from one reader hands the sheets on to the
 * next, so the order of the attempts decides what an ambiguous table becomes. Once the kind is
 * settled, parseRows goes back to the sheet that was read for its titles, dates, currency and
 * unit.
 */
import { cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { BELGE_TURU_TANIMLARI } from '../turler.ts';
import { withCurrencyAsked } from './amount-currency.ts';
import { amountUnitWarning } from './amount-unit.ts';
import { parseBilancoCiktisiMatris } from './bilanco-ciktisi/from-cells.ts';
import { beyannameLinesToParseResult, joinedDocTypes, statementToParseResult } from './converters.ts';
import { DETECTED_KIND_LABELS } from './detected-kind.ts';
import { withExactCells } from './exact-amounts.ts';
import { finalize, type ReadingExtras } from './finalize.ts';
import type { StatementDocType } from './kalemler/doc-types.ts';
import { answerTo } from './kontroller/question.ts';
import { scannedCodesQuestion } from './kontroller/scanned-codes.ts';
import { MizanFormatError, parseMizanMatrix } from './mizan/parse-matrix.ts';
import type { MizanReading } from './mizan/reading.ts';
import { movementKind, readsLikeJournal } from './movements.ts';
import { emptyOutcome, type ParseHints, type ParseOutcome } from './outcome.ts';
import { parseNakitTablosu } from './tablo/cash-table.ts';
import { tryParseStatementMatrix } from './tablo/direct-table.ts';
import { statementColumns, withOneColumn } from './tablo/one-column.ts';
import { currentPeriodOf } from './tablo/periods.ts';
import { type StatementSheets, statementSheets } from './tablo/statement-sheets.ts';
import { detectTableType, hasMizanColumns } from './tablo/table-type.ts';
import { readTitleDates, readTitleYear, type TitleDates } from './title-dates.ts';

export const PRINTOUT_NOTE = 'BİLANÇO (muhasebe programı çıktısı)';

/** Of a table whose heading row isn't known. */
const TITLE_ROWS = 6;

/**
 * The first element decides: a row is an array, a sheet an object. Empty input counts as rows and
 * becomes one sheet without any.
 */
const isSheets = (input: readonly SheetData[] | readonly Row[]): input is readonly SheetData[] =>
  input.length > 0 && !Array.isArray(input[0]);

const joined = (hints: readonly string[]) => hints.join('; ');

/**
 * Null means "no trial balance, try the next reader". A journal gives an outcome instead, which
 * ends the search. With byCodes it is the second attempt, made after the sheets were tried as
 * statements.
 */
function parseMizan(sheets: readonly SheetData[], hints: ParseHints, byCodes = false): ParseOutcome | null {
  const { answers, period = null, exact = false } = hints;
  try {
    const mizan = parseMizanMatrix(sheets, {
      detectProgram: hints.format !== 'csv',
      byCodes,
      ...(answers && { answers }),
      period,
      exact,
      ocr: hints.ocr ?? false,
    });
    // Codes without any column of amounts prove nothing; null lets recogniseBooks keep the outcome
    // that it already has.
    if (byCodes && !mizan.amountColumns.length) return null;
    // The sheets were sorted by movementKind before, but that needs a date or a voucher line. A
    // journal without them shows only in the repeated, unordered codes of its parsed lines.
    if (readsLikeJournal(mizan.lines)) return movementOutcome('YEVMIYE');
    const codes = hints.ocr ? scannedCodesQuestion(mizan.lines) : null;
    const extras = {
      docNote: null,
      ocr: hints.ocr ?? false,
      questions: codes && !answerTo(codes, answers ?? {}) ? [codes] : [],
      companyNaceCode: hints.companyNaceCode,
      companyType: hints.companyType,
    };
    // The length is tested because every() holds for an empty list. Codes 600 and 632 alone make
    // an income statement; one line of 100 among them makes it a trial balance again.
    const isIncome =
      byCodes &&
      mizan.lines.length > 0 &&
      mizan.lines.every(({ accountCode }) => accountCode.startsWith('6'));
    const outcome = isIncome ? incomeStatement(mizan, extras, exact) : finalize(mizan, 'MIZAN', extras);
    return { ...outcome, readSheets: mizan.readSheets };
  } catch (error) {
    // Only this error says that the table has another form. Any other is a failure of the reading
    // and must not pass for "not a trial balance".
    if (error instanceof MizanFormatError) return null;
    throw error;
  }
}

/** An income statement with account codes balances with nothing in it. */
function incomeStatement(reading: MizanReading, extras: ReadingExtras, exact: boolean): ParseOutcome {
  // The lines are converted as those of a statement, so the questions and amount columns of the
  // reading have to be handed to finalize separately.
  const lines = [...reading.counting.secilen];
  const questions = [...reading.questions, ...reading.countingQuestions];
  const docTypes: StatementDocType[] = ['GELIR_TABLOSU'];
  const table = { lines, docTypes, unmatchedLabels: [] };
  return finalize(statementToParseResult(table, exact), 'DOGRUDAN_TABLO', {
    ...extras,
    docNote: joinedDocTypes(docTypes),
    questions,
    amountColumns: reading.amountColumns,
  });
}

function cashOutcome(rows: readonly Row[], hints: string[]): ParseOutcome {
  // The outcome keeps ok false, so no draft comes of it; the table travels in cashflowTable. One
  // section with an amount is enough for the message of success, and the warnings are added to it
  // only if there are some.
  const cashflowTable = parseNakitTablosu(rows);
  const { faaliyet, yatirim, finansman, uyarilar } = cashflowTable;
  const warnings = uyarilar.join(' ');
  const message =
    faaliyet || yatirim || finansman
      ? `Nakit akış tablosu tanındı (${joined(hints)}). Mizana yazılmaz ve saklanmaz; program nakit akışını iki dönemin mizanından çıkarır. Kendi tablonuzu onunla Bilanço, Gelir ve Nakit Akım ekranının Nakit akım sekmesinde karşılaştırın.${warnings && ` Uyarılar: ${warnings}`}`
      : `Nakit akış tablosu tanındı ama bölüm tutarları okunamadı: ${warnings}`;
  return emptyOutcome('NAKIT', message, { cashflowTable, hints });
}

/** Recognises the sheets of a workbook, or the rows of a CSV file, and reads them. */
export function parseRows(input: readonly SheetData[] | readonly Row[], hints: ParseHints): ParseOutcome {
  const given = isSheets(input) ? input : [{ name: hints.format === 'csv' ? 'CSV' : 'Sayfa1', rows: input }];
  // Done before recognition, so that the readers and the titles, dates and unit below all see the
  // same cells.
  const sheets = hints.exact ? withExactCells(given) : given;
  const outcome = recognise(sheets, hints);
  const { sheetName, headerRowNo } = outcome.result ?? {};
  const sheetNames = sheets.map(({ name }) => name);
  // The result names its sheet; an outcome without a result falls back on the first sheet that was
  // read.
  const sheet =
    sheets.find(({ name }) => name === sheetName) ??
    sheets.find(({ name }) => name === outcome.readSheets[0]);
  // An outcome of movements names no sheet, so it gets neither titles nor a question about the
  // currency.
  if (!sheet) return { ...outcome, sheetNames };
  const isMizan = outcome.detectedKind === 'MIZAN';
  // headerRowNo counts from 1: with the heading in row 5 the titles are slice(0, 4), the four rows
  // above it. Where it is 1 or unknown there are none.
  const titleRows = sheet.rows.slice(0, isMizan ? Math.max((headerRowNo ?? 1) - 1, 0) : TITLE_ROWS);
  const titleDates = isMizan ? readTitleDates(titleRows) : statementDates(sheet.rows);
  const titles = titleRows.flatMap((row) => row.map(cellText).filter(Boolean));
  const unitWarning = amountUnitWarning(sheet.rows);
  // A year is looked for only where no days were found, so titleDates and titleYear never stand
  // together.
  const titleYear = titleDates ? null : readTitleYear(titleRows);
  return {
    ...withCurrencyAsked(outcome, titleRows, sheet, hints),
    sheetNames,
    titles,
    ...(titleDates && { titleDates }),
    ...(titleYear && { titleYear }),
    ...(unitWarning && { unitWarning }),
  };
}

function statementDates(table: readonly Row[]): TitleDates | null {
  // A last day found for the current period serves as both ends of the range; otherwise the first
  // rows left for that period are searched.
  const { rows, lastDay } = currentPeriodOf(table);
  return lastDay ? { from: lastDay, to: lastDay } : readTitleDates(rows.slice(0, TITLE_ROWS));
}

const movementOutcome = (kind: 'YEVMIYE' | 'MUAVIN'): ParseOutcome =>
  emptyOutcome(
    kind,
    `Dosya mizan değil, ${DETECTED_KIND_LABELS[kind].toLowerCase()}: satırları tarihli hareketler. Belge yükle ekranında türü “${BELGE_TURU_TANIMLARI.musteri_ekstresi.ad}” olarak seçilip yüklenir; analiz için aynı dönemin mizanını yükleyin.`,
  );

/** Of a workbook that also holds movements only the other sheets can be a trial balance or a statement. */
function recognise(sheets: readonly SheetData[], hints: ParseHints): ParseOutcome {
  // One entry for each sheet in the same order, as the filter below looks kinds up by index.
  const kinds = sheets.map(({ rows }) => movementKind(rows));
  const movements = kinds.find((kind) => kind !== null);
  if (!movements) return recogniseBooks(sheets, hints);
  const outcome = recogniseBooks(
    sheets.filter((_, index) => !kinds[index]),
    hints,
  );
  // The movements are reported only if the other sheets give nothing. A workbook with a journal
  // and a trial balance is thus read as the trial balance.
  return outcome.detectedKind === 'BILINMIYOR' ? movementOutcome(movements) : outcome;
}

function recogniseBooks(sheets: readonly SheetData[], hints: ParseHints): ParseOutcome {
  const mizan = parseMizan(sheets, hints);
  if (mizan) return mizan;

  const chosen = statementSheets(sheets, hints);
  const outcome = recogniseTable(chosen, hints);
  // Rows with account codes are read by them, though nothing but the codes is headed as in a trial balance.
  const isPrintout = outcome.detectedKind === 'BILANCO_CIKTISI';
  // Cash flow and cost of sales tables are excluded as well. A reading by codes replaces even a
  // statement that was read successfully; null leaves the statement's outcome in place.
  const coded = isPrintout || !mayBeCoded(outcome) ? null : parseMizan(sheets, hints, true);
  return coded ?? { ...outcome, readSheets: chosen.sheets.map(({ name }) => name) };
}

const mayBeCoded = ({ detectedKind }: ParseOutcome) =>
  detectedKind === 'DOGRUDAN_TABLO' || detectedKind === 'BILINMIYOR';

function recogniseTable(
  { sheets, questions: sheetQuestions }: StatementSheets,
  hints: ParseHints,
): ParseOutcome {
  // Rows are reduced to the current period first, so an earlier period's don't influence which
  // kind is detected.
  const all = sheets.flatMap((sheet) => currentPeriodOf(sheet.rows).rows);
  const { tur, ipuclari } = detectTableType(all);
  if (tur === 'NAKIT') return cashOutcome(all, ipuclari);
  if (tur === 'SMM')
    return emptyOutcome(
      'SMM',
      'Satışların maliyeti tablosu tanındı. Bu tablo mizana doğrudan yazılmaz: 620/621/622 toplamları gelir tablosu/mizan yüklemesinden okunur; ayrıntılı SMM için elle giriş kullanılmalıdır.',
      { hints: ipuclari },
    );

  // Each sheet settles its own column of amounts. The list stays parallel to sheets, because
  // amountColumns pairs them by index; of several open questions only the first is asked.
  const columns = sheets.map((sheet) => withOneColumn(currentPeriodOf(sheet.rows).rows, hints.answers ?? {}));
  const rows = columns.flatMap((column) => column.rows);
  const columnQuestion = columns.find(({ question }) => question)?.question;
  const extras = {
    ocr: hints.ocr ?? false,
    companyNaceCode: hints.companyNaceCode,
    companyType: hints.companyType,
    hints: ipuclari,
    questions: [...sheetQuestions, ...(columnQuestion ? [columnQuestion] : [])],
    amountColumns: sheets.flatMap((sheet, index) => statementColumns(sheet.rows, columns[index]?.rows ?? [])),
  };
  // The printout is tried before the general statement reader, which is reached only when this
  // gives null.
  const printout = parseBilancoCiktisiMatris(rows);
  if (printout)
    return finalize(
      beyannameLinesToParseResult(printout.lines, ['BILANCO'], 'Bilanço çıktısı', hints.exact),
      'BILANCO_CIKTISI',
      { ...extras, docNote: PRINTOUT_NOTE, checksumWarnings: printout.uyarilar },
    );
  // A table with a trial balance's columns is kept from the statement reader and ends as
  // BILINMIYOR, which still allows the attempt by codes. One that merely resembles a trial balance
  // is tried as a statement.
  const table = tur === 'MIZAN' && hasMizanColumns(rows) ? null : tryParseStatementMatrix(rows);
  if (table)
    return finalize(statementToParseResult(table, hints.exact), 'DOGRUDAN_TABLO', {
      ...extras,
      docNote: joinedDocTypes(table.docTypes),
      checksumWarnings: table.doubts,
    });
  return emptyOutcome(
    'BILINMIYOR',
    `Dosya mizan, bilanço/gelir tablosu veya nakit akış tablosu olarak tanınamadı (${joined(ipuclari)}). Mizan için "Hesap Kodu" ile "Borç/Alacak" (veya bakiye) kolonları gereklidir.`,
    { hints: ipuclari },
  );
}

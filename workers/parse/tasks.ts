/*
 * Collects the jobs of the parse worker in one object, keyed by task name. Most entries written
 * out here report a step, hand the bytes to a reader and return its result; the rest are functions
 * of other modules, listed as they are. `satisfies` checks the object against Tasks without
 * widening it, so ParseTasks keeps the exact parameters and result of each task.
 */
import type { ListPeriod } from '#shared/analiz/defter/import/days/turn-of-year.ts';
import type { ImportRules } from '#shared/analiz/defter/import/imported-rows.ts';
import { parseBookImportRows } from '#shared/analiz/defter/import/parse-rows.ts';
import { prepareBookSheets } from '#shared/analiz/defter/import/prepare.ts';
import type { ParseHints, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import { type PrintedPages, parsePrinted } from '#shared/belge/taninma/parse-printed.ts';
import { readSpreadTemplate, type SpreadReading } from '#shared/belge/taninma/spread/read-template.ts';
import { parseSectorFile, type SectorFile } from '#shared/oran/sektor/data-file.ts';
import type { Row, SheetData } from '#shared/sheets/sheet.ts';
import { toWire, type Wire } from '#shared/wire/worker-wire.ts';
import type { Tasks } from '../serve-task.ts';
import { analyze } from './analyze.ts';
import { readFirmArchive } from './firm-archive.ts';
import { gmsYedegiOku } from './gms/read-backup.ts';
import { gmsYiliOku } from './gms/read-year.ts';
import { gazeteAnalizi, gazetePdfMetni, kartMetinleri } from './mevzuat/gazete.ts';
import { mevzuatlariOku, mevzuatOku } from './mevzuat/read-text.ts';
import { teblig49PdfSatirlari } from './pdf/declaration-lines.ts';
import { extractPdfPageImages, type PageImageOptions, type PageImages } from './pdf/page-images.ts';
import { type PlatePdf, readPlatePdf } from './pdf/plate.ts';
import { extractPdfText, type PdfLines } from './pdf/text-layer.ts';
import { type FileHints, type FileOutcome, parseFile } from './read-file.ts';
import {
  limitSheetsResult,
  readMatrixSheets,
  type SheetsInput,
  type SheetsResult,
  sheetsOf,
} from './read-sheets.ts';
import { parseStatementBytes } from './read-statement.ts';
import { readInvoiceFiles } from './ubl/read-files.ts';

/** How far a task is; the fraction is null when it can't tell. */
export type ReportStep = (step: string, progress: number | null) => void;

interface FileInput {
  bytes: Uint8Array;
}

/** A recognised file without its text, which may be long. */
export interface ReadFile extends Omit<FileOutcome, 'pdfText'> {
  /**
   * Zero when the file gave no PDF text, so a caller can tell that there is none without receiving
   * the text itself.
   */
  pdfTextLength: number;
}

/** What the parse worker does, each in a module of its own. */
export const parseTasks = {
  async parseFile(
    { bytes, fileName, hints }: FileInput & { fileName: string; hints: FileHints },
    report: ReportStep,
  ): Promise<Wire<ReadFile>> {
    // The fractions are fixed marks between steps, not measured progress: the bar stays at 0.1 for
    // as long as the reader works.
    report('Dosya okunuyor', 0.1);
    // Taking `pdfText` out here keeps it from `outcome`, and the default gives files without it a
    // length of 0.
    const { pdfText = '', ...outcome } = await parseFile(bytes, fileName, hints);
    report('Satırlar tanındı', 0.9);
    return toWire({ ...outcome, pdfTextLength: pdfText.length });
  },
  parseText(
    { hints, ...pages }: PrintedPages & { hints: ParseHints },
    report: ReportStep,
  ): Wire<ParseOutcome> {
    // Parsing is synchronous, so one report comes before it and no other can follow until it ends.
    report('OCR metni ayrıştırılıyor', 0.5);
    return toWire(parsePrinted(pages, hints));
  },
  async spread({ bytes }: FileInput, report: ReportStep): Promise<SpreadReading> {
    report('Spread şablonu okunuyor', 0.2);
    // sheetsOf detects the format from the bytes and refuses a PDF with a message of its own,
    // before the template reader sees anything.
    return readSpreadTemplate(await sheetsOf(bytes));
  },
  pdfImages({ bytes, ...options }: FileInput & PageImageOptions, report: ReportStep): Promise<PageImages> {
    report('Taranmış sayfalar çıkarılıyor', 0.1);
    // Everything in the message except the bytes is passed on as options.
    return extractPdfPageImages(bytes, options);
  },
  pdfText({ bytes }: FileInput, report: ReportStep): Promise<string> {
    report('PDF metin katmanı okunuyor', 0.1);
    return extractPdfText(bytes);
  },
  pdfLevha({ bytes }: FileInput, report: ReportStep): Promise<PlatePdf> {
    report('Levha okunuyor', 0.1);
    return readPlatePdf(bytes);
  },
  /** The printed lines of a declaration, for the readers of its forms. */
  pdfSatirlari({ bytes }: FileInput, report: ReportStep): Promise<PdfLines> {
    report('Beyanname okunuyor', 0.1);
    return teblig49PdfSatirlari(bytes);
  },
  async sheets(input: SheetsInput, report: ReportStep): Promise<SheetsResult> {
    report('Dosya okunuyor', 0.1);
    // The format is the one that the caller names and isn't detected here. Printouts with columns
    // set off by blanks are refused, since this call never sets `readsPrintouts`.
    const sheets = await readMatrixSheets(input);
    report('Sayfalar hazırlanıyor', 0.9);
    // The limits cut the result, not the reading, as the whole file has been parsed by now. With
    // `maxRows` 50, a sheet of 300 rows comes back with 50 rows and a `totalRows` of 300; without
    // `maxRows`, a sheet of 200,001 rows is an error.
    return limitSheetsResult(sheets, input);
  },
  /** The list of a single-entry book with the columns that its import needs. */
  defterSayfalari({ sheets, ...period }: ListPeriod & { sheets: readonly SheetData[] }) {
    // `period` is whatever the message holds besides the sheets.
    return prepareBookSheets(sheets, period);
  },
  defterKayitlari({ rows, rules }: { rows: readonly Row[]; rules: ImportRules }) {
    return parseBookImportRows(rows, rules);
  },
  /** The reader itself takes off a byte-order mark, and no more than one. */
  sektorVerisi({ bytes }: FileInput): SectorFile {
    // Despite its name, `ignoreBOM: true` leaves the mark in the decoded text, where the default
    // would strip it before the reader could. Bytes that aren't valid UTF-8 become replacement
    // characters and don't throw.
    return parseSectorFile(new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes));
  },
  parseStatementBytes,
  readInvoiceFiles,
  readFirmArchive,
  gmsYedegiOku,
  gmsYiliOku,
  mevzuatOku,
  mevzuatlariOku,
  gazetePdfMetni,
  gazeteAnalizi,
  kartMetinleri,
  analyze,
} satisfies Tasks;
/**
 * Derived from the object, so a new task or a changed parameter shows up here without a second
 * list to keep in step.
 */
export type ParseTasks = typeof parseTasks;

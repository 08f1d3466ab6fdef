/*
 * Turns a picked path into a ReadUpload and can later read the same bytes again with the user's
 * answers. readUpload checks and hashes the file, then branches by kind: a spread template takes
 * one worker task, while a statement is parsed and, if it is a PDF that needs OCR, goes on through
 * page images, runOcr and a parse of the recognised text. That text stays in scan, so readAgain
 * starts from it and not from the images. Failures of the worker and of OCR pass through
 * taskError, which picks what the user is told.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import type { ParseHints, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { ReadingChoices } from '#shared/belge/taninma/sheet-choice.ts';
import type { UploadKind } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { refusal } from '#shared/errors/zv-error.ts';
import { fromLongWire } from '#shared/wire/worker-wire.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { type FileKind, sniffFile } from '../../files/sniff.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import type { ParseOptions } from '../../runtime/threads/parse-worker-client.ts';
import { taskFailure } from '../../runtime/threads/task-errors.ts';
import { OcrUnavailableError } from '../ocr/language-data.ts';
import { OCR_LANGUAGES, OCR_MAX_PAGES, OCR_MIN_IMAGE_SIDE } from '../ocr/limits.ts';
import { runOcr } from '../ocr/run-ocr.ts';
import { UPLOAD_MAX_FILE_BYTES } from './limits.ts';
import type { AnalizRuntime } from './runtime.ts';
import type { ReadUpload } from './sessions.ts';

export const UPLOAD_FILE_KINDS: readonly FileKind[] = ['zip', 'ole', 'text', 'pdf'];

/** What users are told of a task that failed. */
const taskError = (error: unknown): unknown =>
  error instanceof OcrUnavailableError ? refusal(error.message) : taskFailure(error);

/**
 * The checks run from cheap to costly: the size comes from stat, so an oversized file is refused
 * before its bytes are loaded. The kind is judged by content and not by extension, and content
 * that sniffFile cannot name is refused too.
 */
async function readPicked(path: string): Promise<Buffer<ArrayBuffer>> {
  const { size } = await stat(path);
  if (size === 0) throw refusal('Seçilen dosya boş.');
  if (size > UPLOAD_MAX_FILE_BYTES.value)
    throw refusal('Dosya 20 MB sınırını aşıyor. Daha küçük bir dosya seçin.');
  const buffer = await readFile(path);
  const kind = sniffFile(buffer)?.kind;
  if (!kind || !UPLOAD_FILE_KINDS.includes(kind))
    throw refusal(
      'Dosyanın içeriği desteklenen türde değil. Excel (.xlsx, .xls), CSV veya PDF dosyası seçin.',
    );
  return buffer;
}

/** On a thread of the runtime: a large file takes longer than the window may wait. */
const digestOf = async (buffer: Uint8Array<ArrayBuffer>): Promise<string> =>
  Buffer.from(await crypto.subtle.digest('SHA-256', buffer)).toString('hex');

type Reading = Pick<ReadUpload, 'outcome' | 'spread' | 'ocr' | 'scan' | 'ocrConfidence' | 'warnings'>;
type ReadingCompany = Pick<CompanyRow, 'naceCode' | 'companyType' | 'defaultCurrency'>;

/**
 * Reads an opened file once more: by what the user answered to its open questions, and for the period that he chose.
 */
export async function readAgain(
  { worker }: Pick<AnalizRuntime, 'worker'>,
  { buffer, fileName, scan, outcome }: ReadUpload,
  { naceCode: companyNaceCode, companyType, defaultCurrency: companyCurrency }: ReadingCompany,
  { period: wanted, ...choices }: ReadingChoices,
): Promise<ParseOutcome | null> {
  // A spread template has no outcome, so there is nothing to parse again; null keeps that state in
  // the caller's copy.
  if (!outcome) return null;
  const period = wanted && { startDate: wanted.startDate, endDate: wanted.endDate };
  // Later keys win: a choice of the same name would replace a company hint. The period comes last
  // and carries just its two dates, or stays empty if none was chosen.
  const hints = { periodYear: null, companyNaceCode, companyType, companyCurrency, ...choices, period };
  try {
    const read =
      scan === null
        ? await worker.run('parseFile', { bytes: buffer, fileName, hints })
        : await worker.run('parseText', { ...scan, hints: { ...hints, ocr: true } });
    // The await keeps a failing conversion inside this try; returning the bare promise would let
    // its error bypass taskError.
    return await fromLongWire<ParseOutcome>(read, setImmediate);
  } catch (error) {
    throw taskError(error);
  }
}

/** Reads a picked file on the worker; a scanned PDF through OCR. */
export async function readUpload(
  { worker }: Pick<AnalizRuntime, 'worker'>,
  path: string,
  kind: UploadKind,
  { naceCode: companyNaceCode, companyType, defaultCurrency: companyCurrency }: ReadingCompany,
  { signal, progress }: JobHandle,
): Promise<ReadUpload> {
  const options: ParseOptions = { signal, onProgress: progress };
  const buffer = await readPicked(path);
  const fileFormat = detectFileFormat(buffer);
  const file = { fileName: basename(path), buffer, sha256: await digestOf(buffer), fileFormat };
  // Text and PDF content passes readPicked but cannot be a template, so it is refused here before
  // a worker task starts.
  if (kind === 'spread' && fileFormat !== 'xlsx' && fileFormat !== 'xls')
    throw refusal('Spread şablonu Excel (.xlsx veya .xls) dosyası olmalıdır.');
  // Both readers are function declarations below the return, usable here because they are hoisted.
  // They share buffer, file and options with this call.
  try {
    const reading = kind === 'spread' ? await readSpread() : await readStatement();
    return { ...file, ...reading };
  } catch (error) {
    throw taskError(error);
  }

  async function readSpread(): Promise<Reading> {
    const spread = await worker.run('spread', { bytes: buffer }, options);
    return { outcome: null, spread, ocr: false, scan: null, ocrConfidence: null, warnings: [] };
  }

  async function readStatement(): Promise<Reading> {
    const hints = { periodYear: null, companyNaceCode, companyType, companyCurrency };
    const input = { bytes: buffer, fileName: file.fileName, hints };
    const outcome = await fromLongWire(await worker.run('parseFile', input, options), setImmediate);
    // needsOcr alone is not enough, since the page images are taken from a PDF. Another format
    // keeps its outcome as it is, even if that asks for OCR.
    return outcome.needsOcr && fileFormat === 'pdf'
      ? readScan(hints)
      : { outcome, spread: null, ocr: false, scan: null, ocrConfidence: null, warnings: [] };
  }

  async function readScan(hints: ParseHints): Promise<Reading> {
    const limits = { maxPages: OCR_MAX_PAGES.value, minSide: OCR_MIN_IMAGE_SIDE.value };
    const { images, skipped } = await worker.run('pdfImages', { bytes: buffer, ...limits }, options);
    // runOcr would answer an empty list with empty text, which would then be parsed as if it were
    // a document. The refusal stops that and passes on what skipped says.
    if (!images.length) throw refusal(noImagesMessage(skipped));
    const { text, words, confidence } = await runOcr(images, { ...options, languages: OCR_LANGUAGES.value });
    const scan = { text, words };
    // The ocr flag is set after the spread hints so that it stands. readAgain sends the same flag
    // with the kept scan, so both readings treat the text alike.
    const recognised = await worker.run('parseText', { ...scan, hints: { ...hints, ocr: true } }, options);
    const outcome: ParseOutcome = await fromLongWire(recognised, setImmediate);
    const warning = 'Taranmış PDF OCR ile okundu. Tutarları önizleme adımında mutlaka kontrol edin.';
    return {
      outcome,
      spread: null,
      ocr: true,
      scan,
      ocrConfidence: confidence,
      warnings: [...skipped, warning],
    };
  }
}

const noImagesMessage = (skipped: readonly string[]) =>
  [
    'PDF taranmış bir belge ancak OCR ile okunabilecek sayfa görüntüsü bulunamadı.',
    ...skipped,
    'Daha net bir tarama (JPEG veya renkli PDF) yükleyin ya da tutarları elle girin.',
  ].join(' ');

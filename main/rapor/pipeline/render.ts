import { hataKodu } from '#shared/errors/system-errors.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { REPORT_FORMAT_LABELS, type ReportFormat } from '#shared/rapor/formats.ts';
import { packDocument, packedMemory } from '#workers/report/packed-document.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';
import type { ReportTaskInputs } from '#workers/report/tasks.ts';
import { writePage, writeReport } from '#workers/report/write-report.ts';
import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';

const WORKER_FILE = threadFile('workers/report/thread.ts', 'report-worker');
/** A PDF of half a million cells takes three quarters of it, a workbook a tenth. */
const HEAP_MB = 3072;
/** A page of so many cells is written within a frame, sooner than a thread has started: most previews are. */
const SHORT_PAGE_CELLS = 3_000;

const isShort = ({ sections }: ReportDocument): boolean =>
  sections.reduce(
    (count, section) => count + (section.type === 'table' ? section.rows.length * section.columns.length : 0),
    0,
  ) <= SHORT_PAGE_CELLS;

/** The bytes of the report's file, written on a thread of its own. */
export async function renderReport(
  document: ReportDocument,
  format: ReportFormat,
  rc: ReportRenderContext,
  heapMb = HEAP_MB,
): Promise<Buffer> {
  try {
    if (format === 'html' && isShort(document)) return await writeReport(document, format, rc);
    const bytes = await onThread('write', { document: await packDocument(document), format, rc }, heapMb);
    if (!(bytes instanceof Uint8Array)) throw new Error('Rapor iş parçacığı dosya vermedi.');
    return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  } catch (failure) {
    throw failure instanceof ZvError ? failure : writerError(failure, format);
  }
}

/** The text of the HTML file in pieces: taking a long page at once, or its bytes, would hold up the window. */
export async function renderPage(document: ReportDocument, rc: ReportRenderContext): Promise<string[]> {
  try {
    if (isShort(document)) return [await writePage(document, rc)];
    const page = await onThread('page', { document: await packDocument(document), rc }, HEAP_MB);
    if (!isPieces(page)) throw new Error('Rapor iş parçacığı sayfa vermedi.');
    return page;
  } catch (failure) {
    throw failure instanceof ZvError ? failure : writerError(failure, 'html');
  }
}

const isPieces = (page: unknown): page is string[] =>
  Array.isArray(page) && page.every((piece) => typeof piece === 'string');

const onThread = <Task extends keyof ReportTaskInputs>(
  task: Task,
  input: ReportTaskInputs[Task],
  heapMb: number,
): Promise<unknown> =>
  runThread({
    file: WORKER_FILE,
    given: packedMemory(input.document),
    lostMessage: 'Rapor iş parçacığı beklenmedik biçimde sonlandı (kod ',
    task,
    input,
    heapMb,
    rests: true,
  });

function writerError(cause: unknown, format: ReportFormat): ZvError {
  const label = REPORT_FORMAT_LABELS[format];
  const message =
    hataKodu(cause) === 'ERR_WORKER_OUT_OF_MEMORY'
      ? `Rapor, ${label} dosyası olarak yazılamayacak kadar büyük; dönemi daraltıp veya süzgeçle satır sayısını azaltıp yeniden deneyin.`
      : `Raporun ${label} dosyası oluşturulamadı; başka bir biçimi deneyin, sorun sürerse günlük dosyasını destek ekibine iletin.`;
  return Object.assign(new ZvError('IC_HATA', message), { cause });
}

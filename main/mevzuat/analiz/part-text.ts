// The text of one part of an analysis, whatever its source.
import { readFile, stat } from 'node:fs/promises';
import { refuse } from '#shared/errors/zv-error.ts';
import type { AnalizKaynagi } from '#shared/mevzuat/kart/adlar.ts';
import { pdfAdresiMi } from '#shared/mevzuat/kaynak/gazete/adresler.ts';
import { KaynakBicimiHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import { metinKalitesi } from '#shared/mevzuat/kaynak/metin/metin-kalitesi.ts';
import type { GazetePdfMetni } from '#workers/parse/mevzuat/gazete.ts';
import { OcrUnavailableError } from '../../belge/ocr/language-data.ts';
import { OCR_LANGUAGES as ANALIZ_OCR_DILLERI } from '../../belge/ocr/limits.ts';
import { runOcr } from '../../belge/ocr/run-ocr.ts';
import { TaskCancelledError, TaskFailedError } from '../../runtime/threads/task-errors.ts';
import { getirGazetePdfBaytlari, getirGazeteSayfaMetni } from '../kaynak/gazette.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { ANALIZ_SINIRLARI } from './limits.ts';
import type { AnalizGirdisi, SecilenPdf } from './stored-json.ts';

/** What is being done, and how much of the part is done, from 0 to 1. */
export type AdimBildir = (asama: string, oran: number) => void;

export interface ParcaMetni {
  metin: string;
  /** Of the file or page that it was read from. */
  sha256: string;
  bayt: number;
  /** Read from pictures of pages. */
  taranmis: boolean;
  /** How sure OCR was, from 0 to 100. */
  guven: number | null;
  uyarilar: string[];
}

/**
 * The signal reaches downloads, worker runs and OCR alike. The share given to bildir is of the
 * text alone; part.ts scales it to the whole part.
 */
export interface MetinIsi {
  runtime: Pick<MevzuatRuntime, 'worker' | 'istemci' | 'kancalar'>;
  signal: AbortSignal;
  bildir: AdimBildir;
}

const SOURCE = 'Resmî Gazete analizi';
const formatError = (neden: string) => new KaynakBicimiHatasi(SOURCE, neden);

/** On a thread of the runtime: an issue with pictures has a hundred megabytes. */
export const pdfBaytlarininOzeti = async (bytes: Uint8Array<ArrayBuffer>): Promise<string> =>
  Buffer.from(await crypto.subtle.digest('SHA-256', bytes)).toString('hex');

/**
 * A picked file is read from disk, a pasted link comes from the analysis input, and any other
 * source uses the part's own address. What the chosen source lacks is refused here, before
 * anything is read or fetched.
 */
export function metinAl(
  work: MetinIsi,
  kaynakTuru: AnalizKaynagi,
  { pdf, url }: AnalizGirdisi,
  parcaUrl: string | null,
): Promise<ParcaMetni> {
  if (kaynakTuru === 'pdf')
    return secilenPdf(work, pdf ?? refuse('Analiz kaydında PDF bilgisi yok; dosyayı yeniden yükleyin.'));
  const address = (kaynakTuru === 'baglanti' ? url : parcaUrl) ?? refuse('Parça için kaynak adresi yok.');
  return adrestekiMetin(work, address);
}

async function secilenPdf(work: MetinIsi, { dosyaAdi, yol, sha256 }: SecilenPdf): Promise<ParcaMetni> {
  const bytes = await dosyayiOku(yol);
  if (!bytes)
    return refuse(
      `PDF dosyası artık okunamıyor (${dosyaAdi}). Dosya taşınmış ya da silinmiş olabilir; “PDF yükle” ile yeniden seçin.`,
    );
  // The record keeps the hash from the upload, while the file stays where the user has it. Without
  // this comparison, cards could come from a different document than the one recorded.
  if ((await pdfBaytlarininOzeti(bytes)) !== sha256)
    refuse(
      `PDF dosyası yüklendikten sonra değişmiş (${dosyaAdi}); özeti uyuşmadığı için çözümlenmedi. Dosyayı yeniden yükleyin.`,
    );
  work.bildir('PDF okunuyor', 0.02);
  return pdfdenMetin(work, bytes);
}

/** None for a file that isn't there, can't be opened or has grown too large. */
export async function dosyayiOku(path: string): Promise<Buffer<ArrayBuffer> | null> {
  try {
    const { size } = await stat(path);
    // The size is checked before reading, so a file over the limit is never loaded into memory. A
    // file of exactly 150 MB still passes.
    return size > ANALIZ_SINIRLARI.value.pdfBayti ? null : await readFile(path);
  } catch {
    return null;
  }
}

async function adrestekiMetin(work: MetinIsi, address: string): Promise<ParcaMetni> {
  const { runtime, signal, bildir } = work;
  // Puts the signal of this analysis into each request; it comes after the spread, so it wins over
  // one that the request brings.
  const client: MevzuatRuntime['istemci'] = {
    getir: (url, request) => runtime.istemci.getir(url, { ...request, signal }),
  };
  if (pdfAdresiMi(address)) {
    bildir('Resmî Gazete PDF’i indiriliyor', 0.05);
    const { bytes } = await getirGazetePdfBaytlari(client, address);
    // A stop during the download ends the work here, before the PDF goes to the worker.
    signal.throwIfAborted();
    return pdfdenMetin(work, new Uint8Array(bytes));
  }
  bildir('Başlık sayfası indiriliyor', 0.1);
  const page = await getirGazeteSayfaMetni(client, address);
  signal.throwIfAborted();
  return { ...page, taranmis: false, guven: null, uyarilar: [] };
}

/** Fewer characters a page than any printed text has. */
const SCANNED_PAGE = 200;
/** Pages of pictures may still have a printed head. */
const taranmisMi = (text: string, pages: number): boolean =>
  text.replace(/\s/g, '').length < pages * SCANNED_PAGE;

/** A text layer that can't be read counts as none: the pages may be readable as pictures. */
async function metinKatmani({ runtime, signal }: MetinIsi, bytes: Uint8Array): Promise<GazetePdfMetni> {
  const { pdfMetniCikar } = runtime.kancalar();
  try {
    // A hook's text counts as one page, so it needs 200 characters other than white space to pass
    // as a text layer.
    if (pdfMetniCikar) return { metin: await pdfMetniCikar(bytes), sayfaSayisi: 1, bosSayfalar: [] };
    return await runtime.worker.run('gazetePdfMetni', { bytes }, { signal });
  } catch {
    // A cancelled run ends up here too and looks like an unreadable layer. That is why pdfdenMetin
    // checks the signal right after this call.
    return { metin: '', sayfaSayisi: 0, bosSayfalar: [] };
  }
}

const LISTED_PAGES = 20;

/**
 * Names at most the first 20 pages: with 23 empty ones the list ends in "ve 3 sayfa daha".
 */
function bosSayfaUyarilari(pages: readonly number[]): string[] {
  if (!pages.length) return [];
  const more = pages.length > LISTED_PAGES ? ` ve ${pages.length - LISTED_PAGES} sayfa daha` : '';
  return [
    `${pages.length} sayfada okunabilir metin yok; bu sayfalar analiz edilmedi (sayfa ${pages.slice(0, LISTED_PAGES).join(', ')}${more}). Başlıklarını tek tek analiz edin; görüntü olan sayfalar OCR ile okunur.`,
  ];
}

/**
 * Tries the text layer first and turns to OCR only if that isn't usable, as OCR is far slower.
 * Hash and byte count are of the PDF itself, not of the text taken from it.
 */
export async function pdfdenMetin(work: MetinIsi, bytes: Uint8Array<ArrayBuffer>): Promise<ParcaMetni> {
  const { signal, bildir } = work;
  const sha256 = await pdfBaytlarininOzeti(bytes);
  bildir('PDF’in metin katmanı okunuyor', 0.05);
  const layer = await metinKatmani(work, bytes);
  // metinKatmani hides a cancel as an empty layer; without this check a stopped analysis would go
  // on into OCR.
  if (signal.aborted) throw new TaskCancelledError();
  const source = { sha256, bayt: bytes.length };
  // Both tests must pass, since good text may be just the printed heads of scanned pages. An issue
  // of 10 pages needs 2000 characters other than white space; with 1999 it goes to OCR.
  const usable = metinKalitesi(layer.metin).ok && !taranmisMi(layer.metin, layer.sayfaSayisi);
  const text = usable
    ? { metin: layer.metin, taranmis: false, guven: null, uyarilar: bosSayfaUyarilari(layer.bosSayfalar) }
    : await taranmisPdf(work, bytes);
  // Holds for the text layer and for OCR alike, before the text can reach the database.
  if (text.metin.length > ANALIZ_SINIRLARI.value.parcaMetniKarakter)
    throw formatError('PDF’ten çıkan metin beklenenden çok büyük olduğu için kullanılmadı.');
  bildir('PDF metni hazır', 1);
  return { ...source, ...text };
}

const SCANNED_NOTE =
  'Taranmış PDF OCR ile okundu; kartlardaki metinleri Resmî Gazete ile karşılaştırarak kontrol edin.';

type TaranmisMetin = Pick<ParcaMetni, 'metin' | 'taranmis' | 'guven' | 'uyarilar'>;

async function taranmisPdf(work: MetinIsi, bytes: Uint8Array): Promise<TaranmisMetin> {
  work.bildir('PDF taranmış görünüyor; OCR ile okunuyor', 0.15);
  const { ocrYap } = work.runtime.kancalar();
  // A hook's result has no warnings of its own, so an empty list stands in for the skipped pages
  // that sayfalariOku reports.
  const read = ocrYap ? { ...(await ocrYap(bytes)), uyarilar: [] } : await sayfalariOku(work, bytes);
  // OCR output has to pass the same quality check as a text layer. Failing here is better than an
  // analysis that finds no changes in garbled text.
  const { ok, neden } = metinKalitesi(read.metin);
  if (!ok) throw formatError(`OCR sonrasında da ${neden ?? 'metin okunamadı.'}`);
  return { ...read, taranmis: true, uyarilar: [...read.uyarilar, SCANNED_NOTE] };
}

/**
 * Takes the page pictures out of the PDF on the worker, then reads them with OCR. What was skipped
 * on the way is returned as warnings, so gaps in the text are known to the user.
 */
async function sayfalariOku(
  { runtime, signal, bildir }: MetinIsi,
  bytes: Uint8Array,
): Promise<Omit<TaranmisMetin, 'taranmis'>> {
  const { ocrSayfaSiniri: maxPages, ocrEnAzKenar: minSide } = ANALIZ_SINIRLARI.value;
  try {
    const { images, skipped } = await runtime.worker.run(
      'pdfImages',
      { bytes, maxPages, minSide },
      { signal },
    );
    // Without pictures there is nothing to read, and an empty text would look like an issue
    // without changes.
    if (!images.length)
      throw formatError(
        'PDF’in okunabilir bir metin katmanı yok ve OCR ile okunabilecek sayfa görüntüsü bulunamadı. Değişiklik içerip içermediği bilinmiyor; PDF’i Resmî Gazete’den açıp kendiniz okuyun.',
      );
    const { text, confidence } = await runOcr(images, {
      languages: ANALIZ_OCR_DILLERI.value,
      signal,
      // OCR fills the span from 0.15 to 0.95: a progress of 0.25 gives 0.35, and a step without a
      // number counts as half, 0.55. Values outside 0 to 1 are clamped. A leading "OCR:" is cut
      // from the step so that it doesn't stand there twice.
      onProgress: (step, progress) =>
        bildir(
          `OCR: ${step.replace(/^OCR:\s*/, '')}`,
          0.15 + 0.8 * Math.min(1, Math.max(0, progress ?? 0.5)),
        ),
    });
    return { metin: text, guven: confidence, uyarilar: skipped };
  } catch (error) {
    if (error instanceof OcrUnavailableError)
      throw formatError(`PDF taranmış görünüyor ve OCR kullanılamadı: ${error.message}`);
    if (error instanceof TaskFailedError)
      throw formatError(`PDF sayfaları OCR için hazırlanamadı: ${error.message}`);
    // An error of neither kind goes on unchanged, so that the queue can still tell a stop from a
    // failure.
    throw error;
  }
}

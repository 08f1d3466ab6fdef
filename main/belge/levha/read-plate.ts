import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { OkunanLevha } from '#shared/belge/levha/sirket-onerisi.ts';
import { plateText } from '#shared/belge/vergi/plate-columns.ts';
import { foldAsciiUpper } from '#shared/belge/vergi/satirlar.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { PlatePdf } from '#workers/parse/pdf/plate.ts';
import { type FileKind, sniffFile } from '../../files/sniff.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { OcrUnavailableError } from '../ocr/language-data.ts';
import { OCR_LANGUAGES, OCR_MAX_PAGES, OCR_MIN_IMAGE_SIDE } from '../ocr/limits.ts';
import { runOcr } from '../ocr/run-ocr.ts';
import { LEVHA_OTURUM_SINIRLAR } from './download-rules.ts';

export const LEVHA_MAX_BYTES = LEVHA_OTURUM_SINIRLAR.maxPdfBayt;
export const LEVHA_ALLOWED_KINDS: readonly FileKind[] = ['pdf', 'png', 'jpeg', 'webp'];
export const LEVHA_UZANTILARI = ['pdf', 'png', 'jpg', 'jpeg', 'webp'];

/** A scan may carry a text layer with nothing but a stamp or a page number. */
const LEAST_TEXT = 40;
const LEVHA_LABEL_HINT = /VERGI\s+LEVHASI|VERGI\s+KIMLIK|VERGI\s+DAIRESI|FAALIYET/;
const OCR_NOTE = 'Levha OCR ile okundu; vergi numarasını ve faaliyet kodunu belgeden kontrol edin.';

/** The worker reads text layers and page images. */
export interface LevhaOkuyucu {
  worker: Pick<ParseWorkerClient, 'run'>;
}

interface PlateText extends Pick<OkunanLevha, 'text' | 'ocrUsed'> {
  ocrConfidence: number | null;
  notes: string[];
}

/** What is known of a plate file once it was read, or why it wasn't. */
export interface HazirLevha extends PlateText, Pick<OkunanLevha, 'fileName' | 'failure'> {
  /** Empty when the file was refused before it was read. */
  buffer: Uint8Array;
  kind: FileKind;
}

const hasPlateText = (text: string) =>
  text.replace(/\s/g, '').length >= LEAST_TEXT && LEVHA_LABEL_HINT.test(foldAsciiUpper(text));

/** The text of a plate: its text layer or, for a scan, what OCR reads. */
export async function extractLevhaText(
  bytes: Uint8Array,
  kind: FileKind,
  { worker }: LevhaOkuyucu,
): Promise<PlateText> {
  const notes: string[] = [];
  if (kind === 'pdf') {
    const plate = await worker.run('pdfLevha', { bytes }).catch(() => ({ text: '', barcodes: [] }));
    if (hasPlateText(plate.text))
      return { text: withTaxNo(plate), ocrUsed: false, ocrConfidence: null, notes };
    notes.push('PDF’in metin katmanında levha bilgisi bulunamadı; taranmış belge olarak OCR ile okundu.');
  }
  try {
    const { images, skipped } =
      kind === 'pdf' ? await pageImages(bytes, worker) : { images: [{ data: bytes }], skipped: [] };
    const { text, words, confidence } = await runOcr(images, { languages: OCR_LANGUAGES.value });
    const plate = words.map(plateText).filter(Boolean).join('\n');
    return {
      text: plate || text,
      ocrUsed: true,
      ocrConfidence: confidence,
      notes: [...notes, ...skipped, OCR_NOTE],
    };
  } catch (error) {
    throw error instanceof ZvError ? error : new ZvError('DOGRULAMA', ocrFailure(error));
  }
}

const TAX_NO = /^\d{10,11}$/;

/** A tax number is no text: it stands in a picture, as a bar code. Of a person the text has the identity number. */
function withTaxNo({ text, barcodes }: PlatePdf): string {
  const taxNo = barcodes.find((code) => TAX_NO.test(code) && !text.includes(code));
  return taxNo ? `${text}\nVERGİ KİMLİK NO: ${taxNo}` : text;
}

async function pageImages(bytes: Uint8Array, worker: LevhaOkuyucu['worker']) {
  const limits = { maxPages: OCR_MAX_PAGES.value, minSide: OCR_MIN_IMAGE_SIDE.value };
  const pages = await worker.run('pdfImages', { bytes, ...limits });
  if (pages.images.length) return pages;
  const sentences = [
    'PDF’in metin katmanı yok ve OCR ile okunabilecek sayfa görüntüsü bulunamadı.',
    ...pages.skipped,
    'Daha net bir tarama ya da görüntü dosyası seçin.',
  ];
  throw new ZvError('DOGRULAMA', sentences.join(' '));
}

const ocrFailure = (error: unknown) =>
  error instanceof OcrUnavailableError
    ? `Belge taranmış görünüyor ve OCR kullanılamadı: ${error.message}`
    : 'Belge okunamadı; dosya bozuk ya da desteklenmeyen bir tarama biçiminde olabilir. Daha net bir PDF ya da görüntü seçin.';

/** Reads a plate file; what is wrong with the file itself is told in `failure`. */
export async function prepareLevhaFile(path: string, reader: LevhaOkuyucu): Promise<HazirLevha> {
  const nothing = { text: '', ocrUsed: false, ocrConfidence: null, notes: [] };
  const refused = { ...nothing, fileName: basename(path), buffer: new Uint8Array(), kind: 'pdf' } as const;
  if ((await stat(path)).size > LEVHA_MAX_BYTES.value)
    return {
      ...refused,
      notes: [],
      failure: 'Dosya vergi levhası olamayacak kadar büyük (15 MB üstü); okunmadı.',
    };
  const buffer = await readFile(path);
  const kind = sniffFile(buffer)?.kind;
  if (!kind || !LEVHA_ALLOWED_KINDS.includes(kind))
    return {
      ...refused,
      notes: [],
      failure:
        'Dosyanın içeriği PDF ya da görüntü (PNG, JPEG, WebP) değil; uzantısı değiştirilmiş veya bozuk bir dosya olabilir.',
    };
  const file = { fileName: basename(path), buffer, kind };
  try {
    return { ...file, ...(await extractLevhaText(buffer, kind, reader)), failure: null };
  } catch (error) {
    if (!(error instanceof ZvError)) throw error;
    return { ...file, ...nothing, failure: error.message };
  }
}

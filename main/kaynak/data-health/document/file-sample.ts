import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { movementKind } from '#shared/belge/taninma/movements.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { defined } from '#shared/money/defined.ts';
import { cellText, type Row } from '#shared/sheets/sheet.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import type { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';

export const TANI_AZAMI_BAYT = defined(
  20 * 1024 * 1024,
  'Teknik sınır: daha büyük dosyanın türü yalnız adından önerilir.',
  '2026-01-01',
);
const ORNEK_KARAKTER = 4000;
/** Some banks print as many lines above their headings. */
const ORNEK_SATIR = 40;

/** What a picked file shows of itself before anybody has said what it is. */
export interface DosyaOrnegi {
  ad: string;
  uzanti: string;
  boyutBayt: number;
  /** The beginning of its text; empty when it can't be read. */
  ornekMetin: string;
  icerikOkundu: boolean;
  /** Its table is a journal or a ledger. */
  hareketler: boolean;
}

export async function dosyaOrnegi(path: string, worker: ParseWorkerClient): Promise<DosyaOrnegi> {
  const ad = basename(path);
  const uzanti = extname(path).slice(1).toLowerCase();
  const boyutBayt = await sizeOf(path, ad);
  const readable = boyutBayt > 0 && boyutBayt <= TANI_AZAMI_BAYT.value;
  // The type is only a proposal: a file that can't be read keeps the one that its name suggests.
  const read = readable ? await contentOf(path, uzanti, worker).catch(() => UNREAD) : UNREAD;
  const ornekMetin = read.text.slice(0, ORNEK_KARAKTER);
  const hareketler = movementKind(read.rows) !== null;
  return { ad, uzanti, boyutBayt, ornekMetin, icerikOkundu: ornekMetin.trim() !== '', hareketler };
}

async function sizeOf(path: string, name: string): Promise<number> {
  try {
    return (await stat(path)).size;
  } catch {
    throw new ZvError('BULUNAMADI', `“${name}” dosyası bulunamadı ya da okunamıyor. Dosyayı yeniden seçin.`);
  }
}

interface Content {
  text: string;
  /** Of a table. */
  rows: readonly Row[];
}
const UNREAD: Content = { text: '', rows: [] };

async function contentOf(path: string, extension: string, worker: ParseWorkerClient): Promise<Content> {
  const bytes = await readFile(path);
  if (extension === 'xml') return { text: decodeTextBytes(bytes), rows: [] };
  const format = detectFileFormat(bytes);
  if (format === 'pdf') return { text: await worker.run('pdfText', { bytes }), rows: [] };
  const shape = { csvSheetName: 'Sayfa1', maxSheets: 1, maxRows: ORNEK_SATIR };
  const { sheets } = await worker.run('sheets', { bytes, format, ...shape });
  const rows = sheets[0]?.rows ?? [];
  return { text: rows.map((row) => row.map(cellText).join(' ')).join('\n'), rows };
}

import type { ImportCells } from '#shared/belge/imports/import-spec.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { csvTextToMatrix } from '#shared/sheets/csv.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';

/** A file of which the import is made. */
export interface PickedFile {
  fileName: string;
  sha256: string;
  rows: readonly ImportCells[];
}

const LEAST_ROWS = 2;

export async function sha256OfBuffer(bytes: ArrayBuffer): Promise<string> {
  // Only pages of a trusted origin have it.
  const { subtle } = globalThis.crypto ?? {};
  if (!subtle) throw new ZvError('DOGRULAMA', 'Bu pencerede dosya özeti hesaplanamıyor; dosya seçilemedi.');
  const digest = new Uint8Array(await subtle.digest('SHA-256', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Where one file holds several lists, each `part` is known by a sum of its own. */
export async function readCsvFile(file: File, part = ''): Promise<PickedFile> {
  const bytes = await file.arrayBuffer();
  const rows = csvTextToMatrix(decodeTextBytes(new Uint8Array(bytes)));
  if (rows.filter(({ length }) => length > 0).length < LEAST_ROWS)
    throw new ZvError('DOGRULAMA', 'Dosyada başlık satırı ve en az bir veri satırı bulunmalıdır.');
  return {
    fileName: file.name,
    sha256: await sha256OfBuffer(await new Blob([bytes, part]).arrayBuffer()),
    rows,
  };
}

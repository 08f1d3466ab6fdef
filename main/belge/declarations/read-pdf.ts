/*
 * Takes a picked file to the printed lines of a tax return. The bytes are read and measured first,
 * then checked to be a PDF, parsed in a worker, and held against papers that are often mistaken
 * for a return. Each step that fails throws a refusal whose message tells the user what to do
 * instead.
 */
import { readFile, stat } from 'node:fs/promises';
import { textLines } from '#shared/belge/taninma/beyanname/text-lines.ts';
import { readPaper } from '#shared/belge/vergi/paper.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { refusal } from '#shared/errors/zv-error.ts';
import { sha256Hex } from '#workers/parse/file-format.ts';
import { sniffFile } from '../../files/sniff.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const MAX_BYTES = 25 * 1024 * 1024;
const LONGEST_NAME = 255;

/**
 * Returning never lets it stand in a catch without widening the type of the awaited value.
 */
function unreadable(): never {
  throw refusal('Seçilen dosya okunamadı. Dosyanın açık olmadığından emin olup yeniden deneyin.');
}

export async function bytesOf(path: string): Promise<Buffer> {
  // The size is asked before reading, so a file that is too large is never loaded into memory.
  // Exactly 25 MB still passes.
  const { size } = await stat(path).catch(unreadable);
  if (size > MAX_BYTES)
    throw refusal('Dosya 25 MB sınırını aşıyor; beyanname dosyası bu kadar büyük olmamalıdır.');
  const bytes = await readFile(path).catch(unreadable);
  if (!bytes.length) throw refusal('Seçilen dosya boş.');
  return bytes;
}

/**
 * The name is cut to 255 characters, while the hash covers the whole content.
 */
export const describeFile = (name: string, bytes: Buffer) => ({
  dosyaAdi: name.slice(0, LONGEST_NAME),
  sha256: sha256Hex(bytes),
});

const OTHER_PAPERS = {
  vergi_tahakkuk_fisi:
    'Seçilen dosya beyanname değil, beyannameyle verilen tahakkuk fişi. Beyannamenin kendisini seçin.',
  sgk_tahakkuk_fisi:
    'Seçilen dosya beyanname değil, SGK’nın tahakkuk fişi. Muhtasar ve Prim Hizmet Beyannamesi’nin kendisini seçin.',
  bordro:
    'Seçilen dosya beyanname değil, ücret bordrosu. Muhtasar ve Prim Hizmet Beyannamesi’nin kendisini seçin.',
};
const isOther = (kind: string | null): kind is keyof typeof OTHER_PAPERS =>
  kind !== null && kind in OTHER_PAPERS;

/** The printed lines of a return; what only tells what is to be paid is none. */
export async function linesOf(bytes: Buffer, { logger }: ServiceDeps) {
  // The kind is judged by the content, so a renamed file doesn't pass as a PDF.
  if (sniffFile(bytes)?.kind !== 'pdf')
    throw refusal('Seçilen dosya PDF değil. Beyannamenin PDF çıktısını seçin.');
  const read = await new ParseWorkerClient(logger).run('pdfSatirlari', { bytes }).catch((error) => {
    const why = kullaniciIletisi(error, 'Dosya bozuk, parola korumalı ya da taranmış görüntü olabilir.', {
      gunluk: (line) => logger.warn(line),
      baglam: 'Beyanname PDF okuma',
    });
    throw refusal(`PDF okunamadı. ${why} Tutarları elle girebilirsiniz.`);
  });
  // A scan can parse without error and still hold no text, which is why this is checked apart from
  // the failure above.
  if (!read.satirlar.length)
    throw refusal(
      'PDF içinde metin bulunamadı (taranmış görüntü olabilir). Tutarları beyannameye bakarak elle girebilirsiniz.',
    );
  const { kind } = readPaper(textLines(read.satirlar));
  if (isOther(kind)) throw refusal(OTHER_PAPERS[kind]);
  return read;
}

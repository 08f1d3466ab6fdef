import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { beyannameAyristir, xmlReading } from '#shared/beyanname/reading/read-declaration.ts';
import type { beyannameDosyaOku } from '#shared/contracts/beyanname/beyanname.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { sha256Hex } from '#workers/parse/file-format.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { sniffFile } from '../../files/sniff.ts';
import type { HandlerContext } from '../../router/context.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const MAX_BYTES = 25 * 1024 * 1024;
const LONGEST_NAME = 255;

const DIALOG = {
  title: 'Beyanname PDF’ini seçin',
  filters: [{ name: 'Beyanname dosyası (PDF veya XML)', extensions: ['pdf', 'xml'] }],
  akis: 'beyanname.ayristir',
};

export type PreparedFile = { dosyaAdi: string; sha256: string } & (
  | { format: 'pdf'; satirlar: string[] }
  | { format: 'xml'; xml: string }
);

const refusal = (message: string) => new ZvError('DOGRULAMA', message);

function unreadable(): never {
  throw refusal('Seçilen dosya okunamadı. Dosyanın açık olmadığından emin olup yeniden deneyin.');
}

export async function bytesOf(path: string): Promise<Buffer> {
  const { size } = await stat(path).catch(unreadable);
  if (size > MAX_BYTES)
    throw refusal('Dosya 25 MB sınırını aşıyor; beyanname dosyası bu kadar büyük olmamalıdır.');
  const bytes = await readFile(path).catch(unreadable);
  if (!bytes.length) throw refusal('Seçilen dosya boş.');
  return bytes;
}

export const describeFile = (name: string, bytes: Buffer) => ({
  dosyaAdi: name.slice(0, LONGEST_NAME),
  sha256: sha256Hex(bytes),
});

export async function linesOf(bytes: Buffer, { logger }: ServiceDeps) {
  if (sniffFile(bytes)?.kind !== 'pdf')
    throw refusal('Seçilen dosya PDF değil. Beyannamenin PDF çıktısını seçin.');
  const read = await new ParseWorkerClient(logger).run('pdfSatirlari', { bytes }).catch((error) => {
    const why = kullaniciIletisi(error, 'Dosya bozuk, parola korumalı ya da taranmış görüntü olabilir.', {
      gunluk: (line) => logger.warn(line),
      baglam: 'Beyanname PDF okuma',
    });
    throw refusal(`PDF okunamadı. ${why} Tutarları elle girebilirsiniz.`);
  });
  if (!read.satirlar.length)
    throw refusal(
      'PDF içinde metin bulunamadı (taranmış görüntü olabilir). Tutarları beyannameye bakarak elle girebilirsiniz.',
    );
  return read;
}

/** None when the user closes the dialog. */
export async function dosyaHazirla(deps: ServiceDeps): Promise<PreparedFile | null> {
  const path = await deps.pickFile(DIALOG);
  if (!path) return null;
  const bytes = await bytesOf(path);
  const file = describeFile(basename(path), bytes);
  return extname(path).toLowerCase() === '.xml'
    ? { ...file, format: 'xml', xml: bytes.toString() }
    : { ...file, format: 'pdf', satirlar: (await linesOf(bytes, deps)).satirlar };
}

export function dosyaOkumaSonucu(
  { companyId }: { companyId: string },
  { db }: HandlerContext,
  file: PreparedFile | null,
): ResultOf<typeof beyannameDosyaOku> {
  if (!file) return { status: 'iptal' };
  const okuma = file.format === 'pdf' ? beyannameAyristir(file.satirlar) : xmlReading(file.xml);
  const ownTaxNo = getCompany(db, companyId)?.taxNo?.replace(/\D/g, '');
  return {
    status: 'ok',
    fileName: file.dosyaAdi,
    sha256: file.sha256,
    format: file.format,
    okuma,
    kimlikUyarisi:
      okuma.vkn && ownTaxNo && okuma.vkn !== ownTaxNo
        ? 'Dosyadaki vergi kimlik numarası seçili şirketinkinden farklı. Beyannamenin bu şirkete ait olduğundan emin olun.'
        : null,
  };
}

import { basename, extname } from 'node:path';
import { beyannameAyristir, xmlReading } from '#shared/beyanname/reading/read-declaration.ts';
import type { beyannameDosyaOku } from '#shared/contracts/beyanname/beyanname.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { otherTaxpayerWarning } from '#shared/sirket/companies/tax-number.ts';
import { bytesOf, describeFile, linesOf } from '../../belge/declarations/read-pdf.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const DIALOG = {
  title: 'Beyanname PDF’ini seçin',
  filters: [{ name: 'Beyanname dosyası (PDF veya XML)', extensions: ['pdf', 'xml'] }],
  akis: 'beyanname.ayristir',
};

export type PreparedFile = { dosyaAdi: string; sha256: string } & (
  | { format: 'pdf'; satirlar: string[] }
  | { format: 'xml'; xml: string }
);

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
  const years = companyYears(db, companyId);
  const labelOfQuarter = (year: number, quarter: number) =>
    years.taxQuartersOf(years.numberedFrom(year).yearOf(year)).find(({ number }) => number === quarter)
      ?.label ?? null;
  const okuma =
    file.format === 'pdf' ? beyannameAyristir(file.satirlar, labelOfQuarter) : xmlReading(file.xml);
  return {
    status: 'ok',
    fileName: file.dosyaAdi,
    sha256: file.sha256,
    format: file.format,
    okuma,
    kimlikUyarisi: otherTaxpayerWarning(getCompany(db, companyId), okuma.vkn),
  };
}

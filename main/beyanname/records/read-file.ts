/*
 * Turns a declaration that the user picks, a PDF or an XML, into the reading that goes back to the
 * client. One asynchronous step opens the dialog and gets the text out of the bytes; a synchronous
 * one then reads that text with the handler's context. An XML is read by itself, while a PDF also
 * needs the company's fiscal years and its return in force. A closed dialog passes between the
 * steps as null and ends as the status iptal.
 */
import { basename, extname } from 'node:path';
import type { FiscalLabels } from '#shared/beyanname/reading/declared-period.ts';
import { beyannameAyristir, withTaxBefore, xmlReading } from '#shared/beyanname/reading/read-declaration.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import type { beyannameDosyaOku, DeclarationReading } from '#shared/contracts/beyanname/beyanname.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { FiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { monthLabel } from '#shared/sirket/periods/period-label.ts';
import { bytesOf, describeFile, linesOf } from '../../belge/declarations/read-pdf.ts';
import type { Db } from '../../db/connection.ts';
import { currentDeclaration } from '../../db/stores/beyanname/declarations.ts';
import { taxBeforeCorrections } from '../../db/stores/beyanname/late-returns.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { otherReturnWarning } from '../../sirket/companies/other-company.ts';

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
  // The extension decides, not the content: whatever doesn't end in .xml, in capitals or not, is
  // read as a PDF.
  return extname(path).toLowerCase() === '.xml'
    ? { ...file, format: 'xml', xml: bytes.toString() }
    : { ...file, format: 'pdf', satirlar: (await linesOf(bytes, deps)).satirlar };
}

function fiscalLabels(years: FiscalYears): FiscalLabels {
  const named = (name: number) => years.numberedFrom(name).yearOf(name);
  return {
    ofQuarter: (year, quarter) =>
      years.taxQuartersOf(named(year)).find(({ number }) => number === quarter)?.label ?? null,
    ofYear(first, last) {
      // A fiscal year may bear the name of the calendar year it begins or ends in, so both are
      // tried. July 2026 to June 2027 becomes 2026-07,2027-06, which must equal the first and last
      // months of the year named 2026 or, failing that, 2027.
      const days = [first, last].map(({ year, month }) => monthLabel(year, month)).join();
      const name = [first.year, last.year].find((year) => {
        const { startDate, endDate } = named(year);
        return [startDate, endDate].map(monthOf).join() === days;
      });
      return name ? String(name) : null;
    },
  };
}

function readPdf(db: Db, companyId: string, printed: readonly string[]): DeclarationReading {
  const okuma = beyannameAyristir(printed, fiscalLabels(companyYears(db, companyId)));
  const { kind, donem } = okuma;
  const inForce =
    kind && donem ? currentDeclaration(db, companyId, kind, donem, { includeDraft: false }) : null;
  // The payable tax of the return in force comes first, as 0 where none is stored, then the
  // amounts from before its corrections. Without such a return the list is empty.
  const before = inForce
    ? [storedTotals(inForce).odenecekMinor ?? 0, ...taxBeforeCorrections(db, inForce.id)]
    : [];
  return withTaxBefore(printed, okuma, before);
}

export function dosyaOkumaSonucu(
  { companyId }: { companyId: string },
  ctx: HandlerContext,
  file: PreparedFile | null,
): ResultOf<typeof beyannameDosyaOku> {
  if (!file) return { status: 'iptal' };
  const okuma = file.format === 'pdf' ? readPdf(ctx.db, companyId, file.satirlar) : xmlReading(file.xml);
  return {
    status: 'ok',
    fileName: file.dosyaAdi,
    sha256: file.sha256,
    format: file.format,
    okuma,
    kimlikUyarisi: otherReturnWarning(ctx, companyId, okuma),
  };
}

/*
 * Turns saved tax calculations into documents, by two ways that meet in kayitliBelge: the PDF
 * button of a calculator, through preparePdf, and the report catalogue, through the definition
 * that tanim builds for each tool. Both read the stored result, so a print shows the saved
 * amounts. Access to the company is checked where the row is loaded, which makes that call the
 * gate for everything after it.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { vergiHesapPdf } from '#shared/contracts/vergi/vergi-hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { vergiHesapBelgesi } from '#shared/vergi/belge/document.ts';
import { VERGI_ARAC_RAPOR_KODLARI, VERGI_ARAC_TANIMLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { findById } from '../../db/history/save.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { choicesOf } from '../../rapor/definitions/record-choices.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { settledBook } from '../../rapor/definitions/settled-records.ts';
import { chooseOutput } from '../../rapor/output/save.ts';
import { defaultLook, envOf } from '../../rapor/pipeline/environment.ts';
import { companyOfFile } from '../../rapor/pipeline/file-subject.ts';
import { renderDocument } from '../../rapor/pipeline/produce.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import type { ToolContext } from '../araclar/incentive-tools.ts';
import { readJournalSelections } from '../muhasebe/selections.ts';
import { requireTaxCalculation } from './records.ts';
import { savedResult } from './settled.ts';

/** A saved calculation prints as it was saved; it is never computed again. What no longer stands is among its warnings. */
export function kayitliBelge(ctx: ToolContext & Pick<HandlerContext, 'nowDate'>, id: string): ReportDocument {
  // Throws if the row is unknown or its company is closed to the user, before anything of the
  // result is read.
  const row = requireTaxCalculation(ctx, id);
  const saved = savedResult(ctx, row);
  noteBooks(settledBook(taxCalculations, id));
  if (!saved) throw new ZvError('DOGRULAMA', 'Kayıtlı sonucun biçimi okunamadı; hesabı yeniden kaydedin.');
  // A calculation of no company prints without a company label.
  const company = row.companyId ? getCompany(ctx.db, row.companyId) : undefined;
  return vergiHesapBelgesi(
    row,
    company ? companyLabel(company) : null,
    saved.result,
    readJournalSelections(ctx, row.companyId),
  );
}

export async function preparePdf(
  { id, openAfter }: InputOf<typeof vergiHesapPdf>,
  ctx: HandlerContext,
  deps: ServiceDeps,
) {
  // The document comes first because its code selects the template.
  const document = kayitliBelge(ctx, id);
  const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, document.code);
  // Loads the row once more, since the document doesn't hand out the company id that the file name
  // and the stored output need.
  const { companyId } = requireTaxCalculation(ctx, id);
  const rendered = await renderDocument(document, 'pdf', rc, {
    moduleId: 'uyum',
    templateId,
    fileSubject: companyOfFile(ctx.db, companyId),
  });
  return chooseOutput(
    deps,
    { ...rendered, params: { hesapId: id }, companyId, books: [settledBook(taxCalculations, id)] },
    openAfter,
  );
}

export function tanim(arac: VergiAraci): ReportDefinition {
  // The tool's own definition supplies title and description, so a report can't be named
  // differently from its calculator.
  const { ad, aciklama } = VERGI_ARAC_TANIMLARI[arac];
  return {
    code: VERGI_ARAC_RAPOR_KODLARI[arac],
    moduleId: 'uyum',
    title: `${ad} raporu`,
    description: aciklama,
    permission: 'export',
    formats: ['pdf', 'xlsx', 'docx'],
    params: [
      {
        key: 'kayit',
        label: 'Kayıtlı hesap',
        type: 'metin',
        required: true,
        hint: `Mevzuat > Hesaplayıcılar > Vergi Hesaplayıcıları > ${ad} ekranında kaydettiğiniz hesaplardan biri.`,
      },
    ],
    choices: { kayit: choicesOf(taxCalculations, taxCalculations.title, arac) },
    build(params, ctx) {
      // Trimming makes an id of blanks count as none.
      const id = textParam(params, 'kayit')?.trim();
      if (!id) throw new ZvError('DOGRULAMA', 'Kayıtlı bir hesap seçin.');
      // Ids are shared by all tools. Without comparing the kind, the VAT report would print a
      // stamp tax calculation under its own name.
      if (findById(ctx, taxCalculations, id)?.kind !== arac)
        throw new ZvError('BULUNAMADI', `Bu kimlikle kayıtlı bir ${ad} bulunamadı.`);
      // Reports call their clock now, while kayitliBelge expects nowDate.
      return kayitliBelge({ ...ctx, nowDate: ctx.now }, id);
    },
  };
}

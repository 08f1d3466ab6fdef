/*
 * Turns one calculation into a document, and into a PDF if asked. The subject is resolved first,
 * either from a saved row or by computing the request. The sheet is then laid out with the journal
 * selections of the subject's company, and the PDF path renders that sheet and hands it to the
 * output step. The sheet step renders nothing, so it also serves callers that want the document
 * alone.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { hesapPdf } from '#shared/contracts/karar/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type HesapSubject, hesapBelgesi } from '#shared/karar/hesap/kayit/document.ts';
import { calculations } from '../../db/schema/index.ts';
import { settledBook } from '../../rapor/definitions/settled-records.ts';
import { chooseOutput } from '../../rapor/output/save.ts';
import { defaultLook, envOf } from '../../rapor/pipeline/environment.ts';
import { companyOfFile } from '../../rapor/pipeline/file-subject.ts';
import { renderDocument } from '../../rapor/pipeline/produce.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { readJournalSelections } from '../../vergi/muhasebe/selections.ts';
import { computeHesap } from './compute.ts';
import { calculationMapper, requireCalculation } from './records.ts';

type PdfInput = InputOf<typeof hesapPdf>;

/** A saved calculation prints as it was saved; a request is computed now. */
function resolveHesapSubject(
  { id, request, companyId, title, asOf }: PdfInput,
  ctx: HandlerContext,
): { subject: HesapSubject; companyId: string | null } {
  // An id wins over a request sent with it. The title, companyId and asOf of the input are then
  // ignored in favour of the saved row's.
  if (id) {
    const { result, ...saved } = calculationMapper(ctx)(requireCalculation(ctx, id));
    // A null result means that the stored JSON could not be read, so there are no figures to
    // print.
    if (!result) throw new ZvError('DOGRULAMA', 'Bu kaydın sonucu okunamadı; hesabı yeniden yapıp kaydedin.');
    return { subject: { ...saved, saved: true, result }, companyId: saved.companyId };
  }
  if (!request) throw new ZvError('DOGRULAMA', 'PDF için kayıtlı hesap veya hesap girdisi gönderin.');
  const result = computeHesap(ctx, request, { companyId, asOf });
  const companyName = companyId ? requireCompany(ctx.db, companyId).name : null;
  return {
    subject: { kind: request.kind, title, companyName, saved: false, result },
    companyId: companyId ?? null,
  };
}

export function hesapSheet(input: PdfInput, ctx: HandlerContext) {
  const { subject, companyId } = resolveHesapSubject(input, ctx);
  // The selections follow the resolved company. For a saved calculation that is the row's own
  // company, whatever companyId the input carried.
  return { subject, companyId, document: hesapBelgesi(subject, readJournalSelections(ctx, companyId)) };
}

export async function prepareHesapPdf(input: PdfInput, ctx: HandlerContext, deps: ServiceDeps) {
  const { subject, companyId, document } = hesapSheet(input, ctx);
  // The look depends on the document's code, so the sheet has to be built first.
  const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, document.code);
  const rendered = await renderDocument(document, 'pdf', rc, {
    moduleId: 'karar',
    templateId,
    fileSubject: companyOfFile(ctx.db, companyId),
  });
  const params = { arac: subject.kind, kayitli: subject.saved, baslik: subject.title };
  // Only a saved calculation has a row to name here; one computed from a request passes an empty
  // list.
  const books = input.id ? [settledBook(calculations, input.id)] : [];
  return chooseOutput(deps, { ...rendered, params, companyId, books }, input.openAfter);
}

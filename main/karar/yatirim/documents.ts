/*
 * Turns investment cases into documents: a preview or PDF of one case, and a list report of the
 * saved ones. A request for one case names a saved case or brings an analysis that is computed on
 * the spot; both become an InvestmentCase and pass through the same document builder, so preview
 * and PDF have the same content. The list report reads stored headlines and computes no case
 * again.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { InvestmentCase, yatirimPdf } from '#shared/contracts/karar/yatirim.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { caseDocument, figureText } from '#shared/karar/yatirim/document/case-document.ts';
import { YATIRIM_KIND_LABELS, YATIRIM_KINDS } from '#shared/karar/yatirim/kinds.ts';
import { YATIRIM_LIST_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument, WarningSection } from '#shared/rapor/document.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE } from '#shared/text/display.ts';
import { investmentCases } from '../../db/schema/index.ts';
import { listInvestmentCases } from '../../db/stores/karar/investment-cases.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { settledBook } from '../../rapor/definitions/settled-records.ts';
import { chooseOutput } from '../../rapor/output/save.ts';
import { defaultLook, envOf } from '../../rapor/pipeline/environment.ts';
import { companyOfFile } from '../../rapor/pipeline/file-subject.ts';
import { renderDocument } from '../../rapor/pipeline/produce.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { readJournalSelections } from '../../vergi/muhasebe/selections.ts';
import { listParams, listScope, statusText } from '../kayitli/list-report.ts';
import { headlineOf, loadCase, namesOf } from './cases.ts';
import { computeCase, faultlessCase } from './save.ts';

type Request = InputOf<typeof yatirimPdf>;

/**
 * A calculation that wasn't saved has no row, but the InvestmentCase shape requires an id.
 */
const UNSAVED_ID = '00000000000000000000000000';

/**
 * An id takes precedence over an analysis sent along with it. A request with neither is refused,
 * as there is nothing to print.
 */
async function pdfCaseOf(
  { id, source, analysis, companyId, title }: Request,
  ctx: HandlerContext,
): Promise<InvestmentCase> {
  const createdBy = ctx.requireUser().id;
  if (id) return loadCase(ctx, { id, source });
  if (!analysis) throw new ZvError('DOGRULAMA', 'PDF için kayıtlı bir dosya seçin veya önce hesap yapın.');
  // Stands in for a saved row and isn't stored. The computed case is spread before title, source
  // and status, so these three hold whatever the spread contains.
  return {
    id: UNSAVED_ID,
    version: 1,
    createdAt: ctx.now,
    createdBy,
    updatedAt: ctx.now,
    updatedBy: createdBy,
    companyId,
    analysis,
    kind: analysis.kind,
    currency: analysis.input.currency,
    note: null,
    sourceTrialId: null,
    ...namesOf(ctx.db, { companyId, createdBy }),
    ...faultlessCase(await computeCase(ctx, analysis)),
    title: title ?? 'Kaydedilmemiş hesap',
    source: 'dosya',
    status: 'aktif',
  };
}

/**
 * The journal selections belong to the case's company, so the document depends on them as well as
 * on the case.
 */
const documentOf = (ctx: HandlerContext, saved: InvestmentCase) =>
  caseDocument(saved, readJournalSelections(ctx, saved.companyId));

export const yatirimOnizlemeBelgesi = async (
  request: Request,
  ctx: HandlerContext,
): Promise<ReportDocument> => documentOf(ctx, await pdfCaseOf(request, ctx));

/**
 * Builds the document first, because its code decides the look and template used for rendering.
 */
export async function preparePdf(request: Request, ctx: HandlerContext, deps: ServiceDeps) {
  const saved = await pdfCaseOf(request, ctx);
  const document = documentOf(ctx, saved);
  const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, document.code);
  const rendered = await renderDocument(document, 'pdf', rc, {
    moduleId: 'karar',
    templateId,
    fileSubject: companyOfFile(ctx.db, saved.companyId),
  });
  // Tells which case the file was made from; for an unsaved calculation `dosya` is undefined.
  const params = { dosya: request.id, kaynak: request.source };
  // Ties the output to the row of a saved case. Old trials live in another table, and an unsaved
  // calculation has no row, so neither adds an entry.
  const books = request.id && request.source !== 'eski' ? [settledBook(investmentCases, request.id)] : [];
  return chooseOutput(deps, { ...rendered, params, companyId: saved.companyId, books }, request.openAfter);
}

const LIST_TITLE = 'Yatırım ve değerleme dosyaları';

export const yatirimListReport: ReportDefinition = {
  code: YATIRIM_LIST_REPORT_CODE,
  moduleId: 'karar',
  title: LIST_TITLE,
  description:
    'Kayıtlı fizibilite, değerleme, sermaye maliyeti, temettü ve tahvil dosyaları, ana sonuçlarıyla.',
  permission: 'export',
  params: listParams(YATIRIM_KIND_LABELS),
  build: buildList,
};

/**
 * Precedes the table when nothing matches; the table itself is still produced, with no rows.
 */
const NO_CASE: WarningSection = {
  type: 'warning',
  level: 'bilgi',
  messages: ['Seçilen kapsamda kayıtlı yatırım dosyası bulunmuyor.'],
};

/**
 * Lists rows of the investment case table, so the old trials that listCases adds on screen don't
 * appear here.
 */
function buildList(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const { companyId, filter, archiveLine, nameOf } = listScope(params, ctx);
  // A value that isn't a known kind gives undefined, which means no filter, and the scope then
  // reads "Tüm araçlar".
  const kind = YATIRIM_KINDS.find((one) => one === params.arac);
  const rows = listInvestmentCases(ctx.db, { ...filter, kind }).map((row) => {
    // The report context calls its clock `now`, while headlineOf expects `nowDate`, so the two
    // fields are passed by hand.
    const headline = headlineOf({ db: ctx.db, nowDate: ctx.now }, row);
    // Without a readable headline the row stays in the list, with a placeholder for the result's
    // name and a "waiting for information" text for its value.
    return {
      date: localDateIso(new Date(row.updatedAt)),
      company: row.companyId ? nameOf(row.companyId) : 'Şirketten bağımsız',
      kind: YATIRIM_KIND_LABELS[row.kind],
      title: row.title,
      headline: headline?.label ?? EMPTY_VALUE,
      result: headline ? figureText(headline.figure, row.currency) : BILGI_BEKLENIYOR,
      status: statusText(row.status),
    };
  });
  // The scope lines repeat the filters in force, so a printed list shows which company and kind it
  // covers. With no company chosen, the text also mentions the independent cases.
  return {
    code: YATIRIM_LIST_REPORT_CODE,
    title: LIST_TITLE,
    orientation: 'yatay',
    scope: [
      {
        label: 'Şirket',
        value: companyId ? nameOf(companyId) : `${everyCompanyText(ctx)} ve bağımsız dosyalar`,
      },
      { label: 'Araç', value: kind ? YATIRIM_KIND_LABELS[kind] : 'Tüm araçlar' },
      archiveLine,
    ],
    sections: [
      {
        type: 'paragraph',
        text: 'Dosyalar karar destek amaçlıdır; yatırım tavsiyesi değildir ve gerçek bir yatırım, ödeme veya bütçe oluşturmaz. Sonuçlar kayıt anındaki girdilerle hesaplanmış tahminlerdir.',
      },
      ...(rows.length ? [] : [NO_CASE]),
      {
        type: 'table',
        heading: 'Yatırım dosyaları',
        sheetName: 'Dosyalar',
        landscape: true,
        source: 'Yatırım ve Değerleme ekranlarında kaydedilen yatırım dosyaları',
        columns: [
          { key: 'date', label: 'Güncelleme', type: 'tarih', weight: 0.9 },
          { key: 'company', label: 'Şirket', weight: 1.6 },
          { key: 'kind', label: 'Araç', weight: 1.3 },
          { key: 'title', label: 'Ad', weight: 1.8 },
          { key: 'headline', label: 'Sonuç adı', weight: 1.5 },
          { key: 'result', label: 'Sonuç', weight: 1.5, align: 'right' },
          { key: 'status', label: 'Durum', weight: 0.8 },
        ],
        rows,
      },
    ],
  };
}

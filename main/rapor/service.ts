/*
 * Connects the report routes to the code that builds, previews, saves and lists reports. Routes
 * with slow or file-bound work do it in prepare, and the value it resolves to reaches the handler
 * as its third argument. The routes that produce a file share one handler, save: their prepare
 * steps make the content and call chooseOutput, and finishOutput completes the request.
 * Registration runs once per router, while settings, user and clock are read from the context of
 * each request.
 */
import { dirname } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type GeneratedReport,
  type ReportPreview,
  raporBanks,
  raporCatalog,
  raporExportTable,
  raporGenerate,
  raporGenerateSample,
  raporHistory,
  raporPreview,
  raporShowInFolder,
} from '#shared/contracts/rapor/rapor.ts';
import { SAMPLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { listBanks } from '../db/stores/banka/banks.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerAppearance } from './appearance/service.ts';
import { readReportSettings } from './appearance/settings.ts';
import { registerTemplates } from './appearance/template-service.ts';
import { registerBelgeOzeti } from './assessment/document-summary.ts';
import { readerOf } from './definitions/build-context.ts';
import { companiesReport } from './definitions/companies-report.ts';
import { ownSource } from './definitions/own-documents.ts';
import {
  offerReports,
  reportFormats,
  reportLockedReason,
  reportRegistry,
  requireReport,
} from './definitions/registry.ts';
import { toPreview } from './output/preview.ts';
import { buildSampleDocument } from './output/sample-document.ts';
import { chooseOutput, finishOutput, type OutputChoice } from './output/save.ts';
import { listSavedReports, locateFile } from './output/saved-reports.ts';
import { buildTableReport, produceTableReport } from './output/table-report.ts';
import { buildReportDocument, type ReportRequest } from './pipeline/build.ts';
import { defaultLook, envOf, type ReportEnv } from './pipeline/environment.ts';
import { produceReport, renderDocument } from './pipeline/produce.ts';
import { registerSchedules } from './schedules/service.ts';

export function registerRaporService(router: Router, deps: ServiceDeps): void {
  // The choice is whatever prepare resolved to. A null goes on to finishOutput as it is, so the
  // case without a chosen output is settled there for all routes that use this handler.
  const save = (_: unknown, ctx: HandlerContext, choice: OutputChoice | null) =>
    finishOutput(ctx, deps, choice);
  offerReports(companiesReport);
  // The code comes from the report definition, so the summary and the report can't drift apart.
  registerBelgeOzeti({
    kod: companiesReport.code,
    konu: 'Şirketler ve dönemler',
    rota: '/veri/sirketler',
    dar: true,
    dayanak: ['Şirket kartları ve mali dönemler'],
  });
  registerAppearance(router, deps);
  registerTemplates(router, deps);
  registerSchedules(router, deps);

  router.handle(raporPreview, (_input, _ctx, page: ReportPreview) => page, {
    async prepare(input, ctx) {
      const { document, rc } = await previewSource(input, router, ctx, envOf(ctx, deps));
      // Every kind of source yields a document and its rc, so one conversion serves reports,
      // tables and own documents alike.
      return toPreview(document, rc, input.tam);
    },
  });
  router.handle(raporGenerate, save, {
    // What remains in report is exactly what requestOf takes. The format joins the request again
    // below, while openAfter concerns the output alone.
    async prepare({ format, openAfter, ...report }, ctx) {
      const produced = await produceReport({ ...requestOf(report, ctx, envOf(ctx, deps)), format });
      return chooseOutput(deps, produced, openAfter, ctx.db);
    },
  });
  router.handle(raporExportTable, save, {
    // The format stays inside table here, since the table builder reads it from its input.
    async prepare({ openAfter, ...table }, ctx) {
      return chooseOutput(deps, await produceTableReport(table, ctx, envOf(ctx, deps)), openAfter, ctx.db);
    },
  });
  router.handle(raporGenerateSample, save, {
    async prepare({ format, openAfter }, ctx) {
      // The sample has no request with a template of its own, so its look is the default for its
      // code, and the origin that produceReport would otherwise be given through a request is put
      // together by hand.
      const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, SAMPLE_REPORT_CODE);
      const { fileNamePattern } = readReportSettings(ctx.db);
      const origin = { moduleId: 'rapor', templateId, fileNamePattern } as const;
      const produced = await renderDocument(buildSampleDocument(rc), format, rc, origin);
      return chooseOutput(deps, produced, openAfter, ctx.db);
    },
  });
  router.handle(raporCatalog, listCatalog);
  router.handle(raporBanks, (_input, { db }) => listBanks(db));
  router.handle(raporHistory, (_, _ctx, listed: GeneratedReport[]) => listed, {
    prepare: (input, ctx) => listSavedReports(input, ctx, envOf(ctx, deps)),
  });
  // The caller sends an id and never a path. dirname makes this open the folder that holds the
  // file, not the file.
  router.handle(raporShowInFolder, () => ({}), {
    prepare: ({ id }, ctx) => deps.openPath(dirname(locateFile(ctx, id))),
  });
}

/**
 * A locked report stays in the list and carries its lockedReason, instead of vanishing from the
 * catalogue.
 */
const listCatalog = (_input: unknown, ctx: HandlerContext) =>
  reportRegistry.list().map((definition) => {
    const lockedReason = reportLockedReason(definition, ctx.requireUser());
    // Without isOpenTo the call gives undefined, which is not false, so the report counts as open.
    // A lock ends the test early and isOpenTo isn't called.
    const isOpen = !lockedReason && definition.isOpenTo?.(ctx) !== false;
    const params = (definition.params ?? []).map((spec) => {
      const choices = definition.choices?.[spec.key];
      // A closed report keeps the parameter but with an empty options list, so its choices are not
      // even computed for this user. A parameter without choices passes unchanged.
      return choices ? { ...spec, options: isOpen ? choices(ctx) : [] } : spec;
    });
    // The spread comes first, so the values computed here replace those of the definition.
    return { ...definition, formats: reportFormats(definition), params, lockedReason };
  });

async function previewSource(
  input: InputOf<typeof raporPreview>,
  router: Router,
  ctx: HandlerContext,
  env: ReportEnv,
) {
  switch (input.tur) {
    case 'rapor':
      return buildReportDocument(requestOf(input, ctx, env));
    case 'tablo':
      return buildTableReport({ ...input, format: 'html' }, ctx, env);
    case 'ozel': {
      // The document must exist before its look can be found, because the look is chosen by the
      // document's code.
      const document = await ownSource(router, input, ctx);
      return { document, ...defaultLook(env, ctx, document.code) };
    }
  }
}

/**
 * Preview and generation both come through here, so the same input gives both the same definition,
 * parameters and template. User and time are taken from the context, not from the caller's input.
 */
export function requestOf(
  { code, params, templateId }: Pick<InputOf<typeof raporGenerate>, 'code' | 'params' | 'templateId'>,
  ctx: HandlerContext,
  env: ReportEnv,
): ReportRequest {
  return { env, user: readerOf(ctx), now: ctx.nowDate, definition: requireReport(code), params, templateId };
}

import { dirname } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type ReportPreview,
  raporExportTable,
  raporGenerate,
  raporHistory,
  raporPreview,
  raporShowInFolder,
} from '#shared/contracts/rapor/rapor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { readerOf } from './definitions/build-context.ts';
import { reportRegistry } from './definitions/registry.ts';
import { toPreview } from './output/preview.ts';
import { chooseOutput, finishOutput, type OutputChoice } from './output/save.ts';
import { listSavedReports, locateFile } from './output/saved-reports.ts';
import { buildTableReport, produceTableReport } from './output/table-report.ts';
import { buildReportDocument, type ReportRequest } from './pipeline/build.ts';
import { envOf, type ReportEnv } from './pipeline/environment.ts';
import { produceReport } from './pipeline/produce.ts';

export function registerRaporService(router: Router, deps: ServiceDeps): void {
  const save = (_: unknown, ctx: HandlerContext, choice: OutputChoice | null) =>
    finishOutput(ctx, deps, choice);

  router.handle(raporPreview, (_input, _ctx, page: ReportPreview) => page, {
    prepare: (input, ctx) => preview(input, ctx, envOf(ctx, deps)),
  });
  router.handle(raporGenerate, save, {
    async prepare({ format, openAfter, ...report }, ctx) {
      const produced = await produceReport({ ...requestOf(report, ctx, envOf(ctx, deps)), format });
      return chooseOutput(deps, produced, openAfter, ctx.db);
    },
  });
  router.handle(raporExportTable, save, {
    async prepare({ openAfter, ...table }, ctx) {
      return chooseOutput(deps, await produceTableReport(table, ctx, envOf(ctx, deps)), openAfter, ctx.db);
    },
  });
  router.handle(raporHistory, listSavedReports);
  router.handle(raporShowInFolder, () => ({}), {
    prepare: ({ id }, ctx) => deps.openPath(dirname(locateFile(ctx, id))),
  });
}

async function preview(input: InputOf<typeof raporPreview>, ctx: HandlerContext, env: ReportEnv) {
  const { document, rc } =
    input.tur === 'rapor'
      ? await buildReportDocument(requestOf(input, ctx, env))
      : buildTableReport({ ...input, format: 'html' }, ctx, env);
  return toPreview(document, rc, input.tam);
}

function requestOf(
  { code, params, templateId }: Pick<InputOf<typeof raporGenerate>, 'code' | 'params' | 'templateId'>,
  ctx: HandlerContext,
  env: ReportEnv,
): ReportRequest {
  const definition = reportRegistry.get(code);
  if (!definition)
    throw new ZvError('BULUNAMADI', 'Rapor bulunamadı. Raporu sağlayan modül kaldırılmış olabilir.');
  return { env, user: readerOf(ctx), now: ctx.nowDate, definition, params, templateId };
}

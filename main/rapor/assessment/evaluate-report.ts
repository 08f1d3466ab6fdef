/*
 * Evaluates one report on request: an evaluation from env.aside is taken first if there is one,
 * otherwise the document is built and handed to the registered provider. The result is turned into
 * its transfer form; failures are thrown to the caller.
 */
import { type ExecutiveSummaryDto, ozetDto } from '#shared/rapor/degerlendirme/dto.ts';
import { normalizeReportParams } from '#shared/rapor/normalize-params.ts';
import { createBuildContext } from '../definitions/build-context.ts';
import { reportNotFound } from '../definitions/registry.ts';
import { requireSubject } from '../definitions/subject.ts';
import type { ReportRequest } from '../pipeline/build.ts';
import { evaluate, getOzetSaglayici } from './providers.ts';

/** The evaluation with which the report would open. Whoever sees a screen may have that of its report. */
export async function evaluateReport({
  env: { db, appVersion, aside },
  definition,
  ...wishes
}: ReportRequest): Promise<ExecutiveSummaryDto> {
  const { code, params: specs = [] } = definition;
  const elsewhere = await aside?.evaluate({ ...wishes, code });
  if (elsewhere) return elsewhere;
  const provider = getOzetSaglayici(code);
  if (!provider) throw reportNotFound();
  const ctx = createBuildContext(db, wishes.user, wishes.now, appVersion);
  const params = normalizeReportParams(specs, wishes.params, { today: wishes.now });
  // Must come after the parameters are normalized and before the build, so that a refused subject
  // stops the call before any report data is gathered.
  requireSubject(specs, params, ctx);
  return ozetDto(await evaluate(provider, { params, ctx, document: await definition.build(params, ctx) }));
}

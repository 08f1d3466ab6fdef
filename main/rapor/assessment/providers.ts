import type { ExecutiveSummary } from '#shared/ozet/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/reports/document.ts';
import type { ReportParams } from '#shared/reports/params.ts';
import type { ReportBuildContext } from '../definitions/build-context.ts';

export interface ProviderInput {
  params: ReportParams;
  ctx: ReportBuildContext;
  document: ReportDocument;
}

/** Judges what a report shows: the summary opens the report and stands above its screen. */
export type SummaryProvider = (input: ProviderInput) => ExecutiveSummary | Promise<ExecutiveSummary>;

const providers = new Map<string, SummaryProvider>();

export function registerOzetSaglayici(code: string, provider: SummaryProvider): void {
  providers.set(code, provider);
}

export const getOzetSaglayici = (code: string): SummaryProvider | undefined => providers.get(code);

/*
 * Keeps the summary providers by report code and runs them. Registration fills a map shared by the
 * whole process, and a second registration under the same code replaces the first. A summary
 * passes the consistency checks first, where its code has them, and the comment gate last.
 */
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { applyCommentGate } from '#shared/rapor/degerlendirme/comment-gate.ts';
import { KAPI_KODLARI, temelTutarlilikUygula } from '#shared/rapor/degerlendirme/consistency.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { commentsOpenOf, type ReportParams } from '#shared/rapor/params.ts';
import type { ReportBuildContext } from '../definitions/build-context.ts';
import { temelTutarlilikMaddeleri } from './consistency-items.ts';

export interface ProviderInput {
  params: ReportParams;
  ctx: ReportBuildContext;
  document: ReportDocument;
}

/** Judges what a report shows: the summary opens the report and stands above its screen. */
export type SummaryProvider = (input: ProviderInput) => ExecutiveSummary | Promise<ExecutiveSummary>;

const providers = new Map<string, SummaryProvider>();

/**
 * The checks are wrapped in at registration, so whoever looks up the provider gets them without
 * asking. The provider runs first; its finished summary and the failed checks are then merged,
 * with the balance warning option set just for the financial statements report.
 */
const behindGate =
  (code: string, provider: SummaryProvider): SummaryProvider =>
  async (input) =>
    temelTutarlilikUygula(await provider(input), temelTutarlilikMaddeleri(input), {
      bilancoUyarisiniDus: code === FINANCIAL_STATEMENTS_REPORT_CODE,
    });

export function registerOzetSaglayici(code: string, provider: SummaryProvider): void {
  providers.set(code, KAPI_KODLARI.has(code) ? behindGate(code, provider) : provider);
}

export const getOzetSaglayici = (code: string): SummaryProvider | undefined => providers.get(code);

/** A provider's summary as its reader asked for it, with or without the program's comments. */
export const evaluate = async (provider: SummaryProvider, input: ProviderInput): Promise<ExecutiveSummary> =>
  applyCommentGate(await provider(input), commentsOpenOf(input.params));

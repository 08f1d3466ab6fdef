/*
 * Builds the view of a company's summary for one run, in steps that a caller can pause between. It
 * loads the run, collects the input from the other domains, lets buildCompanySummary judge it, and
 * adds the data sources and open findings. The last part turns decimals and figures into wire
 * forms and cuts their long source lists. The run is loaded first because the company, the period
 * and the collected sections all follow from it.
 */
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import type { Steps } from '#shared/data/steps.ts';
import { decimalText } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { buildCompanySummary } from '#shared/ozet/summary/company-summary.ts';
import { ratioCodeOf } from '#shared/ozet/summary/findings/ranking.ts';
import { SUMMARY_LIMITS } from '#shared/ozet/summary/rules.ts';
import type { Sentence } from '#shared/ozet/summary/sentences.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type FigureDto, type SourceRefDto, toFigureDto, toSourceRefDto } from '#shared/wire/figure-dto.ts';
import { buildVeriMerkezi } from '../../kaynak/data-health/centre/build.ts';
import { loadExtended } from '../../oran/advanced/debt-service.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { bulguDikkatOzeti } from '../overview/findings-attention.ts';
import { collect } from './collect.ts';

export const SUMMARY_READS_ONLY = 'Genel Özet raporu salt okunurdur; kayıt değiştiremez.';

/** Twenty thousand customers would stand behind each sentence; the ratio's own card keeps them all. */
function cappedSources(sources: readonly SourceRef[]): SourceRefDto[] {
  // With 31 sources and a limit of 25 this is 6: the first 25 are kept and a closing line names
  // the 6 others. At or below the limit the list goes out whole and in its own order.
  const beyond = sources.length - SUMMARY_LIMITS.sources;
  if (beyond <= 0) return sources.map(toSourceRefDto);
  // Statement lines stand for whole sums and come last among accounts, so they are kept first.
  const kept = [
    ...sources.filter(({ kind }) => kind === 'tablo'),
    ...sources.filter(({ kind }) => kind !== 'tablo'),
  ].slice(0, SUMMARY_LIMITS.sources);
  // The closing line comes on top of the limit, so a cut list is one longer than
  // SUMMARY_LIMITS.sources.
  return [
    ...kept,
    src('hesap', 'diger', `${formatInteger(beyond)} kaynak daha; tamamı ilgili ekrandadır`),
  ].map(toSourceRefDto);
}

/**
 * The sources are emptied before the conversion, so a list of thousands is not converted only to
 * be replaced by the short one.
 */
const cappedFigure = (value: Figure): FigureDto => ({
  ...toFigureDto({ ...value, sources: [] }),
  sources: cappedSources(value.sources),
});

const withCappedSources = <Item extends Sentence>(item: Item) => ({
  ...item,
  sources: cappedSources(item.sources),
});

/** What the period's data centre says of the data that users supply. */
const sourceLines = (ctx: HandlerContext, run: AnalysisRunSummary): CompanySummaryView['sources'] =>
  buildVeriMerkezi(ctx, run)
    .rows.filter(({ category }) => category === 'kaynak')
    .map(({ key, title, status, detail, lockedReason, actions }) => ({
      key,
      title,
      status: lockedReason ? 'kilitli' : status,
      detail,
      route: actions[0]?.route ?? '/veri/saglik',
    }));

/**
 * As a generator it reads nothing until its first step is asked for. It does not restrict the
 * context itself; both callers shown beside it, the service and the report, pass one made with
 * SUMMARY_READS_ONLY.
 */
export function* genelOzetInSteps(ctx: HandlerContext, runId: string): Steps<CompanySummaryView> {
  const loaded = loadExtended(ctx, runId);
  yield;
  const { summary: run, previousLabel } = loaded.context;
  const company = requireCompany(ctx.db, run.companyId);
  // Delegates to the collector, so its pauses reach the caller too, and its return value is the
  // finished input.
  const input = yield* collect(ctx, loaded, company);
  // The four parts taken out hold figures or decimals that need converting below; the rest is
  // passed on as it is.
  const { glance, findings, diagnosis, treatment, ...summary } = buildCompanySummary(input);
  yield;
  const sources = sourceLines(ctx, run);
  yield;
  const bulgular = bulguDikkatOzeti(ctx, { companyId: company.id, periodId: run.periodId });
  yield;
  // The spread stands first, so the fields named after it win over any of the same name in the
  // summary.
  return {
    ...summary,
    run,
    company,
    previousLabel,
    sources,
    glance: glance.map((item) => ({
      ...item,
      figure: cappedFigure(item.figure),
      previous: item.previous && cappedFigure(item.previous),
    })),
    findings: findings.map((finding) => {
      // Lets the ratio screen open at the right row: the finding oran:DSO gives { satir: 'DSO' },
      // and a finding without a ratio code gives null.
      const satir = ratioCodeOf(finding);
      return {
        ...finding,
        confidence: decimalText(finding.confidence),
        score: decimalText(finding.score),
        moneyImpact: finding.moneyImpact && cappedFigure(finding.moneyImpact),
        figure: finding.figure && cappedFigure(finding.figure),
        sources: cappedSources(finding.sources),
        screenParams: satir ? { satir } : null,
      };
    }),
    diagnosis: diagnosis.map((area) => ({
      ...area,
      sentences: area.sentences.map(withCappedSources),
      causes: area.causes.map(withCappedSources),
    })),
    treatment: treatment.map((one) => ({ ...one, impact: one.impact && cappedFigure(one.impact) })),
    bulgular,
  };
}

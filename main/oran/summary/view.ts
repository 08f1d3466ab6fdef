/*
 * Assembles the company summary of one run for the screen. buildGenelOzet loads the run, gathers
 * its inputs with collect, lets buildCompanySummary draw the conclusions and then converts the
 * figures and decimals for the wire. On the way, long source lists are shortened, since one figure
 * may rest on thousands of records. The state of the period's data sources and the attention
 * summary of the findings are read separately and added.
 */
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { CompanySummaryView } from '#shared/contracts/oran/ozet.ts';
import {
  VERI_SAGLIGI_SUTUN_ADLARI,
  VERI_SAGLIGI_SUTUNLARI,
  type VeriHucresi,
} from '#shared/data/period-health.ts';
import { decimalText } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { buildCompanySummary } from '#shared/oran/summary/company-summary.ts';
import { ratioCodeOf } from '#shared/oran/summary/findings/ranking.ts';
import { SUMMARY_LIMITS } from '#shared/oran/summary/rules.ts';
import type { Sentence } from '#shared/oran/summary/sentences.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type FigureDto, type SourceRefDto, toFigureDto, toSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { veriSagligiMatrisi } from '../../kaynak/data-health/matrix.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { loadExtended } from '../advanced/debt-service.ts';
import { bulguDikkatOzeti } from '../overview/findings-attention.ts';
import { collect } from './collect.ts';

export const SUMMARY_READS_ONLY = 'Genel Özet raporu salt okunurdur; kayıt değiştiremez.';

/** Twenty thousand customers would stand behind each sentence; the ratio's own card keeps them all. */
function cappedSources(sources: readonly SourceRef[]): SourceRefDto[] {
  const beyond = sources.length - SUMMARY_LIMITS.sources;
  // Up to the limit the list goes out whole and in its own order. Above it, the reader gets the
  // limit plus one closing line: three sources too many give a last entry that says 3 more exist.
  if (beyond <= 0) return sources.map(toSourceRefDto);
  // Statement lines stand for whole sums and come last among accounts, so they are kept first.
  const kept = [
    ...sources.filter(({ kind }) => kind === 'tablo'),
    ...sources.filter(({ kind }) => kind !== 'tablo'),
  ].slice(0, SUMMARY_LIMITS.sources);
  return [
    ...kept,
    src('hesap', 'diger', `${formatInteger(beyond)} kaynak daha; tamamı ilgili ekrandadır`),
  ].map(toSourceRefDto);
}

/**
 * The sources are emptied before the conversion, so toFigureDto doesn't convert a long list that
 * the capped one replaces anyway.
 */
const cappedFigure = (value: Figure): FigureDto => ({
  ...toFigureDto({ ...value, sources: [] }),
  sources: cappedSources(value.sources),
});

const withCappedSources = <Item extends Sentence>(item: Item) => ({
  ...item,
  sources: cappedSources(item.sources),
});

/**
 * The status 'gerekmez' has no entry here, so sourceLines must drop such cells before the lookup.
 */
const SOURCE_STATUSES = { var: 'var', bayat: 'kismi', yok: 'eksik' } as const;

function sourceLines(db: Db, { companyId, periodId }: AnalysisRunSummary): CompanySummaryView['sources'] {
  // Archived records are included so that an older run can still find the cells of its company and
  // period.
  const [company] = veriSagligiMatrisi(db, [companyId], { companyId, includeArchived: true });
  const cells = company?.donemler.find((period) => period.periodId === periodId)?.hucreler;
  return VERI_SAGLIGI_SUTUNLARI.flatMap((key) => {
    // If the company, the period or a single cell is not found, the column is still listed, as
    // missing and with an explanation, instead of vanishing from the summary.
    const { durum, aciklama }: VeriHucresi = cells?.[key] ?? {
      durum: 'yok',
      aciklama: 'Kaynak bilgisi okunamadı.',
    };
    if (durum === 'gerekmez') return [];
    // The analysis column leads to the list of runs; the other columns lead to the upload screen,
    // where a document can be added.
    const route = key === 'analiz' ? '/veri/calistirmalar' : '/veri/belge-yukle';
    return {
      key,
      title: VERI_SAGLIGI_SUTUN_ADLARI[key],
      status: SOURCE_STATUSES[durum],
      detail: aciklama,
      route,
    };
  });
}

export function buildGenelOzet(ctx: HandlerContext, runId: string): CompanySummaryView {
  const loaded = loadExtended(ctx, runId);
  const { summary: run, previousLabel } = loaded.context;
  const company = requireCompany(ctx.db, run.companyId);
  // The four parts taken out here hold figures or sources that need converting; the rest of the
  // summary passes into the view unchanged.
  const { glance, findings, diagnosis, treatment, ...summary } = buildCompanySummary(
    collect(ctx, loaded, company),
  );
  // The optional figures are guarded with &&, so a missing previous value, money impact or
  // treatment impact stays missing and is not converted.
  return {
    ...{ ...summary, run, company, previousLabel },
    sources: sourceLines(ctx.db, run),
    glance: glance.map((item) => ({
      ...item,
      figure: cappedFigure(item.figure),
      previous: item.previous && cappedFigure(item.previous),
    })),
    findings: findings.map((finding) => {
      // A finding that belongs to a ratio carries its code as a screen parameter, so the target
      // screen can open at that row; others get null.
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
    bulgular: bulguDikkatOzeti(ctx, { companyId: company.id, periodId: run.periodId }),
  };
}

/*
 * Builds the report on investment incentive certificates and the executive summary that goes with
 * it. Both read through readCertificates, which joins the row, card, bundle, evaluation and
 * lifecycle of each certificate as of one day. The table functions only lay out these joined
 * records, each as one section, and build drops the sections without rows. The summary reads the
 * records again for its findings and takes its next steps from the finished document, so the
 * report has to be built first.
 */
import type { Diib } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { TESVIK_LIFECYCLE_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { comparePeriods, periodLabel } from '#shared/tesvik/yatirim/katki/periods.ts';
import {
  CONTRIBUTION_SOURCE_LABELS,
  TESVIK_CERTIFICATE_STATUS_LABELS,
  TESVIK_DIIB_STATUS_LABELS,
} from '#shared/tesvik/yatirim/records.ts';
import { STAGE_STATUS_LABELS } from '#shared/tesvik/yatirim/yasam/events.ts';
import { formatDate } from '#shared/text/dates.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { sonrakiAdimYolu, stagedStepsSection } from '../../rapor/assessment/next-steps.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach, todayOf } from '../../router/context.ts';
import { diibsInReach } from './diib.ts';
import { belgeKayitlari } from './katki/pack.ts';
import { loadBundles } from './yasam/bundles.ts';
import { lifecycleOf, overview } from './yasam/views.ts';

const TITLE = 'Yatırım teşvik belgeleri raporu';
const LIFECYCLE_PATH = '/tesvik/yasam-dongusu';

/**
 * Joins what four sources know of a certificate by its id, so that the tables don't have to look
 * anything up. The view is returned as well, for its headline and its date.
 */
function readCertificates(params: ReportParams, ctx: ReportBuildContext) {
  const companyId = textParam(params, COMPANY_PARAM.key);
  const call = { db: ctx.db, scope: ctx.scope, nowDate: ctx.now };
  // The same day goes to the bundles, the records and the lifecycle, and the overview gets the
  // same call. With different days, the stage in one table could contradict a warning in another.
  const asOf = todayOf(call);
  const view = overview({ companyId }, call);
  const rows = listIncentiveCertificates(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId),
    statuses: ['aktif', 'tamamlandi', 'iptal'],
  });
  const bundles = loadBundles(ctx.db, rows, asOf);
  const records = new Map(belgeKayitlari(ctx.db, rows, asOf).map((one) => [one.certificate.id, one]));
  const cards = new Map(view.cards.map((card) => [card.certificateId, card]));
  return {
    view,
    certificates: rows.flatMap((row) => {
      const [bundle, card, record] = [bundles.get(row.id), cards.get(row.id), records.get(row.id)];
      // Comes before the check for gaps, so the access to a company is tested even for a
      // certificate that is then left out.
      ctx.assertCompanyAccess(row.companyId);
      // The tables read card, bundle and evaluation without checks, so a certificate that lacks
      // one of them is left out of the whole report.
      if (!bundle || !card || !record) return [];
      return [
        { row, card, bundle, evaluation: record.evaluation, lifecycle: lifecycleOf(row, bundle, asOf) },
      ];
    }),
  };
}

/**
 * Taken from the result of readCertificates, so a change of its shape shows up as a type error in
 * the tables.
 */
type Certificates = ReturnType<typeof readCertificates>['certificates'];

/**
 * Shared by the tables that list by certificate or permit; each of their rows has to fill the key
 * "no".
 */
const NO = { key: 'no', label: 'Belge', weight: 1 } as const;

/**
 * The keys of a row have to match those of the columns. Investment, pool and remaining
 * contribution carry the certificate's currency, as it can differ from row to row; the realisation
 * is a percentage and needs none.
 */
const certificateTable = (certificates: Certificates): ReportSection => ({
  type: 'table',
  heading: 'Belgeler',
  columns: [
    { key: 'company', label: 'Şirket', weight: 1.5 },
    NO,
    { key: 'status', label: 'Durum', weight: 0.9 },
    { key: 'stage', label: 'Bulunduğu aşama', weight: 1.3 },
    { key: 'end', label: 'Süre bitişi', type: 'tarih' },
    { key: 'investment', label: 'Yatırım', type: 'para', weight: 1.3 },
    { key: 'done', label: 'Gerçekleşme', type: 'yuzde' },
    { key: 'pool', label: 'Katkı havuzu', type: 'para', weight: 1.3 },
    { key: 'left', label: 'Kalan katkı', type: 'para', weight: 1.3 },
  ],
  rows: certificates.map(({ row, card, evaluation }) => ({
    company: card.companyName,
    no: row.certificateNo,
    status: TESVIK_CERTIFICATE_STATUS_LABELS[row.status],
    stage: card.currentStage,
    end: row.endDate,
    investment: { value: row.investmentMinor, currency: row.currency },
    done: figureCell(evaluation.realization),
    pool: figureCell(evaluation.contributionPool, row.currency),
    left: figureCell(evaluation.remaining, row.currency),
  })),
});

/**
 * The currency is taken out of the permit first because two cells need it: the commitment, a plain
 * amount, and the remaining export, a figure of the evaluation.
 */
const permitTable = (permits: readonly Diib[]): ReportSection => ({
  type: 'table',
  heading: 'Dahilde işleme izin belgeleri',
  columns: [
    { key: 'company', label: 'Şirket', weight: 1.5 },
    NO,
    { key: 'status', label: 'Durum', weight: 0.9 },
    { key: 'end', label: 'Süre bitişi', type: 'tarih' },
    { key: 'commitment', label: 'İhracat taahhüdü', type: 'para', weight: 1.3 },
    { key: 'done', label: 'Gerçekleşen ihracat', type: 'yuzde' },
    { key: 'left', label: 'Kalan ihracat', type: 'para', weight: 1.3 },
    { key: 'imports', label: 'İthalat kullanımı', type: 'yuzde' },
  ],
  rows: permits.map(({ evaluation, currency, ...permit }) => ({
    company: permit.companyName,
    no: permit.certificateNo,
    status: TESVIK_DIIB_STATUS_LABELS[permit.status],
    end: permit.endDate,
    commitment: { value: permit.exportCommitmentMinor, currency },
    done: figureCell(evaluation.exportRealization),
    left: figureCell(evaluation.remainingExport, currency),
    imports: figureCell(evaluation.importUsage),
  })),
});

/**
 * Stages that don't apply are left out, so a certificate adds as many rows as it has stages left,
 * possibly none. With six stages of which two don't apply, it adds four.
 */
const stageTable = (certificates: Certificates): ReportSection => ({
  type: 'table',
  heading: 'Aşamalar',
  columns: [
    NO,
    { key: 'stage', label: 'Aşama', weight: 1.3 },
    { key: 'status', label: 'Durum', weight: 1.1 },
    { key: 'detail', label: 'Kayıtlara göre', weight: 3 },
  ],
  rows: certificates.flatMap(({ row, lifecycle }) =>
    lifecycle.stages
      .filter(({ status }) => status !== 'uygulanmaz')
      .map(({ name, status, detail }) => ({
        no: row.certificateNo,
        stage: name,
        status: STAGE_STATUS_LABELS[status],
        detail,
      })),
  ),
});

/**
 * Any level other than "risk" is shown as "Dikkat". lifecycleEvaluation splits the levels in the
 * same way, so a new level has to be handled in both.
 */
const riskTable = (certificates: Certificates): ReportSection => ({
  type: 'table',
  heading: 'Uyarılar',
  columns: [NO, { key: 'level', label: 'Düzey', weight: 0.7 }, { key: 'text', label: 'Uyarı', weight: 4 }],
  rows: certificates.flatMap(({ row, lifecycle }) =>
    lifecycle.risks.map(({ level, message }) => ({
      no: row.certificateNo,
      level: level === 'risk' ? 'Risk' : 'Dikkat',
      text: message,
    })),
  ),
});

/**
 * One row for each support of each certificate; a certificate without supports has no row here,
 * though it still stands in the first table.
 */
const supportTable = (certificates: Certificates): ReportSection => ({
  type: 'table',
  heading: 'Teşvik belgelerinin destekleri',
  source:
    'Belge kayıtlarındaki tutarlardır. Aynı para destek kayıtlarında da bulunabilir; "Toplam fayda" yalnız o kayıtları toplar.',
  columns: [
    { key: 'company', label: 'Şirket', weight: 1.3 },
    NO,
    { key: 'name', label: 'Destek', weight: 1.8 },
    { key: 'estimated', label: 'Tahmin', type: 'para', weight: 1.2 },
    { key: 'approved', label: 'Onaylanan', type: 'para', weight: 1.2 },
    { key: 'earned', label: 'Hak edilen', type: 'para', weight: 1.2 },
    { key: 'used', label: 'Kullanılan', type: 'para', weight: 1.2 },
    { key: 'collected', label: 'Tahsil edilen', type: 'para', weight: 1.2 },
  ],
  rows: certificates.flatMap(({ row, card, lifecycle }) =>
    lifecycle.supports.map((support) => ({
      company: card.companyName,
      no: row.certificateNo,
      name: support.name,
      estimated: figureCell(support.estimated),
      approved: figureCell(support.approved),
      earned: figureCell(support.earned),
      used: figureCell(support.used),
      collected: figureCell(support.collected),
    })),
  ),
});

/**
 * Lists the active uses of each certificate by period. sort() changes an array in place, but
 * filter() has made a new one before, so the uses in the bundle keep their order.
 */
const usesTable = (certificates: Certificates): ReportSection => ({
  type: 'table',
  heading: 'Katkı kullanımları',
  columns: [
    NO,
    { key: 'period', label: 'Dönem', weight: 1.4 },
    { key: 'source', label: 'Kaynak', weight: 1.6 },
    { key: 'base', label: 'Matrah farkı', type: 'para', weight: 1.3 },
    { key: 'used', label: 'Kullanılan katkı', type: 'para', weight: 1.3 },
  ],
  rows: certificates.flatMap(({ row, bundle }) =>
    bundle.uses
      .filter(({ status }) => status === 'aktif')
      .sort((a, b) => comparePeriods(a.period, b.period))
      .map(({ period, source, taxableBaseMinor, usedContributionMinor }) => ({
        no: row.certificateNo,
        period: periodLabel(period),
        source: CONTRIBUTION_SOURCE_LABELS[source],
        base: taxableBaseMinor,
        used: usedContributionMinor,
      })),
  ),
});

/**
 * A section without a rows field, such as a paragraph, passes. A table passes only with at least
 * one row, which spares the reader a heading over nothing.
 */
const isFilled = (section: ReportSection) => !('rows' in section) || section.rows.length > 0;

export const lifecycleReport: ReportDefinition = {
  code: TESVIK_LIFECYCLE_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Yatırım teşvik belgelerinin aşamaları, uyarıları, destekleri, katkı kullanımları ve sonraki adımları; dahilde işleme izin belgeleri.',
  permission: 'export',
  params: [{ ...COMPANY_PARAM, required: false }],
  // Runs in the order read, check, lay out: certificates are checked while they are read, permits
  // right after.
  build(params, ctx) {
    const { view, certificates } = readCertificates(params, ctx);
    // Archived permits are left out. The context names its time "now", while this call expects it
    // as nowDate.
    const permits = diibsInReach(
      { companyId: textParam(params, COMPANY_PARAM.key), includeArchived: false },
      { ...ctx, nowDate: ctx.now },
    );
    // The permits don't come from readCertificates, so its access check doesn't cover them.
    for (const { companyId } of permits) ctx.assertCompanyAccess(companyId);
    // Takes only the first next action of a certificate: one with three actions gives one step,
    // and one with none gives no step.
    const steps = certificates.flatMap(({ row, lifecycle }) =>
      lifecycle.nextActions
        .slice(0, 1)
        .map(({ label, detail }) => ({ stage: `${row.certificateNo} · ${label}`, step: detail })),
    );
    // The summary paragraph stands outside the filter and is there even if no table has rows. The
    // footnote is the lifecycle note of the first certificate only, and without certificates the
    // list is empty.
    return {
      code: TESVIK_LIFECYCLE_REPORT_CODE,
      title: TITLE,
      scope: [{ label: 'Tarih', value: formatDate(view.asOf) }],
      sections: [
        { type: 'paragraph', heading: 'Özet', text: view.headline },
        ...[
          certificateTable(certificates),
          riskTable(certificates),
          stageTable(certificates),
          supportTable(certificates),
          usesTable(certificates),
          permitTable(permits),
          stagedStepsSection(steps),
        ].filter(isFilled),
      ],
      footnotes: certificates.slice(0, 1).map(({ lifecycle }) => lifecycle.note),
    };
  },
};

/**
 * Turns the risks of the lifecycle into findings, each with a link that leads to its certificate
 * by number.
 */
export const lifecycleEvaluation: SummaryProvider = ({ params, ctx, document }) => {
  const { certificates } = readCertificates(params, ctx);
  // Spreading false adds no field, so the reason for a gap appears only if there are no
  // certificates. For a chosen company the scope takes its name from the first card, or a general
  // text if there is no card; without a choice it speaks of every company.
  return buildExecutiveSummary({
    kod: TESVIK_LIFECYCLE_REPORT_CODE,
    konu: 'Yatırım teşvik belgeleri',
    ...(!certificates.length && { eksikNeden: 'Henüz teşvik belgesi kaydı yok.' }),
    bulgular: certificates.flatMap(({ row, lifecycle }) =>
      lifecycle.risks.map(({ level, message }) =>
        maddeOlustur(level === 'risk' ? 'yuksek' : 'orta', `${row.certificateNo}: ${message}`, {
          hedef: hedef(LIFECYCLE_PATH, { referans: row.certificateNo }),
        }),
      ),
    ),
    yol: sonrakiAdimYolu(document, LIFECYCLE_PATH),
    dayanak: ['Teşvik belgesi, harcama, yaşam döngüsü ve katkı defteri kayıtları'],
    kapsam: textParam(params, COMPANY_PARAM.key)
      ? (certificates[0]?.card.companyName ?? 'Seçilen şirket')
      : everyCompanyText(ctx),
  });
};

/*
 * Defines the audit risk report and the executive summary that goes with it. Both take their data
 * from load, which uses a saved run if one is named and otherwise calculates live, then filters
 * and sorts the findings for the chosen view. build turns this into score facts, tables and
 * finding details. denetimRiskiOzeti turns the same findings into a verdict, linked items and
 * steps.
 */
import {
  AUDIT_DISCLAIMER,
  AUDIT_REPORT_TITLES,
  type AuditView,
  agencyText,
  gravestFirst,
  isInView,
  needsAttention,
} from '#shared/denetim/audit/labels.ts';
import { type AuditFinding, applies, type ViewScore } from '#shared/denetim/audit/result.ts';
import { TAX_RISK_ROUTE } from '#shared/oran/beneish-zones.ts';
import { AUDIT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary, puanMetni } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { MALI_MUSAVIR } from '#shared/rapor/degerlendirme/summary.ts';
import { COMPANY_PARAM, RAPOR_CALISTIRMA_PARAMLARI, raporBaglami, textParam } from '#shared/rapor/params.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import { oncePerRequest } from '../../../analiz/reports/run-report.ts';
import { findById } from '../../../db/history/save.ts';
import { auditRiskRuns } from '../../../db/schema/index.ts';
import type { SummaryProvider } from '../../../rapor/assessment/providers.ts';
import type { ReportDefinition } from '../../../rapor/definitions/registry.ts';
import { facts } from '../../../uyum/compliance/run-identity.ts';
import { girdiTazeligi } from '../freshness.ts';
import { computeLive, savedRun } from '../runs.ts';
import {
  AUDIT_REPORT,
  companyOf,
  DISCLAIMER,
  findingDetail,
  findingTable,
  guideSections,
  readerOf,
  scoreText,
  table,
} from './sections.ts';

/**
 * The order counts: score rows follow it, and on equal points the first view gives the summary its
 * headline score.
 */
const VIEWS: readonly AuditView[] = ['VDK', 'GIB'];
const VIEW_NAMES = { VDK: 'VDK', GIB: 'GİB' } as const;

/**
 * The report and its summary both read from here, so they agree on the view, the findings and
 * their order.
 */
const load = oncePerRequest(async (params, ctx) => {
  const company = companyOf(params, ctx);
  const kayitId = textParam(params, 'kayit');
  const { runId, periodId } = raporBaglami(params);
  // A named record goes before the run and the period in the parameters, which are used only by
  // the live calculation.
  const saved = kayitId ? savedRun(readerOf(ctx), company.id, kayitId) : null;
  // The label and the analysis id come from the saved row itself, while result is the parsed form
  // that savedRun returns beside it.
  const { result, analysisLabel, analysisRunId } = saved
    ? { ...saved.row, result: saved.result }
    : await computeLive(readerOf(ctx), { companyId: company.id, analysisRunId: runId, periodId });
  // A live calculation has no row, so createdAt falls back to the time of the request and origin
  // shows that time. For a frozen record origin prefers frozenAt.
  const { frozen, frozenAt, createdAt = ctx.now } = saved?.row ?? {};
  // One that was frozen is evidence of its day.
  const changed =
    saved && !frozen ? girdiTazeligi(ctx.db, company.id, saved.row).changedSources.join(', ') : '';
  const state = saved ? 'Kayıtlı analiz' : 'Canlı hesap';
  // An absent or unknown value shows both views instead of failing.
  const view = VIEWS.find((each) => each === params.bakis) ?? ('hepsi' as const);
  // filter makes a new array, so the sort in place leaves result.findings in its own order. Where
  // gravestFirst returns 0 the heavier finding leads: weight 8 comes before weight 5.
  const findings = result.findings
    .filter((finding) => isInView(finding, view) && applies(finding))
    .sort((a, b) => gravestFirst(a, b) || b.weight - a.weight);
  // views has both entries for 'hepsi' and one otherwise, so it is not empty; the reduce in the
  // summary relies on that. Without an analysis, label falls back to the date on which the
  // result's period ends.
  return {
    company,
    result,
    view,
    findings,
    kayitId,
    outdated:
      changed &&
      `Kayıtlı analizden sonra şu kaynaklar güncellendi: ${changed}. Bu sonuç kaydedildiği günkü verilere dayanır; güncel sonuç için analizi yeniden kaydedin.`,
    analysisRunId,
    views: VIEWS.filter((each) => view === 'hepsi' || each === view),
    label: analysisLabel ?? `Analiz çalıştırması yok (dönem sonu ${formatDate(result.periodEnd)})`,
    origin: `${frozen ? 'Dondurulmuş kayıt' : state} (${formatDateTime(frozenAt ?? createdAt)})`,
  };
});

export const auditRiskReport: ReportDefinition = {
  ...AUDIT_REPORT,
  code: AUDIT_REPORT_CODE,
  title: AUDIT_REPORT_TITLES.hepsi,
  description: 'VDK ve GİB bakışıyla dikkat puanları, bulgular, çözüm önerileri ve hazırlanacak belgeler.',
  params: [
    COMPANY_PARAM,
    ...RAPOR_CALISTIRMA_PARAMLARI,
    {
      key: 'kayit',
      label: 'Kayıtlı analiz',
      type: 'metin',
      hint: 'Boş bırakılırsa güncel veriyle hesaplanır.',
    },
    {
      key: 'bakis',
      label: 'Bakış',
      type: 'secim',
      options: labelOptions({ hepsi: 'VDK ve GİB', ...VIEW_NAMES }),
      defaultValue: 'hepsi',
    },
    { key: 'rehber', label: 'Denetim rehberini ekle', type: 'evetHayir', defaultValue: false },
  ],
  // Three outcomes are kept apart: undefined when no saved record is asked for, null when the
  // record is not found or has no analysis, and otherwise the id of its analysis.
  runOfRecord(params, db) {
    const kayitId = textParam(params, 'kayit');
    return kayitId ? (findById({ db }, auditRiskRuns, kayitId)?.analysisRunId ?? null) : undefined;
  },
  async build(params, ctx) {
    const { company, result, view, views, findings, label, origin, outdated, kayitId } = await load(
      params,
      ctx,
    );
    const { scores, parameters, readiness, applicability } = result;
    // Only the boolean true adds the guide; a text such as "true" does not. The guide also changes
    // the title, ahead of the view's own.
    const withGuide = params.rehber === true;
    // dataDate is given only for a saved record. The compliance score is left out of the VDK view
    // and shown in the other two. The scenario table lists each finding of the view, but only
    // those that need attention get a section of their own. The readiness table keeps what is not
    // yet there, so a status of 'var' is dropped.
    return {
      code: AUDIT_REPORT_CODE,
      title: AUDIT_REPORT_TITLES[withGuide ? 'rehber' : view],
      ...(kayitId && { dataDate: result.periodEnd }),
      scope: [
        { label: 'Şirket', value: company.label },
        { label: 'Dönem', value: label },
        { label: 'Sonucun kaynağı', value: origin },
      ],
      sections: [
        ...(outdated ? [{ type: 'warning', level: 'uyari', messages: [outdated] } as const] : []),
        facts('Puanlar', [
          ...views.map(
            (each) =>
              [
                `${VIEW_NAMES[each]} dikkat puanı`,
                `${scoreText(scores[each])}. ${scores[each].note}`,
              ] as const,
          ),
          ...(view === 'VDK'
            ? []
            : [['Uyum puanı', `${scoreText(scores.UYUM)}. ${scores.UYUM.note}`] as const]),
        ]),
        findingTable('Senaryolar', findings),
        ...findings.filter(needsAttention).map(findingDetail),
        table(
          'Veri hazırlığı: eksikler',
          [
            ['label', 'Veri', 3],
            ['detail', 'Durum', 3],
            ['where', 'Nereden yüklenir', 4],
          ],
          readiness.filter(({ status }) => status !== 'var'),
        ),
        ...(withGuide ? guideSections() : []),
      ],
      footnotes: [
        `Senaryo paketi ${result.packVersion}. Kullanılan ${parameters.used} eşikten ${parameters.unverified} tanesi doğrulanmalı durumundadır.`,
        ...(parameters.missing.length ? [`Tanımlı olmayan eşikler: ${parameters.missing.join(', ')}.`] : []),
        ...(applicability ? [applicability.note] : []),
      ],
      disclaimer: DISCLAIMER,
    };
  },
};

/** A score's own level stands on the screen: beside the report's it would read as a contradiction. */
function scoreSentence(label: string, { score }: ViewScore): string {
  // The words for a missing score replace the number, so the verdict still names each view shown.
  const text = puanMetni(fromFigureDto(score));
  return text ? `${label} puanı ${text}` : `${label} puanı hesaplanamadı`;
}

/** A signal words its threshold itself; another scenario may have none. */
const findingText = ({ title, valueText, thresholds, thresholdText, origin, agencies }: AuditFinding) => {
  const threshold = thresholds.length || origin === 'vergi_riski' ? `; eşik ${thresholdText}` : '';
  return `${title}: ${valueText}${threshold} (${agencyText(agencies)}).`;
};

export const denetimRiskiOzeti: SummaryProvider = async ({ params, ctx }) => {
  const {
    company,
    result: { scores },
    view,
    views,
    findings,
    label,
    origin,
    kayitId,
    analysisRunId,
  } = await load(params, ctx);
  // A missing score counts as -1, below a real zero. With VDK missing and GIB at 0, GIB is the
  // worst.
  const pointsOf = (each: AuditView) => Number(scores[each].score.value ?? -1);
  // The comparison is strict, so a tie keeps the earlier view: 40 against 40 stays with VDK.
  const worst = views.reduce((most, each) => (pointsOf(each) > pointsOf(most) ? each : most));
  const { score, note } = scores[worst];
  // The links carry the record and the analysis, so that they point at the result the summary was
  // made from. A missing one adds no key.
  const kept = { ...(kayitId && { kayit: kayitId }), ...(analysisRunId && { calistirma: analysisRunId }) };
  // A finding seen by both agencies links to the VDK tab, unless the report is limited to GIB,
  // where the link must stay in that view.
  const place = (finding: AuditFinding) => ({
    hedef: hedef(TAX_RISK_ROUTE, {
      parametreler: {
        ...kept,
        sekme: view !== 'GIB' && isInView(finding, 'VDK') ? 'vdk' : 'gib',
        aile: finding.family,
      },
      referans: finding.title,
    }),
    sorumlu: MALI_MUSAVIR,
  });
  const attention = findings.filter(needsAttention);
  // Findings that wait for information are told in one joint item with their number, not one by
  // one.
  const waiting = findings.filter((finding) => finding.level === 'eksik').length;
  // The reason for a missing score counts those of one view.
  const where = views.length > 1 ? `${views.map((each) => VIEW_NAMES[each]).join(' ve ')} için toplam ` : '';
  // The headline score is that of the worst view alone, while yargiEk names the score of each view
  // shown. eksikNeden gives the note as the reason when that score is null. Findings and steps
  // come from the same list in the same order. The Set keeps a source cited by several findings
  // from standing twice in dayanak.
  return buildExecutiveSummary({
    kod: AUDIT_REPORT_CODE,
    konu: 'Denetim riski',
    puan: fromFigureDto(score),
    puanEtiketi: `Denetim riski puanı (${VIEW_NAMES[worst]})`,
    ...(score.value === null && { eksikNeden: note }),
    yargiEk: `${views.map((each) => scoreSentence(VIEW_NAMES[each], scores[each])).join('; ')}.`,
    bulgular: [
      ...attention.map((finding) =>
        maddeOlustur(
          finding.level === 'yuksek' ? 'yuksek' : 'orta',
          kisalt(findingText(finding)),
          place(finding),
        ),
      ),
      ...(waiting
        ? [
            maddeOlustur('orta', `${where}${waiting} senaryoda bilgi bekleniyor; bunlar puana katılmadı.`, {
              hedef: hedef(TAX_RISK_ROUTE, { parametreler: kept, referans: 'Veri hazırlığı' }),
              zorunlu: true,
            }),
          ]
        : []),
    ],
    yol: attention.map((finding) =>
      adimOlustur(kisalt(`${finding.title}: ${finding.remedy}`), place(finding)),
    ),
    dayanak: [...new Set(attention.flatMap(({ sources }) => sources.map(({ title }) => title)))],
    kapsam: `${company.label}; ${label}; ${origin}.`,
    uyarilar: [AUDIT_DISCLAIMER],
  });
};

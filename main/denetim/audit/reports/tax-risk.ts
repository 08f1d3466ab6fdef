// The signals of an analysis run: as a manager's report, and as the file that is kept ready for an inspector.
import { setImmediate } from 'node:timers/promises';
import { graded } from '#engine/denetim/audit/toolkit/outcomes.ts';
import type { VergiRiskiView } from '#shared/contracts/uyum/tax-risk.ts';
import { withPauses } from '#shared/data/steps.ts';
import { AUDIT_LEVEL_LABELS, gravestFirst, isInView, needsAttention } from '#shared/denetim/audit/labels.ts';
import { type AuditRiskResult, applies } from '#shared/denetim/audit/result.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TAX_RISK_ROUTE } from '#shared/oran/beneish-zones.ts';
import { TAX_RISK_REPORT_CODE, UYUM_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { MALI_MUSAVIR } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, RAPOR_CALISTIRMA_PARAMLARI, raporBaglami } from '#shared/rapor/params.ts';
import { toTurkishLower } from '#shared/text/folding.ts';
import { COMPLIANCE_STATUS_LABELS } from '#shared/uyum/compliance/status.ts';
import { TAX_RISK_LEVEL_LABELS } from '#shared/uyum/tax-risk/definitions.ts';
import { oncePerRequest } from '../../../analiz/reports/run-report.ts';
import type { AnalysisRunRow } from '../../../db/stores/analiz/analysis-runs.ts';
import type { SummaryProvider } from '../../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../../rapor/definitions/registry.ts';
import { calistirmaCoz, raporCalistirmasi } from '../../../rapor/definitions/run-choice.ts';
import { facts } from '../../../uyum/compliance/run-identity.ts';
import { benfordInSteps, buildVergiRiski, storedTaxRisks } from '../../../uyum/compliance/tax-risk.ts';
import { uyumTestlerInSteps } from '../../../uyum/compliance/tests-view.ts';
import { computeLive } from '../runs.ts';
import {
  AUDIT_REPORT,
  comment,
  companyOf,
  DISCLAIMER,
  findingTable,
  readerOf,
  scoreText,
  sourceText,
  table,
} from './sections.ts';

type Signal = VergiRiskiView['items'][number];

/**
 * Exported text for a company with no completed analysis at all; the summary below uses it when
 * there is no other period to point to.
 */
export const NO_RUN_REASON =
  'Bu şirket için tamamlanmış bir analiz çalıştırması yok; önce Belge yükle ekranından analiz başlatın.';

/**
 * Joins two judgements into one paragraph: the counts of the tax signals and the VDK and GIB
 * levels of the live audit.
 */
function generalState(highTax: number, mediumTax: number, { scores: { VDK, GIB } }: AuditRiskResult): string {
  const levels = [VDK.level, GIB.level];
  // One high mark from either side is enough for the high level. With 0 high and 2 medium signals
  // but a VDK level of 'yuksek', the first condition holds and the medium ones no longer matter.
  const level = graded(highTax > 0 || levels.includes('yuksek'), mediumTax > 0 || levels.includes('orta'));
  // The sentence about missing data appears only if both levels are 'eksik'. If just one is, both
  // scores are still printed, and scoreText writes its pending text wherever a value is null.
  const scores = levels.every((each) => each === 'eksik')
    ? 'Denetim Riski Merkezi dikkat puanları için yeterli veri yok; veri hazırlığı tablosundaki eksikler tamamlanınca puanlar hesaplanır.'
    : `Denetim Riski Merkezi’ne göre VDK dikkat puanı ${scoreText(VDK)}, GİB dikkat puanı ${scoreText(GIB)}.`;
  return `Vergi inceleme riski göstergelerinden ${highTax} tanesi yüksek, ${mediumTax} tanesi orta seviyededir. ${scores} Genel dikkat düzeyi: ${toTurkishLower(AUDIT_LEVEL_LABELS[level])}. Bu değerlendirme resmî bir risk puanı değildir.`;
}

/**
 * Wrapped in oncePerRequest because the report body and the summary both ask for this result, and
 * it takes a full audit computation. Both must pass the same params and ctx for the answer to be
 * about the same run.
 */
const liveResult = oncePerRequest((params, ctx) => {
  const { id: companyId } = companyOf(params, ctx);
  const { id: analysisRunId } = raporCalistirmasi(ctx.db, companyId, params);
  // The analysis run fixes what is audited, so the period is left null here.
  return computeLive(readerOf(ctx), { companyId, analysisRunId, periodId: null });
});

/** What speaks for an inspection beside the signals, the gravest first. */
const otherScenarios = ({ findings }: AuditRiskResult) =>
  findings
    .filter(
      (finding) =>
        finding.origin !== 'vergi_riski' &&
        isInView(finding, 'VDK') &&
        applies(finding) &&
        needsAttention(finding),
    )
    .sort(gravestFirst);

/**
 * Puts the recommendation and its steps into one running text. A signal without evidence sources
 * says that it was computed from totals, so the row is not left blank.
 */
const treatment = (item: Signal) =>
  comment(
    facts(`${item.name}: teşhis ve tedavi`, [
      ['Teşhis', item.message],
      ['Kanıt', sourceText(item.evidence) || 'Toplam değerlerden hesaplandı.'],
      ['Tedavi', [item.recommendation, ...item.treatmentSteps].join(' ')],
      ['Hazırlanacak belgeler', item.documents.join('; ')],
    ]),
  );

/**
 * Makes the definition shared by the manager's report and the defence file. Both open with the
 * general state and the signal table; rest adds what differs, and since it may return a promise
 * its result is awaited before the sections are joined.
 */
function signalReport(
  head: Pick<ReportDefinition, 'code' | 'title' | 'description'>,
  rest: (
    items: readonly Signal[],
    result: AuditRiskResult,
    run: AnalysisRunRow,
    ctx: ReportBuildContext,
  ) => ReportSection[] | Promise<ReportSection[]>,
): ReportDefinition {
  return {
    ...AUDIT_REPORT,
    ...head,
    params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI],
    async build(params, ctx) {
      const company = companyOf(params, ctx);
      // The chosen run can still be unfinished or failed, so its status is tested before its
      // signals are read; a report on half a run would show incomplete figures.
      const run = raporCalistirmasi(ctx.db, company.id, params);
      if (run.status !== 'tamamlandi')
        throw new ZvError('DOGRULAMA', 'Bu analiz çalıştırması tamamlanmadığı için rapor hazırlanamaz.');
      // The signals belong to the chosen run, while the audit result below is computed for this
      // request and not read from a saved audit. The general state paragraph draws on both.
      const { items, counts, disclaimers } = buildVergiRiski(ctx.db, run);
      const { result } = await liveResult(params, ctx);
      return {
        code: head.code,
        title: head.title,
        scope: [
          { label: 'Şirket', value: company.label },
          { label: 'Dönem', value: `${run.periodLabel} (sürüm ${run.runNo})` },
        ],
        sections: [
          {
            type: 'paragraph',
            heading: 'Genel durum',
            text: generalState(counts.yuksek, counts.orta, result),
          },
          table(
            'Göstergeler',
            [
              ['name', 'Gösterge', 3],
              ['level', 'Seviye', 2],
              ['valueText', 'Değer', 2.5],
              ['thresholdText', 'Eşik', 4],
              ['basis', 'Dayanak', 2.5],
            ],
            items.map(({ name, rawLevel, valueText, thresholdText, basis }) => ({
              name,
              level: TAX_RISK_LEVEL_LABELS[rawLevel],
              valueText,
              thresholdText,
              basis,
            })),
          ),
          ...(await rest(items, result, run, ctx)),
        ],
        footnotes: disclaimers,
        disclaimer: DISCLAIMER,
      };
    },
  };
}

/**
 * The table lists all signals, but a diagnosis and treatment section follows just for those that
 * need attention.
 */
export const taxRiskReport = signalReport(
  {
    code: TAX_RISK_REPORT_CODE,
    title: 'Vergi inceleme riski raporu',
    description: 'İnceleme göstergeleri, genel dikkat düzeyi ve yapılacaklar.',
  },
  (items) => items.filter(needsAttention).map(treatment),
);

/**
 * Goes further than the manager's report: each signal gets its treatment section, whatever its
 * level, followed by evidence, test results and the document checklist.
 */
export const defenceFileReport = signalReport(
  {
    code: UYUM_REPORT_CODE,
    title: 'Denetim savunma dosyası',
    description:
      'Göstergeler ve kanıtları, Benford tablosu, uyum testleri, beyanname uyarıları ve belge listesi.',
  },
  async (items, result, run, { db, now }) => {
    // The two long calculations run one after the other and give way through setImmediate between
    // their steps, so that other work of the process is not held up while the file is built.
    const benford = await withPauses(benfordInSteps(db, run, 'otomatik'), setImmediate);
    const tests = await withPauses(uyumTestlerInSteps(db, run, now), setImmediate);
    // Scenarios with the origin 'vergi_riski' are left out of this list because the signals
    // already stand in the file. When nothing remains, the table is dropped instead of printed
    // empty.
    const others = otherScenarios(result);
    // The evidence table has one row per source, without the limit of eight that sourceText keeps.
    // The return warnings are chosen by their input 'kv_beyanname' and not by level, so low or
    // uncomputed findings can appear there too.
    return [
      ...items.map(treatment),
      ...(others.length
        ? [
            table(
              'Göstergelerin dışındaki yüksek ve orta senaryolar',
              [
                ['title', 'Senaryo', 3.5],
                ['level', 'Seviye', 1.4],
                ['valueText', 'Değer', 2],
                ['reason', 'Neden', 5],
              ],
              others.map(({ title, level, valueText, reason }) => ({
                title,
                level: AUDIT_LEVEL_LABELS[level],
                valueText,
                reason,
              })),
            ),
          ]
        : []),
      table(
        'Kanıt satırları',
        [
          ['name', 'Gösterge', 3],
          ['label', 'Kaynak', 5],
          ['amount', 'Tutar (TL)', 2, 'sayi'],
        ],
        items.flatMap(({ name, evidence }) => evidence.map(({ label, amount }) => ({ name, label, amount }))),
      ),
      {
        ...table(
          'Benford ilk hane analizi',
          [
            ['digit', 'Rakam', 1, 'tamsayi'],
            ['count', 'Adet', 1, 'tamsayi'],
            ['observed', 'Gözlenen', 2, 'yuzde'],
            ['expected', 'Beklenen', 2, 'yuzde'],
          ],
          benford.digits,
        ),
        source: `${benford.message} ${benford.basisNote}`,
      },
      facts(
        'Uyum testleri',
        tests.items.map(({ name, status, resultText }) => [
          name,
          `${COMPLIANCE_STATUS_LABELS[status]}: ${resultText}`,
        ]),
      ),
      findingTable(
        'Beyanname uyarıları',
        result.findings.filter(({ inputs }) => inputs.includes('kv_beyanname')),
      ),
      comment(
        table(
          'Belge kontrol listesi',
          [
            ['name', 'Gösterge', 3],
            ['document', 'Belge', 5],
            ['ready', 'Hazır', 1],
          ],
          items.flatMap(({ name, documents }) =>
            documents.map((document) => ({ name, document, ready: '[   ]' })),
          ),
        ),
      ),
    ];
  },
);

/**
 * Takes the report code at registration and gives back the provider that runs per request, so two
 * reports can share it and still be told apart by kod.
 */
export const vergiRiskiOzeti =
  (kod: string): SummaryProvider =>
  async ({ params, ctx }) => {
    const company = companyOf(params, ctx);
    // The answer carries an ok flag, which lets a company without a run still get a summary that
    // says why it is empty.
    const found = calistirmaCoz(ctx.db, company.id, raporBaglami(params));
    const head = { kod, konu: 'Vergi inceleme riski' };
    // If other periods do have runs, the reason that came with the answer is shown; if there are
    // none, the text that sends the user to start an analysis.
    if (!found.ok)
      return buildExecutiveSummary({
        ...head,
        eksikNeden: found.yok.mevcutDonemler.length ? found.yok.neden : NO_RUN_REASON,
        bulgular: [],
        dayanak: [],
        kapsam: `${company.label}; analiz çalıştırması yok.`,
      });
    // A run is known to exist from here on. That matters for liveResult below, which resolves the
    // run from the same params by itself.
    const { run } = found;
    const items = storedTaxRisks(ctx.db, run.id);
    const attention = items.filter(needsAttention);
    // Without them one report would call well what the other finds grave.
    const others = otherScenarios((await liveResult(params, ctx)).result);
    // The link carries the run's id, so it points to the run that was summarised even when a newer
    // one exists.
    const place = ({ name }: Signal) => ({
      hedef: hedef(TAX_RISK_ROUTE, {
        parametreler: { sekme: 'gostergeler', calistirma: run.id },
        referans: name,
      }),
      sorumlu: MALI_MUSAVIR,
    });
    // With 12 signals of which 3 are 'hesaplanamadi', yargiEk reads "12 göstergeden 3 tanesi
    // seviyelendirilemedi." Whatever needs attention without being 'yuksek' is entered as 'orta'.
    // The steps in yol come from the signals alone, not from the other scenarios, and a basis
    // shared by several signals is named once. When there are signals, the spread of false adds no
    // eksikNeden.
    return buildExecutiveSummary({
      ...head,
      ...(!items.length && { eksikNeden: 'Bu çalıştırmada gösterge kaydı yok. Analizi yeniden başlatın.' }),
      yargiEk: `${items.length} göstergeden ${items.filter(({ level }) => level === 'hesaplanamadi').length} tanesi seviyelendirilemedi.`,
      bulgular: [
        ...attention.map((item) =>
          maddeOlustur(
            item.level === 'yuksek' ? 'yuksek' : 'orta',
            kisalt(`${item.name}: ${item.message}`),
            place(item),
          ),
        ),
        ...others.map(({ level, title, reason }) =>
          maddeOlustur(level === 'yuksek' ? 'yuksek' : 'orta', kisalt(`${title}: ${reason}`), {
            hedef: hedef(TAX_RISK_ROUTE, { parametreler: { sekme: 'vdk' }, referans: title }),
            sorumlu: MALI_MUSAVIR,
          }),
        ),
      ],
      yol: attention.map((item) => adimOlustur(kisalt(`${item.name}: ${item.recommendation}`), place(item))),
      dayanak: [...new Set(attention.map(({ basis }) => basis))],
      kapsam: `${company.label}; dönem ${run.periodLabel}, sürüm ${run.runNo}; ${items.length} gösterge.`,
    });
  };

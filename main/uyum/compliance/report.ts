/*
 * Turns the view of a run's compliance tests into a printable report and an executive summary, and
 * registers both as one report definition. `createComplianceReport` finds the run and has its view
 * built in steps; `documentOf` and `uyumOzeti` then each read that same view. The document prints
 * the tests as the run stored them and adds sections from the present marks and records. The
 * summary instead lays the present thin-capitalisation result over the stored test, so the two can
 * give different statuses for it.
 */
import { setImmediate } from 'node:timers/promises';
import type { ComplianceItem, UyumTestlerView, ViewReference } from '#shared/contracts/uyum/tests.ts';
import { withPauses } from '#shared/data/steps.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { parameterRefStateText } from '#shared/parametre/state.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { UYUM_TESTLER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type ExecutiveSummary, MALI_MUSAVIR } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { REPORT_DISCLAIMER, UYUM_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { GROUP_DEBT_ROWS, thinCapRows } from '#shared/uyum/compliance/rows.ts';
import { COMPLIANCE_STATUS_LABELS } from '#shared/uyum/compliance/status.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { createRunReport, reportRun } from '../../analiz/reports/run-report.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { facts, identitySection } from './run-identity.ts';
import { uyumTestlerInSteps } from './tests-view.ts';

const TITLE = 'Uyum testleri raporu';

/**
 * A parameter without a definition is named as such and gets no value; a defined one whose value
 * is empty shows a dash beside its state.
 */
const refText = (ref: ViewReference) =>
  ref.status === 'YOK'
    ? `${ref.code}: tanımsız`
    : `${ref.code} = ${ref.value ? usedParameterText({ code: ref.code, value: ref.value }) : '—'} (${parameterRefStateText(ref)})`;

/**
 * A null amount stays null and keeps its status and note, so that a gap isn't printed as zero.
 * Known amounts go over to minor units, which the table's cells hold.
 */
const amounts = (
  heading: string,
  source: string,
  rows: readonly { label: string; value: Pick<FigureDto, 'value' | 'status' | 'note'> }[],
): ReportSection => ({
  type: 'table',
  heading,
  source,
  columns: [
    { key: 'label', label: 'Kalem', weight: 5 },
    { key: 'amount', label: 'Tutar', type: 'para', weight: 2 },
  ],
  rows: rows.map(({ label, value: { value, status, note } }) => ({
    label,
    amount: { value: value === null ? null : decimalToMinor(D(value)), status, note, currency: 'TRY' },
  })),
});

/**
 * The status stands in the heading, so a reader can judge the tests without their rows. Details
 * are numbered from 1 in the order in which the test gave them.
 */
const testSection = ({ name, status, resultText, detail, action, parameterRefs, basis }: ComplianceItem) =>
  facts(`${name}: ${COMPLIANCE_STATUS_LABELS[status]}`, [
    ['Sonuç', resultText],
    ...detail.map((line, index) => [`Adım ${index + 1}`, line] as const),
    ['Önerilen adım', action],
    ['Parametreler', parameterRefs.map(refText).join('; ')],
    ['Dayanak', basis],
  ]);

function currentSections({ thinCap, groupDebt, capital }: UyumTestlerView): ReportSection[] {
  // The tax advantage becomes one more row after the scenarios; it brings its own amount and
  // explanation and lacks just the title that is added here.
  const increases = [
    ...(capital?.senaryolar ?? []),
    ...(capital?.vergiAvantaji
      ? [{ baslik: 'Nakit artırımın vergi avantajı', ...capital.vergiAvantaji }]
      : []),
  ];
  const increaseRows = increases.map(({ baslik, tutar, aciklama }) => ({
    label: `${baslik}. ${aciklama}`,
    value: { value: tutar, status: tutar === null ? 'eksik' : 'kesin' } as const,
  }));
  // A part that doesn't apply leaves a falsy value, which `flatMap` replaces with an empty list.
  // The increase rows are printed just when an increase is required, even if scenarios exist.
  return [
    thinCap.available &&
      amounts('Örtülü sermaye ayrıntısı (güncel)', thinCap.resultText, thinCapRows(thinCap)),
    groupDebt.available &&
      amounts(
        'Grup içi borçlar',
        `${groupDebt.text} ${groupDebt.note}`,
        GROUP_DEBT_ROWS.map(([label, key]) => ({ label, value: groupDebt[key] })),
      ),
    capital?.artirimGerekli && amounts(capital.ozetBaslik, capital.ozetMetin, increaseRows),
  ].flatMap((section) => section || []);
}

const periodText = ({ run }: UyumTestlerView) => `${run.periodLabel} (sürüm ${run.runNo})`;

const documentOf = (view: UyumTestlerView, companyLabel: string): ReportDocument => ({
  code: UYUM_TESTLER_REPORT_CODE,
  title: TITLE,
  scope: [
    { label: 'Şirket', value: companyLabel },
    { label: 'Dönem', value: periodText(view) },
  ],
  sections: [
    identitySection(
      view.run,
      view.items.flatMap(({ parameterRefs }) => parameterRefs),
      view.hasUnverified,
    ),
    ...view.items.map(testSection),
    ...currentSections(view),
  ],
  footnotes: [
    `Değerler analiz çalıştırmasının kayıtlı sonucundan okunur (yeniden hesap yoktur); "${BILGI_BEKLENIYOR}" değerin mevcut veriden hesaplanamadığını gösterir ve sıfır yazılmaz.`,
    'Örtülü sermaye ayrıntısı ve grup içi borçlar, rapor anındaki işaretleme ve kayıtlarla hesaplanır.',
    ...view.disclaimers,
    ...(view.temporaryNote ? [view.temporaryNote] : []),
  ],
  disclaimer: `${REPORT_DISCLAIMER} ${UYUM_DISCLAIMER}`,
});

/**
 * `UYGUN` has no wording because `uyumOzeti` drops such tests before it looks here. Any other
 * status that a test can have needs an entry.
 */
const VERDICTS = { RISKLI: 'riskli', DIKKAT: 'dikkat gerektiriyor', HESAPLANAMADI: 'hesaplanamadı' };
const MOST_STEPS = 3;

const unverifiedItem = () =>
  maddeOlustur(
    'orta',
    'Bazı testler onaylanmamış (doğrulanmalı) parametreyle üretildi; sonuçlar ön değerlendirmedir.',
    {
      hedef: hedef('/uyum/yasal-parametreler', { referans: 'Parametreler' }),
      zorunlu: true,
    },
  );

function uyumOzeti(
  { run, items, thinCap, hasUnverified }: UyumTestlerView,
  companyLabel: string,
): ExecutiveSummary {
  // The marks of today count, not only what the run knew.
  const tests = items.map((item) =>
    item.code === 'ORTULU_SERMAYE' && thinCap.available ? { ...item, ...thinCap } : item,
  );
  // Filters the tests with today's thin-capitalisation result, not `items`, so that the tally and
  // the steps agree with the findings.
  const having = (...wanted: string[]) => tests.filter(({ status }) => wanted.includes(status));
  const place = ({ code, name }: ComplianceItem) => ({
    hedef: hedef('/uyum/uyum-testleri', {
      parametreler: { calistirma: run.id },
      satir: code,
      referans: `${code} · ${name}`,
    }),
    sorumlu: MALI_MUSAVIR,
  });
  const attention = tests.flatMap((test) => {
    // A risk weighs `yuksek` and the other two `orta`, but `zorunlu` goes to the tests that
    // couldn't be calculated.
    const { status, name, resultText } = test;
    if (status === 'UYGUN') return [];
    return maddeOlustur(
      status === 'RISKLI' ? 'yuksek' : 'orta',
      kisalt(`${name} ${VERDICTS[status]}: ${resultText}`),
      { ...place(test), zorunlu: status === 'HESAPLANAMADI' },
    );
  });
  // Steps follow the order of the tests, not their weight: with four at `RISKLI` or `DIKKAT`, the
  // first three get one. A test at `HESAPLANAMADI` is in the tally and the findings but gets no
  // step.
  return buildExecutiveSummary({
    kod: UYUM_TESTLER_REPORT_CODE,
    konu: 'Uyum testleri',
    ...(!items.length && { eksikNeden: 'Bu çalıştırmada uyum testi kaydı yok. Analizi yeniden başlatın.' }),
    yargiEk: `${having('UYGUN').length} test uygun, ${having('DIKKAT').length} dikkat, ${having('RISKLI').length} riskli, ${having('HESAPLANAMADI').length} hesaplanamadı.`,
    bulgular: [...attention, ...(hasUnverified ? [unverifiedItem()] : [])],
    yol: having('RISKLI', 'DIKKAT')
      .slice(0, MOST_STEPS)
      .map((test) =>
        adimOlustur(`${test.name}: ${kisalt(test.action)}`, {
          ...place(test),
          sure: 'Hesap dönemi kapanmadan',
        }),
      ),
    dayanak: items.map(({ basis }) => basis),
    kapsam: `${companyLabel}; dönem ${run.periodLabel}, sürüm ${run.runNo}; ${items.length} test.`,
    uyarilar: [UYUM_DISCLAIMER],
  });
}

export const createComplianceReport = (): ReportDefinition => ({
  ...createRunReport<UyumTestlerView>(
    {
      code: UYUM_TESTLER_REPORT_CODE,
      title: TITLE,
      description:
        'Sermaye kaybı, örtülü sermaye, finansman gider kısıtlaması, ihale yeterliği ve tecil testleri.',
      document: documentOf,
      summary: uyumOzeti,
    },
    (companyId, choice, ctx) => {
      const { run, companyLabel } = reportRun(ctx, companyId, choice);
      // `setImmediate` is the promise form from `node:timers/promises`: waiting for it between
      // steps gives the event loop a turn, so other work of the process isn't held up until the
      // whole view is done.
      return { view: withPauses(uyumTestlerInSteps(ctx.db, run, ctx.now), setImmediate), companyLabel };
    },
  ),
  moduleId: 'uyum',
});

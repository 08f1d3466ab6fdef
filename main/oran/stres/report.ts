/*
 * Defines the printable report of the stress tests. Its parameters choose a company, a run and
 * optionally a net foreign currency position; one shared loader checks them and obtains the stress
 * view from the function given to stressReport. That view feeds two consumers: the assessment,
 * which turns threshold breaches into findings, and build, which lays out the summary, the
 * break-even table and a part for each scenario. No scenarios are passed to the view, so the
 * report covers the preset ones.
 */
import { BAND_CODE_LABELS, type BandCode } from '#shared/analiz/bands.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { analizGelismisStres, StressView } from '#shared/contracts/oran/stres.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { fromMinor } from '#shared/money/minor.ts';
import {
  FX_SOURCE_MIN,
  FX_SOURCE_RULE,
  STRESS_STATUS_TEXT,
  SUMMARY_METRICS,
} from '#shared/oran/stres/labels.ts';
import { STRES_TESTLERI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportSection, TableSection } from '#shared/rapor/document.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParamSpec,
  type ReportParams,
  RUN_PARAM,
  textParam,
} from '#shared/rapor/params.ts';
import { EMPTY_VALUE, formatTRY } from '#shared/text/display.ts';
import { tryParseMoneyText } from '#shared/text/money-input.ts';
import { oncePerRequest } from '../../analiz/reports/run-report.ts';
import { ratioNoteSections } from '../../analiz/runs/ratio-notes.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { reportSubject, textTable } from '../../rapor/definitions/report-parts.ts';
import { raporCalistirmasi } from '../../rapor/definitions/run-choice.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { metricCell, runScope, screenDocument } from '../../rapor/screens/screen-document.ts';
import type { HandlerContext } from '../../router/context.ts';

const TITLE = 'Stres Testleri raporu';

const FX_PARAMS: readonly ReportParamSpec[] = [
  {
    key: 'ypTutar',
    label: 'Net yabancı para pozisyonu (TL; borç fazlası eksi)',
    type: 'metin',
    hint: 'Kur şoku için gerekir; ör. -1.000.000,00. Boşsa kur şoku hesaplanmaz.',
  },
  {
    key: 'ypKaynak',
    label: 'Pozisyonun kaynağı',
    type: 'metin',
    hint: 'En az 5 karakter (ör. "Döviz Açığı ekranı, 31.12.2025").',
  },
];

/**
 * An empty amount means no position, even if a source was typed. Once there is an amount, the
 * source becomes mandatory and its length is counted after trimming.
 */
function fxPositionParam(params: ReportParams) {
  const amount = textParam(params, 'ypTutar')?.trim();
  if (!amount) return null;
  // The typed form is needed for grouped text: "-1.000.000,00" fails the plain pattern below and
  // goes through minor units to "-1000000". The pattern allows at most two digits after the point
  // so that "1.000" is left to this parser and not taken for a single lira.
  const typed = tryParseMoneyText(amount, { signed: true });
  // Schedules hold the amount with a point before its kuruş.
  const plain = /^-?\d{1,15}\.\d{1,2}$/.test(amount)
    ? amount
    : typed.ok && typed.minor !== null && fromMinor(typed.minor).toFixed();
  // plain is false or a non-empty text here. An amount of zero gives the text "0", which is
  // truthy, so it is accepted as a position.
  if (!plain) throw new ZvError('DOGRULAMA', 'Net yabancı para pozisyonunu -1.000.000,00 biçiminde yazın.');
  const source = textParam(params, 'ypKaynak')?.trim() ?? '';
  if (source.length < FX_SOURCE_MIN) throw new ZvError('DOGRULAMA', FX_SOURCE_RULE);
  return { amount: plain, source };
}

type Scenario = StressView['scenarios'][number];

const bandText = (band: BandCode | null) => (band ? BAND_CODE_LABELS[band] : EMPTY_VALUE);

/**
 * The metric codes serve both as column keys and as row properties, so the two lists must come
 * from the same SUMMARY_METRICS. The cells show the values after the shock. A metric that the
 * scenario lacks gets the placeholder, and so does the financing need of a scenario that could not
 * be calculated.
 */
const summaryTable = (scenarios: readonly Scenario[]): TableSection => ({
  type: 'table',
  heading: 'Senaryo özeti',
  columns: [
    { key: 'name', label: 'Senaryo', weight: 2 },
    { key: 'status', label: 'Durum' },
    ...SUMMARY_METRICS.map(({ code, label }) => ({ key: code, label, align: 'right' as const })),
    { key: 'shortfall', label: 'Ek finansman ihtiyacı', align: 'right' },
  ],
  rows: scenarios.map(({ name, status, metrics, shortfall }) => ({
    name,
    status: STRESS_STATUS_TEXT[status],
    ...Object.fromEntries(
      SUMMARY_METRICS.map(({ code, unit }) => [
        code,
        metricCell(metrics.find((row) => row.code === code)?.after, unit) ?? EMPTY_VALUE,
      ]),
    ),
    shortfall: status === 'hesaplanamadi' ? EMPTY_VALUE : metricCell(shortfall, 'TL'),
  })),
});

function scenarioSections({ name, basis, metrics, effects, skipped, breaches }: Scenario): ReportSection[] {
  const table = textTable(
    name,
    { Gösterge: 2, Önce: 1.2, Sonra: 1.2, 'Bant (önce)': 1, 'Bant (sonra)': 1 },
    metrics.map(({ label, unit, before, after, bandBefore, bandAfter }) => [
      label,
      metricCell(before, unit),
      metricCell(after, unit),
      bandText(bandBefore),
      bandText(bandAfter),
    ]),
  );
  // The basis, the effects and the reasons for skipped shocks become one running text. Empty parts
  // are filtered out first, so that no double spaces arise.
  const text = [basis, ...effects.map((effect) => effect.text), ...skipped.map(({ reason }) => reason)]
    .filter(Boolean)
    .join(' ');
  // Without metrics the table would be a bare header, so the text stands alone under the
  // scenario's name. Otherwise it becomes the source line of the table, followed by a comment
  // paragraph if thresholds were breached.
  if (!metrics.length) return [{ type: 'paragraph', heading: name, text }];
  return [
    { ...table, source: text },
    ...(breaches.length ? [{ type: 'paragraph', tag: 'yorum', text: breaches.join(' ') } as const] : []),
  ];
}

/**
 * Cells are placed by position, not matched by label: the cells of a driver must come in the order
 * of targets, or values land under the wrong heading. Map.groupBy keeps the order in which drivers
 * first appear. Columns are keyed by label, so two targets with an equal label would share one
 * column.
 */
const breakEvenTable = ({ targets, cells }: StressView['breakEven']) =>
  textTable(
    'Kırılma noktaları',
    { Şok: 1, ...Object.fromEntries(targets.map(({ label }) => [label, 1.5])) },
    [...Map.groupBy(cells, ({ driverLabel }) => driverLabel)].map(([driver, row]) => [
      driver,
      ...row.map(({ text }) => text),
    ]),
  );

/**
 * The view function comes in as a parameter because service.ts, where it lives, imports this
 * function; importing it back would make a cycle.
 */
export function stressReport(
  viewOf: (input: InputOf<typeof analizGelismisStres>, ctx: HandlerContext) => StressView,
): ReportDefinition {
  const rota = '/analiz/stres-testleri';
  // The assessment and build both need this data, so they share one loader wrapped in
  // oncePerRequest instead of each running the stress tests. The position is checked before the
  // run is looked up, so a malformed amount fails early.
  const load = oncePerRequest((params, ctx) => {
    const company = reportSubject(TITLE, params, ctx);
    const fxPosition = fxPositionParam(params);
    const { id: runId } = raporCalistirmasi(ctx.db, company.id, params);
    const notes = ratioNoteSections(ctx.db, runId);
    return { company, fxPosition, notes, view: viewOf({ runId, fxPosition }, readContext(ctx)) };
  });
  registerBelgeOzeti({
    kod: STRES_TESTLERI_REPORT_CODE,
    konu: 'Stres testleri',
    rota,
    calistirmaParam: RUN_PARAM.key,
    dayanak: ['Analiz çalıştırmasının mali tabloları ve varsayılan senaryo seti'],
    // A scenario gives at most one finding, which quotes the last of its breaches: with three
    // breaches the third is shown. The empty array makes flatMap drop scenarios without any.
    ekBulgular: ({ params, ctx }) =>
      load(params, ctx).view.scenarios.flatMap(({ name, breaches }) =>
        breaches.length
          ? maddeOlustur('orta', `${name}: ${breaches.at(-1)}`, { hedef: hedef(rota, { referans: name }) })
          : [],
      ),
  });
  return {
    code: STRES_TESTLERI_REPORT_CODE,
    moduleId: 'analiz',
    gathers: ['banka'],
    title: TITLE,
    permission: 'export',
    description:
      'Dayanaklı varsayılan senaryo setiyle şok öncesi ve sonrası oranlar, sağlık puanı ve nakit, ek finansman ihtiyacı, kırılma noktaları ve senaryo yorumları.',
    params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI, ...FX_PARAMS],
    build(params, ctx) {
      const { company, fxPosition, notes, view } = load(params, ctx);
      // The position appears in the scope, together with its source, only when one was entered; a
      // reader can then tell why a currency shock was or wasn't calculated.
      const position = fxPosition
        ? [
            {
              label: 'Net yabancı para pozisyonu',
              value: `${formatTRY(fxPosition.amount)} (${fxPosition.source})`,
            },
          ]
        : [];
      return screenDocument({
        code: STRES_TESTLERI_REPORT_CODE,
        title: TITLE,
        scope: [...runScope({ company, summary: view.run }), ...position],
        sections: [
          ...notes,
          summaryTable(view.scenarios),
          breakEvenTable(view.breakEven),
          ...view.scenarios.flatMap(scenarioSections),
        ],
        footnotes: [
          view.setBasis,
          ...view.assumptions,
          ...(view.debtServiceNote ? [view.debtServiceNote] : []),
        ],
      });
    },
  };
}

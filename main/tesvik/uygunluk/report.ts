/*
 * Turns the parameters of one investment into a printed preliminary assessment and, separately,
 * into a short executive summary. Both start from the same evaluation step, which reads the input
 * back from the report parameters and judges it with the legal values of the day in the context,
 * so the report and its summary rest on the same rules. The programmes are then put in the order
 * of the result's ranking, and small functions each turn part of the result into a section.
 * Sections that may have nothing to say are returned as lists, which lets the document leave them
 * out by spreading an empty one.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams } from '#shared/rapor/params.ts';
import { incentiveDatasets } from '#shared/tesvik/veri/datasets.ts';
import { ELIGIBILITY_REPORT_PARAMS } from '#shared/tesvik/veri/eligibility-report.ts';
import { INVESTMENT_KIND_LABELS } from '#shared/tesvik/veri/investment-kinds.ts';
import { TESVIK_ELIGIBILITY_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import type { IncentiveParameter } from '#shared/tesvik/yatirim/parameters.ts';
import {
  ELIGIBILITY_OUTCOME_LABELS,
  type EligibilityResult,
  evaluateEligibility,
  type ProgramResult,
} from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';
import {
  type EligibilityInput,
  eligibilityInputFromReportParams,
  toEngineInput,
} from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { resolveTesvikParameters } from '../yatirim/parameters.ts';

const TITLE = 'Teşvik uygunluk ön değerlendirmesi';

/**
 * Needs only the database and the clock, so the report and the summary provider can both call it.
 * The input is returned beside the result because the report also prints what was entered, such as
 * the amount and the kind of investment.
 */
function evaluate(params: ReportParams, { db, now }: Pick<ReportBuildContext, 'db' | 'now'>) {
  const input = eligibilityInputFromReportParams(params);
  const parameters = resolveTesvikParameters(db, localDateIso(now));
  return { input, result: evaluateEligibility(toEngineInput(input), parameters) };
}

/** The programmes, the best first. */
const ranked = ({ programs, ranking }: EligibilityResult): ProgramResult[] =>
  ranking.flatMap((program) => programs.find((result) => result.program === program) ?? []);

/**
 * The place joins whichever of province and district is present, "Konya / Çumra" or just "Konya",
 * and falls back to the empty mark when both are missing. The closing "as const satisfies" keeps
 * the literal types while still checking the shape against ReportSection.
 */
const investmentSection = (input: EligibilityInput, { region, minimumInvestment }: EligibilityResult) =>
  ({
    type: 'keyValue',
    heading: 'Yatırım',
    items: [
      { label: 'Yer', value: [input.province, input.district].filter(Boolean).join(' / ') || EMPTY_VALUE },
      { label: 'Bölge', value: region ? `${region}. bölge` : 'Belirlenemedi' },
      { label: 'Sabit yatırım tutarı', type: 'para', value: input.investmentMinor },
      { label: 'Asgari sabit yatırım', type: 'para', value: figureCell(minimumInvestment.required) },
      { label: 'Yatırım cinsi', value: INVESTMENT_KIND_LABELS[input.investmentKind] },
      { label: 'NACE kodu', value: input.naceCode ?? EMPTY_VALUE },
    ],
  }) as const satisfies ReportSection;

/**
 * Expects the programmes already ranked and keeps their order, so the first row is the best one.
 */
const programSection = (results: readonly ProgramResult[]): ReportSection => ({
  type: 'table',
  heading: 'Programlar',
  columns: [
    { key: 'name', label: 'Program', weight: 2.6 },
    { key: 'outcome', label: 'Ön değerlendirme', weight: 1.5 },
    { key: 'rate', label: 'Katkı oranı', type: 'yuzde' },
    { key: 'contribution', label: 'Yatırıma katkı', type: 'para', weight: 1.5 },
    { key: 'reduction', label: 'Vergi indirimi', weight: 1.3 },
  ],
  rows: results.map((result) => ({
    name: result.name,
    outcome: ELIGIBILITY_OUTCOME_LABELS[result.outcome],
    rate: figureCell(result.contributionRate),
    contribution: figureCell(result.contribution),
    reduction: result.taxReductionAllowed ? 'Uygulanır' : 'Uygulanmaz',
  })),
});

/**
 * The reason that blocks the tax reduction is appended to the programme's own reasons;
 * filter(Boolean) drops it when there is none, which avoids a stray space at the end of the cell.
 */
const reasonSection = (results: readonly ProgramResult[]): ReportSection => ({
  type: 'table',
  heading: 'Gerekçeler ve destekler',
  columns: [
    { key: 'name', label: 'Program', weight: 1.4 },
    { key: 'reason', label: 'Gerekçe', weight: 3 },
    { key: 'supports', label: 'Destekler', weight: 2.4 },
  ],
  rows: results.map(({ name, reasons, taxReductionBlock, supports }) => ({
    name,
    reason: [...reasons, taxReductionBlock].filter(Boolean).join(' '),
    supports: supports.join('; '),
  })),
});

/** What the contribution is worth today, for those who entered what that takes. */
function worthSection(results: readonly ProgramResult[]): ReportSection[] {
  // A programme takes part only if it has a present value. An evaluation without a taxable base
  // gives none, so the section disappears for it.
  const known = results.filter(({ presentValue }) => presentValue);
  if (!known.length) return [];
  // The && in the cells passes an absent figure on as it is instead of handing it to figureCell.
  // The warnings about the period of use follow the table, each led by its programme's name since
  // several programmes share one box.
  return [
    {
      type: 'table',
      heading: 'Katkının kullanımı ve bugünkü değeri',
      columns: [
        { key: 'name', label: 'Program', weight: 2.4 },
        { key: 'saving', label: 'Yıllık vergi tasarrufu', type: 'para', weight: 1.4 },
        { key: 'years', label: 'Dönem', type: 'tamsayi' },
        { key: 'nominal', label: 'Toplam kullanım', type: 'para', weight: 1.4 },
        { key: 'worth', label: 'Bugünkü değer', type: 'para', weight: 1.4 },
      ],
      rows: known.map(({ name, usage, usageYears, nominalSaving, presentValue }) => ({
        name,
        saving: usage && figureCell(usage.annualSaving),
        years: usageYears && figureCell(usageYears),
        nominal: nominalSaving && figureCell(nominalSaving),
        worth: presentValue && figureCell(presentValue),
      })),
    },
    ...warning(
      'Kullanım süresi',
      known.flatMap(({ name, usage }) => (usage?.warning ? `${name}: ${usage.warning}` : [])),
    ),
  ];
}

/**
 * Returns a list rather than a section, so callers can spread it: no messages means no box, never
 * an empty one.
 */
const warning = (title: string, messages: readonly string[]): ReportSection[] =>
  messages.length ? [{ type: 'warning', level: 'uyari', title, messages }] : [];

/**
 * Shows the legal values this evaluation used. Any status other than ONAYLI is printed as
 * "Doğrulanmalı", so a newly added status would also appear as still to be verified until it gets
 * its own label.
 */
const parameterSection = (parameters: readonly IncentiveParameter[]): ReportSection => ({
  type: 'table',
  heading: 'Kullanılan yasal parametreler',
  columns: [
    { key: 'name', label: 'Parametre', weight: 3 },
    { key: 'value', label: 'Değer', align: 'right' },
    { key: 'from', label: 'Yürürlük', type: 'tarih' },
    { key: 'basis', label: 'Dayanak', weight: 3 },
    { key: 'state', label: 'Durum', weight: 1.2 },
  ],
  rows: parameters.map(({ code, name, value, validFrom, basis, status }) => ({
    name,
    value: usedParameterText({ code, value: value.toString() }),
    from: validFrom,
    basis,
    state: status === 'ONAYLI' ? 'Onaylı' : 'Doğrulanmalı',
  })),
});

/**
 * Puts the sections in reading order: the caveat first, then the investment, the warnings, the
 * programmes with their reasons and worth, and last the sources and parameters. The disclaimer is
 * used twice, as the opening notice and as the document's own field.
 */
function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const { input, result } = evaluate(params, ctx);
  // The ranking decides both order and membership: a programme it doesn't name is left out of the
  // tables, and a name without a matching result is skipped rather than leaving a gap.
  const results = ranked(result);
  // The earthquake note may be absent. It is therefore wrapped in a list before it joins the
  // derivation notes, so that no empty row appears.
  const { commonWarnings, spendingWarnings, derivationNotes, earthquakeNote, notes, disclaimer } = result;
  return {
    code: TESVIK_ELIGIBILITY_REPORT_CODE,
    title: TITLE,
    scope: [{ label: 'Değerlendirme tarihi', value: formatDate(result.asOf) }],
    sections: [
      { type: 'warning', level: 'bilgi', title: 'Ön değerlendirme', messages: [disclaimer] },
      investmentSection(input, result),
      ...warning('Dikkat edilecekler', [...commonWarnings, ...spendingWarnings]),
      programSection(results),
      reasonSection(results),
      ...worthSection(results),
      {
        type: 'table',
        heading: 'Bilgilerin kaynağı',
        columns: [{ key: 'note', label: 'Açıklama' }],
        rows: [...derivationNotes, ...(earthquakeNote ? [earthquakeNote] : [])].map((note) => ({ note })),
      },
      parameterSection(result.parameters),
    ],
    footnotes: [
      ...notes,
      ...incentiveDatasets()
        .metas()
        .map(({ title, basis }) => `${title}: ${basis}`),
    ],
    disclaimer,
  };
}

/**
 * The company is optional here, unlike the investment amount, which the report can't do without.
 * The fields of the investment come from the shared ELIGIBILITY_REPORT_PARAMS, the same module
 * that turns an input into report parameters.
 */
export const eligibilityReport: ReportDefinition = {
  code: TESVIK_ELIGIBILITY_REPORT_CODE,
  moduleId: 'tesvik',
  title: TITLE,
  description:
    'Yatırım bilgilerinden 9903 kapsamındaki beş programı sınar; katkı tutarlarını, gerekçeleri, kullanılan yasal parametreleri ve dayanakları yazar. Bu bir ön değerlendirmedir.',
  permission: 'export',
  params: [
    { ...COMPANY_PARAM, required: false, hint: 'Rapor bu şirketin adını taşır.' },
    ...ELIGIBILITY_REPORT_PARAMS,
  ],
  build,
};

/**
 * Evaluates again from the parameters instead of reading the built document, so the summary
 * doesn't depend on the report having been built first.
 */
export const eligibilityEvaluation: SummaryProvider = ({ params, ctx }) => {
  const { result } = evaluate(params, ctx);
  // With an empty ranking best is undefined; the added sentence of the verdict is then left out
  // and the findings consist of warnings alone.
  const [best] = ranked(result);
  // Only the best programme's missing conditions are taken up; those of lower-ranked programmes
  // would bury the steps that count.
  const open = [...result.commonWarnings, ...result.spendingWarnings, ...(best?.missingConditions ?? [])];
  return buildExecutiveSummary({
    kod: TESVIK_ELIGIBILITY_REPORT_CODE,
    konu: 'Teşvik uygunluğu',
    yargiEk:
      best &&
      `En yakın program: ${best.name} (${ELIGIBILITY_OUTCOME_LABELS[best.outcome].toLocaleLowerCase('tr')}).`,
    bulgular: [...new Set(open)].map((metin) => ({ oncelik: 'orta', metin })),
    dayanak: ['9903 sayılı Karar ve Parametreler defteri'],
    kapsam: `${formatDate(result.asOf)} tarihli ön değerlendirme`,
  });
};

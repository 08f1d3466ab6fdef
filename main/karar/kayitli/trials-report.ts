/*
 * Builds the printable list of saved trials, one table row per trial with a summary of its inputs
 * and its main figure. The shared list scope settles companies and archive filter, the store
 * returns the rows, and rowOf turns each into cells. Inputs and results are read leniently, so a
 * member that is missing or of the wrong type affects its own cell and not the whole report. The
 * result passes through trialResultOf, as it does for the saved trials on screen.
 */
import { z } from 'zod';
import { DECISION_TOOL_LABELS, DECISION_TOOLS, type DecisionTool } from '#shared/contracts/karar/trials.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { DECISION_TRIALS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument, WarningSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { formatInteger, formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { type DecisionTrialRow, listDecisionTrials } from '../../db/stores/karar/decision-trials.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { listParams, listScope, statusText } from './list-report.ts';
import { trialResultOf } from './settled.ts';
import { stored } from './stored.ts';

const TITLE = 'Karar denemeleri listesi';

/**
 * The parameters are built when the module loads, whereas build, a hoisted function, runs per
 * report.
 */
export const decisionTrialsReport: ReportDefinition = {
  code: DECISION_TRIALS_REPORT_CODE,
  moduleId: 'karar',
  title: TITLE,
  description: 'Kayıtlı kredi, erken kapama, satış finansmanı ve yatırım denemeleri, ana sonuçlarıyla.',
  permission: 'export',
  params: listParams(DECISION_TOOL_LABELS),
  build,
};

/**
 * Names for each tool the result member shown as its main figure. The Record type makes the
 * compiler demand an entry when a tool is added.
 */
const HEADLINES: Readonly<Record<DecisionTool, { label: string; member: string }>> = {
  kredi_denemesi: { label: 'Toplam maliyet', member: 'cost' },
  erken_kapama: { label: 'Nominal fark (kalan − kapama)', member: 'difference' },
  satis_finansman: { label: 'Kalan kazanç', member: 'remainingProfit' },
  yatirim: { label: 'Net bugünkü değer', member: 'npv' },
};

/** Read member by member: an imported trial holds only some. */
const members = z.record(z.string(), z.unknown());
/**
 * Text that doesn't hold an object gives an empty one, so readers must expect any member to be
 * undefined.
 */
const membersOf = (json: string) => stored(members, json) ?? {};

/**
 * Sums up the inputs in one line per tool. Each helper checks the type first and hands undefined
 * to the formatter when the check fails; an amount of 12.5 minor units, for instance, is no
 * integer and counts as missing.
 */
function summaryOf(tool: DecisionTool, inputs: Record<string, unknown>, currency: string): string {
  const money = (name: string) => formatMoneyMinor(z.int().safeParse(inputs[name]).data, currency);
  const count = (value: unknown) => formatInteger(z.int().safeParse(value).data);
  const rate = (name: string) => formatPercent(z.string().safeParse(inputs[name]).data, 2);
  switch (tool) {
    case 'kredi_denemesi':
      return `Tutar ${money('amountMinor')} · vade ${count(inputs.termMonths)} ay · yıllık faiz ${rate('annualRate')}`;
    case 'erken_kapama':
      return `Kapama teklifi ${money('quoteMinor')} · masraf ${money('feeMinor')}`;
    case 'satis_finansman':
      return `Satış ${money('saleAmountMinor')} · maliyet ${money('costMinor')} · ${count(inputs.days)} gün · yıllık faiz ${rate('annualRate')}`;
    case 'yatirim':
      // The number of periods is the length of the flow list: five flows give 5. If the member is
      // no array the expression is false, which fails the integer check in count and is treated as
      // missing.
      return `${count(Array.isArray(inputs.flowsMinor) && inputs.flowsMinor.length)} dönemlik nakit akışı · iskonto oranı ${rate('discountRate')}`;
  }
}

/**
 * Makes the cells of one trial, except the company name, which build adds because looking it up
 * also checks access.
 */
function rowOf({ db, now }: Pick<ReportBuildContext, 'db' | 'now'>, row: DecisionTrialRow) {
  const { tool, title, status, createdAt, inputsJson } = row;
  const inputs = membersOf(inputsJson);
  // The stored result is untyped, so anything but an object becomes an empty one and the figure
  // below is then missing.
  const result = members.safeParse(trialResultOf(db, row, localDateIso(now))).data ?? {};
  // The result's currency goes before that of the inputs, and lira is the last resort. The inputs
  // are consulted only when the result's member is null or undefined.
  const currency = z.string().safeParse(result.currency ?? inputs.currency).data ?? 'TRY';
  // A figure that doesn't fit the schema prints as an empty cell with status 'eksik', so it can't
  // be mistaken for zero.
  const figure = figureDtoSchema.safeParse(result[HEADLINES[tool].member]).data;
  return {
    date: localDateIso(new Date(createdAt)),
    tool: DECISION_TOOL_LABELS[tool],
    title,
    summary: summaryOf(tool, inputs, currency),
    headline: HEADLINES[tool].label,
    result: figure ? figureCell(figure, currency) : ({ value: null, status: 'eksik' } as const),
    status: statusText(status),
  };
}

/**
 * Stands above the table when there are no rows; the table itself is still printed, with its
 * headings.
 */
const NO_TRIAL: WarningSection = {
  type: 'warning',
  level: 'bilgi',
  messages: ['Seçilen kapsamda kayıtlı karar denemesi bulunmuyor.'],
};

function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const { companyId, filter, archiveLine, nameOf } = listScope(params, ctx);
  // Looking the value up in the known tools also narrows its type. A missing or unknown value
  // gives undefined, which the scope line shows as all tools.
  const tool = DECISION_TOOLS.find((one) => one === params.arac);
  // nameOf runs for every row, so each trial's company goes through the access check even when no
  // company was chosen.
  const rows = listDecisionTrials(ctx.db, { ...filter, tool }).map((trial) => ({
    ...rowOf(ctx, trial),
    company: nameOf(trial.companyId),
  }));
  // The scope says all companies when there is no id list, or when the user reaches all and chose
  // none. Otherwise it gives a count, so one chosen company reads "1 şirket".
  return {
    code: DECISION_TRIALS_REPORT_CODE,
    title: TITLE,
    orientation: 'yatay',
    scope: [
      {
        label: 'Şirketler',
        value:
          !filter.companyIds || (ctx.scope.all && !companyId)
            ? 'Tüm şirketler'
            : `${filter.companyIds.length} şirket`,
      },
      { label: 'Araç', value: tool ? DECISION_TOOL_LABELS[tool] : 'Tüm araçlar' },
      archiveLine,
    ],
    sections: [
      {
        type: 'paragraph',
        text: 'Bu listedeki denemeler karar destek amaçlıdır; gerçek bir kredi, ödeme veya limit oluşturmaz. Sonuçlar kayıt anındaki girdilerle hesaplanmış tahminlerdir.',
      },
      ...(rows.length ? [] : [NO_TRIAL]),
      {
        type: 'table',
        heading: 'Kayıtlı denemeler',
        sheetName: 'Denemeler',
        landscape: true,
        source:
          'Mevzuat > Hesaplayıcılar > Kredi Denemesi, Erken Kapama ve Satış Finansman Maliyeti ekranlarındaki kayıtlı denemeler',
        columns: [
          { key: 'date', label: 'Kayıt tarihi', type: 'tarih', weight: 0.9 },
          { key: 'company', label: 'Şirket', weight: 1.6 },
          { key: 'tool', label: 'Araç', weight: 1.3 },
          { key: 'title', label: 'Ad', weight: 1.6 },
          { key: 'summary', label: 'Girdi özeti', weight: 3 },
          { key: 'headline', label: 'Sonuç adı', weight: 1.4 },
          { key: 'result', label: 'Sonuç', type: 'para', weight: 1.4 },
          { key: 'status', label: 'Durum', weight: 0.8 },
        ],
        rows,
      },
    ],
  };
}

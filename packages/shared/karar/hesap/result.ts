// A calculator's result as it crosses to the window and is stored.

import { z } from 'zod';
import { nullableText } from '../../contracts/fields.ts';
import { formatParameterValue } from '../../parametre/format-value.ts';
import { askedParameterSchema } from '../../parametre/uses.ts';
import {
  BILGI_BEKLENIYOR,
  formatDays,
  formatInteger,
  formatMoney,
  formatNumber,
  formatPercent,
  formatRatio,
} from '../../text/display.ts';
import { journalEntryProposalSchema } from '../../vergi/yevmiye/proposal.ts';
import { type FigureDto, figureDtoSchema, type SourceRefDto } from '../../wire/figure-dto.ts';
import { parseJson } from '../../wire/parse-json.ts';
import { creditTrialInputSchema } from '../deneme/inputs.ts';
import { SURCHARGE_MINIMUM_CODE } from '../faiz/legal-rate-types.ts';
import { HESAP_KINDS } from './kinds.ts';

/**
 * FIGURE_DECIMALS and WRITERS are records over these names, so a format added here does not
 * compile until it has both a number of places and a writer.
 */
export const figureFormatSchema = z.enum(['money', 'percent', 'number', 'integer', 'ratio', 'days']);
export type FigureFormat = z.output<typeof figureFormatSchema>;

const texts = z.array(z.string());
const named = z.object({ key: z.string(), label: z.string() });
/**
 * A table row or chart point, keyed by the `key` of its column or series. Cells are plain JSON
 * values: a decimal object has to be turned into a string or number first, or the parse fails.
 */
const cells = z.record(z.string(), z.union([z.string(), z.number(), z.null()]));
export type HesapRow = z.output<typeof cells>;

const columnSchema = named.extend({
  type: z.enum(['para', 'yuzde', 'sayi', 'oran', 'tamsayi', 'tarih', 'gun', 'metin']),
});
export type HesapColumn = z.output<typeof columnSchema>;

export const hesapFigureSchema = named.extend({
  figure: figureDtoSchema,
  format: figureFormatSchema,
  currency: nullableText,
  hint: nullableText,
});
export type HesapFigure = z.output<typeof hesapFigureSchema>;

const tableSchema = z.object({
  key: z.string(),
  title: z.string(),
  columns: z.array(columnSchema),
  rows: z.array(cells),
  totals: cells.nullable(),
  note: nullableText,
  currency: nullableText,
});
export type HesapTable = z.output<typeof tableSchema>;

const chartSchema = z.object({
  key: z.string(),
  title: z.string(),
  type: z.literal('line'),
  xKey: z.string(),
  valueFormat: z.enum(['money', 'number']),
  series: z.array(named),
  data: z.array(cells),
  currency: nullableText,
});
export type HesapChart = z.output<typeof chartSchema>;

/**
 * What was asked of the parameter book, plus the name and the id of the entry. `parameterId` may
 * be null, so a parameter with no entry can still be listed.
 */
const parameterUseSchema = askedParameterSchema.extend({ name: z.string(), parameterId: nullableText });
export type HesapParameterUse = z.output<typeof parameterUseSchema>;

export const PARAMETER_STATUS_TEXTS: Readonly<Record<HesapParameterUse['status'], string>> = {
  onayli: 'Onaylı',
  dogrulanmali: 'Doğrulanmalı',
  yok: 'Defterde yok',
};

/**
 * Filled by `creditTrialPrefill`, which sets either `input` or `reason` and leaves the other null.
 * `collateralRequirement` is omitted from the trial's own input, so the loan calculator does not
 * have to supply it.
 */
const prefillSchema = z.object({
  compatible: z.boolean(),
  reason: nullableText,
  input: creditTrialInputSchema.omit({ collateralRequirement: true }).nullable(),
});
export type CreditTrialPrefill = z.output<typeof prefillSchema>;

/**
 * Stored results are parsed with this same schema. `journal` is optional, so a stored result
 * without it still reads; a new required field would make `storedHesapSonuc` return null for each
 * result saved without that field.
 */
export const hesapSonucSchema = z.object({
  kind: z.enum(HESAP_KINDS),
  asOf: z.string(),
  errors: texts,
  headlineKey: nullableText,
  figures: z.array(hesapFigureSchema),
  tables: z.array(tableSchema),
  charts: z.array(chartSchema),
  steps: texts,
  notes: texts,
  warnings: texts,
  inputs: z.array(z.object({ label: z.string(), value: z.string() })),
  parameters: z.array(parameterUseSchema),
  missingParameters: texts,
  unverified: z.boolean(),
  extra: z.object({ creditTrial: prefillSchema }).nullable(),
  disclaimer: z.string(),
  engineVersion: z.string(),
  journal: z.array(journalEntryProposalSchema).optional(),
});
export type HesapSonuc = z.output<typeof hesapSonucSchema>;

/** None when what was stored no longer fits. */
export const storedHesapSonuc = (json: string): HesapSonuc | null =>
  hesapSonucSchema.safeParse(parseJson(json)).data ?? null;

/**
 * A null `headlineKey`, or one that matches no figure, falls back to the first figure. The answer
 * is undefined only when there are no figures at all.
 */
export const headlineOf = ({ figures, headlineKey }: HesapSonuc): HesapFigure | undefined =>
  figures.find(({ key }) => key === headlineKey) ?? figures[0];

/**
 * Lists each source once, in the order in which the figures first cite it, because `Map.groupBy`
 * keeps its groups in order of first appearance.
 */
export function collectSources({ figures }: HesapSonuc): SourceRefDto[] {
  // Kind and id together make the identity, since the same id under two kinds must stay two
  // sources.
  const byIdentity = Map.groupBy(
    figures.flatMap(({ figure }) => figure.sources),
    ({ kind, id }) => `${kind}:${id}`,
  );
  // The first citation stands for its group. Its `amount` is dropped because figures may cite one
  // source with different amounts, and the amount of one would be wrong for the others.
  return [...byIdentity.values()].flatMap((same) =>
    same.slice(0, 1).map(({ amount: _, ...source }) => source),
  );
}

/** The places with which a format is shown; money has its own. */
export const FIGURE_DECIMALS: Readonly<Record<FigureFormat, number>> = {
  money: 2,
  percent: 2,
  number: 4,
  integer: 0,
  ratio: 2,
  days: 0,
};

/**
 * Every writer is called with the value and the currency, though only money needs the second.
 * `formatInteger` and `formatDays` are passed bare and so receive the currency too; a second
 * parameter added to either would pick it up.
 */
const WRITERS: Readonly<Record<FigureFormat, (value: string, currency: string) => string>> = {
  money: (value, currency) => formatMoney(value, currency),
  percent: (value) => formatPercent(value, FIGURE_DECIMALS.percent),
  // The 4 is the same as `FIGURE_DECIMALS.number`; the two have to change together.
  number: (value) => formatNumber(value, 4),
  integer: formatInteger,
  ratio: (value) => formatRatio(value),
  days: formatDays,
};

/**
 * Marks the certainty of a figure in its text: an estimate gets a leading `~`, a partial figure a
 * trailing `*`. A status is a single value, so the two marks never appear together.
 */
export function figureText(
  { value, status }: Pick<FigureDto, 'value' | 'status'>,
  format: FigureFormat,
  currency: string | null,
): string {
  // A figure with status `eksik` shows the waiting text even if it carries a value. The check also
  // narrows `value` to a string, which the writers require.
  if (value === null || status === 'eksik') return BILGI_BEKLENIYOR;
  return `${status === 'tahmini' ? '~' : ''}${WRITERS[format](value, currency ?? 'TRY')}${status === 'kismi' ? '*' : ''}`;
}

/**
 * The closing text serves two cases: a null result, as `storedHesapSonuc` gives for unreadable
 * JSON, and a result without figures.
 */
export function summaryOf(result: HesapSonuc | null): string {
  const headline = result && headlineOf(result);
  return headline
    ? `${headline.label}: ${figureText(headline.figure, headline.format, headline.currency)}`
    : 'Sonuç okunamadı';
}

/**
 * Partial on purpose of its type: a column type not listed here gives undefined, which the reader
 * has to handle.
 */
export const COLUMN_DECIMALS: Readonly<Partial<Record<HesapColumn['type'], number>>> = {
  yuzde: 2,
  sayi: 2,
  oran: 6,
};

/** All but one of the parameters that the calculators read are rates. */
export const parameterValueText = ({ code }: Pick<HesapParameterUse, 'code'>, value: string): string =>
  formatParameterValue(code === SURCHARGE_MINIMUM_CODE ? 'tutar' : 'oran', value);

export const UNVERIFIED_NOTE =
  'Kullanılan yasal oranlardan en az biri onaylanmamış; sonucu Parametreler defterinden doğrulayın.';

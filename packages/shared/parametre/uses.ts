// What a result tells of the legal values behind it.
import { z } from 'zod';
import { formatNumber } from '../text/display.ts';
import { compareText } from '../text/folding.ts';
import { PARAMETER_STATE_KINDS, type ParameterVersion } from './versions.ts';

export const parameterUseSchema = z.object({
  code: z.string(),
  name: z.string().nullable(),
  value: z.string(),
  validFrom: z.string(),
  validTo: z.string().nullable(),
  basis: z.string(),
  status: z.enum(['ONAYLI', 'DOGRULANMALI']),
  officialSource: z.string().nullable(),
});
export type ParameterUse = z.output<typeof parameterUseSchema>;

const { code, value, validFrom, validTo, basis } = parameterUseSchema.shape;
export const ASKED_PARAMETER_STATES = ['onayli', 'dogrulanmali', 'yok'] as const;

/** What a view tells of a legal value that it asked for, found or not. */
export const askedParameterSchema = z.object({
  code,
  value: value.nullable(),
  validFrom: validFrom.nullable(),
  validTo,
  basis: basis.nullable(),
  status: z.enum(ASKED_PARAMETER_STATES),
});
export type AskedParameter = z.output<typeof askedParameterSchema>;

export const isUnverified = ({ status, state }: Pick<ParameterVersion, 'status' | 'state'>): boolean =>
  status === 'DOGRULANMALI' || state === 'dogrulanmali';

export const askedOf = (code: string, version: ParameterVersion | null): AskedParameter => ({
  code,
  value: version?.value ?? null,
  validFrom: version?.validFrom ?? null,
  validTo: version?.validTo ?? null,
  basis: version?.basis || null,
  status: version ? (isUnverified(version) ? 'dogrulanmali' : 'onayli') : 'yok',
});

/** As results store what they asked for. */
export const parameterRefSchema = askedParameterSchema.omit({ validTo: true }).extend({
  status: z.enum(['ONAYLI', 'DOGRULANMALI', 'PASIF', 'YOK']),
  state: z.enum(PARAMETER_STATE_KINDS).optional(),
  packageVersion: z.string().optional(),
});

/** On `asOf` the code had no usable version, or none that holds a number. */
export const missingParameterSchema = z.object({ code: z.string(), asOf: z.string() });
export type MissingParameter = z.output<typeof missingParameterSchema>;

export const parameterUseSummarySchema = z.object({
  parameters: z.array(parameterUseSchema),
  missingParameters: z.array(missingParameterSchema),
  /** At least one used version is not approved. */
  unverified: z.boolean(),
});
export type ParameterUseSummary = z.output<typeof parameterUseSummarySchema>;

export const useOf = (version: ParameterVersion): ParameterUse => ({
  code: version.code,
  name: version.name ?? null,
  value: version.value,
  validFrom: version.validFrom,
  validTo: version.validTo ?? null,
  basis: version.basis,
  status: version.status === 'ONAYLI' ? 'ONAYLI' : 'DOGRULANMALI',
  officialSource: version.officialSource ?? null,
});

/** Each code and date once, the last one given, by code and then by date. */
function distinctSorted<T extends { code: string }>(items: Iterable<T>, dateOf: (item: T) => string): T[] {
  const distinct = new Map([...items].map((item) => [`${item.code} ${dateOf(item)}`, item]));
  return [...distinct.values()].sort(
    (a, b) => compareText(a.code, b.code) || dateOf(a).localeCompare(dateOf(b)),
  );
}

export const sortedUses = (uses: Iterable<ParameterUse>): ParameterUse[] =>
  distinctSorted(uses, ({ validFrom }) => validFrom);

export const sortedMissing = (missing: Iterable<MissingParameter>): MissingParameter[] =>
  distinctSorted(missing, ({ asOf }) => asOf);

/** The parameter part of a result that is made of several calculations. */
export const mergeSummaries = (...summaries: readonly ParameterUseSummary[]): ParameterUseSummary => ({
  parameters: sortedUses(summaries.flatMap(({ parameters }) => parameters)),
  missingParameters: sortedMissing(summaries.flatMap(({ missingParameters }) => missingParameters)),
  unverified: summaries.some(({ unverified }) => unverified),
});

/** Steps, as in "3|1;6|0.75": what holds up to each limit. */
const STEPS_PATTERN = /^\d+(\.\d+)?\|\d+(\.\d+)?(;\d+(\.\d+)?\|\d+(\.\d+)?)+$/;

/** A row of the vehicle tax: its upper limits, then the amounts by age. */
const TARIFF_ROW_PATTERN = /^(?:-|\d+)(?:\|(?<worth>-|\d+))?\|(?<amounts>\d+(?:\.\d+)?(?:;\d+(?:\.\d+)?)+)$/;

/** The rows of the vehicle tax up to each motor power, as in "70:1-3;-:4-5". */
const POWER_PATTERN = /^(?:(?:\d+(?:\.\d+)?|-):\d+-\d+(?:;|$))+$/;

/** The least and the most of a penalty. */
const RANGE_PATTERN = /^\d+(?:\.\d+)?\|\d+(?:\.\d+)?$/;

function powerText(band: string): string {
  const [power = '', first, last] = band.split(/[:-](?=\d+(?:-|$))/);
  const limit = power === '-' ? 'üstü' : `en çok ${usedValueText(power)} kW`;
  return `${limit}: ${first === last ? first : `${first}–${last}`}. satır`;
}

/** A value whose type isn't known: numbers read in Turkish with all their digits, anything else as it is. */
export function usedValueText(value: string): string {
  if (STEPS_PATTERN.test(value))
    return value
      .split(';')
      .map((step) => step.split('|').map(usedValueText).join(' → '))
      .join('; ');
  if (POWER_PATTERN.test(value)) return value.split(';').map(powerText).join('; ');
  if (RANGE_PATTERN.test(value)) return value.split('|').map(usedValueText).join(' – ');
  const { worth, amounts } = TARIFF_ROW_PATTERN.exec(value)?.groups ?? {};
  if (amounts) {
    const limit = worth && worth !== '-' ? `taşıt değeri en çok ${usedValueText(worth)}: ` : '';
    return limit + amounts.split(';').map(usedValueText).join(' · ');
  }
  const [, number, decimals = ''] = /^(-?\d+(?:\.(\d+))?)$/.exec(value) ?? [];
  return number ? formatNumber(number, decimals.length) : value;
}

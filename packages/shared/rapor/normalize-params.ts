import { currencySchema, idSchema, monthSchema } from '../contracts/fields.ts';
import { isIsoDate, localDateIso } from '../dates/iso-date.ts';
import { type FieldIssue, fieldErrors } from '../errors/field-issues.ts';
import type { ReportParamSpec, ReportParams, ReportParamType, ReportParamValue } from './params.ts';
import { isRelativeDate, resolveRelativeDate } from './relative-dates.ts';

/** A report's parameters as a caller sends them. */
export type RawReportParams = Readonly<Record<string, unknown>>;

const LONGEST_TEXT = 200;
const NO_RECORD = 'geçerli bir kayıt olmalıdır.';

/** Follows the parameter's label. */
const REFUSALS: Readonly<Record<ReportParamType, string>> = {
  sirket: NO_RECORD,
  donem: NO_RECORD,
  banka: NO_RECORD,
  paraBirimi: 'üç harfli para kodu olmalıdır (TRY, USD, EUR).',
  tarih: 'geçerli bir tarih olmalıdır.',
  ay: 'geçerli bir ay olmalıdır.',
  metin: `en fazla ${LONGEST_TEXT} karakterlik bir metin olmalıdır.`,
  secim: 'için listedeki seçeneklerden biri seçilmelidir.',
  evetHayir: 'evet veya hayır olmalıdır.',
};

/** What stands for a text that is no date; none refuses it. */
type TokenReader = (text: string) => string | null;

/** The value to keep; none for one that is wrong. */
function accepted({ type, options }: ReportParamSpec, value: unknown, token: TokenReader): ReportParamValue {
  if (type === 'evetHayir') return typeof value === 'boolean' ? value : null;
  if (typeof value !== 'string') return null;
  switch (type) {
    case 'sirket':
    case 'donem':
    case 'banka':
      return idSchema.safeParse(value).data ?? null;
    case 'paraBirimi':
      return currencySchema.safeParse(value).data ?? null;
    case 'tarih':
      return isIsoDate(value) ? value : token(value);
    case 'ay':
      return monthSchema.safeParse(value).data ?? null;
    case 'metin':
      return value.length <= LONGEST_TEXT ? value : null;
    case 'secim':
      return !options || options.some((option) => option.value === value) ? value : null;
  }
}

function checked(specs: readonly ReportParamSpec[], raw: RawReportParams, token: TokenReader): ReportParams {
  const issues: FieldIssue[] = Object.keys(raw)
    .filter((key) => !specs.some((spec) => spec.key === key))
    .map((key) => ({ path: key, message: `"${key}" bu raporun parametresi değil.` }));
  const params: Record<string, ReportParamValue> = {};
  for (const spec of specs) {
    const { key, label, type, required, defaultValue = null } = spec;
    const sent = (raw[key] === '' ? null : raw[key]) ?? defaultValue;
    params[key] = accepted(spec, sent, token);
    if (params[key] !== null) continue;
    if (sent !== null) issues.push({ path: key, message: `${label} ${REFUSALS[type]}` });
    else if (required) issues.push({ path: key, message: `${label} seçilmelidir.` });
  }
  if (issues.length) throw fieldErrors(issues);
  return params;
}

/** The parameters from which a report is built now; all that are wrong are refused together. */
export function normalizeReportParams(
  specs: readonly ReportParamSpec[],
  raw: RawReportParams,
  { allowRelativeDates = false, today }: { allowRelativeDates?: boolean; today: Date },
): ReportParams {
  const params = checked(specs, raw, (text) =>
    allowRelativeDates ? resolveRelativeDate(text, today) : null,
  );
  if (!allowRelativeDates) return params;
  // No month means the present one: that of the day on which the run was due, however late it comes.
  const month = localDateIso(today).slice(0, 'yyyy-mm'.length);
  const open = specs.filter(({ key, type }) => type === 'ay' && params[key] === null);
  return { ...params, ...Object.fromEntries(open.map(({ key }) => [key, month])) };
}

/** The parameters to store for later runs: a relative date stays relative, also one that is a default. */
export const validateReportParams = (specs: readonly ReportParamSpec[], raw: RawReportParams): ReportParams =>
  checked(specs, raw, (text) => (isRelativeDate(text) ? text : null));

import type { ReportParamSpec, ReportParams, ReportParamValue } from '#shared/rapor/params.ts';
import { resolveRelativeDate } from '#shared/rapor/relative-dates.ts';

function startValue(
  { type, defaultValue }: ReportParamSpec,
  companyId: string | null,
  periodId: string | null,
): ReportParamValue {
  if (type === 'sirket') return companyId;
  if (type === 'donem') return periodId;
  if (type === 'evetHayir') return defaultValue === true;
  return typeof defaultValue === 'string' ? defaultValue : null;
}

/** For a report that is produced now: the company and period of the top bar. */
export const initialValues = (
  specs: readonly ReportParamSpec[],
  companyId: string | null,
  periodId: string | null,
): ReportParams => Object.fromEntries(specs.map((spec) => [spec.key, startValue(spec, companyId, periodId)]));

/** "bitis", or "bit" beside a "bas". */
export const isEndDate = ({ key }: ReportParamSpec): boolean => key === 'bit' || key.includes('bitis');

/** A single date is no beginning: it is the day of which the report tells. */
const isStartDate = ({ key }: ReportParamSpec): boolean => key.startsWith('bas');

/** For a schedule: dates that move with its runs, and no fixed period. */
export const defaultParams = (specs: readonly ReportParamSpec[], companyId: string | null): ReportParams =>
  Object.fromEntries(
    specs.map((spec) => {
      if (spec.type !== 'tarih') return [spec.key, startValue(spec, companyId, null)];
      return [spec.key, isStartDate(spec) ? '@onceki-ay-basi' : '@bugun'];
    }),
  );

const PRESETS = [
  ['Bu ay', '@ay-basi', '@bugun'],
  ['Önceki ay', '@onceki-ay-basi', '@onceki-ay-sonu'],
  ['Son 30 gün', '@30-gun-once', '@bugun'],
  ['Bu yıl', '@yil-basi', '@bugun'],
] as const;

export const datePresets = (today: Date) =>
  PRESETS.map(([label, start, end]) => ({
    label,
    start: resolveRelativeDate(start, today),
    end: resolveRelativeDate(end, today),
  }));

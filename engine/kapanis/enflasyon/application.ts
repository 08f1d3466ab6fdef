/*
 * Decides whether the inflation adjustment of the law applies to a period and words the answer for
 * the user. applicationOf first maps the fiscal year to the year the law counts, then resolves the
 * suspended years as of the period's end, then walks a chain of conditions in which the first
 * match wins. Suspended years come from the parameter set when it holds usable ones, otherwise
 * from the constants in law.ts. The resulting status is what traces.ts turns into an adjustment
 * duty, and both share lawYearOf so that they judge the same year.
 */
import {
  INFLATION_APPLICATION_LABELS,
  type InflationApplicationStatus,
} from '#shared/kapanis/inflation-effect.ts';
import { approvalWord, type ParameterSet, resolveParameter } from '#shared/parametre/versions.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import {
  INFLATION_ADJUSTMENT_FIRST_YEAR,
  INFLATION_ADJUSTMENT_SUSPENDED_YEARS,
  INFLATION_PARAMETER_CODES,
} from './law.ts';
import type { InflationPeriod } from './records.ts';

export interface InflationApplication {
  status: InflationApplicationStatus;
  label: string;
  message: string;
  suspendedYears: number[];
  basis: string;
}

const FIRST_INTERIM_MONTHS = 3;

/** A smaller number in the list is no year of this law. */
const YEARS_AFTER = 2000;

/**
 * Splits the parameter's text at commas, semicolons and white space, so "2025; 2026" gives [2025,
 * 2026]. Words become NaN and are dropped with fractions and small numbers. If nothing usable is
 * left, the built-in years and their basis are returned together, so years and basis come from the
 * same source.
 */
export function suspendedYearsOf(parameters: ParameterSet, date: string): { years: number[]; basis: string } {
  const code = INFLATION_PARAMETER_CODES.value.suspendedYears;
  const version = resolveParameter(parameters, code, date);
  const years = (version?.value ?? '')
    .split(/[,;\s]+/)
    .map(Number)
    .filter((year) => Number.isInteger(year) && year > YEARS_AFTER);
  if (version && years.length)
    return { years, basis: `${version.basis} (yasal parametre ${code}, ${approvalWord(version)})` };
  const { value, basis } = INFLATION_ADJUSTMENT_SUSPENDED_YEARS;
  // Spread into a new array, so a caller that changes the result doesn't change the shared
  // constant.
  return { years: [...value], basis };
}

/**
 * The year as the law counts it. Of fiscal years that aren't the calendar's it names those that end a year later
 * (VUK geçici md. 33 and 37): they began in the year that it names for the others, but for a first year that was short.
 */
export function lawYearOf({ fiscalYear: { startDate, endDate }, nextYearEnd }: InflationPeriod): number {
  // True for a full year off the calendar as well, not just for a short one; a year that starts on
  // 1 January or ends on 31 December is counted by its start.
  const isShortFirst = !startDate.endsWith('01-01') && !endDate.endsWith('12-31');
  // A short first year from 2025-02-01 to 2025-06-30, followed by one ending 2026-06-30, counts as
  // 2024, like the full years that end in June 2025. For a full year from 2024-07-01 both branches
  // give 2024. Without a known next year end the start year is used.
  return isShortFirst && nextYearEnd && !nextYearEnd.endsWith('12-31')
    ? Number(endDate.slice(0, 4)) - 1
    : Number(startDate.slice(0, 4));
}

/** Makers and sellers of jewellery; only who deals in nothing but wrought gold and silver is meant by the law. */
const JEWELLERY = /^(3212|4648|4777)/;
const GOLD_IS_ADJUSTED =
  'Münhasıran sürekli olarak işlenmiş altın ve gümüş alım satımı ve imali yapanlar için askı geçerli değildir, düzeltme yapılır (VUK geçici md. 37).';

/** Whether the law has the period's statements adjusted. */
export function applicationOf(
  period: InflationPeriod,
  parameters: ParameterSet,
  naceCode?: string | null,
): InflationApplication {
  const { fiscalYear, closesYear, endDate } = period;
  const year = lawYearOf(period);
  const name = formatPeriod({ year, interimMonths: monthsOfDays(fiscalYear), ...fiscalYear });
  // Counted from the start of the fiscal year, not of the period, to the period's end. A fiscal
  // year of three months or less that is closed isn't an interim period, hence the second
  // condition.
  const inFirstQuarter =
    monthsOfDays({ startDate: fiscalYear.startDate, endDate }) <= FIRST_INTERIM_MONTHS && !closesYear;
  const suspended = suspendedYearsOf(parameters, endDate);
  const { value: first, basis: firstBasis } = INFLATION_ADJUSTMENT_FIRST_YEAR;
  const state = (status: InflationApplicationStatus, message: string, basis = firstBasis) => ({
    status,
    label: INFLATION_APPLICATION_LABELS[status],
    message,
    suspendedYears: suspended.years,
    basis,
  });

  // Tested before the first-year branches, so a suspension entered as a parameter overrules them.
  // The NACE code is reduced to its digits, "32.12" to "3212", before the match; a match only
  // lengthens the message and leaves the status at 'aski'.
  if (suspended.years.includes(year))
    return state(
      'aski',
      `${name} hesap dönemi enflasyon düzeltmesinin yapılmadığı dönemdir (askı yılları: ${suspended.years.join(', ')}); mali tablolar düzeltilmez, analiz "düzeltme yapılsaydı" bilgisi verir.${JEWELLERY.test(naceCode?.replace(/\D/g, '') ?? '') ? ` ${GOLD_IS_ADJUSTED}` : ''}`,
      suspended.basis,
    );
  // Has to precede the next branch, which takes every other period of the same year.
  if (year === first && inFirstQuarter)
    return state(
      'kapsam_disi',
      `${name} yılının ilk geçici vergi dönemi düzeltilmez (560 Sıra No.lu VUK Genel Tebliği); düzeltme ikinci geçici vergi döneminde başlar, analiz bilgi amaçlıdır.`,
    );
  if (year === first)
    return state(
      'uygulama',
      `${name} hesap dönemi (ilki dışındaki geçici vergi dönemleri dahil) enflasyon düzeltmesi dönemidir (VUK mük. md. 298/A); düzeltme farkları 648 / 658’de, sermaye düzeltmesi 502 / 503’te görünmelidir.`,
    );
  // Only the closing balance sheet of the year before the first is adjusted; an interim period of
  // that year falls through to the next branch.
  if (year === first - 1 && closesYear)
    return state(
      'uygulama',
      `${formatDateTR(endDate)} tarihli bilanço enflasyon düzeltmesine tabidir (VUK geçici md. 33); düzeltme farkları geçmiş yıllar kâr / zarar hesaplarına aktarılır, vergi matrahını etkilemez.`,
    );
  if (year < first)
    return state(
      'kapsam_disi',
      `${name} dönemi VUK enflasyon düzeltmesi kapsamında değildir (ilk düzeltme 31.12.${first - 1} bilançosudur); analiz bilgi amaçlıdır.`,
    );
  // Left for years after the first that no suspension names, such as 2028 with the built-in list.
  return state(
    'kapsam_disi',
    `${name} dönemi için düzeltme kuralı (uygulama veya askı) yasal parametrelerde tanımlı değil; mük. md. 298/A şartlarını ayrıca değerlendirin.`,
  );
}

/*
 * Warns about a chosen period before a trial balance goes into it. It compares the period with the
 * dates or year in the file's title, works out a note on the last day of the books, and looks for
 * an analysis that would be replaced. A warning from the file hides that note and turns the
 * replacement notice into a warning too.
 */
import { Notice } from '#kit/form/notice.tsx';
import { lastDayOfBooks } from '#shared/belge/taninma/last-day.ts';
import { namedMonthEnd } from '#shared/belge/taninma/named-month.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDate } from '#shared/text/dates.ts';
import { runLabel } from '../../analiz/frame/run-selection.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { type BooksOfFile, isOutside } from './selection.ts';

/**
 * A single day is written once, not as a range from itself to itself.
 */
const span = (from: string, to: string) =>
  from === to ? formatDate(to) : `${formatDate(from)} – ${formatDate(to)}`;

/**
 * Being outside the period is tested first, as the graver case. Next comes a file that ends early:
 * a title ending on 2024-09-30 against a period ending on 2024-12-31 gets the advice to pick the
 * interim period. That test needs full dates, so a title with just a year skips it.
 */
function fileWarning(file: BooksOfFile, period: FiscalPeriod): string | null {
  const { titleDates, suggestedYear } = file;
  const named = titleDates
    ? `Dosyanın başlığındaki tarihler (${span(titleDates.from, titleDates.to)})`
    : `Dosyanın başlığındaki yıl (${suggestedYear})`;
  const of = `${period.label} döneminin (${span(period.startDate, period.endDate)})`;
  if (isOutside(file, period)) return `${named} ${of} dışında. Doğru dönemi seçin ya da ekleyin.`;
  return titleDates && titleDates.to < period.endDate
    ? `${named} ${of} sonundan önce bitiyor. Ara dönem mizanı için o ara dönemi seçin.`
    : null;
}

/** What the choice of a period would get wrong or replace. */
export function PeriodNotices({
  period,
  periods,
  file,
  fileName,
}: {
  period: FiscalPeriod;
  periods: readonly FiscalPeriod[];
  file?: BooksOfFile | null;
  /** Of a trial balance. */
  fileName?: string | null;
}) {
  const { companies } = useAppContext();
  const runs = useApiQuery('analiz.calistirmalar', { companyId: period.companyId });
  // A period without a run, or a list still loading, gives undefined and no replacement notice.
  const current = runs.data?.find(({ periodId }) => periodId === period.id);
  const warning = file && fileWarning(file, period);
  // Needs the whole list of periods, since the answer depends on the fiscal years they form.
  const closesYear = fiscalYears(periods).closesYear(period);
  const today = localDateIso(new Date());
  // An unknown company gives an empty name instead of an error.
  const { name = '' } = companies.find(({ id }) => id === period.companyId) ?? {};
  const named = fileName && namedMonthEnd(fileName, name, today);
  // Takes two hints for the last day: the end date from the title and the month end named in the
  // file name. Either may be missing.
  const { note } = lastDayOfBooks({ ...period, closesYear }, { told: file?.titleDates?.to, named }, today);
  return (
    <>
      {warning && <Notice tone="warning">{warning}</Notice>}
      {!warning && note && <Notice tone="info">{note}</Notice>}
      {current && (
        <Notice tone={warning ? 'warning' : 'info'}>
          Bu mizanın analizi, dönemin güncel analizinin ({runLabel(current)}) yerine geçer; o analiz eski
          sürüm olarak kalır.
        </Notice>
      )}
    </>
  );
}

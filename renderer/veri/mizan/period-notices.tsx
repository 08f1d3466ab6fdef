import { Notice } from '#kit/form/notice.tsx';
import type { TitleDates } from '#shared/belge/taninma/title-dates.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { runLabel } from '../../analiz/frame/run-selection.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import type { BooksOfFile } from './selection.ts';

const span = (from: string, to: string) =>
  from === to ? formatDate(to) : `${formatDate(from)} – ${formatDate(to)}`;

function titleWarning({ from, to }: TitleDates, { label, startDate, endDate }: FiscalPeriod): string | null {
  const dates = `Dosyanın başlığındaki tarihler (${span(from, to)})`;
  const period = `${label} döneminin (${span(startDate, endDate)})`;
  if (from < startDate || to > endDate)
    return `${dates} ${period} dışında. Doğru dönemi seçin ya da ekleyin.`;
  return to < endDate
    ? `${dates} ${period} sonundan önce bitiyor. Ara dönem mizanı için o ara dönemi seçin.`
    : null;
}

/** A year alone names a fiscal year, which may begin in any of its months. */
const yearWarning = (year: number, { label, startDate, endDate }: FiscalPeriod): string | null =>
  startDate.slice(0, 4) > String(year) || endDate.slice(0, 4) < String(year)
    ? `Dosyanın başlığındaki yıl (${year}) ${label} döneminin (${span(startDate, endDate)}) dışında. Doğru dönemi seçin ya da ekleyin.`
    : null;

function fileWarning({ titleDates, suggestedYear }: BooksOfFile, period: FiscalPeriod): string | null {
  if (titleDates) return titleWarning(titleDates, period);
  return suggestedYear ? yearWarning(suggestedYear, period) : null;
}

/** What the choice of a period would get wrong or replace. */
export function PeriodNotices({ period, file }: { period: FiscalPeriod; file?: BooksOfFile | null }) {
  const runs = useApiQuery('analiz.calistirmalar', { companyId: period.companyId });
  const current = runs.data?.find(({ periodId }) => periodId === period.id);
  const warning = file && fileWarning(file, period);
  return (
    <>
      {warning && <Notice tone="warning">{warning}</Notice>}
      {current && (
        <Notice tone={warning ? 'warning' : 'info'}>
          Bu mizanın analizi, dönemin güncel analizinin ({runLabel(current)}) yerine geçer; o analiz eski
          sürüm olarak kalır.
        </Notice>
      )}
    </>
  );
}

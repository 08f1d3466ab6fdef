/*
 * Draws one year as a grid of companies and months, where a month is closed or reopened with a
 * reason. A month counts as closed through its own lock or through a closed fiscal period that
 * covers it, and the two come from separate queries. A click hands company, month and shown state
 * to one shared dialog, whose `run` picks closing or reopening from that state.
 */
import { LockIcon, LockOpenIcon } from 'lucide-react';
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { YearField } from '#kit/fields/year-field.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime, formatMonth, MONTH_NAMES } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { type AppContextValue, useAppContext } from '../../app/context/app-context.ts';

type Lock = OperationOutput<'periods.locks'>[number];
type ClosedPeriod = OperationOutput<'periods.closed'>[number];
type Company = AppContextValue['companies'][number];

/**
 * `closed` is the state shown when the button was clicked and decides the direction of the change;
 * `month` has the form `YYYY-MM`.
 */
interface Target {
  company: Company;
  month: string;
  closed: boolean;
}

/**
 * The order of the tests sets what is explained first: the month's own lock, then the period
 * around it, then the future. A future month that is already closed thus still reads as closed. A
 * lock that is no longer closed may carry its last reopening, which gets its own tip and colour.
 */
function lookOf(lock: Lock | undefined, period: ClosedPeriod | undefined, future: boolean) {
  if (lock?.closed)
    return { tip: `Kapalı: ${lock.reason ?? ''} (${formatDateTime(lock.closedAt)})`, color: 'text-danger' };
  if (period)
    return { tip: `Kapalı: kapatılmış ${period.label} mali döneminin içinde`, color: 'text-danger' };
  if (future) return { tip: 'Gelecek ay kapatılamaz.', color: 'text-muted' };
  return lock?.reopenedAt
    ? {
        tip: `Açık — yeniden açıldı: ${lock.reopenReason ?? ''} (${formatDateTime(lock.reopenedAt)})`,
        color: 'text-warning',
      }
    : { tip: 'Açık', color: 'text-muted' };
}

const named = ({ company, month }: Target) => `${company.code} · ${formatMonth(month)}`;

export function AyKapanisiPage() {
  const { companies } = useAppContext();
  // A text such as `2026-03`. Months in this form sort by time as plain strings, which the
  // comparisons in `cell` rely on.
  const thisMonth = localDateIso(new Date()).slice(0, 7);
  const [year, setYear] = useState(Number(thisMonth.slice(0, 4)));
  const query = useApiQuery('periods.locks', { year });
  const closedPeriods = useApiQuery('periods.closed', { year });
  // Grouped by company, so a cell searches just the periods of its own row.
  const periodsOf = Map.groupBy(closedPeriods.data ?? [], ({ companyId }) => companyId);
  // The key is company id, a space and the month; `cell` must build it the same way to find a
  // lock.
  const locks = new Map(query.data?.map((lock) => [`${lock.companyId} ${lock.month}`, lock]));
  // Closing and reopening both hang on the `delete` right. When it is missing, this text appears
  // as a notice and the buttons are disabled.
  const forbidden = usePermission().reasonFor('delete', 'yonetim');
  const close = useApiMutation('periods.closeMonth');
  const reopen = useApiMutation('periods.reopenMonth');
  const change = useReasonAction<Target>({
    title: (target) => `${named(target)} ${target.closed ? 'yeniden açılsın' : 'kapatılsın'} mı?`,
    description: ({ closed }) =>
      closed
        ? 'Ayın kayıtları yeniden değiştirilebilir.'
        : 'Ay yeniden açılana kadar bu aya kayıt eklenemez, kayıtları değiştirilemez.',
    confirmLabel: ({ closed }) => (closed ? 'Yeniden aç' : 'Ayı kapat'),
    success: (target) => `${named(target)} ${target.closed ? 'yeniden açıldı' : 'kapatıldı'}.`,
    run: ({ company, month, closed }, reason) =>
      (closed ? reopen : close).mutateAsync({ companyId: company.id, month, reason }),
  });

  const cell = (company: Company, month: string) => {
    const lock = locks.get(`${company.id} ${month}`);
    // Both ends count, cut to their months: a period from 2026-01-01 to 2026-03-31 covers
    // `2026-03` but not `2026-04`.
    const period = periodsOf
      .get(company.id)
      ?.find(({ startDate, endDate }) => startDate.slice(0, 7) <= month && month <= endDate.slice(0, 7));
    // Also true when only a period closes the month. The click then still asks for a reopening,
    // which is answered with the message to reopen the period first.
    const closed = Boolean(lock?.closed || period);
    const future = month > thisMonth;
    const { tip, color } = lookOf(lock, period, future);
    const isCompanyClosed = company.status === 'kapali';
    // The title sits on a span around the button, so the tip does not depend on a button that may
    // be disabled. A future month is barred only while open; a closed one can be reopened.
    return (
      <span title={isCompanyClosed ? `${tip}. Şirket kapalı; önce şirketi etkinleştirin.` : tip}>
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={`${company.code} ${formatMonth(month)}: ${closed ? 'kapalı' : 'açık'}`}
          disabled={Boolean(forbidden) || isCompanyClosed || (future && !closed)}
          onClick={() => change.ask({ company, month, closed })}
        >
          {closed ? <LockIcon className={color} /> : <LockOpenIcon className={color} />}
        </Button>
      </span>
    );
  };

  // The table gets no data until both queries have answered: with the locks alone, months inside a
  // closed period would be drawn as open.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Ay Kapanışı"
        description="Kesinleşen ayları değişikliğe kapatın; düzeltme gerekirse gerekçe yazarak yeniden açın."
      />
      <YearField value={year} onChange={setYear} />
      {forbidden && <Notice>{forbidden}</Notice>}
      <DataTable
        {...tabloDurumu(query)}
        caption="Ay kilitleri"
        exportable={false}
        virtualizeAfter={40}
        data={query.data && closedPeriods.data && companies}
        getRowId={({ id }) => id}
        columns={[
          columnsOf<Company>().text('Şirket', companyLabel, { maxWidth: '11rem' }),
          ...MONTH_NAMES.map((name, index) => ({
            id: name,
            header: name.slice(0, 3),
            // Index 0 of 2026 gives `2026-01`; the padding is needed to match the lock keys and to
            // keep the string comparisons right.
            cell: (company: Company) => cell(company, `${year}-${String(index + 1).padStart(2, '0')}`),
            meta: { givesWay: false, alwaysShown: true },
          })),
        ]}
      />
      {change.dialog}
    </div>
  );
}

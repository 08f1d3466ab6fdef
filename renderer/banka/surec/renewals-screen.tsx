/*
 * Lists the dates on which limits and loans are due for renewal, with three counts above the
 * table. Whether a renewal is open comes from a shared rule, and lateness builds on it, so closed
 * renewals are neither counted nor marked late. The date column and the counts share the same
 * lateness test and can't disagree.
 */
import { CalendarClockIcon } from 'lucide-react';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { columnsOf, hasPassed } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { isOpenRenewal, RENEWAL_STATUS_LABELS, RENEWAL_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { RENEWAL_ALERT_DAYS } from '#shared/banka/limit/thresholds.ts';
import { type Renewal, renewalContracts } from '#shared/contracts/banka/processes.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { type BankField, NOTE_FIELD, OPTIONAL_BANK_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';

/**
 * The date is required, as the lateness test and the counts compare it without a check for null.
 * The bank and the linked process can be left out.
 */
const FIELDS: readonly BankField[] = [
  { key: 'title', label: 'Başlık', kind: 'text', required: true, maxLength: 200, wide: true },
  OPTIONAL_BANK_FIELD,
  { key: 'ownerUserId', label: 'Sorumlu', kind: 'user' },
  { key: 'renewalDate', label: 'Yenileme tarihi', kind: 'date', required: true },
  { key: 'processId', label: 'Bağlı süreç', kind: 'process' },
  NOTE_FIELD,
];

const isLate = (row: Renewal) => isOpenRenewal(row) && hasPassed(row.renewalDate);

/**
 * Counts the rows handed over by the list page. Late and near renewals never overlap, but the
 * total also holds those further ahead: with 2 late, 3 near and 4 beyond the horizon it shows 9.
 */
function Counts({ rows }: { rows: readonly Renewal[] }) {
  const waiting = rows.filter(isOpenRenewal);
  // Starts from the local calendar day, so the window moves on at the user's midnight and not at
  // that of UTC.
  const horizon = addDays(localDateIso(new Date()), RENEWAL_ALERT_DAYS.value);
  // ISO dates sort as text in date order, so a string comparison is enough. The last day belongs
  // to the window: with an alert value of 30, a renewal 30 days ahead is near and one 31 days
  // ahead is not. Late rows have to be taken out first, as their dates lie below the horizon too.
  const near = waiting.filter((row) => !isLate(row) && row.renewalDate <= horizon);
  return (
    <>
      <KpiCard title="Tarihi geçen" value={exactCount(waiting.filter(isLate).length)} />
      <KpiCard title={`${RENEWAL_ALERT_DAYS.value} gün içinde`} value={exactCount(near.length)} />
      <KpiCard title="Bekleyen toplam" value={exactCount(waiting.length)} />
    </>
  );
}

/**
 * Needs no currency getter, since the table has no money columns.
 */
const column = columnsOf<Renewal>();

export function RenewalsPage() {
  // The query and the bank column are hooks called within the props; they run on each render in
  // the same order, so don't put them behind a condition.
  return (
    <RecordListPage
      title="Yenileme Takvimi"
      description="Limit ve kredi yenilemeleri; tarihi yaklaşan ya da geçen kayıt için uyarı açılır."
      icon={CalendarClockIcon}
      emptyText="Yenilenmesi gereken limit ve kredileri tarihi ve sorumlusuyla girin."
      table="renewals"
      query={useApiQuery('renewals.list', useListInput(RENEWAL_STATUSES))}
      columns={[
        column.text('Başlık', (row) => row.title, { maxWidth: '26rem' }),
        useBankColumn<Renewal>(),
        column.date('Yenileme tarihi', (row) => row.renewalDate, { late: isLate }),
        column.text('Sorumlu', (row) => row.ownerName),
      ]}
      statuses={RENEWAL_STATUSES}
      statusLabels={RENEWAL_STATUS_LABELS}
      filters={['bank']}
      labelOf={(row) => row.title}
      figures={(rows) => <Counts rows={rows} />}
      form={{
        contracts: renewalContracts,
        fields: FIELDS,
        titles: ['Yeni yenileme', 'Yenilemeyi düzenle'],
        saved: ['Yenileme eklendi.', 'Yenileme güncellendi.'],
      }}
    />
  );
}

/*
 * Lists the bank processes with their filters, form and totals, and opens the detail sheet for a
 * chosen one. One query feeds the table, the figures and the sheet. Only the id of the opened
 * process is kept in state; the row is looked up in the query's data on each render, so the sheet
 * follows the list when it is loaded again.
 */
import { HandshakeIcon } from 'lucide-react';
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  CLOSABLE_STATUS_LABELS,
  CLOSABLE_STATUSES,
  PROCESS_OUTCOME_LABELS,
} from '#shared/banka/kayit/vocabulary.ts';
import { type BankProcess, processContracts } from '#shared/contracts/banka/processes.ts';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { CurrencyTotals } from '../frame/totals.tsx';
import { isPending, PROCESS_COLUMNS } from './process-columns.ts';
import { ProcessDetail } from './process-detail.tsx';

/**
 * The keys are the names under which the form's values go to the process contracts, so they have
 * to match those. A new process starts with the outcome 'bekliyor', one of the two conditions for
 * being counted as pending.
 */
const FIELDS: readonly BankField[] = [
  { key: 'subject', label: 'Konu', kind: 'text', required: true, maxLength: 200, wide: true },
  BANK_FIELD,
  { key: 'ownerUserId', label: 'Sorumlu', kind: 'user' },
  { key: 'requestedLimitMinor', label: 'Talep edilen limit', kind: 'money' },
  CURRENCY_FIELD,
  { key: 'stage', label: 'Aşama', kind: 'text', maxLength: 80, placeholder: 'Görüşme', wide: true },
  { key: 'nextAction', label: 'Sonraki iş', kind: 'text', maxLength: 300 },
  { key: 'nextActionDate', label: 'Sonraki iş tarihi', kind: 'date' },
  {
    key: 'outcome',
    label: 'Sonuç',
    kind: 'select',
    required: true,
    options: labelOptions(PROCESS_OUTCOME_LABELS),
    initial: 'bekliyor',
  },
  { key: 'outcomeDate', label: 'Sonuç tarihi', kind: 'date' },
  { key: 'outcomeReason', label: 'Sonuç gerekçesi', kind: 'text', maxLength: 500, wide: true },
  NOTE_FIELD,
];

/**
 * Picks the rows that can be summed by currency: pending, with a currency and a requested limit.
 * Taking currency out and putting it back after the check tells the type system that it is
 * present. A limit of 0 stays, since only null is dropped: of three pending rows with limits 500,
 * 0 and null, all with a currency, the first two remain.
 */
const requests = (rows: readonly BankProcess[]) =>
  rows
    .flatMap(({ currency, ...row }) =>
      currency && row.requestedLimitMinor !== null ? [{ ...row, currency }] : [],
    )
    .filter(isPending);

export function ProcessesPage() {
  // The same status list goes to the query input and to the page below; keep the two in step.
  const query = useApiQuery('bankProcesses.list', useListInput(CLOSABLE_STATUSES));
  const [openId, setOpenId] = useState<string | null>(null);
  // Gives undefined before the data arrives, and also when a new filter leaves the row out of the
  // list; in both cases no sheet is drawn.
  const opened = query.data?.find(({ id }) => id === openId);
  // Shared by the click on a row and the row's menu action, so both lead to the same sheet.
  const open = (row: BankProcess) => setOpenId(row.id);
  // The bank column comes from a hook and so is added here during render, while the other columns
  // are fixed at module level.
  return (
    <RecordListPage
      title="Banka Süreçleri"
      description="Limit talepleri ve bankalarla süren görüşmeler; sorumlusu, sonraki işi ve notlarıyla."
      icon={HandshakeIcon}
      emptyText="Bir limit talebi ya da görüşme başladığında süreç açın ve gelişmeleri not edin."
      table="bank_processes"
      query={query}
      columns={[useBankColumn<BankProcess>(), ...PROCESS_COLUMNS]}
      statuses={CLOSABLE_STATUSES}
      statusLabels={CLOSABLE_STATUS_LABELS}
      filters={['bank', 'status']}
      labelOf={(row) => `Süreç “${row.subject}”`}
      figures={(rows) => (
        <CurrencyTotals
          title="Sonuç bekleyen talep"
          rows={requests(rows)}
          amount={(row) => row.requestedLimitMinor}
          name={(row) => row.subject}
        />
      )}
      onRowOpen={open}
      rowActions={() => [{ label: 'Ayrıntı ve notlar', onSelect: open }]}
      form={{
        contracts: processContracts,
        fields: FIELDS,
        titles: ['Yeni süreç', 'Süreci düzenle'],
        saved: ['Süreç eklendi.', 'Süreç güncellendi.'],
      }}
    >
      {opened && <ProcessDetail process={opened} onClose={() => setOpenId(null)} />}
    </RecordListPage>
  );
}

/*
 * Lists the banks in the common list page and opens a bank's file from a row. The rows come from
 * useBankNames, which reads archived banks too, so the status and archive filters are applied here
 * in `keeps` and not by the query. BANK_FORM is shared with the button that adds a bank from
 * elsewhere, and the page extends it with the operation that changes a status.
 */
import { LandmarkIcon } from 'lucide-react';
import { useState } from 'react';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { call } from '#renderer/app/api/call.ts';
import { CLOSABLE_STATUS_LABELS, CLOSABLE_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { type Bank, banksCreate, banksSetStatus, banksUpdate } from '#shared/contracts/banka/banks.ts';
import type { RecordFormSpec } from '../form/use-record-form.tsx';
import { type BankField, NOTE_FIELD } from '../form/values.ts';
import { useListFilters } from '../frame/filters.ts';
import { useBankEditorReason, useBankNames } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import type { RecordStatus } from '../frame/status-action.tsx';
import { BANKA_ARSIV_ACIKLAMASI, bankaKapatmaAciklamasi } from './account-texts.ts';
import { BankFile } from './bank-file.tsx';

const FIELDS: readonly BankField[] = [
  { key: 'name', label: 'Banka unvanı', kind: 'text', required: true, maxLength: 120, wide: true },
  {
    key: 'shortName',
    label: 'Kısa ad',
    kind: 'text',
    required: true,
    maxLength: 40,
    hint: 'Listelerde ve seçicilerde bu ad görünür.',
  },
  { key: 'branch', label: 'Şube', kind: 'text', maxLength: 120 },
  { key: 'contactName', label: 'Yetkili', kind: 'text', maxLength: 120 },
  { key: 'contactPhone', label: 'Telefon', kind: 'text', maxLength: 20 },
  { key: 'contactEmail', label: 'E-posta', kind: 'text', maxLength: 120, wide: true },
  NOTE_FIELD,
];

/**
 * Holds no setStatus, because useRecordForm needs just create and update; BanksPage adds it for
 * RecordListPage, which requires it. `as const` keeps `titles` and `saved` as pairs, the new
 * record's text first.
 */
export const BANK_FORM = {
  contracts: { create: banksCreate, update: banksUpdate },
  fields: FIELDS,
  titles: ['Yeni banka', 'Bankayı düzenle'],
  saved: ['Banka eklendi.', 'Banka bilgileri güncellendi.'],
  description:
    'Banka kayıtları tüm şirketler için ortaktır; bir şirkette yapılan değişiklik diğerlerinde de görünür.',
  context: 'Ortak kayıt: tüm şirketler',
} as const satisfies RecordFormSpec<Bank>;

const column = columnsOf<Bank>();
const COLUMNS = [
  column.text('Kısa ad', (bank) => bank.shortName),
  column.text('Unvan', (bank) => bank.name),
  column.text('Şube', (bank) => bank.branch),
  column.text('Yetkili', (bank) => bank.contactName),
  column.text('Telefon', (bank) => bank.contactPhone),
];

async function describeStatus({ id: bankId }: Bank, status: RecordStatus) {
  // Closing is the one change that needs a request. For a change back to active the result is
  // undefined, which leaves the usual text.
  if (status !== 'kapali') return status === 'arsiv' ? BANKA_ARSIV_ACIKLAMASI : undefined;
  // No company is named in the request, as the bank is shared by all of them. A failed read
  // becomes an empty list instead of a rejection.
  return bankaKapatmaAciklamasi(await call('bankAccounts.list', { bankId, status: 'aktif' }).catch(() => []));
}

export function BanksPage() {
  const { banks, query } = useBankNames();
  // A chosen status wins over the archive toggle: `durum=arsiv` lists archived banks even with the
  // toggle off. With no status chosen, archived ones appear once the toggle is on.
  const [{ status, showArchived }] = useListFilters();
  const [openId, setOpenId] = useState<string | null>(null);
  // Just the id is held in state, and the bank is looked up on each render. The open file
  // therefore shows new values after the list is read again, and it disappears if the id is no
  // longer in the list.
  const opened = banks.find(({ id }) => id === openId);
  const openFile = (bank: Bank) => setOpenId(bank.id);
  // Passing sharedReason, even as null, marks the list as shared by all companies: RecordListPage
  // then leaves out the company column and the company filter.
  return (
    <RecordListPage
      title="Bankalar"
      description="Çalıştığınız bankalar; hesapları ve öteki kayıtları için satırdan banka dosyasını açın."
      icon={LandmarkIcon}
      emptyText="Hesap, limit ve kredi girebilmek için önce çalıştığınız bankayı ekleyin."
      table="banks"
      query={query}
      columns={COLUMNS}
      statuses={CLOSABLE_STATUSES}
      statusLabels={CLOSABLE_STATUS_LABELS}
      filters={['status']}
      keeps={(bank) => (status ? bank.status === status : showArchived || bank.status !== 'arsiv')}
      labelOf={(bank) => `Banka “${bank.shortName}”`}
      sharedReason={useBankEditorReason()}
      describeStatus={describeStatus}
      onRowOpen={openFile}
      rowActions={() => [{ label: 'Banka dosyası', onSelect: openFile }]}
      form={{
        ...BANK_FORM,
        contracts: { ...BANK_FORM.contracts, setStatus: banksSetStatus },
      }}
    >
      {opened && <BankFile bank={opened} onClose={() => setOpenId(null)} />}
    </RecordListPage>
  );
}

/*
 * Lists the accounts of one bank and lets the user add, edit, close and archive them. The scope
 * supplies the company, and the query loads the rows for that company, the bank and the archive
 * switch. Separate hooks handle the form, the history and the status change. Each gives the table
 * something to start it with and also returns a drawer or dialog, which has to be rendered beside
 * the table for the action to become visible.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { call } from '#renderer/app/api/call.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { ONLY_ACTIVE_ACCOUNT } from '#shared/banka/kayit/rules.ts';
import {
  ACCOUNT_TYPE_LABELS,
  CLOSABLE_STATUS_LABELS,
  CLOSABLE_STATUSES,
  labelOf,
} from '#shared/banka/kayit/vocabulary.ts';
import { type BankAccount, bankAccountContracts } from '#shared/contracts/banka/banks.ts';
import { useRecordForm } from '../form/use-record-form.tsx';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useHistoryAction } from '../frame/history-action.tsx';
import { useBankaScope } from '../frame/scope.ts';
import { type RecordStatus, useStatusAction } from '../frame/status-action.tsx';
import { accountName, hesapDurumAciklamasi } from './account-texts.ts';

/**
 * The keys label, accountType and ibanLast4 are the names under which the table below reads the
 * same values from an account, so a renamed key has to change in both places.
 */
export const ACCOUNT_FIELDS: readonly BankField[] = [
  BANK_FIELD,
  {
    key: 'label',
    label: 'Hesap adı',
    kind: 'text',
    required: true,
    maxLength: 80,
    placeholder: 'Vadesiz TL',
  },
  CURRENCY_FIELD,
  {
    key: 'accountType',
    label: 'Hesap türü',
    kind: 'select',
    required: true,
    options: labelOptions(ACCOUNT_TYPE_LABELS),
    initial: 'vadesiz',
  },
  {
    key: 'ibanLast4',
    label: 'IBAN son 4 hane',
    kind: 'text',
    maxLength: 4,
    hint: 'Tam IBAN saklanmaz; yalnız ayırt etmek için son dört hane.',
  },
  NOTE_FIELD,
];

/** Not being able to count never keeps an account from being closed: the question then says so. */
async function describe({ id, companyId, label }: BankAccount, status: RecordStatus) {
  // Other statuses, such as a return to 'aktif', have no consequence text, so their links aren't
  // counted. The check also narrows status to the two keys that the text accepts.
  if (status !== 'kapali' && status !== 'arsiv') return undefined;
  // An account "Vadesiz TL" with 2 ekstre and 1 bakiye gets its name, the consequence of the
  // status and then "2 ekstre ve 1 bakiye kaydı var". A failed call becomes null here, which
  // selects the sentence for unreadable counts.
  return hesapDurumAciklamasi(
    label,
    status,
    await call('bankAccounts.links', { id, companyId }).catch(() => null),
  );
}

/**
 * The accessor given here tells the helper which currency a row has, so column.currency() below
 * needs no argument.
 */
const column = columnsOf<BankAccount>((account) => account.currency);

export function AccountsTab({ bankId }: { bankId: string }) {
  const { companyId, allCompanies, companyName, createReason } = useBankaScope();
  const { reasonFor } = usePermission();
  const [includeArchived, setIncludeArchived] = useState(false);
  // The archive switch is part of the request: turning it on asks for another list instead of
  // filtering the rows at hand. It starts off, so archived accounts are left out at first.
  const query = useApiQuery('bankAccounts.list', { companyId, bankId, includeArchived });
  const history = useHistoryAction('bank_accounts');
  const status = useStatusAction({
    contract: bankAccountContracts.setStatus,
    statuses: CLOSABLE_STATUSES,
    describe,
  });
  // In titles and saved the text for a new account comes first and the one for an edit second. The
  // preset makes a new account start with the bank whose tab is open.
  const form = useRecordForm<BankAccount>(
    {
      contracts: bankAccountContracts,
      fields: ACCOUNT_FIELDS,
      titles: ['Yeni banka hesabı', 'Hesabı düzenle'],
      saved: ['Hesap eklendi.', 'Hesap güncellendi.'],
      description: 'Hesap tanımı bakiye ve ekstre ekranlarında kullanılır.',
      presets: { bankId },
    },
    companyId,
  );
  // The company column appears only when all companies are in scope; for a single one it would
  // repeat the same name in each row. For editing, a missing right is reported before the
  // account's status: only a user who may edit is told that the account has to be active, and null
  // leaves the action enabled.
  return (
    <>
      <DataTable
        {...tabloDurumu(query)}
        caption="Banka hesapları"
        data={query.data}
        columns={[
          column.text('Hesap adı', (account) => account.label),
          ...(allCompanies ? [column.text('Şirket', (account) => companyName(account.companyId))] : []),
          column.text('Tür', (account) => labelOf(ACCOUNT_TYPE_LABELS, account.accountType)),
          column.currency(),
          column.text('IBAN son 4 hane', (account) => account.ibanLast4),
          column.status(CLOSABLE_STATUS_LABELS, (account) => account.status),
        ]}
        getRowId={(account) => account.id}
        exportable={false}
        maxHeight={280}
        actions={
          <ActionButton
            size="sm"
            permission="create"
            module="banka"
            disabledReason={createReason}
            onClick={() => form.open()}
          >
            <PlusIcon />
            Yeni hesap
          </ActionButton>
        }
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={
          <EmptyState
            compact
            title="Bu bankada hesap yok"
            description="Bakiye ve ekstre girebilmek için hesabı ekleyin."
          />
        }
        rowActions={(account) => [
          {
            label: 'Düzenle',
            disabledReason:
              reasonFor('edit', 'banka') ?? (account.status === 'aktif' ? null : ONLY_ACTIVE_ACCOUNT),
            onSelect: form.open,
          },
          {
            label: 'Ekstreleri aç',
            disabledReason: reasonFor('read', 'nakit'),
            // The account's id travels in the hesap parameter. The right checked above is reading
            // in nakit, the module of the screen that opens, not in banka.
            onSelect: () => openScreen('/nakit/ekstre', { hesap: account.id }),
          },
          history.action(account.id, `Hesap · ${account.label}`),
          ...status.actions(account, accountName(account.label)),
        ]}
      />
      {form.drawer}
      {history.drawer}
      {status.dialog}
    </>
  );
}

/*
 * Draws the button that adds an account for one company and, while no active bank exists, a second
 * button that adds a bank. Each button opens a drawer from useRecordForm, and both drawers are
 * drawn beside the buttons, so the user stays on the screen. The id of a saved account goes back
 * to the parent through onAdded.
 */
import { PlusIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { type Bank, type BankAccount, bankAccountContracts } from '#shared/contracts/banka/banks.ts';
import { useRecordForm } from '../form/use-record-form.tsx';
import { useBankEditorReason, useBankNames } from '../frame/lookups.ts';
import { ACCOUNT_FIELDS } from './accounts-tab.tsx';
import { BANK_FORM } from './banks-screen.tsx';

interface Props {
  companyId: string;
  /** The last digits of its IBAN, where a file names them. */
  ibanEnd: string | null | undefined;
  onAdded(accountId: string): void;
}

/**
 * A form hands the saved record on as unknown, so its id is checked at run time; a result without
 * a string id leaves onAdded uncalled.
 */
const hasId = (record: unknown): record is { id: string } =>
  typeof record === 'object' && record !== null && 'id' in record && typeof record.id === 'string';

/** Whoever left an import to add the account, or its bank, would lose the file that was read. */
export function AddAccount({ companyId, ibanEnd, onAdded }: Props) {
  const { banks } = useBankNames();
  const active = banks.filter(({ status }) => status === 'aktif');
  // Two names tell none, one and several apart. With [A] the form begins with A chosen; with [A,
  // B] `another` is set and the user must pick; with [] the account button is disabled and the
  // bank button appears.
  const [only, another] = active;
  const bankForm = useRecordForm<Bank>(BANK_FORM, companyId);
  const accountForm = useRecordForm<BankAccount>(
    {
      contracts: bankAccountContracts,
      fields: ACCOUNT_FIELDS,
      titles: ['Yeni banka hesabı', 'Hesabı düzenle'],
      saved: ['Hesap eklendi.', 'Hesap güncellendi.'],
      presets: { bankId: another ? undefined : only?.id, ibanLast4: ibanEnd ?? undefined },
      onSaved: (record) => hasId(record) && onAdded(record.id),
    },
    companyId,
  );
  const bankReason = useBankEditorReason();
  return (
    <div className="flex gap-2">
      <ActionButton
        variant="outline"
        size="sm"
        permission="create"
        module="banka"
        disabledReason={only ? null : 'Önce hesabın bankasını ekleyin.'}
        onClick={() => accountForm.open()}
      >
        <PlusIcon />
        Hesap ekle
      </ActionButton>
      {!only && (
        <ActionButton
          variant="outline"
          size="sm"
          permission="create"
          module="banka"
          disabledReason={bankReason}
          onClick={() => bankForm.open()}
        >
          <PlusIcon />
          Banka ekle
        </ActionButton>
      )}
      {accountForm.drawer}
      {bankForm.drawer}
    </div>
  );
}

/*
 * Describes the forms for opening and editing a customer file, and supplies the hooks that change
 * its status or navigate to it. The two form builders return plain descriptions that a screen
 * passes to its contract form, and both share one list of card fields. useCustomerStatus works
 * like a row action with a dialog: the screen calls ask with a customer and must also render the
 * dialog.
 */
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import {
  type CustomerDetail,
  type CustomerSummary,
  musteriCustomerCreate,
  musteriCustomerUpdate,
} from '#shared/contracts/musteri/customers.ts';
import { MUSTERI_STATUS_LABELS } from '#shared/musteri/dosya/codes.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useGoTo } from '../../app/links/use-links.ts';

/**
 * Shared by creating and editing, so a field added here appears in both forms and has to be
 * accepted by both contracts.
 */
const CARD_FIELDS: readonly ContractField[] = [
  { key: 'title', label: 'Unvan', kind: 'text', required: true, wide: true },
  { key: 'taxNo', label: 'Vergi / T.C. kimlik no', kind: 'text' },
  { key: 'segment', label: 'Segment', kind: 'text' },
  { key: 'establishedYear', label: 'Kuruluş yılı', kind: 'integer', section: 'Kredi bilgileri' },
  { key: 'chequeScore', label: 'Çek skoru', kind: 'integer', hint: '1 ile 1000 arasında.' },
  { key: 'kkbLimitMinor', label: 'KKB toplam limit', kind: 'money' },
  { key: 'kkbRiskMinor', label: 'KKB toplam risk', kind: 'money' },
  { key: 'kkbSummary', label: 'KKB özeti', kind: 'textarea', wide: true },
  { key: 'contactName', label: 'Yetkili', kind: 'text', section: 'İletişim' },
  { key: 'phone', label: 'Telefon', kind: 'text' },
  { key: 'city', label: 'Şehir', kind: 'text' },
  { key: 'sector', label: 'Sektör', kind: 'text' },
  { key: 'note', label: 'Not', kind: 'textarea', wide: true },
];

/**
 * Puts the company choice before the card fields. Without a companyId nothing is preselected, and
 * the field is required, so the user has to choose.
 */
export const newCustomerForm = (
  companies: readonly { id: string; name: string }[],
  companyId?: string,
): ContractForm => ({
  contract: musteriCustomerCreate,
  title: 'Müşteri dosyası aç',
  saved: 'Müşteri dosyası açıldı.',
  fields: [
    {
      key: 'companyId',
      label: 'Şirket',
      kind: 'select',
      required: true,
      wide: true,
      initial: companyId,
      options: companies.map(({ id, name }) => ({ value: id, label: name })),
    },
    ...CARD_FIELDS,
  ],
});

/**
 * The company field is left out, so this form does not offer to move a customer to another
 * company. The row supplies the current values.
 */
export const customerCardForm = (row: CustomerDetail): ContractForm => ({
  contract: musteriCustomerUpdate,
  title: 'Müşteri bilgilerini düzenle',
  saved: 'Müşteri bilgileri güncellendi.',
  fields: CARD_FIELDS,
  row,
});

/** Closes a file or opens it again, after asking why. */
export function useCustomerStatus() {
  const { reasonFor } = usePermission();
  const setStatus = useApiMutation('musteri.customerStatus');
  // Decides the direction for label, styling and the status sent: 'aktif' becomes 'kapali',
  // anything else becomes 'aktif'.
  const closes = ({ status }: CustomerSummary) => status === 'aktif';
  const labelOf = (customer: CustomerSummary) => (closes(customer) ? 'Dosyayı kapat' : 'Dosyayı yeniden aç');
  const action = useReasonAction<CustomerSummary, CustomerDetail>({
    title: labelOf,
    description: ({ title }) => `${title}: dosyanın kayıtları olduğu gibi kalır.`,
    confirmLabel: labelOf,
    destructive: closes,
    // Takes the status from the returned record, not from the row that was clicked, which still
    // carries the old one.
    success: (_, { status }) => `Müşteri dosyası "${MUSTERI_STATUS_LABELS[status]}" durumuna alındı.`,
    // The version goes along with the id, so the request names the state of the file that the user
    // saw.
    run: (customer, reason) =>
      setStatus.mutateAsync({
        id: customer.id,
        version: customer.version,
        status: closes(customer) ? 'kapali' : 'aktif',
        reason,
      }),
  });
  return {
    ...action,
    labelOf,
    // Gives the reason why the action is locked, or null when it is open. The edit right is
    // checked first, and its reason wins.
    lockedReason: (customer: CustomerSummary) =>
      reasonFor('edit', 'musteri') ?? (closes(customer) ? reasonFor('delete') : null),
  };
}

export function useOpenCustomer(): (id: string, search?: Record<string, string>) => void {
  const goTo = useGoTo();
  // Extra search values are added beside the id: opening with { yorum: '1' } leads to the file
  // with both id and yorum, which CustomerFileRoute reads. void discards the navigation result, so
  // callers have nothing to wait for.
  return (id, search) => void goTo({ path: '/musteri/dosya', search: { id, ...search } });
}

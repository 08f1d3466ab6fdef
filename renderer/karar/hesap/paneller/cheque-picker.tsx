/*
 * Fills the calculator form from a received cheque in the company's portfolio. The panel keeps no
 * state: it reads the chosen id from `values` and hands a whole new set to `onChange`. The cheque
 * itself is only read.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText } from '../../form/convert.ts';
import { SelectField } from '../../form/fields.tsx';
import type { KararScope } from '../../form/scope.ts';
import { type FormValues, scalarsOf } from '../form/config.ts';

export interface FormPanelProps {
  scope: KararScope;
  values: FormValues;
  onChange(values: FormValues): void;
}

export function ChequePicker({ scope, values, onChange }: FormPanelProps) {
  const { reasonFor } = usePermission();
  // A reason from the company scope goes before a missing permission; either one stops the query
  // and is shown instead of the list.
  const reason = scope.companyReason ?? reasonFor('read', 'nakit');
  const list = useApiQuery(
    'cheques.list',
    { companyId: scope.companyId, direction: 'alinan', status: 'portfoy' },
    { enabled: !reason },
  );
  // Keeps cheques with at least one day to run; one due today has 0 days left and is dropped.
  const cheques = (list.data ?? []).filter(({ daysLeft }) => daysLeft > 0);
  if (reason) return <p className="text-muted text-sm">Alınan Çekler’den seçmek için: {reason}</p>;
  if (list.error) return <QueryErrorNotice error={list.error} what="Alınan çekler" onRetry={list.refetch} />;
  if (!cheques.length)
    return (
      <p className="text-muted text-sm">
        Portföyde vadesi gelmemiş alınan çek yok; değerleri elle girebilirsiniz.
      </p>
    );

  // A missing number or counterparty is left out along with its separator.
  const nameOf = ({ chequeNo, counterparty }: (typeof cheques)[number]) =>
    [chequeNo, counterparty].filter(Boolean).join(' · ');
  function choose(id: string) {
    const cheque = cheques.find((entry) => entry.id === id);
    // Choosing 'Elle gir' finds no cheque: the source is cleared, but amount, currency and days
    // keep their last values for editing. With a cheque, the later `sourceLabel` overrides the
    // blank one, and 45 days left is written as the text "45".
    onChange({
      ...values,
      sourceId: id,
      sourceLabel: '',
      ...(cheque && {
        mode: 'cek_senet',
        currency: cheque.currency,
        faceValueMinor: minorToMoneyText(cheque.amountMinor),
        days: String(cheque.daysLeft),
        sourceLabel: `Alınan çek ${nameOf(cheque)} · vade ${formatDate(cheque.dueDate)}`,
      }),
    });
  }
  return (
    <SelectField
      label="Alınan çekten doldur"
      hint="Seçilen çekin tutarı, para birimi ve vadeye kalan günü forma yazılır; çek kaydı değişmez."
      emptyLabel="Elle gir"
      options={cheques.map((cheque) => ({
        value: cheque.id,
        label: `${nameOf(cheque)} · ${formatMoneyMinor(cheque.amountMinor, cheque.currency)} · vade ${formatDate(cheque.dueDate)}`,
      }))}
      value={scalarsOf(values).sourceId ?? ''}
      onChange={choose}
    />
  );
}

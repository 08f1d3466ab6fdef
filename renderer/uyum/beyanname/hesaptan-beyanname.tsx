/*
 * Offers a button that opens a contract form for making a declaration record out of a saved
 * calculation. The user gives the status and filing date, the calculation's id is added to them,
 * and the amounts are not asked for here.
 */
import { type ContractField, useContractForm } from '#kit/form/use-contract-form.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { beyannameHesaptanTuret } from '#shared/contracts/beyanname/beyanname.ts';
import { STATUS_OPTIONS } from './form-values.ts';

/**
 * The status starts as draft, so a record counts as filed only when the user picks that.
 */
const FIELDS: readonly ContractField[] = [
  {
    key: 'status',
    label: 'Durum',
    kind: 'select',
    required: true,
    options: STATUS_OPTIONS,
    initial: 'taslak',
  },
  { key: 'filedAt', label: 'Veriliş tarihi', kind: 'date', hint: 'Yalnız verilmiş beyannamede saklanır.' },
];

/** Turns a saved calculation of a period's VAT or provisional tax into a declaration record. */
export function HesaptanBeyanname({ id, title }: { id: string; title: string }) {
  const { open, drawer } = useContractForm();
  const ask = () =>
    open({
      contract: beyannameHesaptanTuret,
      title: 'Beyanname kaydı oluştur',
      description:
        'Hesabın tutarları Beyanname Analizi’ndeki kayıtlara eklenir. Vergi dairesine bir şey gönderilmez.',
      context: title,
      saved: 'Beyanname kaydı oluşturuldu.',
      fields: FIELDS,
      // The id has no entry among the fields, so the user neither sees nor changes which
      // calculation is used.
      fixed: () => ({ taxCalculationId: id }),
    });
  return (
    <>
      <ActionButton variant="outline" permission="create" module="uyum" onClick={ask}>
        Beyanname kaydı oluştur
      </ActionButton>
      {drawer}
    </>
  );
}

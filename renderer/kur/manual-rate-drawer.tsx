/*
 * Offers a form for typing an exchange rate by hand. A fixed field list describes the inputs, the
 * shared drawer renders them, and build turns the entered values into errors and the payload that
 * the mutation receives. The component has no state of its own.
 */
import { RecordFormDrawer, type RecordFormField } from '#kit/form/record-form-drawer.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { bulletinUnitOf, currencyName, FOREIGN_CURRENCIES } from '#shared/kur/currencies.ts';

/**
 * The keys must agree with those in initial and those that build reads. An empty unit is a valid
 * choice and stands for the bulletin's unit.
 */
const FIELDS: readonly RecordFormField[] = [
  {
    key: 'currency',
    label: 'Para birimi',
    kind: 'select',
    required: true,
    options: FOREIGN_CURRENCIES.map((value) => ({ value, label: `${currencyName(value)} (${value})` })),
  },
  { key: 'rateDate', label: 'Kur tarihi', kind: 'date', required: true },
  {
    key: 'forexSelling',
    label: 'Döviz satış (TL)',
    kind: 'exchangeRate',
    required: true,
    hint: 'Örneğin 41,9277',
  },
  { key: 'forexBuying', label: 'Döviz alış (TL)', kind: 'exchangeRate' },
  {
    key: 'buying',
    label: 'Efektif alış (TL)',
    kind: 'exchangeRate',
    hint: 'Banknot için; dönem sonunda döviz kasası bununla değerlenir.',
  },
  {
    key: 'unit',
    label: 'Kaç birim için',
    kind: 'select',
    options: ['1', '100'].map((value) => ({ value, label: value })),
    emptyLabel: 'TCMB bültenindeki gibi',
    hint: 'TCMB, Japon yeninin kurunu 100 birim, ötekilerininkini 1 birim için verir.',
  },
];

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** The day that the form opens with; today where none is given. */
  date?: string;
}

/**
 * The default date is worked out on each render without a date, so it is not frozen when the
 * module loads.
 */
export function ManualRateDrawer({ open, onOpenChange, date = localDateIso(new Date()) }: Props) {
  // In build below, rates stay text, and empty optional ones become null. The unit becomes a
  // number: Number('') is 0, which is falsy, so an empty choice takes the bulletin's unit, for
  // example 100 for JPY, while a chosen "1" is sent as 1 for JPY too.
  const { mutateAsync } = useApiMutation('kur.manualEntry');
  return (
    <RecordFormDrawer
      open={open}
      onOpenChange={onOpenChange}
      title="Elle kur gir"
      description="Bu kur, aynı günün TCMB kuru yerine üst çubukta, dönüştürücüde ve dönem sonu kur değerlemesinde kullanılır."
      initial={{
        currency: 'USD',
        rateDate: date,
        unit: '',
        forexSelling: '',
        forexBuying: '',
        buying: '',
      }}
      fields={FIELDS}
      successMessage="Kur kaydedildi."
      build={({ currency, rateDate, unit, forexSelling, forexBuying, buying }) => ({
        errors: { forexSelling: forexSelling ? null : 'Döviz satış kurunu yazın.' },
        payload: {
          currency: String(currency),
          rateDate: String(rateDate),
          unit: Number(unit) || bulletinUnitOf(String(currency)),
          forexSelling: String(forexSelling),
          forexBuying: String(forexBuying) || null,
          buying: String(buying) || null,
        },
      })}
      mutate={mutateAsync}
    />
  );
}

/*
 * Lets the user enter a new foreign currency sale or correct a recorded one in a drawer. SaleForm
 * keeps the typed text as a SaleDraft in react-hook-form, and SaleFields and Deductions bind their
 * inputs to that same form object. On submit, readSale turns the draft into request fields and
 * error messages; errors stop the save before the API is called. The presence of `sale` decides
 * between adding and correcting: it sets the starting values, the texts, the reason field, and the
 * id and version that are sent.
 */
import { PlusIcon, Trash2Icon } from 'lucide-react';
import { type UseFormReturn, useFieldArray, useForm } from 'react-hook-form';
import {
  CheckInputField,
  DateInputField,
  MoneyInputField,
  SelectInputField,
  TextInputField,
} from '#kit/form/bound-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { writtenAs } from '#kit/form/record-values.ts';
import { Button } from '#kit/primitives/button.tsx';
import { throwIfErrors } from '#kit/record/field-errors.ts';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import type { DdIslem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import {
  DD_DAYANAK_TARIHLERI,
  DD_ISLEM_TURLERI,
  DD_ISLEM_TURU_ADLARI,
} from '#shared/parametre/doviz/islem-turleri.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { textOrNull } from '../../kit/convert.ts';
import { CorrectionDrawer, refuseTyped } from './correction-drawer.tsx';
import { FOREIGN_OPTIONS } from './options.ts';
import { RatePicker } from './rate-picker.tsx';
import { draftOfSale, EMPTY_SALE, readSale, reasonError, type SaleDraft } from './sale-draft.ts';

/**
 * Fixed field names handed to useRecordSubmit. The deduction amounts are not here because their
 * number changes while the user types; SaleForm appends them on each render.
 */
const KEYS = [
  'kind',
  'saleDate',
  'basisDate',
  'currency',
  'amount',
  'rate',
  'rateUnit',
  'rateSource',
  'commissionRate',
  'bankName',
  'principalBeneficiary',
  'supportBeneficiary',
  'reference',
  'reason',
] as const;

/**
 * Names exactly the same five fields as COMPARED below; both are given to useRecordSubmit, this
 * one for the wording and the other, through writtenAs, for the values.
 */
const LABELS = {
  kind: 'İşlem türü',
  saleDate: 'İşlem tarihi',
  amount: 'Satış tutarı',
  rate: 'İşlem kuru',
  reference: 'Dekont / referans no',
};

/**
 * Each `kind` here tells writtenAs what sort of value it has, so that a code or a date is not
 * treated as plain text. The select takes its options from the same names as the input in
 * SaleFields.
 */
const COMPARED = [
  { key: 'kind', kind: 'select', options: labelOptions(DD_ISLEM_TURU_ADLARI) },
  { key: 'saleDate', kind: 'date' },
  { key: 'amount', kind: 'money' },
  { key: 'rate', kind: 'exchangeRate' },
  { key: 'reference', kind: 'text' },
];

interface Props {
  open: boolean;
  onClose(): void;
  companyId: string;
  fileId: string;
  /** The sale that is corrected. */
  sale?: DdIslem | null | undefined;
}

/**
 * useForm takes defaultValues on the first render, so passing a different `sale` later does not by
 * itself refill the fields.
 */
export function SaleForm({ open, onClose, companyId, fileId, sale }: Props) {
  const form = useForm<SaleDraft>({ defaultValues: sale ? draftOfSale(sale) : EMPTY_SALE });
  const { mutateAsync } = useApiMutation('dovizDonusum.islemKaydet');
  // Watching the whole form redraws this component on each change, which keeps `rows` in step when
  // a deduction is added or removed.
  const draft = form.watch();
  // Two deductions give 'deductions.0.amount' and 'deductions.1.amount'; `as const` keeps them
  // typed as form paths rather than plain strings.
  const rows = draft.deductions.map((_, index) => `deductions.${index}.amount` as const);

  // The order matters: read the draft, throw what is wrong with it, and only then call the API. A
  // draft with errors therefore never reaches the server.
  const save = async (values: SaleDraft) => {
    const { errors, sale: fields } = readSale(values);
    // readSale names deduction errors by row position, counted from zero with blank rows included,
    // while the form knows them by path: 'kesinti1' becomes 'deductions.1.amount'. A missing name
    // is thus also shown under the amount of its row. Other keys pass unchanged.
    const refused = Object.entries(errors).map(([key, message]) => [
      key.replace(/^kesinti(\d+)$/, 'deductions.$1.amount'),
      message,
    ]);
    // A reason is asked for only when a recorded sale is corrected; for a new one null stands for
    // no error.
    throwIfErrors({ ...Object.fromEntries(refused), reason: sale ? reasonError(values.reason) : null });
    // A new sale has no id, version or reason, and spreading the missing `sale` adds nothing. A
    // sale in 'simulasyon' keeps that state and anything else is sent as 'hazirlik'. The form has
    // no input for the note, so the old one is passed on; without that line a correction would
    // send none.
    await mutateAsync({
      companyId,
      fileId,
      ...(sale && { id: sale.id, version: sale.version, reason: values.reason }),
      ...fields,
      state: sale?.state === 'simulasyon' ? 'simulasyon' : 'hazirlik',
      reference: textOrNull(values.reference),
      note: sale?.note ?? null,
    }).catch(refuseTyped);
  };
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: [...KEYS, ...rows],
    labels: LABELS,
    save,
    success: sale ? 'İşlem düzeltildi.' : 'İşlem başvuru hazırlığı olarak kaydedildi. Limit tüketilmedi.',
    onDone: onClose,
    // The current record is laid over the sale the form was opened with, so a field it lacks keeps
    // the opened value. Deductions go in as an empty list. A new sale has no record behind it and
    // gives no values.
    currentToValues: (current) => (sale ? { ...draftOfSale({ ...sale, ...current, deductions: [] }) } : {}),
    written: (values) => writtenAs(COMPARED, values),
  });
  return (
    <CorrectionDrawer
      open={open}
      onClose={onClose}
      form={form}
      title={sale ? 'İşlemi düzelt' : 'İşlem ekle (başvuru hazırlığı)'}
      description="Başvuru hazırlığındaki işlem limit tüketmez. Gerçekleşme İşlem geçmişi sekmesinden, dekont numarasıyla kaydedilir."
      submitLabel="İşlemi kaydet"
      reason={sale ? 'reason' : null}
      onSubmit={onSubmit}
      conflictDialog={conflictDialog}
    >
      <SaleFields form={form} />
    </CorrectionDrawer>
  );
}

/**
 * Watches the form itself because the inputs depend on each other: the kind decides whether a
 * basis date is asked, the currency goes to the amount input, and currency, date and rate go to
 * RatePicker.
 */
function SaleFields({ form }: { form: UseFormReturn<SaleDraft> }) {
  const { kind, currency, saleDate, rate } = form.watch();
  // The draft holds whatever text the select gave. Looking it up in the list narrows it to a known
  // kind, and an unknown or empty one yields undefined, so no basis date is drawn.
  const known = DD_ISLEM_TURLERI.find((one) => one === kind);
  const basis = known && DD_DAYANAK_TARIHLERI[known];
  return (
    <>
      <SelectInputField
        form={form}
        name="kind"
        label="İşlem türü"
        required
        options={labelOptions(DD_ISLEM_TURU_ADLARI)}
      />
      <DateInputField
        form={form}
        name="saleDate"
        label="İşlem tarihi"
        required
        hint="Dövizin TCMB’ye satıldığı gün."
      />
      {basis && (
        <DateInputField form={form} name="basisDate" label={basis.ad} required className="sm:col-span-2" />
      )}
      <SelectInputField form={form} name="currency" label="Para birimi" required options={FOREIGN_OPTIONS} />
      <MoneyInputField form={form} name="amount" label="Satış tutarı" currency={currency} required />
      <TextInputField
        form={form}
        name="rate"
        label="İşlem kuru"
        placeholder="40,5"
        hint="Satış günü saat 11.00’deki TCMB döviz alış kuru."
      />
      <TextInputField form={form} name="rateUnit" label="Kaç birim için" />
      <RatePicker
        currency={currency}
        date={saleDate}
        rate={rate}
        onPick={(picked) => {
          // Only these three keys are copied from the picked rate, and the comparison also narrows
          // `key` to a field name that setValue accepts. setValue does not mark a field as changed
          // unless shouldDirty is set.
          for (const [key, value] of Object.entries(picked))
            if (key === 'rate' || key === 'rateUnit' || key === 'rateSource')
              form.setValue(key, value, { shouldDirty: true });
        }}
      />
      <TextInputField form={form} name="rateSource" label="Kurun kaynağı" className="sm:col-span-2" />
      <TextInputField form={form} name="bankName" label="Aracı banka" />
      <TextInputField
        form={form}
        name="commissionRate"
        label="Komisyon oranı"
        placeholder="0,125"
        hint="Ondalık yazın (%12,5 için 0,125). Boş bırakılırsa parametre defterindeki oran kullanılır."
      />
      <TextInputField form={form} name="principalBeneficiary" label="Anapara lehtarı" />
      <TextInputField form={form} name="supportBeneficiary" label="Destek lehtarı" />
      <TextInputField form={form} name="reference" label="Dekont / referans no" className="sm:col-span-2" />
      <Deductions form={form} />
    </>
  );
}

function Deductions({ form }: { form: UseFormReturn<SaleDraft> }) {
  // useFieldArray gives each row its own id. Using that as the React key, not the index, keeps the
  // remaining inputs with their own rows when one from the middle is removed.
  const { fields, append, remove } = useFieldArray({ control: form.control, name: 'deductions' });
  return (
    <fieldset className="grid gap-3 sm:col-span-2">
      <legend className="mb-2 font-medium text-sm">Kesintiler</legend>
      {fields.map(({ id }, index) => (
        <div key={id} className="grid items-start gap-2 sm:grid-cols-[1fr_9rem_auto_auto]">
          <TextInputField form={form} name={`deductions.${index}.name`} label="Kesinti adı" />
          <MoneyInputField form={form} name={`deductions.${index}.amount`} label="Tutar (TL)" />
          <CheckInputField
            form={form}
            name={`deductions.${index}.verified`}
            label="Belgesi var"
            className="sm:mt-8"
          />
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={`${index + 1}. kesintiyi çıkar`}
            className="sm:mt-7"
            onClick={() => remove(index)}
          >
            <Trash2Icon />
          </Button>
        </div>
      ))}
      <div className="flex items-center gap-3">
        <Button variant="outline" size="sm" onClick={() => append({ name: '', amount: '', verified: false })}>
          <PlusIcon />
          Kesinti ekle
        </Button>
        <p className="text-muted text-xs">Yalnız belgeyle doğrulanmış kesinti destekten düşülür.</p>
      </div>
    </fieldset>
  );
}

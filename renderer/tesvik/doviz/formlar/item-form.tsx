/*
 * Adds a new line to the Ek-C form or corrects an existing one, depending on whether an item is
 * passed in. The fields live in a draft made of strings; save turns that draft into numbers,
 * gathers the messages per field and sends the operation only when there are none. useRecordSubmit
 * wraps save and supplies the submit handler and the conflict dialog that the drawer shows. The
 * watched currency, date and rate go down to RatePicker, which hands back a rate, its unit and its
 * source to be written into the same draft.
 */
import { useForm } from 'react-hook-form';
import {
  DateInputField,
  MoneyInputField,
  SelectInputField,
  TextInputField,
} from '#kit/form/bound-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { writtenAs } from '#kit/form/record-values.ts';
import { throwIfErrors } from '#kit/record/field-errors.ts';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import type { DdKalem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_ALAN_KAYNAGI_ADLARI, DD_ALAN_KAYNAKLARI } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import { DD_KALEM_TURLERI } from '#shared/tesvik/doviz/kalemler.ts';
import { exchangeRateOf } from '#shared/text/exchange-rate.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import {
  convertField,
  type FieldErrorMap,
  minorToMoneyText,
  moneyTextToMinor,
  textOrNull,
} from '../../kit/convert.ts';
import { CorrectionDrawer, refuseTyped } from './correction-drawer.tsx';
import { FOREIGN_OPTIONS } from './options.ts';
import { RatePicker } from './rate-picker.tsx';
import { decimalToText, rateUnitOf, reasonError } from './sale-draft.ts';

/**
 * The draft of a new item. Numbers are held as text so that a half-typed amount stays in its field
 * until save reads it; the unit starts at 1 because a rate is usually typed for one unit of the
 * currency.
 */
const EMPTY = {
  kind: 'bankalar',
  description: '',
  currency: 'USD',
  amount: '',
  rate: '',
  rateUnit: '1',
  rateSource: '',
  valuationDate: '',
  source: 'elle',
  sourceNote: '',
  reason: '',
};
/**
 * Derived from EMPTY, so each field is a plain string, including the kind, the currency and the
 * source. A key added to EMPTY must also be filled by draftOf.
 */
type ItemDraft = typeof EMPTY;

/**
 * The amount is typed without a sign, so a kind with a negative etki says in its label that it is
 * subtracted.
 */
const KINDS = DD_KALEM_TURLERI.map(({ kod, ad, etki }) => ({
  value: kod,
  label: etki < 0 ? `${ad} (çıkarılır)` : ad,
}));

/**
 * Nulls become empty strings, which save turns back into null with textOrNull. The reason starts
 * empty even for a corrected item, so that each correction asks for its own.
 */
const draftOf = (item: DdKalem): ItemDraft => ({
  kind: item.kind,
  description: item.description,
  currency: item.currency,
  amount: minorToMoneyText(item.amountMinor),
  rate: decimalToText(item.rate),
  rateUnit: String(item.rateUnit),
  rateSource: item.rateSource ?? '',
  valuationDate: item.valuationDate ?? '',
  source: item.source,
  sourceNote: item.sourceNote ?? '',
  reason: '',
});

/**
 * The fields that writtenAs handles, with the way each is to be read. They are the same three that
 * get a label in useRecordSubmit, so keep the two in step.
 */
const COMPARED = [
  { key: 'description', kind: 'text' },
  { key: 'amount', kind: 'money' },
  { key: 'rate', kind: 'exchangeRate' },
];

interface Props {
  open: boolean;
  onClose(): void;
  companyId: string;
  fileId: string;
  /** The item that is corrected. */
  item?: DdKalem | null | undefined;
}

/** An item of the Ek-C form, valued at the rate of the year's first business day. */
export function ItemForm({ open, onClose, companyId, fileId, item }: Props) {
  // react-hook-form keeps the defaultValues of the first render; a different item passed later
  // does not refill the fields through this line.
  const form = useForm<ItemDraft>({ defaultValues: item ? draftOf(item) : EMPTY });
  const { mutateAsync } = useApiMutation('dovizDonusum.kalemKaydet');

  const save = async (draft: ItemDraft) => {
    // convertField puts its message in this map and returns the fallback, so a bad amount doesn't
    // hide a bad rate: both are shown at once.
    const errors: FieldErrorMap = {};
    const amountMinor = convertField(errors, 'amount', () => moneyTextToMinor(draft.amount), null);
    const rate = convertField(errors, 'rate', () => exchangeRateOf(draft.rate), null);
    const rateUnit = convertField(errors, 'rateUnit', () => rateUnitOf(draft.rateUnit), 1);
    // The order of the spread matters. An unreadable amount also comes out as null, and its own
    // message in errors then replaces the general one about a missing amount. A typed zero is not
    // null and passes this check.
    throwIfErrors({
      amount:
        amountMinor === null ? 'Tutarı yazın; tutarlar eksi yazılmaz, işareti kalem türü belirler.' : null,
      ...errors,
      description:
        draft.description.trim().length < 2 ? 'Kalem açıklaması en az 2 karakter olmalıdır.' : null,
      reason: item ? reasonError(draft.reason) : null,
    });
    // A null amount has already thrown above, so the 0 only satisfies the type. The id, version
    // and reason go along only for a correction. The form has no field for the note, so a
    // correction sends back the one the item has.
    await mutateAsync({
      companyId,
      fileId,
      ...(item && { id: item.id, version: item.version, reason: draft.reason }),
      kind: draft.kind,
      description: draft.description,
      currency: draft.currency,
      amountMinor: amountMinor ?? 0,
      rate,
      rateUnit,
      rateSource: textOrNull(draft.rateSource),
      valuationDate: textOrNull(draft.valuationDate),
      source: DD_ALAN_KAYNAKLARI.find((known) => known === draft.source),
      sourceNote: textOrNull(draft.sourceNote),
      note: item?.note ?? null,
    }).catch(refuseTyped);
  };
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: [
      'kind',
      'description',
      'currency',
      'amount',
      'rate',
      'rateUnit',
      'rateSource',
      'valuationDate',
      'source',
      'sourceNote',
      'reason',
    ],
    labels: { description: 'Açıklama', amount: 'Tutar', rate: 'Değerleme kuru' },
    save,
    success: item ? 'Kalem düzeltildi; önceki değerler sürüm geçmişinde saklandı.' : 'Kalem eklendi.',
    onDone: onClose,
    // The current values are laid over the item before the conversion, so fields missing from them
    // keep the item's value and the result is text like the rest of the draft. A new item has
    // nothing to compare with and gives an empty object.
    currentToValues: (current) => (item ? draftOf({ ...item, ...current }) : {}),
    written: (values) => writtenAs(COMPARED, values),
  });
  // Watching the whole form renders it again on each change, which keeps the currency of the
  // amount field and the three values given to RatePicker up to date.
  const { currency, valuationDate, rate } = form.watch();
  return (
    <CorrectionDrawer
      open={open}
      onClose={onClose}
      form={form}
      title={item ? 'Ek-C kalemini düzelt' : 'Ek-C kalemi ekle'}
      description="Tutarları artı yazın; işareti kalemin türü belirler."
      submitLabel="Kalemi kaydet"
      reason={item ? 'reason' : null}
      onSubmit={onSubmit}
      conflictDialog={conflictDialog}
    >
      <SelectInputField form={form} name="kind" label="Ek-C satırı" required options={KINDS} />
      <TextInputField form={form} name="description" label="Açıklama" required />
      <SelectInputField form={form} name="currency" label="Para birimi" required options={FOREIGN_OPTIONS} />
      <MoneyInputField form={form} name="amount" label="Tutar" currency={currency} required />
      <DateInputField
        form={form}
        name="valuationDate"
        label="Kur tarihi"
        hint="Form yılının ilk iş günü (2–4 Ocak)."
      />
      <TextInputField form={form} name="rate" label="Değerleme kuru" placeholder="40,5" />
      <TextInputField form={form} name="rateUnit" label="Kaç birim için" />
      <TextInputField form={form} name="rateSource" label="Kurun kaynağı" />
      <RatePicker
        currency={currency}
        date={valuationDate}
        rate={rate}
        onPick={({ rate, rateUnit, rateSource }) => {
          // The three values belong together: 40,5 for 100 units is a different rate from 40,5 for
          // one. The rate alone is set with shouldDirty, so it is what updates the dirty state
          // that the drawer reads.
          form.setValue('rate', rate, { shouldDirty: true });
          form.setValue('rateUnit', rateUnit);
          form.setValue('rateSource', rateSource);
        }}
      />
      <SelectInputField
        form={form}
        name="source"
        label="Tutarın kaynağı"
        options={labelOptions(DD_ALAN_KAYNAGI_ADLARI)}
      />
      <TextInputField form={form} name="sourceNote" label="Kaynak açıklaması" />
    </CorrectionDrawer>
  );
}

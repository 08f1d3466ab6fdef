/*
 * Records a customer's promise to pay and sends it through 'tahsilatSozu.ekle'. The field values
 * sit together in one state object, where most edits replace a single key and choosing an expected
 * item may fill several. On submit the values are read against the contract's input, two further
 * checks are added, and the mutation runs only when no error was found. Errors found here and
 * field issues returned by the server end up in the same map, so both appear beside their fields.
 */
import { useState } from 'react';
import { SelectField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { DateField, MoneyField } from '#kit/fields/typed-fields.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { readForm } from '#kit/form/record-values.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { tahsilatSozuEkle } from '#shared/contracts/musteri/tahsilat-sozu.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { TAHSILAT_SOZU_ALACAK_TURU_ADLARI, TAHSILAT_SOZU_KANAL_ADLARI } from '#shared/musteri/promises.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText, tryParseMoneyText } from '#shared/text/money-input.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { customerOptions, joinFacts } from '../common/actions.tsx';

/**
 * readForm takes this list to know which keys to read from the values and how. 'tutarMinor' is the
 * one read as money; the rest are read as text, the date included. The company id is not a field,
 * so submit passes it separately.
 */
const FIELDS = Object.entries({
  musteriId: 'text',
  unvan: 'text',
  alacakTuru: 'text',
  alacakNo: 'text',
  kalemId: 'text',
  para: 'text',
  tarih: 'text',
  tutarMinor: 'money',
  kanal: 'text',
  kisi: 'text',
  not: 'text',
}).map(([key, kind]) => ({ key, kind }));

export function SozEkleFormu({
  companyId,
  musteriId = '',
  onClose,
}: {
  companyId: string;
  musteriId?: string;
  onClose(): void;
}) {
  // State without a setter keeps this very object for as long as the form is mounted. The values
  // start as the same object, so `values !== blank` tells by identity whether anything was edited.
  // Typing a letter and deleting it again still counts as dirty, because each edit makes a new
  // object.
  const [blank] = useState({
    musteriId,
    unvan: '',
    alacakTuru: 'serbest',
    alacakNo: '',
    kalemId: '',
    para: 'TRY',
    tarih: todayLocal(),
    tutarMinor: '',
    kanal: 'telefon',
    kisi: '',
    not: '',
  });
  const [values, setValues] = useState(blank);
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const customers = useApiQuery('senet.cariler', { companyId });
  const items = useApiQuery('tahsilatSozu.kalemler', { companyId });
  const close = useOwnClose(onClose);
  const add = useApiMutation('tahsilatSozu.ekle', {
    // The kalemId in the answer, not the one in the form, picks the message.
    onSuccess({ kalemId }) {
      notifySuccess(
        kalemId
          ? 'Tahsilat sözü kaydedildi. Bağlı beklenen tahsilat kaleminden söz tutarı düşüldü; kalan kısım kalemin vadesiyle planda kaldı.'
          : 'Tahsilat sözü kaydedildi. Tarihi bugünden sonraysa nakit planına girer.',
      );
      close();
    },
    onError(error) {
      // Issues are keyed by path so that they fit the map the fields read. If two issues share a
      // path, the later message wins. An error without field issues has no field to sit at and
      // goes to a toast instead.
      const issues = fieldIssuesOf(error);
      if (issues.length) setErrors(Object.fromEntries(issues.map(({ path, message }) => [path, message])));
      else notifyError(error);
    },
  });

  function chooseItem(kalemId: string): void {
    // Choosing the empty option finds no item, so only kalemId changes and the amount and currency
    // stay. With an item, an amount already typed is kept and an empty one takes the item's
    // remainder; 'serbest' turns into 'acik_kalem', while a type such as 'fatura' is left alone.
    const item = items.data?.find(({ id }) => id === kalemId);
    setValues({
      ...values,
      kalemId,
      ...(item && {
        para: item.para,
        tutarMinor: values.tutarMinor || minorToMoneyText(item.kalanMinor),
        alacakTuru: values.alacakTuru === 'serbest' ? 'acik_kalem' : values.alacakTuru,
      }),
    });
  }
  function submit(): void {
    const { errors: found, payload } = readForm(FIELDS, values, tahsilatSozuEkle.input, { companyId });
    const amount = tryParseMoneyText(values.tutarMinor, { signed: true });
    // An empty amount that parses to no value counts as 0n and gets this message, as does a
    // negative one. Text that does not parse is skipped here, so whatever readForm found for it
    // stands.
    if (amount.ok && (amount.minor ?? 0n) <= 0n)
      found.tutarMinor = 'Söz verilen tutarı girin; sıfırdan büyük olmalı.';
    // One of the two must name the debtor; a name made of spaces does not count.
    if (!values.musteriId && !values.unvan.trim()) found.unvan = 'Müşteriyi seçin ya da cari unvanını yazın.';
    // Replacing the whole map also clears messages left from an earlier attempt, so this has to
    // run even when nothing was found.
    setErrors(found);
    if (!Object.keys(found).length) add.mutate(tahsilatSozuEkle.input.parse(payload));
  }
  // Gives a control its label, value, error and change handler by key. Props written after the
  // spread win, which is how the kalemId select swaps the plain handler for chooseItem.
  const field = (key: keyof typeof blank, label: string) => ({
    label,
    value: values[key],
    error: errors[key],
    onChange: (value: string) => setValues({ ...values, [key]: value }),
  });
  const wide = 'col-span-2 grid-cols-1';

  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title="Tahsilat sözü ekle"
      description="Söz, tarihinde beklenen bir tahsilat olarak 13 haftalık nakit planına girer."
      onSubmit={submit}
      submitting={add.isPending}
      dirty={values !== blank}
    >
      <QueryErrorNotice error={customers.error ?? items.error} what="Seçenekler" />
      <div className="grid grid-cols-2 items-start gap-4">
        <SelectField
          {...field('musteriId', 'Müşteri')}
          className={wide}
          emptyLabel="Dosyası olmayan cari"
          options={customerOptions(customers.data)}
        />
        {!values.musteriId && <TextField {...field('unvan', 'Cari unvanı')} className={wide} required />}
        <SelectField
          {...field('kalemId', 'Beklenen tahsilat kalemi')}
          className={wide}
          onChange={chooseItem}
          emptyLabel="Kaleme bağlı değil"
          hint="Bağlanan söz kalemin tutarından düşülür; aynı alacak iki kez sayılmaz."
          options={(items.data ?? []).map(({ id, baslik, cari, tarih, kalanMinor, para }) => ({
            value: id,
            label: joinFacts(baslik, cari, formatDate(tarih), formatMoneyMinor(kalanMinor, para)),
          }))}
        />
        <SelectField
          {...field('alacakTuru', 'Alacak')}
          options={labelOptions(TAHSILAT_SOZU_ALACAK_TURU_ADLARI)}
        />
        <TextField
          {...field('alacakNo', 'Fatura no ya da açıklama')}
          required={values.alacakTuru === 'fatura'}
        />
        <MoneyField {...field('tutarMinor', 'Tutar')} required />
        <SelectField {...field('para', 'Para birimi')} options={NAMED_CURRENCIES} />
        <DateField {...field('tarih', 'Söz verilen tarih')} required />
        <SelectField {...field('kanal', 'Kanal')} options={labelOptions(TAHSILAT_SOZU_KANAL_ADLARI)} />
        <TextField {...field('kisi', 'Sözü veren kişi')} className={wide} />
        <TextAreaField {...field('not', 'Not')} className={wide} />
      </div>
    </FormDrawer>
  );
}

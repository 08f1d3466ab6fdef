/*
 * Renders the form field part of a component gallery, with each group of fields inside a titled
 * Demo box. FieldSamples is the entry point: it keeps text, amount, currency, date and checkbox
 * values in local state and hands them to controlled fields, so what is typed comes back through
 * onChange and is rendered again. Several fields read the same state, so an edit in one box also
 * shows in others. SheetSample, SearchableChoice and BoundFields hold their own state apart from
 * it, and BoundFields uses react-hook-form instead of useState. Nothing here is saved or sent
 * anywhere.
 */
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { AranabilirSecici } from '#kit/fields/aranabilir-secici.tsx';
import {
  CellInput,
  CheckField,
  SelectField,
  TextAreaField,
  TextField,
} from '#kit/fields/controlled-fields.tsx';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { ColumnField, HeaderRowField, SheetField } from '#kit/fields/sheet-fields.tsx';
import { DateField, MoneyField, NumberField, PercentField } from '#kit/fields/typed-fields.tsx';
import { FormBolumu, SayisalGiris, TarihAlani } from '#kit/fields/uyum-fields.tsx';
import {
  ComboInputField,
  MoneyInputField,
  NumberInputField,
  PercentInputField,
  TextInputField,
} from '#kit/form/bound-fields.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { FormSection, PhoneInput, PlainInputField } from '#kit/form/plain-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Demo } from '../demo.tsx';

/**
 * Value and label are the same code, so 'USD' becomes { value: 'USD', label: 'USD' }. The list
 * sits at module level because both the select fields and SearchableChoice use it; the latter
 * copies each option before adding a group, leaving these objects unchanged.
 */
const CURRENCIES = ['TRY', 'USD', 'EUR'].map((value) => ({ value, label: value }));

/**
 * The only entry has index 0, which matches the fixed value={0} given to SheetField. If the index
 * changes, that value has to change with it.
 */
const SHEETS = [{ index: 0, name: 'Sayfa1' }];
/**
 * The rows differ in length on purpose for a header row choice: the first holds a single title
 * cell, the second holds three column names.
 */
const HEAD = [['Ocak faturaları'], ['Tarih', 'Fatura no', 'Tutar']];

/**
 * The chosen header row goes to HeaderRowField and also to ColumnField, so picking another row at
 * once changes which row the column field is given. Both fields receive the same HEAD rows, and
 * the two indexes only make sense against that array.
 */
function SheetSample() {
  // Counted from zero, 1 is the row 'Tarih', 'Fatura no', 'Tutar', and the column index 2 below is
  // then 'Tutar'.
  const [headerRow, setHeaderRow] = useState(1);
  // The type admits null so that "no column chosen" can be stored, since 0 would be a real column.
  const [column, setColumn] = useState<number | null>(2);
  return (
    <div className="grid gap-4 sm:grid-cols-3">
      <SheetField sheets={SHEETS} value={0} onChange={() => {}} />
      <HeaderRowField head={HEAD} value={headerRow} onChange={setHeaderRow} />
      <ColumnField label="Toplam" head={HEAD} headerRow={headerRow} value={column} onChange={setColumn} />
    </div>
  );
}

/**
 * State is shared across boxes: text fills both 'Unvan' and 'Açıklama', amount fills 'Tutar', 'Ana
 * para' and 'Borç', and date fills 'Vade' and 'Başlangıç'. Renaming or splitting one of these
 * values therefore touches more than one Demo.
 */
export function FieldSamples() {
  const [text, setText] = useState('Ada Ticaret A.Ş.');
  // Kept as text in Turkish notation, where dots group thousands and the comma starts the
  // decimals: '1.250.000,00' is one million two hundred and fifty thousand. As a string it can
  // also hold a half-typed amount.
  const [amount, setAmount] = useState('1.250.000,00');
  // Has to equal one of the values in CURRENCIES for the select to have a matching option.
  const [currency, setCurrency] = useState('TRY');
  // Year-month-day order is needed because the value also goes to a field with type="date", and
  // HTML date inputs accept only that form.
  const [date, setDate] = useState('2025-12-31');
  const [checked, setChecked] = useState(true);
  // Fields with a literal value and an empty onChange are held in one state, such as the tax
  // number '12' with its error or the disabled field, so typing cannot move them out of it. The
  // two ProgressLine calls contrast a known fraction, 0.456, with null, where the amount of
  // progress is not known.
  return (
    <div className="grid gap-5 xl:grid-cols-2">
      <Demo title="TextField, SelectField, TextAreaField, CheckField">
        <div className="grid gap-4 sm:grid-cols-2">
          <TextField
            label="Unvan"
            required
            value={text}
            onChange={setText}
            hint="Ticaret sicilindeki gibi."
          />
          <TextField label="Tutar" numeric value={amount} onChange={setAmount} />
          <TextField
            label="Vergi no"
            value="12"
            onChange={() => {}}
            error="Vergi numarası 10 haneli olmalıdır."
          />
          <TextField label="Kapalı alan" value="Değiştirilemez" onChange={() => {}} disabled />
          <SelectField
            label="Para birimi"
            value={currency}
            onChange={setCurrency}
            options={CURRENCIES}
            emptyLabel="Tümü"
          />
          <SelectField label="Seçilmemiş" value="" onChange={() => {}} options={CURRENCIES} />
          <TextAreaField label="Açıklama" value={text} onChange={setText} className="sm:col-span-2" />
          <CheckField
            label="Bildirim gönder"
            checked={checked}
            onChange={setChecked}
            hint="Her gün 09.00’da."
          />
        </div>
      </Demo>
      <Demo title="SheetField, HeaderRowField, ColumnField">
        <SheetSample />
      </Demo>
      <Demo title="FormBolumu, SayisalGiris, TarihAlani">
        <form className="grid gap-5">
          <FormBolumu baslik="Kredi" aciklama="Sözleşmedeki değerler.">
            <div className="grid gap-4 sm:grid-cols-2">
              <SayisalGiris label="Ana para" value={amount} onChange={setAmount} />
              <TarihAlani label="Vade" value={date} onChange={setDate} required />
            </div>
          </FormBolumu>
          <FormBolumu baslik="Teminat">
            <div className="grid gap-4 sm:grid-cols-2">
              <TarihAlani label="Tescil tarihi" value="" onChange={setDate} error="Tarih seçin." />
            </div>
          </FormBolumu>
        </form>
      </Demo>
      <Demo title="FormSection, PhoneInput, PlainInputField, CellInput">
        <FormSection title="İletişim">
          <PhoneInput
            id="galeri-telefon"
            value="0532"
            onChange={() => {}}
            error="Telefon numarası 10 ile 15 rakam arasında olmalıdır."
          />
        </FormSection>
        <div className="flex flex-wrap items-end gap-4">
          <PlainInputField label="Başlangıç" type="date" value={date} onChange={setDate} />
          <div className="w-32">
            <CellInput label="Borç" numeric value={amount} onChange={setAmount} />
          </div>
        </div>
      </Demo>
      <Demo title="MoneyField, PercentField, NumberField, DateField, NoteList">
        <div className="grid gap-4 sm:grid-cols-2">
          <MoneyField label="Masraf" currency="USD" value="" onChange={() => {}} />
          <PercentField label="Faiz" value="36,5" onChange={() => {}} />
          <NumberField label="Taksit sayısı" min={1} max={120} value="12" onChange={() => {}} />
          <DateField label="Son gün" value="" onChange={() => {}} />
        </div>
        <NoteList notes={['Oranlar 15.01.2026 günündendir.', 'Masraflar hesaba katılmadı.']} tone="warning" />
      </Demo>
      <Demo title="Formla bağlı alanlar">
        <BoundFields />
      </Demo>
      <Demo title="AranabilirSecici">
        <SearchableChoice />
      </Demo>
      <Demo title="ProgressLine">
        <ProgressLine value={0.456} label="Mizan okunuyor" />
        <ProgressLine value={null} label="Başlatılıyor…" />
      </Demo>
    </div>
  );
}

/**
 * Holds one currency although the picker takes a list: selected wraps it in an array, and onPick
 * replaces it, so picking 'USD' while 'TRY' is set leaves ['USD']. The trigger button shows the
 * same state, so its text follows the choice.
 */
function SearchableChoice() {
  // The picker is controlled, so it opens and closes only as onOpenChange writes here; storing a
  // currency does not touch this flag.
  const [open, setOpen] = useState(false);
  const [currency, setCurrency] = useState('TRY');
  // Each option gets group 'para', which must equal the value of the entry in groups for the two
  // to be matched. The spread creates new option objects on each render.
  return (
    <div>
      <AranabilirSecici
        open={open}
        onOpenChange={setOpen}
        label="Para birimi"
        options={CURRENCIES.map((option) => ({ ...option, group: 'para' }))}
        groups={[{ value: 'para', label: 'Para birimleri' }]}
        selected={[currency]}
        onPick={setCurrency}
        searchPlaceholder="Para birimi ara…"
        trigger={<Button variant="outline">{currency}</Button>}
      />
    </div>
  );
}

/**
 * One form object is passed to every field together with a name, and the field finds its value in
 * the form by that name. Each name therefore needs a key in defaultValues. There is no submit
 * handler, so the values stay inside the form.
 */
function BoundFields() {
  // Every default is a string, the numeric ones included, so an empty field can be '' rather than
  // 0. The days value '30' lies inside the 0 to 365 range set on its field, while limit starts
  // empty although it is marked required.
  const form = useForm({ defaultValues: { code: '120.01', limit: '', rate: '', days: '30', city: '' } });
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <TextInputField form={form} name="code" label="Hesap kodu" mono />
      <MoneyInputField form={form} name="limit" label="Limit" currency="TRY" required />
      <PercentInputField form={form} name="rate" label="İskonto" />
      <NumberInputField form={form} name="days" label="Vade (gün)" min={0} max={365} />
      <ComboInputField
        form={form}
        name="city"
        label="İl"
        hint="Listeden seçin ya da yazın."
        suggestions={[{ value: 'İzmir', label: 'İzmir' }]}
      />
    </div>
  );
}

/*
 * Lets the user edit how a source's tables and columns map to vouchers, accounts, customers and
 * their movements, and saves the result as a profile. The whole mapping lives in one form object,
 * split into parts; small helpers bind each part to the table sections and text fields. The form
 * starts from the profile's mapping or, without one, from the discovery's proposal. It is turned
 * into a real mapping only when the save button is pressed.
 */
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { Discovery, SourceProfileView } from '#shared/contracts/kaynak/kesif.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { FieldGrid } from '../baglanti/field-grid.tsx';
import {
  buildMapping,
  type Choices,
  LINE_FIELDS,
  type MappingPart,
  proposedForm,
  stateFromMapping,
} from './mapping-form.ts';
import { ColumnSelects, chosenTable, TableSection } from './table-section.tsx';

/**
 * The result follows the order of LINE_FIELDS, not that of the arguments, and a key that isn't in
 * that list is dropped silently.
 */
const lineFields = (...keys: string[]) => LINE_FIELDS.filter(([key]) => keys.includes(key));

/**
 * The lineKey is absent from the header's list because its column is picked from the voucher line
 * table, so it gets a separate select inside the header section.
 */
const FIELDS = {
  header: [['headerKey', 'Başlıktaki anahtar'], ...lineFields('date', 'voucherNo', 'voucherType')],
  accounts: [
    ['code', 'Hesap kodu'],
    ['name', 'Hesap adı'],
    ['level', 'Düzey'],
  ],
  customers: [
    ['code', 'Cari kodu'],
    ['title', 'Unvan'],
    ['taxNo', 'Vergi no'],
  ],
  moves: [
    ['customerCode', 'Cari kodu'],
    ...lineFields('date', 'debit', 'credit', 'amount', 'side', 'description', 'documentNo'),
  ],
} as const;

/**
 * The values are those that buildMapping tests for: "baslik" puts the filter on the header table,
 * and whatever else is held there counts as "satir".
 */
const FILTER_PLACES = [
  { value: 'satir', label: 'Fiş satırı' },
  { value: 'baslik', label: 'Fiş başlığı' },
];

/**
 * The profile is undefined when the source has none or its id isn't in the list; the form then
 * starts from the proposal.
 */
interface Props {
  source: DataSource;
  discovery: Discovery;
  profile: SourceProfileView | undefined;
}

export function MappingEditor({ source, discovery, profile }: Props) {
  // Both ids are part of the key, so choosing another profile brings up that profile's own entries
  // and leaves those of the former one alone.
  const entries = `veri.esleme.${source.id}.${profile?.id}`;
  // A discovery that is renewed for a table that was missing leaves what was chosen before it.
  const version = discovery.fetchedAt;
  // The stored mapping goes before the proposal, which is only used for a profile without a
  // mapping or for no profile at all.
  const [form, setForm, { begin: beginForm }] = useKeptEntries(
    `${entries}.alanlar`,
    () => (profile?.mapping ? stateFromMapping(profile.mapping) : proposedForm(discovery)),
    { version },
  );
  // Only a profile whose source is "kullanici" passes its name on; otherwise a name is made from
  // the source. The cut matches the field's maxLength: a source name of 115 characters plus the 9
  // of the suffix gives 124, so the last 4 are lost.
  const [name, setName, { begin: beginName }] = useKeptEntries(
    `${entries}.ad`,
    profile?.source === 'kullanici' ? profile.name : `${source.name} eşlemesi`.slice(0, 120),
    { version },
  );
  const save = useApiMutation('kaynak.eslemeKaydet', {
    // The password warning depends on the source as the save returned it, not on the prop: it
    // appears for "sql" sign-in when no secret is held and the access mode isn't the local backup.
    onSuccess({ source: { auth, hasSecret, accessMode } }) {
      // The form and its name are kept as two separate entries, so both have to be begun anew from
      // what was saved.
      beginForm(form);
      beginName(name);
      notifySuccess(
        auth === 'sql' && !hasSecret && accessMode !== 'yedek_yerel'
          ? 'Eşleme kaydedildi. Okunan firma değiştiği için kaynağın parolasını Bağlantı bölümünde yeniden yazın.'
          : 'Eşleme kaydedildi. Profil "doğrulanmalı" durumundadır; Excel mizanıyla doğrulayın.',
      );
    },
    onError: notifyError,
  });

  const bound = (part: MappingPart) => ({
    values: form[part],
    // Merges into the latest state rather than the rendered one, so two changes made before the
    // next render both stay. The other parts are carried over untouched.
    onChange: (changes: Choices) => setForm((last) => ({ ...last, [part]: { ...last[part], ...changes } })),
  });
  const section = (part: MappingPart) => ({
    ...bound(part),
    discovery,
    // Replaces the part instead of merging, which also clears its keys and typed value lists.
    // Choosing "not mapped" leaves { table: '' }, which buildMapping reads as no table.
    onTable: (table: string) => setForm({ ...form, [part]: { table } }),
  });
  const text = (part: MappingPart, key: string, label: string, hint?: string) => (
    <TextField
      label={label}
      {...(hint && { hint })}
      value={form[part][key] ?? ''}
      onChange={(value) => bound(part).onChange({ [key]: value })}
    />
  );
  // The two fields appear only once a side column is chosen. If that choice is removed, their
  // texts stay in the form, but buildMapping then leaves the side values out.
  const sides = (part: MappingPart) =>
    form[part].side && (
      <>
        {text(part, 'sideDebit', 'Borç yön değerleri', 'Virgülle ayırın (ör. B).')}
        {text(part, 'sideCredit', 'Alacak yön değerleri', 'Virgülle ayırın (ör. A).')}
      </>
    );
  // Also needed outside the line section: the header's lineKey and a filter on "satir" offer the
  // columns of this table.
  const lineTable = chosenTable(discovery, form.lines);
  // An empty filter has no place yet and is shown as "satir". Changing the place clears the
  // column, since the old one belongs to the other table. A column without a value gives no filter
  // at all, hence the hint that all firms are read.
  const { on = 'satir', column, value } = form.filter;

  return (
    <>
      <TableSection title="Fiş satırı" part="lines" fields={LINE_FIELDS} {...section('lines')}>
        {sides('lines')}
        {text('lines', 'opening', 'Açılış fişi türleri', 'Fiş türü sütunundaki değerler, virgülle.')}
        {text(
          'lines',
          'closing',
          'Kapanış fişi türleri',
          'Yazılmazsa kapanış fişleri gelir tablosunu sıfırlar.',
        )}
      </TableSection>
      <CheckField
        label="Tarih, fiş no ya da fiş türü ayrı bir başlık tablosunda"
        checked={form.useHeader}
        onChange={(useHeader) => setForm({ ...form, useHeader })}
      />
      {form.useHeader && (
        <TableSection title="Fiş başlığı" part="header" fields={FIELDS.header} {...section('header')}>
          <ColumnSelects table={lineTable} fields={[['lineKey', 'Satırdaki anahtar']]} {...bound('header')} />
        </TableSection>
      )}
      <TableSection title="Hesap planı" part="accounts" fields={FIELDS.accounts} {...section('accounts')} />
      <Card title="Firma süzgeci" description="Yalnız birden çok firma aynı tabloyu kullanıyorsa gerekir.">
        <FieldGrid>
          <SelectField
            label="Süzgecin tablosu"
            value={on}
            options={FILTER_PLACES}
            onChange={(place) => bound('filter').onChange({ on: place, column: '' })}
          />
          <ColumnSelects
            table={on === 'baslik' ? chosenTable(discovery, form.header) : lineTable}
            fields={[['column', 'Firma sütunu']]}
            {...bound('filter')}
          />
          {text(
            'filter',
            'value',
            'Firmanın değeri',
            column && !value ? 'Değer yazılmazsa bütün firmalar okunur.' : undefined,
          )}
        </FieldGrid>
      </Card>
      <TableSection
        title="Cari kart"
        description="İsteğe bağlıdır."
        part="customers"
        fields={FIELDS.customers}
        {...section('customers')}
      />
      <TableSection
        title="Cari hareket"
        description="İsteğe bağlıdır."
        part="customerMoves"
        fields={FIELDS.moves}
        {...section('moves')}
      >
        {sides('moves')}
      </TableSection>
      <div className="flex items-end gap-2">
        <TextField className="w-96" label="Profil adı" value={name} onChange={setName} maxLength={120} />
        <ActionButton
          permission={profile?.mapping ? 'edit' : 'create'}
          disabled={save.isPending}
          disabledReason={
            form.lines.accountCode ? null : 'Önce fiş satırı tablosunu ve hesap kodu sütununu seçin.'
          }
          onClick={() =>
            save.mutate({ sourceId: source.id, version: source.version, name, mapping: buildMapping(form) })
          }
        >
          Eşlemeyi kaydet
        </ActionButton>
      </div>
    </>
  );
}

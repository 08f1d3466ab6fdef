/*
 * Holds the three drawers through which legal parameters are written: a new version of any code, a
 * new value for a chosen version, and the source details of a version. The first two share their
 * value and validity fields, and datedValueOf turns these into errors and a payload, to which each
 * form adds its own. Both also show what an empty end date will lead to and may ask about an
 * unusual rate. The source form stands apart: it updates the chosen version's record and leaves
 * value and dates out of its payload. Text is read through reader, so trimming and the handling of
 * missing values are the same throughout.
 */
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import {
  CALL_STATUS_LABELS,
  CALL_STATUSES,
  DOCUMENT_TYPE_LABELS,
  type LegalValueType,
  PARAMETER_DOCUMENT_TYPES,
  PARAMETER_VALUE_TYPE_LABELS,
  PARAMETER_VALUE_TYPES,
  PROGRAM_STATUS_LABELS,
  PROGRAM_STATUSES,
} from '#shared/parametre/record-values.ts';
import { USER_ENTERED_PARAMETERS } from '#shared/parametre/seeds/user-entered.ts';
import { unusualRateQuestion } from '#shared/parametre/unusual-rate.ts';
import { usualEnd } from '#shared/parametre/usual-end.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { validityText, valueText } from './columns.tsx';

/**
 * Applied to the basis of a new version and to the reason for a source update. The message in
 * KaynakKaydiForm spells out the number 5, so the two have to change together.
 */
const LEAST_CHARACTERS = 5;
const ENTERED =
  'Yeni sürüm eklendi. Onay politikası kapalıysa hemen yürürlüktedir (Düzenlenmiş); açıksa başka bir yetkili onaylayana kadar “Doğrulanmalı” kalır.';

/**
 * The Record type demands a hint for every value type, so a new type can't be added without one.
 */
const VALUE_HINTS: Readonly<Record<LegalValueType, string>> = {
  oran: 'Yüzde 25 için 0,25 veya 1/4 yazın.',
  katsayi: 'Örneğin 7,5 veya 1/2.',
  tutar: 'Binlik ayırıcı olmadan: 250000 veya 1234,56.',
  tarih: 'Tarihi seçin.',
  metin: 'Önceki sürümlerin biçimini koruyun.',
};

/**
 * Only tarih gets a date picker. Numbers stay text fields because forms such as 1/4 or 0,25 are
 * accepted, which a numeric input would refuse.
 */
const valueField = (type: LegalValueType): RecordFormField => ({
  key: 'value',
  label: 'Değer',
  kind: type === 'tarih' ? 'date' : 'text',
  required: true,
  hint: VALUE_HINTS[type],
});

const VALIDITY_FIELDS: readonly RecordFormField[] = [
  { key: 'validFrom', label: 'Yürürlük başlangıcı', kind: 'date', required: true },
  {
    key: 'validTo',
    label: 'Yürürlük bitişi',
    kind: 'date',
    hint: 'Boş kalırsa kodun önceki değerleri gibi biter.',
  },
];

/** What an empty last day will become. */
function EndNotice({ code, versions, values }: EndNoticeProps) {
  // Nothing is shown without a start date, with an end date already typed, or for a code that has
  // no versions yet, since there is then no earlier pattern to follow.
  const validFrom = reader(values)('validFrom');
  if (!validFrom || reader(values)('validTo') || !versions.some((version) => version.code === code))
    return null;
  // The end is worked out from the code's versions and the new start. When there is none, the
  // notice says that the value holds until a newer one is entered.
  const end = usualEnd(versions, code, validFrom);
  return (
    <Notice>
      {end
        ? `Bitiş yazılmadığı için bu değer ${formatDateTR(end)} gününe kadar geçerli olur.`
        : 'Bitiş yazılmadığı için bu değer yenisi girilene kadar geçerli olur.'}
    </Notice>
  );
}
interface EndNoticeProps {
  code: string;
  versions: readonly ParameterRecord[];
  values: RecordFormValues;
}

const SOURCE_FIELD: RecordFormField = {
  key: 'officialSource',
  label: 'Resmî kaynak',
  kind: 'text',
  wide: true,
};

/**
 * Takes the values first and the key second, so a form can bind it once and read many fields. A
 * missing or null value becomes an empty text, and spaces are trimmed: “ 0,25 ” is read as “0,25”,
 * and a field with only spaces counts as empty.
 */
const reader = (values: RecordFormValues) => (key: string) => String(values[key] ?? '').trim();

/**
 * The payload is built even when there are errors, so a caller must look at both. An empty end
 * date or source becomes null, but basis stays a string: ParameterForm measures its length and
 * EditForm allows it to be empty.
 */
function datedValueOf(values: RecordFormValues) {
  const text = reader(values);
  const [value, validFrom] = [text('value'), text('validFrom')];
  return {
    errors: {
      value: value ? null : 'Değeri yazın.',
      validFrom: validFrom ? null : 'Yürürlük başlangıç tarihini seçin.',
    },
    payload: {
      value,
      validFrom,
      validTo: text('validTo') || null,
      basis: text('basis'),
      officialSource: text('officialSource') || null,
    },
  };
}

/**
 * Prepares a new version from what is known about the code. Value, dates, basis and note are not
 * copied, because they belong to the single version and have to be entered anew.
 */
function defaultsFor(code: string, versions: readonly ParameterRecord[]): RecordFormValues {
  const known = versions.find((version) => version.code === code);
  // An existing version comes first, then the list of parameters that users enter themselves. For
  // a code found in neither, the empty array lets the defaults apply, so the value type starts as
  // oran. Each default replaces undefined only.
  const [name = '', category = '', valueType = 'oran'] = known
    ? [known.name, known.category, known.valueType]
    : (USER_ENTERED_PARAMETERS[code] ?? []);
  // Only an existing version can supply a unit and a source; the entries of
  // USER_ENTERED_PARAMETERS are read for name, category and value type alone.
  const copied = { unit: known?.unit ?? '', officialSource: known?.officialSource ?? '' };
  return {
    code,
    name,
    category,
    valueType,
    ...copied,
    value: '',
    validFrom: '',
    validTo: '',
    basis: '',
    note: '',
  };
}

interface NewVersionProps {
  /** Empty for a code that is yet to be named. */
  code: string;
  /**
   * Versions of other codes may be among them: defaultsFor and EndNotice both pick out their code
   * themselves.
   */
  versions: readonly ParameterRecord[];
  categories: readonly { value: string; label: string }[];
  onClose(): void;
}

/**
 * The code can be given or left empty, and stays editable either way. The end notice follows the
 * code typed in the form, not the prop, so it changes when the user names another parameter.
 */
export function ParameterForm({ code, versions, categories, onClose }: NewVersionProps) {
  const save = useApiMutation('uyum.parametreEkle');
  // A calculation that lacks a value leads here whoever made it.
  const disabledReason = usePermission().reasonFor('create', 'uyum');
  return (
    <RecordFormDrawer
      open
      disabledReason={disabledReason}
      onOpenChange={onClose}
      title="Yeni sürüm"
      context="Ortak kayıt: tüm şirketler"
      initial={defaultsFor(code, versions)}
      fields={[
        { key: 'code', label: 'Kod', kind: 'text', required: true },
        { key: 'category', label: 'Kategori', kind: 'select', required: true, options: categories },
        { key: 'name', label: 'Ad', kind: 'text', required: true, wide: true },
        {
          key: 'valueType',
          label: 'Değer türü',
          kind: 'select',
          required: true,
          options: labelOptions(PARAMETER_VALUE_TYPE_LABELS),
        },
        { key: 'unit', label: 'Birim', kind: 'text' },
        ...PARAMETER_VALUE_TYPES.map((type) => ({
          ...valueField(type),
          wide: true,
          // There is one value field for each type, all under the key value, and only the one for
          // the chosen type is visible. This lets the hint and the kind of input follow the type
          // while datedValueOf still reads a single key.
          visibleWhen: (values: RecordFormValues) => values.valueType === type,
        })),
        ...VALIDITY_FIELDS,
        { key: 'basis', label: 'Dayanak', kind: 'textarea', required: true, wide: true },
        SOURCE_FIELD,
        { key: 'note', label: 'Not', kind: 'textarea', wide: true },
      ]}
      successMessage={ENTERED}
      build={(values) => {
        const text = reader(values);
        // The shared errors are spread first and the checks on code, name and basis are added.
        // Basis is measured after trimming: “Md.” has 3 characters and is refused, “Md. 3” has 5
        // and passes. A value type that chosenOf doesn't recognise falls back to oran.
        const { errors, payload } = datedValueOf(values);
        return {
          errors: {
            ...errors,
            code: text('code') ? null : 'Parametre kodunu yazın (ör. KV_ORANI).',
            name: text('name') ? null : 'Parametrenin adını yazın.',
            basis:
              payload.basis.length < LEAST_CHARACTERS
                ? 'Dayanağı (mevzuat maddesi, karar numarası) yazın.'
                : null,
          },
          payload: {
            ...payload,
            code: text('code'),
            category: text('category'),
            name: text('name'),
            valueType: chosenOf(PARAMETER_VALUE_TYPES, values.valueType) ?? 'oran',
            unit: text('unit') || null,
            note: text('note') || null,
          },
        };
      }}
      preview={(values) => <EndNotice code={reader(values)('code')} versions={versions} values={values} />}
      question={(payload) => (payload.valueType === 'oran' ? unusualRateQuestion(payload, versions) : null)}
      mutate={save.mutateAsync}
    />
  );
}

interface VersionProps {
  version: ParameterRecord;
  onClose(): void;
}

/**
 * Despite the title no version is overwritten: the form creates a separate one under the same code
 * through its own mutation. The fields therefore start without the old value, which the notice
 * shows instead. Name, category, value type and unit are not in the payload, and the value type of
 * the chosen version decides the input and whether a rate question is asked.
 */
export function EditForm({ version, versions, onClose }: VersionProps & Pick<NewVersionProps, 'versions'>) {
  const save = useApiMutation('uyum.parametreDuzenle');
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title="Değeri düzenle"
      context={version.name}
      notice={`Seçilen sürüm: ${valueText(version)}, ${validityText(version)}. Yeni değer kendi tarihinden başlayan ayrı bir sürüm olur; eskisi değişmez.`}
      initial={{ value: '', validFrom: '', validTo: '', basis: '', officialSource: '', reason: '' }}
      fields={[
        { ...valueField(version.valueType), wide: true },
        ...VALIDITY_FIELDS,
        {
          key: 'basis',
          label: 'Dayanak',
          kind: 'textarea',
          wide: true,
          hint: 'Boş kalırsa önceki dayanak anılır.',
        },
        SOURCE_FIELD,
        { key: 'reason', label: 'Gerekçe', kind: 'textarea', required: true, wide: true },
      ]}
      successMessage={ENTERED}
      build={(values) => {
        // Only value and start date can cause errors here. Basis may be left empty, as its hint
        // says, so the length check of ParameterForm is not repeated.
        const { errors, payload } = datedValueOf(values);
        return { errors, payload: { ...payload, code: version.code, reason: reader(values)('reason') } };
      }}
      preview={(values) => <EndNotice code={version.code} versions={versions} values={values} />}
      question={(payload) => (version.valueType === 'oran' ? unusualRateQuestion(payload, versions) : null)}
      mutate={save.mutateAsync}
    />
  );
}

const UNSET = 'Belirtilmemiş';

/**
 * The keys stay literal types through as const, which KaynakKaydiForm needs to read version[key]
 * for the initial values, while satisfies still checks each entry as a form field. A field added
 * here is shown and prefilled at once, but it is saved only when the payload in KaynakKaydiForm
 * names it too.
 */
const SOURCE_RECORD_FIELDS = [
  {
    key: 'documentType',
    label: 'Belge türü',
    kind: 'select',
    emptyLabel: UNSET,
    options: labelOptions(DOCUMENT_TYPE_LABELS),
  },
  { key: 'article', label: 'Madde', kind: 'text' },
  { key: 'officialSource', label: 'Resmî bağlantı', kind: 'text', wide: true },
  { key: 'accessedAt', label: 'Erişim tarihi', kind: 'date' },
  { key: 'institution', label: 'Kurum', kind: 'text' },
  {
    key: 'sourceVersion',
    label: 'Kaynağın sürümü',
    kind: 'text',
    hint: 'Resmî Gazete sayısı veya değişiklik numarası.',
  },
  { key: 'documentVersion', label: 'Belge sürümü', kind: 'text' },
  { key: 'documentHash', label: 'Saklanan kopyanın SHA-256 özeti', kind: 'text', wide: true },
  { key: 'programId', label: 'Program', kind: 'text' },
  {
    key: 'programStatus',
    label: 'Programın durumu',
    kind: 'select',
    emptyLabel: UNSET,
    options: labelOptions(PROGRAM_STATUS_LABELS),
  },
  { key: 'callId', label: 'Çağrı', kind: 'text' },
  {
    key: 'callStatus',
    label: 'Çağrının durumu',
    kind: 'select',
    emptyLabel: UNSET,
    options: labelOptions(CALL_STATUS_LABELS),
  },
] as const satisfies readonly RecordFormField[];

/**
 * Unlike the other two forms, this one opens with the version's present details and sends the
 * whole set back, including those the user didn't touch. The payload also carries the id and
 * version number of the record it started from.
 */
export function KaynakKaydiForm({ version, onClose }: VersionProps) {
  const save = useApiMutation('uyum.parametreKaynakGuncelle');
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title="Kaynak kaydı"
      context={`${version.code} · ${validityText(version)}`}
      initial={{
        ...Object.fromEntries(SOURCE_RECORD_FIELDS.map(({ key }) => [key, version[key] ?? ''])),
        reason: '',
      }}
      fields={[
        ...SOURCE_RECORD_FIELDS,
        { key: 'reason', label: 'Gerekçe', kind: 'textarea', required: true, wide: true },
      ]}
      successMessage="Kaynak kaydı güncellendi. Kontrol eden kişi ve tarih otomatik yazıldı."
      build={(values) => {
        // Clearing a prefilled text sends null, so the old entry isn't kept without notice. The
        // three selects go through chosenOf instead, which checks them against their lists of
        // permitted values.
        const text = reader(values);
        // Kept in a constant because both the check and the payload need the trimmed text. Spaces
        // don't help to reach the minimum: “ok” followed by four spaces counts as 2 characters and
        // is refused.
        const reason = text('reason');
        return {
          errors: {
            reason:
              reason.length < LEAST_CHARACTERS
                ? 'Kaynak kaydını neden güncellediğinizi yazın (en az 5 karakter).'
                : null,
          },
          payload: {
            article: text('article') || null,
            officialSource: text('officialSource') || null,
            accessedAt: text('accessedAt') || null,
            institution: text('institution') || null,
            sourceVersion: text('sourceVersion') || null,
            documentVersion: text('documentVersion') || null,
            documentHash: text('documentHash') || null,
            programId: text('programId') || null,
            callId: text('callId') || null,
            // They have no field here and stay as they are.
            conditions: undefined,
            documentType: chosenOf(PARAMETER_DOCUMENT_TYPES, values.documentType),
            programStatus: chosenOf(PROGRAM_STATUSES, values.programStatus),
            callStatus: chosenOf(CALL_STATUSES, values.callStatus),
            id: version.id,
            version: version.version,
            reason,
          },
        };
      }}
      mutate={save.mutateAsync}
    />
  );
}

/*
 * Builds the drawer that adds or edits one SGK workplace, and turns the typed headcount averages
 * into whole hundredths before saving. The averages exist twice in the form, once for today and
 * once for a chosen past month, and the month field decides which pair is visible. On save, build
 * reads the visible pair, joins it with the held record and the plain fields, and hands back
 * errors and payload. The payload is then parsed by the contract's input schema before it is sent.
 */
import { convertField } from '#kit/fields/field-conversion.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, heldBeside, readForm } from '#kit/form/record-values.ts';
import { HAZARD_CLASS_LABELS } from '#shared/bordro/uygunluk/labels.ts';
import { averageX100ToText } from '#shared/bordro/uygunluk/quota.ts';
import { type SgkWorkplace, sgkIsyeriKaydet } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { addMonths } from '#shared/dates/months.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { currentMonth } from '../cerceve/convert.ts';

const FIELDS: readonly RecordFormField[] = [
  { key: 'name', label: 'İşyeri adı', kind: 'text', required: true, maxLength: 200, wide: true },
  { key: 'registryNo', label: 'SGK sicil no', kind: 'text', maxLength: 60 },
  { key: 'naceCode', label: 'NACE kodu', kind: 'text', maxLength: 12 },
  {
    key: 'hazardClass',
    label: 'Tehlike sınıfı',
    kind: 'select',
    options: labelOptions(HAZARD_CLASS_LABELS),
    emptyLabel: 'Girilmedi',
  },
  { key: 'establishedOn', label: 'Tescil tarihi', kind: 'date' },
  { key: 'manufacturing', label: 'İmalat sektöründe', kind: 'check', wide: true },
];

const AVERAGES = [
  { key: 'baselineSixMonthAvgX100', label: 'Son altı ayın ortalaması', kind: 'text' },
  { key: 'baselinePriorYearAvgX100', label: 'Önceki yılın ortalaması', kind: 'text' },
] as const;
/**
 * Gives a past month's average its own form key, such as baselineSixMonthAvgX100:ay, so its text
 * never overwrites today's. build maps it back to the plain key.
 */
const ofMonth = (key: string) => `${key}:ay`;

/**
 * An empty month, the select's "Bugünkü" choice, means today's averages.
 */
const isCurrent = ({ averagesMonth }: RecordFormValues) => !averagesMonth;
/** Another month's begin empty, so that none of today's is taken for them. */
const AVERAGE_FIELDS: readonly RecordFormField[] = [
  ...AVERAGES.map((field) => ({ ...field, visibleWhen: isCurrent })),
  ...AVERAGES.map((field) => ({
    ...field,
    key: ofMonth(field.key),
    hint: 'Boşsa değişmez.',
    visibleWhen: (values: RecordFormValues) => !isCurrent(values),
  })),
];

/** No incentive for added staff runs longer. */
const MOST_MONTHS = 60;
/**
 * A function rather than a constant, so the list is counted from the month at render time. In
 * March 2025 it runs from February 2025 back to March 2020; the current month is left out because
 * the empty choice covers it.
 */
const monthField = (): RecordFormField => ({
  key: 'averagesMonth',
  label: 'Hangi ayın ortalamaları',
  kind: 'select',
  section: 'Ortalama sigortalı sayısı',
  emptyLabel: 'Bugünkü',
  options: Array.from({ length: MOST_MONTHS }, (_, index) => addMonths(currentMonth(), -index - 1)).map(
    (value) => ({ value, label: formatMonth(value) }),
  ),
  hint: 'Her çalışan, işe girdiği aydaki ortalamayla ölçülür. Yanlış girilmiş eski bir ortalamayı ayını seçerek düzeltin.',
  wide: true,
});

const shownAverages = (held: Readonly<Record<string, unknown>>) =>
  Object.fromEntries(
    AVERAGES.map(({ key }) => {
      // A stored 0 is a number and is shown; null or a missing value becomes an empty field.
      const stored = held[key];
      return [key, typeof stored === 'number' ? averageX100ToText(stored) : ''];
    }),
  );

/**
 * Joins digits as text, so no decimal fraction is ever multiplied: "12,5" gives "12" and "50",
 * hence 1250, and "12" gives 1200. Blank text is null, which is different from 0.
 */
export function averageTextToX100(text: string): number | null {
  if (!text.trim()) return null;
  const [, whole, fraction = ''] = /^(\d+)(?:[.,](\d{1,2}))?$/.exec(text.trim()) ?? [];
  // A typed "0" passes, since whole is then a non-empty string. Signs, thousands separators and a
  // third decimal do not match and end here.
  if (!whole) throw new RangeError('Ortalama sigortalı sayısını en fazla iki ondalıkla yazın (ör. 12,50).');
  return Number(whole + fraction.padEnd(2, '0'));
}

interface Props {
  companyId: string;
  /** None adds one. */
  workplace: SgkWorkplace | undefined;
  onSaved(id: string): void;
  onClose(): void;
}

export function WorkplaceDrawer({ companyId, workplace, onSaved, onClose }: Props) {
  const { mutateAsync } = useApiMutation('sgkTesvik.isyeriKaydet', { onSuccess: ({ id }) => onSaved(id) });
  function build(values: RecordFormValues) {
    const refused = {};
    const averages = AVERAGES.map(({ key }) => {
      // Reads and reports under the key of the visible field, while the result is returned under
      // the contract's key.
      const shown = isCurrent(values) ? key : ofMonth(key);
      return [key, convertField(refused, shown, () => averageTextToX100(String(values[shown] ?? '')), null)];
    });
    // Order matters: the held values come first, so the company, month and newly typed averages
    // replace them.
    const fixed = {
      ...heldBeside(FIELDS, sgkIsyeriKaydet.input, workplace),
      companyId,
      averagesMonth: String(values.averagesMonth ?? '') || null,
      ...Object.fromEntries(averages),
    };
    const { errors, payload } = readForm(FIELDS, values, sgkIsyeriKaydet.input, fixed);
    return { errors: { ...errors, ...refused }, payload };
  }
  // In initial, the blank defaults cover both pairs of averages and the stored values are spread
  // last, so today's pair is filled and the past month's stays empty. Spreading an undefined
  // workplace gives an empty object, which leaves a new record blank.
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title={workplace ? 'İşyerini düzenle' : 'Yeni işyeri'}
      fields={[...FIELDS, monthField(), ...AVERAGE_FIELDS]}
      initial={{
        ...defaultsOf(AVERAGE_FIELDS, undefined),
        ...defaultsOf(FIELDS, workplace),
        averagesMonth: '',
        ...shownAverages({ ...workplace }),
      }}
      currentToValues={shownAverages}
      successMessage="İşyeri kaydedildi."
      build={build}
      mutate={(payload) => mutateAsync(sgkIsyeriKaydet.input.parse(payload))}
    />
  );
}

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
import { useApiMutation } from '../../../app/api/hooks.ts';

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
  {
    key: 'baselineSixMonthAvgX100',
    label: 'Son altı ayın ortalaması',
    kind: 'text',
    section: 'Ortalama sigortalı sayısı',
    hint: 'İlave istihdam şartı buna göre ölçülür.',
  },
  { key: 'baselinePriorYearAvgX100', label: 'Önceki yılın ortalaması', kind: 'text' },
] as const;

const shownAverages = (held: Readonly<Record<string, unknown>>) =>
  Object.fromEntries(
    AVERAGES.map(({ key }) => {
      const stored = held[key];
      return [key, typeof stored === 'number' ? averageX100ToText(stored) : ''];
    }),
  );

export function averageTextToX100(text: string): number | null {
  if (!text.trim()) return null;
  const [, whole, fraction = ''] = /^(\d+)(?:[.,](\d{1,2}))?$/.exec(text.trim()) ?? [];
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
    const averages = AVERAGES.map(({ key }) => [
      key,
      convertField(refused, key, () => averageTextToX100(String(values[key])), null),
    ]);
    const fixed = {
      ...heldBeside(FIELDS, sgkIsyeriKaydet.input, workplace),
      companyId,
      ...Object.fromEntries(averages),
    };
    const { errors, payload } = readForm(FIELDS, values, sgkIsyeriKaydet.input, fixed);
    return { errors: { ...errors, ...refused }, payload };
  }
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title={workplace ? 'İşyerini düzenle' : 'Yeni işyeri'}
      fields={[...FIELDS, ...AVERAGES]}
      initial={{ ...defaultsOf(FIELDS, workplace), ...shownAverages({ ...workplace }) }}
      currentToValues={shownAverages}
      successMessage="İşyeri kaydedildi."
      build={build}
      mutate={(payload) => mutateAsync(sgkIsyeriKaydet.input.parse(payload))}
    />
  );
}

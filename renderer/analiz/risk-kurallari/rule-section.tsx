/*
 * Lists a company's risk rules and lets the user add, edit or switch them on and off. The list,
 * its columns and the status change are handed to the shared WatchSection, which calls back for
 * the form when a rule is opened or a new one is wanted. The form converts the threshold in both
 * directions, because what the user types depends on the unit of the chosen metric and differs
 * from what is stored.
 */
import { RecordFormDrawer, type RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { RiskRule } from '#shared/contracts/denetim/risk-zinciri.ts';
import { RULE_STATUS_TEXT } from '#shared/denetim/kpi.ts';
import {
  RISK_CHAIN_LEVEL_TEXT,
  RISK_CHAIN_LEVELS,
  RISK_RULE_COMPARATOR_TEXT,
  RISK_RULE_COMPARATORS,
  WEIGHT_RULE,
} from '#shared/denetim/risk-zinciri/labels.ts';
import { conditionText } from '#shared/denetim/risk-zinciri/user-rules.ts';
import { toDisplayValue, toStoredValue } from '#shared/oran/advanced/metric-input.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { thresholdFields, unitOfRatio } from '../trend-kpi/threshold-fields.ts';
import { WatchSection } from '../trend-kpi/watch-section.tsx';
import { LevelBadge } from './run-tabs.tsx';

const column = columnsOf<RiskRule>();
/**
 * The level column spreads a status column first and then replaces its `cell`; in the reverse
 * order the coloured badge would be overwritten.
 */
const COLUMNS = [
  column.text('Kural', ({ name }) => name),
  column.text('Koşul', conditionText, { givesWay: false }),
  {
    ...column.status(RISK_CHAIN_LEVEL_TEXT, ({ level }) => level, 'Seviye'),
    cell: ({ level }: RiskRule) => <LevelBadge level={level} />,
  },
  column.count('Ağırlık', ({ weight }) => weight),
  column.status(RULE_STATUS_TEXT, ({ status }) => status),
  column.text('Uyarı', ({ message }) => message),
];

export function RuleSection({ companyId }: { companyId: string }) {
  const rules = useApiQuery('analizGelismis.kurallar', { companyId });
  const setStatus = useApiMutation('analizGelismis.kuralDurum');
  // WatchSection does not know the company, so `companyId` is added to the status change here. The
  // same callback shape serves adding and editing: the form gets a rule or null.
  return (
    <WatchSection<RiskRule>
      title="Şirketin risk kuralları"
      description="Koşulu sağlanan etkin kural, risk zincirinde sizin yazdığınız uyarıyla bulgu olur."
      addLabel="Kural ekle"
      caption="Risk kuralları"
      storageKey="analiz.risk-kurallari"
      query={rules}
      columns={COLUMNS}
      empty={{ title: 'Risk kuralı yok', description: 'Bir gösterge ve eşik seçerek ilk kuralı ekleyin.' }}
      nameOf={({ name }) => name}
      success="Kuralın durumu güncellendi."
      setStatus={(change) => setStatus.mutateAsync({ companyId, ...change })}
      form={(rule, onClose) => <RuleForm companyId={companyId} rule={rule} onClose={onClose} />}
    />
  );
}

/**
 * Keeps the order in which the labels are written in their record.
 */
const choices = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

function RuleForm({
  companyId,
  rule,
  onClose,
}: {
  companyId: string;
  rule: RiskRule | null;
  onClose(): void;
}) {
  const metrics = useApiQuery('analizGelismis.gostergeler', {}).data ?? [];
  const add = useApiMutation('analizGelismis.kuralEkle');
  const change = useApiMutation('analizGelismis.kuralGuncelle');
  // Turns the form's loose values into field errors and a typed payload. Both are built on each
  // call, so the payload also exists when an error is set.
  const build = (values: RecordFormValues) => {
    // A value that was not filled in becomes an empty string, not the text "undefined".
    const typed = (key: string) => String(values[key] ?? '').trim();
    // The metric has to be known first, since its unit decides how the typed number is read.
    const threshold = toStoredValue(unitOfRatio(values.metricCode), typed('threshold'));
    // The weight must be a whole number from 1 to 10 without a leading zero: "10" passes, while
    // "0", "05", "11" and "2,5" do not. Looking the comparator and level up in their lists narrows
    // plain strings to the allowed values, with the new-rule defaults as fallback.
    return {
      errors: {
        threshold: threshold ? null : 'Eşik değeri sayı olmalıdır (ör. 1,2; yüzde oranlar için 30).',
        weight: /^([1-9]|10)$/.test(typed('weight')) ? null : WEIGHT_RULE,
      },
      payload: {
        companyId,
        name: typed('name'),
        metricCode: typed('metricCode'),
        threshold: threshold ?? '',
        weight: Number(typed('weight')),
        message: typed('message'),
        comparator: RISK_RULE_COMPARATORS.find((known) => known === values.comparator) ?? 'lt',
        level: RISK_CHAIN_LEVELS.find((known) => known === values.level) ?? 'orta',
      },
    };
  };
  // These defaults fill the form for a new rule, where `rule` is null and the empty object is
  // unpacked.
  const {
    name = '',
    metricCode = 'CARI_ORAN',
    comparator = 'lt',
    threshold = null,
    weight = 5,
    level = 'orta',
    message = '',
  } = rule ?? {};
  // `currentToValues` repeats the threshold conversion for a record handed in by the drawer, so
  // that it is shown in the same unit as the initial one. On saving, an existing rule sends its id
  // and version with the input; a new rule has neither.
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title={rule ? 'Risk kuralını düzenle' : 'Risk kuralı ekle'}
      successMessage={rule ? 'Risk kuralı güncellendi.' : 'Risk kuralı eklendi.'}
      initial={{
        name,
        metricCode,
        comparator,
        level,
        message,
        weight: String(weight),
        threshold: toDisplayValue(unitOfRatio(metricCode), threshold),
      }}
      fields={[
        { key: 'name', label: 'Kural adı', kind: 'text', required: true, wide: true },
        {
          key: 'metricCode',
          label: 'Gösterge',
          kind: 'select',
          required: true,
          options: metrics.map((metric) => ({ value: metric.code, label: metric.name })),
        },
        {
          key: 'comparator',
          label: 'Koşul',
          kind: 'select',
          required: true,
          options: choices(RISK_RULE_COMPARATOR_TEXT),
        },
        ...thresholdFields('metricCode'),
        {
          key: 'weight',
          label: 'Ağırlık',
          kind: 'text',
          required: true,
          hint: '1–10; aynı seviyedeki bulguları sıralar.',
        },
        {
          key: 'level',
          label: 'Seviye',
          kind: 'select',
          required: true,
          options: choices(RISK_CHAIN_LEVEL_TEXT),
        },
        { key: 'message', label: 'Uyarı', kind: 'textarea', required: true, wide: true },
      ]}
      currentToValues={(current) => ({
        threshold: toDisplayValue(unitOfRatio(current.metricCode), String(current.threshold)),
      })}
      build={build}
      mutate={(input) =>
        rule ? change.mutateAsync({ ...input, id: rule.id, version: rule.version }) : add.mutateAsync(input)
      }
    />
  );
}

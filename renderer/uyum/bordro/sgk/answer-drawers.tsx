/*
 * Two drawers record what the incentive check can't know by itself: the answer to a condition, and
 * the months an employee is entitled to. Both give RecordFormDrawer their fields, starting values
 * and a `build` that turns the typed values into the payload for the mutation. The payload carries
 * the version of the record being replaced, or undefined when there is none. They keep no state of
 * their own; the caller mounts them with the records it has loaded and removes them through
 * onClose.
 */
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { defaultsOf } from '#kit/form/record-values.ts';
import { recordFor, storedFor } from '#shared/bordro/uygunluk/answers.ts';
import { ANSWER_LABEL, ANSWERS } from '#shared/bordro/uygunluk/labels.ts';
import type { CatalogRow, SgkAssessment, SgkEntitlement } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

/**
 * A missing value becomes '' and not the word 'undefined', and a field with only blanks counts as
 * empty.
 */
const textOf = (value: RecordFormValues[string] | undefined) => String(value ?? '').trim();

interface AnswerProps {
  workplaceId: string;
  /** None for a condition of the workplace. */
  employeeId: string | null;
  criterion: CatalogRow['conditions'][number];
  /** Those of the workplace, or of that employee. */
  answers: readonly SgkAssessment[];
  /**
   * The month that can be chosen as the narrower validity, and for which the starting answer is
   * looked up.
   */
  period: string;
  onClose(): void;
}

export function AnswerDrawer({ workplaceId, employeeId, criterion, answers, period, onClose }: AnswerProps) {
  const { mutateAsync } = useApiMutation('sgkTesvik.sartKaydet');
  const fields: readonly RecordFormField[] = [
    { key: 'answer', label: 'Cevap', kind: 'select', required: true, options: labelOptions(ANSWER_LABEL) },
    {
      key: 'periodKey',
      label: 'Geçerlilik',
      kind: 'select',
      emptyLabel: 'Her dönem için',
      options: [{ value: period, label: `Yalnız ${formatMonth(period)}` }],
      hint: 'Bir ayın kendi cevabı, her dönem için verilenden önce gelir.',
    },
    { key: 'evidenceDoc', label: 'Dayanak belge', kind: 'text', maxLength: 300 },
    { key: 'evidenceDate', label: 'Belge tarihi', kind: 'date' },
  ];
  // An empty period choice becomes null, which means every period. The period has to be read
  // first, because it decides which stored row supplies the version.
  function build(values: RecordFormValues) {
    const periodKey = textOf(values.periodKey) || null;
    // The answer in force may be another row than the one that is written.
    const written = storedFor(answers, criterion.text, periodKey);
    // An unrecognised choice is sent as 'bilinmiyor', and empty evidence as null.
    const payload = {
      workplaceId,
      employeeId,
      periodKey,
      criterionId: criterion.id,
      answer: chosenOf(ANSWERS, values.answer) ?? 'bilinmiyor',
      evidenceDoc: textOf(values.evidenceDoc) || null,
      evidenceDate: textOf(values.evidenceDate) || null,
      version: written?.version,
    };
    // No errors are raised here, since the answer has a fallback and the other fields may stay
    // empty.
    return { errors: {}, payload };
  }
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title="Şartı değerlendir"
      description={criterion.text}
      fields={fields}
      initial={defaultsOf(fields, recordFor(answers, criterion.text, period), { answer: 'bilinmiyor' })}
      successMessage="Cevap kaydedildi."
      build={build}
      mutate={mutateAsync}
    />
  );
}

/**
 * The month counts are plain text fields, so `build` below has to check and convert them.
 */
const ENTITLEMENT_FIELDS: readonly RecordFormField[] = [
  { key: 'entitledMonths', label: 'Hak edilen toplam süre (ay)', kind: 'text', required: true, wide: true },
  {
    key: 'usedBeforeMonths',
    label: 'Bu programdan önce kullanılan süre (ay)',
    kind: 'text',
    wide: true,
    hint: 'Bu programı kullanmaya başlamadan önce SGK kaydına göre yararlanılmış ay sayısı; bu programda kaydedilen aylar ayrıca sayılır.',
  },
  {
    key: 'basisDoc',
    label: 'Dayanak belge',
    kind: 'text',
    required: true,
    maxLength: 300,
    hint: 'Örnek: SGK hizmet dökümü, İŞKUR işsizlik ödeneği belgesi, teşvik belgesi.',
  },
  { key: 'basisDate', label: 'Belge tarihi', kind: 'date', required: true },
];

interface EntitlementProps {
  employeeId: string;
  item: CatalogRow;
  /**
   * Undefined until a duration has been recorded for this employee and incentive.
   */
  current: SgkEntitlement | undefined;
  onClose(): void;
}

export function EntitlementDrawer({ employeeId, item, current, onClose }: EntitlementProps) {
  const { mutateAsync } = useApiMutation('sgkTesvik.hakKaydet');
  function build(values: RecordFormValues) {
    const [total, before, basisDoc, basisDate] = [
      textOf(values.entitledMonths),
      textOf(values.usedBeforeMonths),
      textOf(values.basisDoc),
      textOf(values.basisDate),
    ];
    // The total must be a whole number above zero: '24' and '024' pass, while '0', '2,5' and an
    // empty field are refused. The months used before may be 0 or left empty. A document name
    // needs two characters after trimming.
    const errors = {
      entitledMonths: /^0*[1-9]\d*$/.test(total) ? null : 'Hak edilen ay sayısını tam sayı olarak yazın.',
      usedBeforeMonths: /^\d*$/.test(before) ? null : 'Önceden kullanılan ayı tam sayı olarak yazın.',
      basisDoc: basisDoc.length < 2 ? 'Süreyi gösteren dayanak belgeyi yazın.' : null,
      basisDate: basisDate ? null : 'Dayanak belgenin tarihini girin.',
    };
    // This runs for refused input too, so '2,5' gives NaN; such a payload is returned together
    // with its error. An empty count of earlier months becomes 0.
    const months = { entitledMonths: Number(total), usedBeforeMonths: Number(before) };
    return {
      errors,
      payload: {
        employeeId,
        incentiveKey: item.key,
        ...months,
        basisDoc,
        basisDate,
        version: current?.version,
      },
    };
  }
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title="Hak edilen yararlanma süresi"
      description={item.name}
      fields={ENTITLEMENT_FIELDS}
      initial={defaultsOf(ENTITLEMENT_FIELDS, current, { usedBeforeMonths: '0' })}
      successMessage="Hak edilen süre kaydedildi."
      build={build}
      mutate={mutateAsync}
    />
  );
}

/*
 * Provides the drawer for creating and editing a statement rule, and the draft that starts a rule
 * from a statement line. A draft becomes text values for the fields, and toInput turns those back
 * into a checked save input. The preview and the save share that conversion, so what is previewed
 * is what would be stored. Errors are collected by field, and a payload exists only when there are
 * none.
 */
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { CASH_FLOW_CLASS_LABELS, type CashFlowClassCode } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import { type StatementRule, statementRulesSave } from '#shared/contracts/nakit/statement-rules.ts';
import { directionOf, STATEMENT_RULE_DIRECTION_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { CURRENCY_FIELD, type DrawerFrame, moneyText, NOTE_FIELD } from '../../common/text-form.tsx';
import { useAccountOptions } from '../accounts.ts';
import { OnizlemeKutusu } from './preview-box.tsx';

/** A stored rule, or what a new one starts with. */
export type RuleDraft = Partial<StatementRule>;

/**
 * The draft has no id, so the form treats it as new. Match type and priority are left to
 * defaultsOf. A description of 230 characters gives a pattern of its first 200, which the default
 * "contains" match still finds in the line, whereas an exact match would not.
 */
export const satirdanKural = (
  { description, amountMinor, counterparty }: StatementLine,
  flowClass?: CashFlowClassCode,
): RuleDraft => ({
  name: description.slice(0, 80),
  pattern: description.slice(0, 200),
  direction: directionOf(amountMinor),
  flowClass,
  counterparty,
});

/**
 * Turns null and missing values into what the fields can hold, so a new rule and a stored one take
 * the same path. The currency falls back to TRY, which has no effect until an amount is entered,
 * because toInput drops it without bounds.
 */
const defaultsOf = (draft: RuleDraft): RecordFormValues => ({
  name: draft.name ?? '',
  priority: String(draft.priority ?? 100),
  matchType: draft.matchType ?? 'icerir',
  pattern: draft.pattern ?? '',
  direction: draft.direction ?? 'her',
  amountFrom: moneyText(draft.amountFromMinor),
  amountTo: moneyText(draft.amountToMinor),
  currency: draft.currency ?? 'TRY',
  bankAccountId: draft.bankAccountId ?? '',
  flowClass: draft.flowClass ?? '',
  accountCode: draft.accountCode ?? '',
  counterparty: draft.counterparty ?? '',
  note: draft.note ?? '',
});

/**
 * The message in toInput spells out the same number, so the two have to change together.
 */
const SHORTEST_NAME = 3;
/**
 * Decides both whether the currency field is visible and whether a currency is saved. The values
 * are text, so an entered "0" counts as a bound.
 */
const isBounded = ({ amountFrom, amountTo }: RecordFormValues) => Boolean(amountFrom || amountTo);

/** What the form has no field for stays as the rule holds it. */
function toInput(values: RecordFormValues, held: RuleDraft & { companyId: string }) {
  // Filled in three steps: amount conversion, schema issues, then the checks written out below. A
  // later step overwrites an earlier message for the same key.
  const errors: FieldErrorMap = {};
  // Trimmed for the checks and conversions here, so a name or pattern made of spaces counts as
  // empty.
  const text = (key: string) => String(values[key] ?? '').trim();
  // Passes the error map along with the form's own key, so a text that is not an amount is
  // reported at the field where it was typed.
  const bound = (key: string) => convertField(errors, key, () => moneyTextToMinor(text(key)), null);
  // The order of the spreads matters. The held rule comes first, form values replace it, and
  // converted values come last so that the text versions of priority, currency and account do not
  // win. An empty account becomes null, meaning all accounts.
  const { data, error } = statementRulesSave.input.safeParse({
    ...held,
    ...values,
    priority: Number(text('priority')),
    amountFromMinor: bound('amountFrom'),
    amountToMinor: bound('amountTo'),
    currency: isBounded(values) ? values.currency : null,
    bankAccountId: values.bankAccountId || null,
  });
  // Issues are filed under the first part of their path, so one message is kept per field. The
  // checks after this give name, pattern and class a wording the user can act on.
  for (const { path, message } of error?.issues ?? []) errors[String(path[0])] = message;
  if (text('name').length < SHORTEST_NAME) errors.name = 'Kurala en az 3 karakterlik bir ad verin.';
  if (!text('pattern')) errors.pattern = 'Aranacak metni yazın.';
  if (!values.flowClass) errors.flowClass = 'Nakit akış sınıfını seçin.';
  // One error is enough to withhold the payload, even if the schema accepted the data: a
  // two-letter name, for instance, yields errors and no payload.
  return { errors, payload: Object.keys(errors).length ? undefined : data };
}

/**
 * The keys are the stored match types and must agree with the ones kosulMetni describes.
 */
const MATCH_TYPE_LABELS = {
  icerir: 'Metni içerir',
  esittir: 'Metinle aynıdır',
  regex: 'Düzenli ifadeye uyar',
};

/**
 * The keys have to match those in defaultsOf and toInput. Priority is a text field and becomes a
 * number in toInput. The currency appears once either amount is filled in.
 */
const MAIN_FIELDS: readonly RecordFormField[] = [
  { key: 'name', label: 'Kural adı', kind: 'text', required: true },
  {
    key: 'flowClass',
    label: 'Nakit akış sınıfı',
    kind: 'select',
    required: true,
    emptyLabel: 'Seçin',
    options: labelOptions(CASH_FLOW_CLASS_LABELS),
  },
  {
    key: 'pattern',
    label: 'Aranacak metin',
    kind: 'text',
    required: true,
    wide: true,
    hint: 'Büyük-küçük harf ve Türkçe karakter farkı gözetilmez.',
  },
  {
    key: 'matchType',
    label: 'Açıklama',
    kind: 'select',
    required: true,
    options: labelOptions(MATCH_TYPE_LABELS),
  },
  {
    key: 'direction',
    label: 'Yön',
    kind: 'select',
    required: true,
    options: labelOptions(STATEMENT_RULE_DIRECTION_LABELS),
  },
  { key: 'amountFrom', label: 'En az tutar', kind: 'money' },
  { key: 'amountTo', label: 'En çok tutar', kind: 'money' },
  { ...CURRENCY_FIELD, wide: true, visibleWhen: isBounded },
  { key: 'priority', label: 'Öncelik', kind: 'text', required: true, hint: 'Küçük sayı önce uygulanır.' },
];

/**
 * Account code and counterparty are optional here, and toInput adds no check of its own for them.
 */
const SHOWN_FIELDS: readonly RecordFormField[] = [
  { key: 'accountCode', label: 'Hesap kodu', kind: 'text', section: 'Satırın yanında gösterilecekler' },
  { key: 'counterparty', label: 'Karşı taraf', kind: 'text' },
  NOTE_FIELD,
];

/**
 * The same drawer serves new and stored rules, told apart by the draft's id.
 */
export function EkstreKuralFormu({
  companyId,
  draft,
  ...frame
}: DrawerFrame & { companyId: string; draft: RuleDraft }) {
  const accounts = useAccountOptions(companyId, draft.bankAccountId);
  // Success itself is announced by the drawer's successMessage. This adds a notice just when the
  // answer carries a warning about closed months.
  const save = useApiMutation('statementRules.save', {
    onSuccess: ({ closedMonthWarning }) => closedMonthWarning && notifyInfo(closedMonthWarning),
  });
  // Spreading the draft in carries over its id and whatever else has no field, so editing does not
  // lose it. The company comes last and wins over one in the draft.
  const build = (values: RecordFormValues) => toInput(values, { ...draft, companyId });
  return (
    <RecordFormDrawer
      {...frame}
      title={draft.id ? 'Kuralı düzenle' : 'Yeni kural'}
      description="Kural, yüklenmiş ve yüklenecek bütün ekstrelere uygulanır."
      successMessage="Kural kaydedildi."
      width={640}
      initial={defaultsOf(draft)}
      fields={[
        ...MAIN_FIELDS,
        {
          key: 'bankAccountId',
          label: 'Banka hesabı',
          kind: 'select',
          emptyLabel: 'Tüm hesaplar',
          options: accounts,
        },
        ...SHOWN_FIELDS,
      ]}
      build={build}
      mutate={(input) => save.mutateAsync(input)}
      preview={(values) => {
        // Runs the full conversion on the current values. While anything is missing or wrong, a
        // hint takes the place of the preview and no request is made.
        const { payload } = build(values);
        return payload ? (
          <OnizlemeKutusu input={payload} />
        ) : (
          <Notice>
            Önizleme için kural adını, aranacak metni ve nakit akış sınıfını girin. Kural kaydedilmeden önce
            kaç satırı etkileyeceğini burada görürsünüz.
          </Notice>
        );
      }}
    />
  );
}

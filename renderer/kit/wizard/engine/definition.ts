/** Every wizard goes through the same steps; one without fields for a step shows nothing there. */
export const WIZARD_STEPS = [
  { id: 'kapsam', title: 'Kapsam' },
  { id: 'veri', title: 'Veriler' },
  { id: 'belge', title: 'Belgeler' },
  { id: 'kontrol', title: 'Kontrol' },
  { id: 'sonuc', title: 'Sonuç' },
] as const;

export type WizardStepId = (typeof WIZARD_STEPS)[number]['id'];
/** A step in which the user fills fields; the others look at what he filled. */
export type WizardDataStepId = Exclude<WizardStepId, 'kontrol' | 'sonuc'>;

export const isDataStep = (id: WizardStepId): id is WizardDataStepId => id !== 'kontrol' && id !== 'sonuc';

/** Field keys with the texts as typed. */
export type WizardValues = Readonly<Record<string, string>>;

/** Holds or not by the value of another field. */
export type WizardCondition = { field: string } & (
  | { equals: string }
  | { oneOf: readonly string[] }
  | { notEmpty: true }
);

export type WizardFieldKind = 'text' | 'money' | 'percent' | 'integer' | 'date' | 'choice' | 'boolean';

export interface WizardFieldDefinition {
  key: string;
  label: string;
  kind: WizardFieldKind;
  step: WizardDataStepId;
  required: boolean;
  requiredWhen?: WizardCondition;
  /** The field exists only while this holds. */
  visibleWhen?: WizardCondition;
  /** Fields whose change makes this one worth another look. */
  dependsOn?: readonly string[];
  /** The user may leave the value open until its document arrives. */
  allowUnknown: boolean;
  choices?: readonly { value: string; label: string }[];
  unit?: string;
  /** The page's own check of a value that is right for its kind. */
  validate?(text: string, values: WizardValues): string | null | undefined;
  /** Where such data usually comes from. */
  source: string;
  whereToFind: string;
  whatToEnter: string;
  period?: string;
  example?: string;
}

export interface WizardIssue {
  /** The field at which the user can mend it. */
  key: string;
  label: string;
  message: string;
}

export interface WizardDefinition {
  /** Drafts open only in the wizard that saved them. */
  key: string;
  title: string;
  /** In the order in which they are shown, checked and listed. */
  fields: readonly WizardFieldDefinition[];
  /** Rules across fields. */
  crossChecks?(values: WizardValues): readonly WizardIssue[];
}

export const findField = ({ fields }: WizardDefinition, key: string): WizardFieldDefinition | undefined =>
  fields.find((field) => field.key === key);

export function conditionHolds(condition: WizardCondition, values: WizardValues): boolean {
  const value = (values[condition.field] ?? '').trim();
  if ('equals' in condition) return value === condition.equals;
  if ('oneOf' in condition) return condition.oneOf.includes(value);
  return value !== '';
}

const dependenciesOf = ({ dependsOn = [], visibleWhen, requiredWhen }: WizardFieldDefinition) => [
  ...dependsOn,
  visibleWhen?.field,
  requiredWhen?.field,
];

/** The fields that depend on one, directly or through others. */
export function dependentsOf({ fields }: WizardDefinition, key: string): string[] {
  // A set is walked to its end even while it grows.
  const reached = new Set([key]);
  for (const from of reached)
    for (const field of fields) if (dependenciesOf(field).includes(from)) reached.add(field.key);
  reached.delete(key);
  return [...reached];
}

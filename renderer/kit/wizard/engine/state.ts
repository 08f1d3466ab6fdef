import {
  conditionHolds,
  dependentsOf,
  findField,
  type WizardDefinition,
  type WizardFieldDefinition,
  type WizardValues,
} from './definition.ts';

/** Where a value came from that the user didn't type. */
export interface FieldSource {
  /** `varsayilan`, `kayit`, `belge`, `ornek` or another word of the page. */
  kind: string;
  label: string;
  /** Id of the record or document. */
  ref?: string;
  /** A mere proposal, or the record being corrected: another value takes its place without a reason. */
  free?: boolean;
}

export interface WizardFieldState {
  /** As typed; empty while unknown. Dates are year-month-day, yes and no are "evet" and "hayir". */
  value: string;
  unknown: boolean;
  /** Which document is awaited. */
  unknownNote: string;
  source: FieldSource | null;
  /** The value as it came from its source. */
  prefilled: string | null;
  /** The user has put another value in place of the prefilled one. */
  override: { previous: string; reason: string } | null;
  /** A field that this one depends on has changed since. */
  needsReview: boolean;
}

export interface WizardState {
  /** Index in `WIZARD_STEPS`. */
  step: number;
  /** All fields on one page. */
  quick: boolean;
  fields: Readonly<Record<string, WizardFieldState>>;
}

export const EMPTY_FIELD: WizardFieldState = {
  value: '',
  unknown: false,
  unknownNote: '',
  source: null,
  prefilled: null,
  override: null,
  needsReview: false,
};

export const emptyWizardState = ({ fields }: WizardDefinition, quick: boolean): WizardState => ({
  step: 0,
  quick,
  fields: Object.fromEntries(fields.map(({ key }) => [key, EMPTY_FIELD])),
});

export const fieldOf = ({ fields }: WizardState, key: string): WizardFieldState => fields[key] ?? EMPTY_FIELD;

export const valuesOf = ({ fields }: WizardState): WizardValues =>
  Object.fromEntries(Object.entries(fields).map(([key, { value }]) => [key, value]));

export const isFieldVisible = ({ visibleWhen }: WizardFieldDefinition, state: WizardState): boolean =>
  !visibleWhen || conditionHolds(visibleWhen, valuesOf(state));

export const isFieldRequired = (
  { required, requiredWhen }: WizardFieldDefinition,
  state: WizardState,
): boolean => required || (requiredWhen !== undefined && conditionHolds(requiredWhen, valuesOf(state)));

export const isFilled = ({ value, unknown }: WizardFieldState): boolean => !unknown && value.trim() !== '';

/** The user has to say why he put another value in place of the prefilled one. */
export const needsReason = ({ override, source }: WizardFieldState): boolean =>
  override !== null && source?.free !== true;

export const goToStep = (state: WizardState, step: number): WizardState => ({ ...state, step });

/** Puts a field into the state; with a real change, the filled fields that depend on it need another look. */
function withField(
  definition: WizardDefinition,
  state: WizardState,
  key: string,
  field: WizardFieldState,
): WizardState {
  const before = fieldOf(state, key);
  const fields = { ...state.fields, [key]: field };
  if (before.value !== field.value || before.unknown !== field.unknown)
    for (const dependent of dependentsOf(definition, key)) {
      const current = fieldOf(state, dependent);
      if (isFilled(current)) fields[dependent] = { ...current, needsReview: true };
    }
  return { ...state, fields };
}

interface SetOptions {
  /** The value is a prefill from here. */
  source?: FieldSource;
  /** Why the user puts another value in place of the prefilled one. */
  reason?: string;
}

export function setFieldValue(
  definition: WizardDefinition,
  state: WizardState,
  key: string,
  value: string,
  { source, reason }: SetOptions = {},
): WizardState {
  if (source) return withField(definition, state, key, { ...EMPTY_FIELD, value, source, prefilled: value });
  const before = fieldOf(state, key);
  const unknown = before.unknown && value.trim() === '';
  return withField(definition, state, key, {
    ...before,
    value,
    unknown,
    unknownNote: unknown ? before.unknownNote : '',
    override: overrideOf(before, value, reason),
    needsReview: false,
  });
}

/** The first prefilled value stays on record however often the user edits; typing it back settles the matter. */
function overrideOf(
  { prefilled, override }: WizardFieldState,
  value: string,
  reason: string | undefined,
): WizardFieldState['override'] {
  if (prefilled === null) return override;
  if (value === prefilled) return null;
  return { previous: override?.previous ?? prefilled, reason: reason ?? override?.reason ?? '' };
}

/** Leaves a value open until its document arrives, or takes that back; the field is empty then. */
export function setFieldUnknown(
  definition: WizardDefinition,
  state: WizardState,
  key: string,
  unknown: boolean,
  note = '',
): WizardState {
  if (!findField(definition, key)?.allowUnknown) return state;
  const before = fieldOf(state, key);
  return withField(definition, state, key, {
    ...before,
    value: unknown ? '' : before.value,
    unknown,
    unknownNote: unknown ? note : '',
    needsReview: false,
  });
}

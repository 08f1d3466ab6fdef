/*
 * Turns the stored JSON text of a draft back into a wizard state. The text is parsed, then its
 * format, wizard and context are compared with what the caller expects, and only after that are
 * the fields read. Reading starts from an empty state of the current definition and lays over it
 * what has the right type, so stored data can't bring in fields the wizard doesn't have. Failures
 * come back as a reason for the user.
 */
import { WIZARD_STEPS, type WizardDefinition } from './definition.ts';
import { EMPTY_FIELD, emptyWizardState, type WizardFieldState, type WizardState } from './state.ts';

export const WIZARD_DRAFT_FORMAT = 'zv-sihirbaz-1';

/** For whom and what a wizard is filled in. */
export interface DraftContext {
  companyId: string | null;
  periodId: string | null;
  userId: string;
}

export interface WizardDraft {
  format: typeof WIZARD_DRAFT_FORMAT;
  wizardKey: string;
  context: DraftContext;
  savedAt: string;
  state: WizardState;
  /** What the page asks beside the fields, as it gave it; the page reads it again. */
  beside?: unknown;
}

export type ParsedDraft =
  | { ok: true; draft: WizardDraft /** Keys of what the wizard no longer asks. */; dropped: string[] }
  | { ok: false; reason: string };

type Json = Readonly<Record<string, unknown>>;

const isObject = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const textOr = <T>(value: unknown, fallback: T): string | T => (typeof value === 'string' ? value : fallback);

const refuse = (reason: string): ParsedDraft => ({ ok: false, reason });

/**
 * The value is wrapped so that the text "null", which parses, can be told from text that doesn't;
 * it goes on to the format check.
 */
function parseJson(text: string): { value: unknown } | null {
  try {
    return { value: JSON.parse(text) };
  } catch {
    return null;
  }
}

/** Reads a stored draft. Of one that an earlier build saved, whatever still fits is kept. */
export function parseDraft(definition: WizardDefinition, text: string, expected: DraftContext): ParsedDraft {
  const json = parseJson(text);
  if (!json) return refuse('Taslak okunamadı; kayıt bozuk olabilir.');
  const stored = json.value;
  if (
    !isObject(stored) ||
    stored.format !== WIZARD_DRAFT_FORMAT ||
    !isObject(stored.state) ||
    !isObject(stored.context)
  )
    return refuse('Taslağın biçimi bu sürümle uyumlu değil.');
  if (stored.wizardKey !== definition.key) return refuse('Taslak başka bir sihirbaza ait.');
  // An id that isn't text counts as none, so a draft without a company opens only where companyId
  // is expected to be null.
  const context: DraftContext = {
    companyId: textOr(stored.context.companyId, null),
    periodId: textOr(stored.context.periodId, null),
    userId: textOr(stored.context.userId, ''),
  };
  if (
    context.companyId !== expected.companyId ||
    context.periodId !== expected.periodId ||
    context.userId !== expected.userId
  )
    return refuse(
      'Taslak başka bir şirket, dönem veya kullanıcı bağlamında kaydedilmiş; bu bağlamda açılamaz.',
    );

  const { state, dropped } = readState(definition, stored.state);
  const draft: WizardDraft = {
    format: WIZARD_DRAFT_FORMAT,
    wizardKey: definition.key,
    context,
    savedAt: textOr(stored.savedAt, ''),
    state,
    beside: stored.beside,
  };
  return { ok: true, draft, dropped };
}

function readState(definition: WizardDefinition, stored: Json): { state: WizardState; dropped: string[] } {
  const empty = emptyWizardState(definition, stored.quick === true);
  const fields = { ...empty.fields };
  const dropped: string[] = [];
  for (const [key, value] of Object.entries(isObject(stored.fields) ? stored.fields : {})) {
    // Object.hasOwn keeps inherited names such as "constructor" from passing as fields. A known
    // key whose value isn't an object is dropped as well, and its field stays empty.
    if (Object.hasOwn(fields, key) && isObject(value)) fields[key] = readField(value);
    else dropped.push(key);
  }
  // A step that isn't a whole number falls back to 0; the rest are clamped to the index range, so
  // 99 becomes 4 and -3 becomes 0.
  const step = Number.isInteger(stored.step) ? Number(stored.step) : 0;
  return {
    state: { ...empty, step: Math.min(Math.max(step, 0), WIZARD_STEPS.length - 1), fields },
    dropped,
  };
}

/**
 * Checks only the types. Whether a value suits its field's kind is left to validation of the
 * resulting state. Flags count only as the boolean true, not as the text "true".
 */
function readField({ source, override, ...stored }: Json): WizardFieldState {
  return {
    value: textOr(stored.value, EMPTY_FIELD.value),
    unknown: stored.unknown === true,
    unknownNote: textOr(stored.unknownNote, EMPTY_FIELD.unknownNote),
    source: readSource(source),
    prefilled: textOr(stored.prefilled, null),
    override:
      isObject(override) && typeof override.previous === 'string'
        ? { previous: override.previous, reason: textOr(override.reason, '') }
        : null,
    needsReview: stored.needsReview === true,
  };
}

/**
 * A source without a kind or label is given up whole. Spreading false adds nothing, so ref and
 * free are absent unless they were stored properly.
 */
function readSource(source: unknown): WizardFieldState['source'] {
  if (!isObject(source) || typeof source.kind !== 'string' || typeof source.label !== 'string') return null;
  const { kind, label, ref, free } = source;
  return { kind, label, ...(typeof ref === 'string' && { ref }), ...(free === true && { free }) };
}

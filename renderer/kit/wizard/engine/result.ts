/*
 * Puts together what the user sees at the end: a status with its headline, the inputs with their
 * origin, the page's calculation steps and what to do next. The calculation itself happens
 * elsewhere and arrives as finished texts; this code only judges whether it may be shown as
 * complete. Errors in the input outweigh a calculation that hasn't run, and that outweighs gaps.
 */
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import type { WizardDefinition } from './definition.ts';
import { displayValue } from './progress.ts';
import {
  fieldOf,
  isFieldVisible,
  isFilled,
  needsReason,
  type WizardFieldState,
  type WizardState,
} from './state.ts';
import { type MissingField, missingFields, validateAll } from './validation.ts';

/** A figure or rule of the page's calculation. */
export interface CalcStep {
  label: string;
  /** null when it has no result. */
  valueText: string | null;
  missingReason?: string;
  /** How it is computed, in words. */
  formula?: string;
}

export interface NextAction {
  label: string;
  detail: string;
}

export interface ResultInputRow {
  key: string;
  label: string;
  valueText: string;
  /**
   * False for a blank field and for one marked unknown.
   */
  known: boolean;
  sourceText: string;
  overrideText: string | null;
}

export interface WizardResultModel {
  status: 'tam' | 'kismi' | 'hesaplanamadi';
  headline: string;
  inputs: readonly ResultInputRow[];
  calcSteps: readonly CalcStep[];
  /** The legal parameters that were used, in words. */
  basis: readonly string[];
  missing: readonly MissingField[];
  nextActions: readonly NextAction[];
}

/** Where a value came from, in words. */
export function sourceText(field: WizardFieldState): string {
  // Marking a field unknown keeps its old source and override, so this has to be settled before
  // they are looked at.
  if (field.unknown) return 'Bilmiyorum / belge bekleniyor olarak işaretlendi';
  if (!isFilled(field)) return 'Girilmedi';
  // The source stays on record after an edit, so the text names both the origin and the change by
  // hand.
  if (field.override) return `${field.source?.label ?? 'Önceden dolduruldu'}; elle değiştirildi`;
  if (!field.source) return 'Elle girildi';
  const { kind, label } = field.source;
  // The label of a default stands by itself; for other kinds it names the place the value was
  // filled from.
  return kind === 'varsayilan' ? label : `${label} kaynağından dolduruldu`;
}

function overrideText(field: WizardFieldState): string | null {
  const { override } = field;
  // A free source asks for no reason, so its replaced value isn't reported here.
  if (!override || !needsReason(field)) return null;
  return `Önceki değer: ${override.previous}. Gerekçe: ${override.reason.trim() || 'yazılmadı'}.`;
}

/** Every input with where it came from. */
export const resultInputRows = ({ fields }: WizardDefinition, state: WizardState): ResultInputRow[] =>
  fields
    .filter((field) => field.key in state.fields && isFieldVisible(field, state))
    .map((field) => {
      const current = fieldOf(state, field.key);
      // Blank and unknown inputs get the same value text; sourceText tells them apart.
      const known = isFilled(current);
      return {
        key: field.key,
        label: field.label,
        valueText: known ? displayValue(field, current) : BILGI_BEKLENIYOR,
        known,
        sourceText: sourceText(current),
        overrideText: overrideText(current),
      };
    });

/**
 * whereToFind is put in front as a sentence of its own, so it should end with a full stop, as in
 * "Faturada."
 */
const fillIn = ({ label, reason, whereToFind }: MissingField): NextAction => ({
  label: `${reason === 'bilinmiyor' ? 'Belge bekleniyor' : 'Eksik alan'}: ${label}`,
  detail: `${whereToFind} Bilgiye ulaştığınızda ilgili adıma dönüp alanı doldurun ve hesabı yeniden çalıştırın.`,
});

interface ResultSource {
  definition: WizardDefinition;
  state: WizardState;
  calcSteps: readonly CalcStep[];
  basis: readonly string[];
  nextActions?: readonly NextAction[];
}

/** What the user gets in the end. An input that he left open makes the result partial; it never counts as zero. */
export function buildResultModel({
  definition,
  state,
  calcSteps,
  basis,
  nextActions = [],
}: ResultSource): WizardResultModel {
  // The same list feeds the verdict, the missing inputs and the first of the next actions, so the
  // three agree.
  const missing = missingFields(definition, state);
  return {
    ...verdict(validateAll(definition, state).length, missing.length, calcSteps),
    inputs: resultInputRows(definition, state),
    calcSteps,
    basis,
    missing,
    nextActions: [...missing.map(fillIn), ...nextActions],
  };
}

/**
 * The order of the tests decides: a later one may rely on the earlier ones having found nothing.
 */
function verdict(
  issues: number,
  missing: number,
  calcSteps: readonly CalcStep[],
): Pick<WizardResultModel, 'status' | 'headline'> {
  // A calculation that ran on faulty input is refused even if all its steps have values.
  if (issues)
    return {
      status: 'hesaplanamadi',
      headline: `Hesap yapılamadı: ${issues} alanda hata var. Önce hataları düzeltin; hata giderilmeden sonuç gösterilmez.`,
    };
  // An empty list means that nothing was calculated. Without this test it would pass as complete,
  // since no step in it lacks a value.
  if (!calcSteps.length)
    return {
      status: 'hesaplanamadi',
      headline: 'Hesap henüz çalıştırılmadı. Kontrol adımından sonra hesabı çalıştırın.',
    };
  // Only null counts as unresolved; a step whose text is "0" has a result.
  const unresolved = calcSteps.filter(({ valueText }) => valueText === null).length;
  // A count of 0 stays 0 and is filtered out, so only real gaps are named. One open field and no
  // unresolved step give a single phrase without a comma.
  const gaps = [
    missing && `${missing} alan eksik ya da belge bekliyor`,
    unresolved && `${unresolved} hesap adımı hesaplanamadı`,
  ].filter(Boolean);
  if (gaps.length)
    return {
      status: 'kismi',
      headline: `Sonuç kısmi: ${gaps.join(', ')}. Eksik bilgiye bağlı tutarlar hesaba katılmadı ve sıfır sayılmadı.`,
    };
  return {
    status: 'tam',
    headline:
      'Tüm zorunlu bilgiler girildi ve hesap adımlarının hepsi hesaplandı. Dayanakları ve sonraki işlemleri aşağıda görebilirsiniz.',
  };
}

/** Names the required inputs that are still missing; none when the calculation can start. */
export function awaitedInputs(definition: WizardDefinition, state: WizardState): string | null {
  // Optional fields marked unknown are missing too but don't hold up the calculation, so they are
  // left out. A required field counts whether it is blank or unknown.
  const labels = missingFields(definition, state)
    .filter(({ required }) => required)
    .map(({ label }) => label);
  return labels.length ? `Şu bilgiler bekleniyor: ${labels.join(', ')}.` : null;
}

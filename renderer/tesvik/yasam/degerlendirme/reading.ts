// Between the texts of the wizard, a saved assessment and what the operations take.
import { chosenOf } from '#kit/form/label-options.ts';
import type { WizardDefinition, WizardValues } from '#kit/wizard/engine/definition.ts';
import {
  emptyWizardState,
  type FieldSource,
  fieldOf,
  setFieldValue,
  type WizardState,
} from '#kit/wizard/engine/state.ts';
import type { YasamDegerlendirmesi } from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { ENTERPRISE_SCALES, NACE_CLASSIFICATIONS } from '#shared/tesvik/veri/assessment-choices.ts';
import { INVESTMENT_KINDS } from '#shared/tesvik/veri/investment-kinds.ts';
import { TECHNOLOGY_CLASSES } from '#shared/tesvik/veri/technology-classes.ts';
import type { EligibilityInput } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { INCENTIVE_PROGRAMS } from '#shared/vergi/tesvik/parameter-codes.ts';
import type { WriteInput } from '../../../app/api/hooks.ts';
import { minorToMoneyText, moneyTextToMinor, textOrNull } from '../../kit/convert.ts';
import { answeredFields } from './handed-answers.ts';

/** The wizard has no field for the note. */
export type AssessmentInput = Omit<WriteInput<'tesvikYasam.assessmentSave'>, 'note'>;
/**
 * Check `ok` first: the input exists on success alone, and the message is meant for the user.
 */
export type AssessmentReading = { ok: true; input: AssessmentInput } | { ok: false; message: string };

/**
 * Keeps an empty amount apart from an unreadable one. Blank text gives null, which counts as not
 * entered; text that cannot be converted throws, so a typing error is not saved as a missing
 * amount.
 */
function amountOf(text: string): number | null {
  if (!text.trim()) return null;
  const minor = moneyTextToMinor(text);
  if (minor === null) throw new RangeError('Sabit yatırım tutarı geçerli değil.');
  return minor;
}

/**
 * Turns the wizard's texts into typed input. A bad amount ends it with a message, whereas a choice
 * that is not recognised falls back to null or, for the investment kind, code version and
 * technology, to the value that `DEFAULTS` also uses. A missing title becomes an empty text
 * instead of null.
 */
export function assessmentInputOf(companyId: string, values: WizardValues): AssessmentReading {
  const text = (key: string) => textOrNull(values[key]);
  // Anything but 'evet' is no, including an unanswered question. Once saved, the two can no longer
  // be told apart, and both reopen as 'hayir'.
  const flag = (key: string) => values[key] === 'evet';
  let investmentMinor: number | null;
  // `amountOf` reports through an exception; it is caught here so that callers have just the `ok`
  // result to deal with.
  try {
    investmentMinor = amountOf(values.investmentMinor ?? '');
  } catch (error) {
    return { ok: false, message: error instanceof Error ? error.message : String(error) };
  }
  // The test for an empty region matters because `Number(null)` is 0, which would pass for a
  // region; '3' becomes 3.
  const region = text('manualRegion');
  return {
    ok: true,
    input: {
      companyId,
      title: text('title') ?? '',
      certificateId: text('certificateId'),
      subject: text('subject'),
      investmentKind: chosenOf(INVESTMENT_KINDS, values.investmentKind) ?? 'komple_yeni',
      province: text('province'),
      district: text('district'),
      manualRegion: region ? Number(region) : null,
      industrialZone: flag('industrialZone'),
      ek5District: flag('ek5District'),
      earthquakeZone: flag('earthquakeZone'),
      investmentMinor,
      scale: chosenOf(ENTERPRISE_SCALES, values.scale),
      targetProgram: chosenOf(INCENTIVE_PROGRAMS, values.targetProgram),
      naceCode: text('naceCode'),
      naceClassification: chosenOf(NACE_CLASSIFICATIONS, values.naceClassification) ?? 'nace_rev2_1',
      naceVerified: flag('naceVerified'),
      naceVerificationNote: text('naceVerificationNote'),
      declaredTechnology: chosenOf(TECHNOLOGY_CLASSES, values.declaredTechnology) ?? 'diger',
      priorityClause: text('priorityClause'),
      priorityTopicDeclared: flag('priorityTopicDeclared'),
      localTopicDeclared: flag('localTopicDeclared'),
      usedAssets: flag('usedAssets'),
      electricity: flag('electricity'),
      financeInsurance: flag('financeInsurance'),
      buildOperateModel: flag('buildOperateModel'),
      preApplicationSpending: flag('preApplicationSpending'),
      specialConditions: text('specialConditions'),
      applicationDate: text('applicationDate'),
      applicationRef: text('applicationRef'),
    },
  };
}

/**
 * The fields that are filled again when a saved assessment is opened. `satisfies` catches a
 * misspelt name but not a forgotten one: a field that is added to the definition and to
 * `assessmentInputOf` but not here opens empty, and the next save overwrites its stored value.
 */
const SAVED_FIELDS = [
  'title',
  'certificateId',
  'subject',
  'investmentKind',
  'province',
  'district',
  'manualRegion',
  'industrialZone',
  'investmentMinor',
  'scale',
  'targetProgram',
  'naceCode',
  'naceClassification',
  'naceVerified',
  'naceVerificationNote',
  'declaredTechnology',
  'priorityClause',
  'ek5District',
  'earthquakeZone',
  'priorityTopicDeclared',
  'localTopicDeclared',
  'usedAssets',
  'electricity',
  'financeInsurance',
  'buildOperateModel',
  'preApplicationSpending',
  'applicationDate',
  'applicationRef',
  'specialConditions',
] as const satisfies readonly (keyof YasamDegerlendirmesi)[];

/**
 * The reverse of what `assessmentInputOf` does to one value: null becomes '', true becomes 'evet'
 * and region 3 becomes '3'. The key is needed because a number alone does not tell whether it is
 * an amount in minor units or a region.
 */
function savedText(key: string, value: string | number | boolean | null): string {
  if (value === null) return '';
  if (typeof value === 'boolean') return value ? 'evet' : 'hayir';
  return key === 'investmentMinor' ? minorToMoneyText(Number(value)) : String(value);
}

/**
 * Null fields are passed on as empty texts here, unlike in `answeredFields`, which leaves them
 * out.
 */
export const assessmentValuesOf = (saved: YasamDegerlendirmesi): [key: string, value: string][] =>
  SAVED_FIELDS.map((key) => [key, savedText(key, saved[key])]);

/**
 * Key, value and the label that names the source of the value. Three of these values are also the
 * fallbacks in `assessmentInputOf`; change them together, or a cleared field is saved as something
 * other than what a new wizard shows.
 */
const DEFAULTS = [
  ['naceClassification', 'nace_rev2_1', 'Varsayılan sürüm (9903 teknoloji eşlemesi)'],
  ['naceVerified', 'hayir', 'Doğrulanana kadar Hayır'],
  ['declaredTechnology', 'diger', 'Varsayılan beyan'],
  ['investmentKind', 'komple_yeni', 'Varsayılan seçim; yatırım cinsinizi kontrol edin'],
] as const;

/**
 * At most one of the three is used. `initialState` looks for `saved` first, then `answers`, then
 * `certificate`, so a certificate given along with answers fills in nothing.
 */
export interface AssessmentOrigin {
  /** The assessment that is corrected. */
  saved?: YasamDegerlendirmesi | undefined;
  /** The certificate for which a new one is made. */
  certificate?: YasamDongusu['certificate'] | undefined;
  /** What the eligibility wizard has asked already. */
  answers?: EligibilityInput | undefined;
}

/** The wizard as it opens. */
export function initialState(
  definition: WizardDefinition,
  { saved, certificate, answers }: AssessmentOrigin,
): WizardState {
  // `setFieldValue` returns a new state, so each call has to start from the result of the one
  // before; the reduce keeps that chain.
  const fill = (state: WizardState, values: readonly (readonly [string, string])[], source: FieldSource) =>
    values.reduce((last, [key, value]) => setFieldValue(definition, last, key, value, { source }), state);
  // The defaults go in first because whatever is filled in later replaces them: a saved kind of
  // investment takes the place of `komple_yeni`, and its label then names the saved record.
  const begun = DEFAULTS.reduce(
    (last, [key, value, label]) => fill(last, [[key, value]], { kind: 'varsayilan', label, free: true }),
    emptyWizardState(definition, saved !== undefined),
  );
  if (saved)
    return fill(begun, assessmentValuesOf(saved), {
      kind: 'kayit',
      label: `Kayıtlı değerlendirme: ${saved.title}`,
      ref: saved.id,
      free: true,
    });
  if (answers)
    return fill(begun, answeredFields(answers), {
      kind: 'belge',
      label: 'Uygunluk Sihirbazı’ndaki yanıtınız',
      free: true,
    });
  // With nothing known about the investment the wizard opens on its defaults alone.
  if (!certificate) return begun;
  const { id, certificateNo, subject, applicationDate } = certificate;
  // The id is there in any case, while subject and date are added only if the certificate has
  // them.
  const known = [
    ['certificateId', id] as const,
    ...(subject ? [['subject', subject] as const] : []),
    ...(applicationDate ? [['applicationDate', applicationDate] as const] : []),
  ];
  return fill(begun, known, { kind: 'belge', label: `Teşvik belgesi ${certificateNo}`, ref: id });
}

/**
 * The version counts as much as the code, since the same digits can stand for another activity
 * under another version of NACE.
 */
const CODE_FIELDS = ['naceCode', 'naceClassification'];

/** Whoever verified an activity code has verified that code only. */
export function withCodeChecked(
  definition: WizardDefinition,
  before: WizardState,
  next: WizardState,
): WizardState {
  // Compares the plain texts before and after the change, so an edit to another field leaves the
  // verification alone.
  const changed = CODE_FIELDS.some((key) => fieldOf(before, key).value !== fieldOf(next, key).value);
  // If 25.99 was verified and the code becomes 21.20, 'evet' turns into 'hayir' and the user has
  // to confirm again. A state that was not verified is returned as it is.
  return changed && fieldOf(next, 'naceVerified').value === 'evet'
    ? setFieldValue(definition, next, 'naceVerified', 'hayir')
    : next;
}

/*
 * Runs the wizard engine from typed values to verdicts on one small wizard of four fields. States
 * are built by folding setFieldValue over the immutable empty state, so the tests share it without
 * disturbing each other. The expectations then follow the same state through validation, step
 * progress, the result model and draft parsing. Messages are compared in Turkish, so a reworded
 * text can fail a test here.
 */
import { expect, test } from 'vitest';
import {
  dependentsOf,
  WIZARD_STEPS,
  type WizardDefinition,
  type WizardFieldDefinition,
} from './definition.ts';
import { parseDraft, WIZARD_DRAFT_FORMAT } from './draft.ts';
import { canAdvance, firstProblemStep, stepSummaries } from './progress.ts';
import { buildResultModel } from './result.ts';
import {
  emptyWizardState,
  fieldOf,
  goToStep,
  setFieldUnknown,
  setFieldValue,
  type WizardState,
} from './state.ts';
import { kindError, missingFields, validateAll, validateField } from './validation.ts';

/**
 * Builds an optional text field in the step "veri"; a test names only what differs. The label is
 * the key in capitals, which shows up in the expected messages.
 */
const field = (key: string, rest: Partial<WizardFieldDefinition> = {}): WizardFieldDefinition => ({
  key,
  label: key.toUpperCase(),
  kind: 'text',
  step: 'veri',
  required: false,
  allowUnknown: false,
  source: 'Kayıtlar',
  whereToFind: 'Faturada.',
  whatToEnter: 'Yazın.',
  ...rest,
});

/**
 * The fields form a chain: belgeNo shows only while belge is "evet", bedel depends on belgeNo, and
 * oran on bedel. oran also names itself, which checks that the walk over dependents ends and
 * leaves out its start.
 */
const wizard: WizardDefinition = {
  key: 'istisna',
  title: 'İstisna',
  fields: [
    field('belge', { kind: 'boolean', step: 'kapsam', required: true }),
    field('belgeNo', { step: 'kapsam', visibleWhen: { field: 'belge', equals: 'evet' }, required: true }),
    field('bedel', { kind: 'money', unit: 'TL', allowUnknown: true, dependsOn: ['belgeNo'] }),
    field('oran', { kind: 'percent', allowUnknown: true, dependsOn: ['bedel', 'oran'] }),
  ],
  // The label "Bedel" differs from the field's own "BEDEL", so a test can tell this rule's issue
  // from one of the single field.
  crossChecks: ({ bedel, oran }) =>
    bedel || oran ? [] : [{ key: 'bedel', label: 'Bedel', message: 'En az birini doldurun.' }],
};
const empty = emptyWizardState(wizard, false);
/**
 * Sets the values one after another in key order, as if the user typed them; a later one can
 * therefore mark an earlier one for review.
 */
const fill = (state: WizardState, values: Readonly<Record<string, string>>) =>
  Object.entries(values).reduce((last, [key, value]) => setFieldValue(wizard, last, key, value), state);
const statuses = (state: WizardState) => stepSummaries(wizard, state).map(({ status }) => status);

test.each<[WizardFieldDefinition['kind'], string[], string[]]>([
  ['money', ['1.234,56', '12 TL'], ['-1', '(5)', '5-', 'on', '-']],
  ['percent', ['0', '12,5', '100'], ['100,5', '-1', '%20']],
  ['integer', ['0', '-12'], ['1.000', '1,5']],
  ['date', ['2024-02-29'], ['2025-02-29', '2025-13-01', '01.01.2025']],
  ['choice', ['a'], ['A', 'c']],
  ['boolean', ['evet', 'hayir'], ['Evet', 'true']],
])('a %s field takes only its own kind of text', (kind, right, wrong) => {
  // The choices go to every kind, but only "choice" looks at them.
  const choices = [{ value: 'a', label: 'A' }];
  const refused = [...right, ...wrong].filter((text) => kindError(field('x', { kind, choices }), text));
  // One comparison covers both lists: a right text that is refused would be extra in the result,
  // and a wrong one that is accepted would be absent.
  expect(refused).toEqual(wrong);
});

test('a prefilled value needs a reason to be changed, and none once it is typed back', () => {
  const source = { kind: 'kayit', label: 'Fatura' };
  let state = setFieldValue(wizard, empty, 'bedel', '100', { source });
  // Two edits in a row show that previous stays at the prefilled 100 and doesn't move to 200.
  state = fill(fill(state, { bedel: '200' }), { bedel: '300' });
  expect(fieldOf(state, 'bedel').override).toEqual({ previous: '100', reason: '' });
  expect(validateField(wizard, state, 'bedel')).toContain('gerekçesini yazın');
  // Setting the same 300 again with a reason only adds the reason to the override.
  const explained = setFieldValue(wizard, state, 'bedel', '300', { reason: 'İade düşüldü' });
  expect(validateField(wizard, explained, 'bedel')).toBeNull();
  expect(fieldOf(fill(explained, { bedel: '100' }), 'bedel').override).toBeNull();
});

test('a change asks for another look at the filled fields that depend on it', () => {
  expect(dependentsOf(wizard, 'belge')).toEqual(['belgeNo', 'bedel', 'oran']);
  // Changing belgeNo from 7 to 8 reaches oran through bedel, although bedel itself is empty and so
  // isn't marked.
  const state = fill(fill(empty, { belge: 'evet', belgeNo: '7', oran: '20' }), { belgeNo: '8' });
  expect(validateField(wizard, state, 'oran')).toContain('yeniden kontrol edilmeli');
  expect(fieldOf(state, 'bedel').needsReview).toBe(false);
  // Typing the same 20 again confirms the value: setFieldValue clears the mark even without a
  // change.
  expect(validateField(wizard, fill(state, { oran: '20' }), 'oran')).toBeNull();
});

test('a required field holds its step, an open one does not', () => {
  expect(canAdvance(wizard, empty).reason).toBe(
    'Devam etmeden önce 1 hatayı düzeltin. İlk hata: "BELGE" boş bırakılamaz.',
  );
  const check = WIZARD_STEPS.findIndex(({ id }) => id === 'kontrol');
  // With belge at "hayir" no single field is wrong, so the rule across fields gets its turn and
  // blocks the check step. Its issue names bedel, which leads back to step index 1.
  const filled = goToStep(fill(empty, { belge: 'hayir' }), check);
  expect(canAdvance(wizard, filled).reason).toContain('İlk hata: En az birini doldurun.');
  expect(firstProblemStep(wizard, filled)).toBe(1);

  // An amount of 5 satisfies the rule across fields, and oran left open only gives a warning.
  const open = setFieldUnknown(wizard, fill(filled, { bedel: '5' }), 'oran', true, 'Sözleşme');
  expect(canAdvance(wizard, open)).toEqual({
    ok: true,
    reason: null,
    warning: '1 alan eksik; sonuç kısmi olacak ve eksik alanlara bağlı tutarlar hesaba katılmayacak.',
  });
  expect(missingFields(wizard, open)).toMatchObject([
    { key: 'oran', reason: 'bilinmiyor', note: 'Sözleşme' },
  ]);
  // belge doesn't allow unknown, so the very same state object comes back.
  expect(setFieldUnknown(wizard, open, 'belge', true)).toBe(open);
});

test('hidden fields are neither checked nor counted; rules across fields wait for the single ones', () => {
  // The rule across fields would complain here too, as bedel and oran are empty, but the missing
  // belgeNo holds it back. Once belge is "hayir", belgeNo is hidden and the rule is heard.
  const state = fill(empty, { belge: 'evet' });
  expect(validateAll(wizard, state).map(({ key }) => key)).toEqual(['belgeNo']);
  expect(validateAll(wizard, fill(state, { belge: 'hayir' })).map(({ label }) => label)).toEqual(['Bedel']);
});

test('a step ahead waits until something in it is filled, and shows its errors at once', () => {
  expect(statuses(fill(empty, { belge: 'hayir' }))).toEqual([
    'tamam',
    'bekliyor',
    'bekliyor',
    'bekliyor',
    'bekliyor',
  ]);
  // The state is still at step 0, yet the negative amount turns the second step from waiting to
  // faulty.
  expect(statuses(fill(empty, { belge: 'hayir', bedel: '-5' }))[1]).toBe('hatali');
});

test('a result without every input is partial and says what is open', () => {
  const result = (state: WizardState, ...values: (string | null)[]) =>
    buildResultModel({
      definition: wizard,
      state,
      calcSteps: values.map((valueText) => ({ label: 'KDV', valueText })),
      basis: [],
      nextActions: [{ label: 'Beyan', detail: 'Beyan edin.' }],
    });
  const filled = fill(empty, { belge: 'hayir', bedel: '5' });
  expect(result(filled).headline).toContain('Hesap henüz çalıştırılmadı.');
  // oran is blank here but optional, so it doesn't make the result partial; marked unknown further
  // down, it does.
  expect(result(filled, '10').status).toBe('tam');
  expect(result(empty, '10').status).toBe('hesaplanamadi');
  // One open field and one step without a value give the two separate counts in the headline.
  const open = result(setFieldUnknown(wizard, filled, 'oran', true), '10', null);
  expect(open.headline).toBe(
    'Sonuç kısmi: 1 alan eksik ya da belge bekliyor, 1 hesap adımı hesaplanamadı. Eksik bilgiye bağlı tutarlar hesaba katılmadı ve sıfır sayılmadı.',
  );
  // What the user still has to fetch comes before the page's own actions.
  expect(open.nextActions.map(({ label }) => label)).toEqual(['Belge bekleniyor: ORAN', 'Beyan']);
  expect(open.inputs.map(({ label, valueText }) => [label, valueText])).toEqual([
    ['BELGE', 'Hayır'],
    ['BEDEL', '5 TL'],
    ['ORAN', 'Bilgi bekleniyor'],
  ]);
});

test('a draft opens only where it was saved, with whatever still fits', () => {
  const context = { companyId: 'c', periodId: null, userId: 'u' };
  // The change is spread last, so each refusal below differs from a good draft in a single member.
  const stored = (change: object) =>
    JSON.stringify({
      format: WIZARD_DRAFT_FORMAT,
      wizardKey: 'istisna',
      context,
      savedAt: '2026-01-02T03:04:05.000Z',
      state: {
        step: 99,
        quick: 'true',
        fields: {
          oran: { value: '5', unknown: 'true', override: { reason: 'x' }, source: { kind: 'kayit' } },
          eski: { value: '1' },
          constructor: { value: '1' },
        },
      },
      ...change,
    });
  const reason = (text: string) => {
    const parsed = parseDraft(wizard, text, context);
    return parsed.ok ? null : parsed.reason;
  };
  expect(reason('{')).toContain('okunamadı');
  expect(reason(stored({ format: '0' }))).toContain('biçimi');
  expect(reason(stored({ wizardKey: 'diger' }))).toContain('başka bir sihirbaza');
  expect(reason(stored({ context: { ...context, userId: 'v' } }))).toContain('bağlamında');

  const parsed = parseDraft(wizard, stored({}), context);
  if (!parsed.ok) throw new Error(parsed.reason);
  // "eski" is a field the wizard doesn't have; "constructor" exists on every plain object by
  // inheritance and must not pass for a field.
  expect(parsed.dropped).toEqual(['eski', 'constructor']);
  // The malformed parts of oran, namely the text "true", the override without previous and the
  // source without label, fall back to their defaults. What remains equals a state in which 5 was
  // simply typed, at the last step.
  expect(parsed.draft.state).toEqual({ ...fill(empty, { oran: '5' }), step: WIZARD_STEPS.length - 1 });
});

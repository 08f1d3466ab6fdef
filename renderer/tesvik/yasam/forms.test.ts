/*
 * Tests the record forms and the assessment wizard as plain data, with nothing rendered. The form
 * tests pass typed text through `sent`, which gives back either the payload the contract accepts
 * or the errors by field. The wizard tests build a state from a saved assessment, a certificate or
 * the eligibility answers, and read it back into contract input. They share one certificate and
 * one wizard definition.
 */
import { expect, test } from 'vitest';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { fieldOf, setFieldValue, valuesOf } from '#kit/wizard/engine/state.ts';
import { validateAll } from '#kit/wizard/engine/validation.ts';
import {
  type YasamDegerlendirmesi,
  yasamAssessmentSave,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { eligibilityInputSchema } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { assessmentDefinition } from './degerlendirme/definition.ts';
import { assessmentInputOf, initialState, withCodeChecked } from './degerlendirme/reading.ts';
import { linkForm, machineForm, supportForm } from './forms.ts';

/**
 * Ids differ only in their last character, so an assertion that fails on a mixed-up id shows which
 * record was taken.
 */
const id = (last: string) => `01JZZZZZZZZZZZZZZZZZZZZZZ${last}`;
const certificate: YasamDongusu['certificate'] = {
  id: id('B'),
  companyId: id('C'),
  companyName: 'Ada',
  certificateNo: '541287',
  subject: 'Döküm hattı',
  status: 'aktif',
  applicationDate: '2025-08-11',
  currency: 'TRY',
};

/**
 * Goes from typed text to payload: typed values override the defaults, the fixed values are worked
 * out from the result, and `shape` is handed to `readForm`. The contract parses only when no field
 * has an error, so a case can expect either a payload or messages.
 */
const sent = ({ contract, fields, fixed, shape }: ContractForm, typed: Record<string, string>) => {
  const values = { ...defaultsOf(fields, undefined), ...typed };
  const { errors, payload } = readForm(fields, values, contract.input, fixed?.(values) ?? {}, shape);
  return Object.keys(errors).length ? errors : contract.input.parse(payload);
};

// Amounts are typed the Turkish way and come out in minor units: '1.250,50' becomes 125050. In the
// first case the typed '9' is dropped, because the lira value is hidden while the currency is TRY.
test.each([
  [
    'lira take no lira value',
    { amountMinor: '1.250,50', amountTryMinor: '9' },
    { currency: 'TRY', amountMinor: 125050, amountTryMinor: null, quantity: null },
  ],
  [
    'a foreign currency keeps it',
    { amountMinor: '10', currency: ' chf ', amountTryMinor: '450', quantity: '3' },
    { currency: 'CHF', amountTryMinor: 45000, quantity: 3 },
  ],
  ['half a machine', { amountMinor: '10', quantity: '2,5' }, { quantity: 'Adet tam sayı olmalıdır.' }],
  ['less than none', { amountMinor: '10', quantity: '-1' }, { quantity: 'Adet tam sayı olmalıdır.' }],
  ['no amount', {}, { amountMinor: 'Makine tutarını yazın.' }],
])('machine: %s', (_, typed, expected) => {
  // The name is required, so each case gets one; otherwise its error would hide the result under
  // test. Only the keys named in the expectation are compared.
  expect(sent(machineForm(certificate), { description: 'Pres', ...typed })).toMatchObject(expected);
});

test('an approved support needs the number and the date of its approval; a link the name of its record', () => {
  const approved = { supportType: 'sgk_isveren', approvedMinor: '5.000', approvalDate: '2026-02-01' };
  expect(sent(supportForm(certificate), approved)).toHaveProperty('approvalRef');

  const support = { id: id('D'), companyId: certificate.companyId };
  // Only payroll has records here, so the form gets a single record list and the other kinds can
  // be given by name alone.
  const form = linkForm(support, 'SGK', {
    bordro: [{ id: id('E'), title: 'Haziran bordrosu', path: '/uyum/bordro' }],
  });
  // No name is typed: the label is the title of the picked record.
  expect(sent(form, { kind: 'bordro', kayit_bordro: id('E') })).toMatchObject({
    refId: id('E'),
    refLabel: 'Haziran bordrosu',
  });
  // Without a record or a typed name the label ends up empty, and that has to be the only error.
  expect(sent(form, { kind: 'muhasebe' })).toEqual({ refLabel: 'Kaynağın adını yazın.' });
});

const definition = assessmentDefinition('yeni', [
  { certificateId: certificate.id, certificateNo: certificate.certificateNo },
]);

test('a saved assessment comes back to the wizard and is sent as it was', () => {
  // Parsed first, so the comparison at the end is between two outputs of the same contract and not
  // with the raw literal.
  const asked = yasamAssessmentSave.input.parse({
    companyId: certificate.companyId,
    title: 'Yeni hat',
    province: 'Kocaeli',
    investmentMinor: 4_200_050,
    naceCode: '28.22',
    naceVerified: true,
    scale: 'orta',
    electricity: true,
    earthquakeZone: true,
    applicationDate: '2026-03-02',
  });
  // What was asked, plus the fields that a stored record carries. None of these may find their way
  // back into the input.
  const saved: YasamDegerlendirmesi = {
    ...asked,
    id: id('A'),
    version: 2,
    companyName: 'Ada',
    certificateNo: null,
    status: 'aktif',
    createdAt: '2026-03-01T09:00:00.000Z',
    createdBy: null,
    updatedAt: '2026-03-01T09:00:00.000Z',
    updatedBy: null,
  };
  const state = initialState(definition, { saved });
  expect(validateAll(definition, state)).toEqual([]);
  const reading = assessmentInputOf(certificate.companyId, valuesOf(state));
  // A failed reading makes this `false`, which can't equal the input, so the test fails here too.
  expect(reading.ok && yasamAssessmentSave.input.parse(reading.input)).toEqual(asked);

  // Another value needs no reason, but another code isn't the one that was verified.
  const changed = setFieldValue(definition, state, 'naceCode', '28.23');
  // Takes the state before and after the change: the code went from 28.22 to 28.23, so the earlier
  // verification no longer holds.
  const next = withCodeChecked(definition, state, changed);
  expect(fieldOf(next, 'naceVerified').value).toBe('hayir');
  expect(validateAll(definition, next)).toEqual([]);
});

test('a new assessment for a certificate starts with what the certificate says', () => {
  // The certificate has no investment kind and no verified code, so those two values are the
  // wizard's own starting answers.
  const values = valuesOf(initialState(definition, { certificate }));
  expect(values).toMatchObject({
    certificateId: certificate.id,
    subject: 'Döküm hattı',
    applicationDate: '2025-08-11',
    investmentKind: 'komple_yeni',
    naceVerified: 'hayir',
  });
  // An amount that can't be read gives a result that isn't ok; it doesn't throw.
  expect(assessmentInputOf(id('C'), { ...values, investmentMinor: 'çok' })).toMatchObject({ ok: false });
});

test('an assessment takes over what the eligibility wizard has asked', () => {
  const answers = eligibilityInputSchema.parse({
    province: 'manisa',
    region: 2,
    investmentMinor: 148_500_000_00,
    naceCode: '28.22',
    industrialZone: true,
    earthquakeZone: true,
  });
  // The province comes out as 'Manisa' although it was given in lower case, and region 2 isn't
  // taken over as a manual region. The amount stays in minor units: 148,500,000 lira with two more
  // digits for the kuruş.
  const reading = assessmentInputOf(certificate.companyId, valuesOf(initialState(definition, { answers })));
  expect(reading).toMatchObject({
    input: {
      province: 'Manisa',
      manualRegion: null,
      investmentMinor: 148_500_000_00,
      naceCode: '28.22',
      industrialZone: true,
      earthquakeZone: true,
      usedAssets: false,
    },
  });
});

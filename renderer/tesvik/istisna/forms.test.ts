/*
 * Checks how the exemption forms turn typed text into requests, without rendering anything. The
 * stamp duty form is tested through requestOf, the customs forms through the record drawer's own
 * reading functions, and quantities through readDecimalText.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { type DamgaForm, emptyForm, requestOf } from './damga/form.ts';
import { readDecimalText } from './decimal-text.ts';
import { eventForm, lineForm } from './gumruk/forms.ts';

const ID = '01HZZZZZZZZZZZZZZZZZZZZZZZ';

// Each row is laid over an empty form. toEqual compares the whole errors object, so a further
// message would fail the test too.
test.each<[string, Partial<DamgaForm>, object]>([
  ['a priced paper without a price', {}, { amount: expect.stringMatching(/^Kâğıttaki bedeli/) }],
  [
    'a foreign price without its rate, and half a copy',
    { amount: '10', currency: 'USD', copies: '1,5' },
    { fxRate: 'Yabancı para için TL kurunu yazın.', copies: expect.stringMatching(/tam sayı/) },
  ],
])('the stamp duty form refuses %s', (_, typed, errors) => {
  expect(requestOf({ ...emptyForm('2026-05-10'), ...typed })).toEqual({ input: null, errors });
});

test('the request holds what its paper and its basis ask for, and nothing else', () => {
  // The amount is read with a point for thousands, so "1.250,50" is 125050 minor units, while the
  // point in the rate "42.125" marks decimals.
  const typed = {
    answers: { kapsam: 'evet', personel: 'hayir' },
    currency: 'USD',
    amount: '1.250,50',
  } as const;
  const form: DamgaForm = { ...emptyForm('2026-05-10'), ...typed, basis: '5746_3_4', fxRate: '42.125' };
  expect(requestOf(form).input).toMatchObject({
    answers: { kapsam: 'evet', ilgi: 'bilinmiyor' },
    amountMinor: 125_050,
    fxRate: '42.125',
  });
  // This kind of paper shows no price, so neither "12x" nor "abc" may stop the request.
  expect(
    requestOf({ ...form, docKind: 'ithalat_beyannamesi', amount: '12x', fxRate: 'abc' }).input,
  ).toMatchObject({
    amountMinor: null,
    fxRate: null,
  });
});

// "1.200" is read as thousands, yet "0.245" stays a fraction. "1.2,5" has only permitted
// characters but no valid grouping; "-3" already fails the pattern, which wants a digit first.
test.each([
  ['1.200', '1200'],
  ['1.200,5', '1200.5'],
  ['2,5', '2.5'],
  ['2.5', '2.5'],
  ['0.245', '0.245'],
  ['1.2,5', null],
  ['-3', null],
])('the quantity "%s" is %s', (typed, value) => expect(readDecimalText(typed)).toBe(value));

const open = { companyId: ID, file: { id: ID, code: 'G1' } };

/**
 * Follows the drawer's steps: defaults first, typed values over them, then the fixed values worked
 * out from both, and finally the check against the contract.
 */
function sent({ fields, contract, fixed, shape }: ContractForm, typed: RecordFormValues) {
  const values = { ...defaultsOf(fields, undefined), ...typed };
  return readForm(fields, values, contract.input, fixed?.(values) ?? {}, shape);
}

test('an event needs its quantity, only a closing has none', () => {
  const form = eventForm(open, [], ID);
  expect(sent(form, { eventDate: '2026-05-01' }).errors).toEqual({
    qty: 'Miktarı yazın (en çok altı ondalık haneli sayı).',
  });
  expect(sent(form, { eventDate: '2026-05-01', qty: '2,5' })).toMatchObject({
    errors: {},
    payload: { qty: '2.5' },
  });
  expect(sent(form, { eventDate: '2026-05-01', kind: 'kapanis' })).toMatchObject({ errors: {} });
});

// Flat field names such as dutyAssessedMinor end up nested by tax. Untouched exemptions keep their
// defaults, which differ: 'bilinmiyor' for levy, 'hayir' for other.
test('every tax of a declaration line is sent under its own name', () => {
  const { errors, payload } = sent(lineForm(open, [], { id: ID, declarationNo: 'B1' }), {
    itemId: ID,
    qty: '4',
    dutyAssessedMinor: '1.000,50',
    dutyExempt: 'evet',
    levyPaidMinor: '7',
  });
  expect(errors).toEqual({});
  expect(payload).toMatchObject({
    taxes: {
      duty: { assessedMinor: 100_050, exempt: 'evet' },
      levy: { exempt: 'bilinmiyor', paidMinor: 700 },
      other: { exempt: 'hayir' },
    },
  });
});

/*
 * Checks the cost attribution form without rendering it. Typed values go through the same
 * defaults, fixed values and contract schema that the form definition supplies, and the test looks
 * at the field errors and at what would be sent.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { attributionForm } from './line-forms.ts';

const ID = '01JNQ0000AXXXXXXXXXXXXXXX8';

/**
 * `safeParse` gives undefined data for an invalid payload instead of throwing, so a case that
 * expects errors can still read them.
 */
function typed({ contract, fields, fixed }: ContractForm, values: RecordFormValues) {
  const all = { ...defaultsOf(fields, undefined), ...values };
  const { errors, payload } = readForm(fields, all, contract.input, fixed?.(all) ?? {});
  return { errors, sent: contract.input.safeParse(payload).data };
}

test('a distribution key is typed in Turkish numbers and sent only with a shared cost', () => {
  const expense = {
    companyId: ID,
    expenseId: ID,
    projectId: ID,
    projectCode: 'P-1',
    label: 'Kira',
    amountMinor: 5,
    relation: 'proje_icinde',
    expenseDate: '2025-03-10',
    kind: 'diger',
    attribution: null,
  } as const;
  // In Turkish notation the comma is the decimal sign and the dot groups thousands, hence '180.5'
  // and '1200' below.
  const key = { keyNumerator: '180,5', keyDenominator: '1.200', keyRationale: 'Kullanılan alana göre' };
  expect(typed(attributionForm(expense), { ...key, treatment: 'ortak' })).toMatchObject({
    errors: {},
    sent: { keyKind: 'alan', keyNumerator: '180.5', keyDenominator: '1200' },
  });
  expect(typed(attributionForm(expense), { treatment: 'ortak' }).errors).toMatchObject({
    keyNumerator: 'Payı yazın.',
    keyDenominator: 'Paydayı yazın.',
  });
  // No treatment is given, so the default applies and the typed key is dropped as null.
  expect(typed(attributionForm(expense), key)).toMatchObject({
    errors: {},
    sent: { treatment: 'dogrudan_istisnali', keyKind: null, keyNumerator: null, keyRationale: null },
  });
});

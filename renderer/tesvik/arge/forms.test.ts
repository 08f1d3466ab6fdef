/*
 * Checks what typed text becomes once it passes through the period and indicator forms. The helper
 * merges the typed values over the fields' defaults and reads them against the form's own
 * contract, so each case compares errors and payload without rendering a drawer.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { indicatorForm, periodForm } from './expense-forms.ts';

const column = { companyId: '01JNQ0000AXXXXXXXXXXXXXXX8', year: 2025, kind: 'arge' } as const;

function typed({ contract, fields, fixed, shape }: ContractForm, values: RecordFormValues) {
  // Typed values are spread last so they win over the defaults, and fixed sees the merged result.
  const all = { ...defaultsOf(fields, undefined), ...values };
  return readForm(fields, all, contract.input, fixed?.(all) ?? {}, shape);
}

test.each<[RecordFormValues, object, object]>([
  [
    { profitMinor: '-1.200,50' },
    {},
    { profitMinor: -1200_50, taxInput: null, carryInManualMinor: undefined },
  ],
  [
    { withTax: true, profitMinor: '5', ticariBilancoKariMinor: '-3', kkegMinor: '1' },
    {},
    { profitMinor: null, taxInput: { kurumTuru: 'genel', ticariBilancoKariMinor: -3_00, kkegMinor: 1_00 } },
  ],
  [{ withTax: true }, { ticariBilancoKariMinor: 'Ticari bilanço kârını yazın (zarar eksi yazılır).' }, {}],
  [{ periodTo: '' }, { periodTo: 'Dönem bitişini seçin.' }, {}],
])('a period typed as %o', (values, errors, payload) => {
  const read = typed(periodForm(column, { from: '2025-01-01', to: '2025-12-31' }), values);
  expect(read.errors).toEqual(errors);
  // Only the listed keys are compared, so the empty payload in the error cases leaves the payload
  // unchecked.
  expect(read.payload).toMatchObject(payload);
});

test('an indicator is a Turkish number: "1.200" is not 1.2', () => {
  const indicator = { code: 'PATENT', label: 'Patent', previousValue: '1.200', currentValue: '0,125' };
  expect(typed(indicatorForm(column), indicator)).toMatchObject({
    errors: {},
    payload: { previousValue: '1200', currentValue: '0.125' },
  });
  // A dot groups thousands, so "1.200" reads as 1200 while "1.2" is refused instead of being taken
  // as a decimal.
  const { errors } = typed(indicatorForm(column), { ...indicator, currentValue: '1.2' });
  expect(errors).toEqual({ currentValue: expect.stringContaining('Binlik ayırıcı') });
});

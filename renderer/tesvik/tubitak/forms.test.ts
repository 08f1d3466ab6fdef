/*
 * Checks two rules of the file form without rendering it: how a typed decision rate is read, and
 * which programme version a file rests on. The first goes through the form's own fields and
 * contract, the second calls versionFor directly.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { versionFor } from '../dosya/form-fields.ts';
import { fileForm } from './forms.ts';

const ID = '01JNQ0000AXXXXXXXXXXXXXXX8';

/**
 * Imitates filling in the form: typed values override the defaults, and "fixed" is computed from
 * the merged result, since it depends on what was typed.
 */
function typed({ contract, fields, fixed, shape }: ContractForm, values: RecordFormValues) {
  const all = { ...defaultsOf(fields, undefined), ...values };
  return readForm(fields, all, contract.input, fixed?.(all) ?? {}, shape);
}

// A typed percentage becomes a fraction with six decimals: 36,5 gives 0.365000. The limit of 100
// is itself accepted; 101 yields an error, yet its converted value is still in the payload.
test.each<[string, object, string | undefined]>([
  ['', {}, undefined],
  ['36,5', {}, '0.365000'],
  ['100', {}, '1.000000'],
  ['101', { decisionRateText: 'Destek oranı %0 ile %100 arasında olmalıdır.' }, '1.010000'],
])('a decision rate typed as "%s"', (decisionRateText, errors, sent) => {
  const form = fileForm({ availableProjects: [] }, [], ID);
  const read = typed(form, { projectId: ID, decisionRateText });
  expect(read.errors).toEqual(errors);
  expect(read.payload).toMatchObject({ decisionRateText: sent });
});

// The first two values describe the stored file; the form always has 'p' chosen. An empty date
// keeps v24, and so does 2024-12-31, the last day of v24, while the next day moves to v25. A
// version that isn't among the cards is kept. With no stored version, or one of another programme,
// the date decides.
test.each([
  ['p', 'v24', '', 'v24'],
  ['p', 'v24', '2024-12-31', 'v24'],
  ['p', 'v24', '2025-01-01', 'v25'],
  ['p', 'archived', '2025-01-01', 'archived'],
  ['p', null, '2024-06-03', 'v24'],
  ['q', 'other', '2025-06-03', 'v25'],
  ['q', 'other', '2023-06-03', 'v24'],
])('a file of %s under %s, applied for on "%s", rests on %s', (programId, versionId, appliedOn, expected) => {
  const version = (id: string, effectiveFrom: string, effectiveTo: string | null) => ({
    version: { id, status: 'aktif' as const, effectiveFrom, effectiveTo },
  });
  // Listed newest first, with v99 starting far in the future, so taking the first entry would fail
  // the test. The date 2023-06-03 precedes all three and falls back to the earliest, v24.
  const versions = [
    version('v99', '2099-01-01', null),
    version('v25', '2025-01-01', '2098-12-31'),
    version('v24', '2024-01-01', '2024-12-31'),
  ];
  const cards = [{ program: { id: 'p' }, versions }];
  expect(versionFor('p', cards, { programId, versionId }, appliedOn)).toBe(expected);
});

import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { versionFor } from '../dosya/form-fields.ts';
import { fileForm } from './forms.ts';

const ID = '01JNQ0000AXXXXXXXXXXXXXXX8';

function typed({ contract, fields, fixed, shape }: ContractForm, values: RecordFormValues) {
  const all = { ...defaultsOf(fields, undefined), ...values };
  return readForm(fields, all, contract.input, fixed?.(all) ?? {}, shape);
}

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

test('a file keeps its version until its programme changes; one without takes the version in use', () => {
  const version = (id: string, status: 'aktif' | 'arsiv') => ({ version: { id, status } });
  const cards = [{ program: { id: 'p' }, versions: [version('old', 'arsiv'), version('new', 'aktif')] }];
  const chosen = (programId: string, versionId: string | null) =>
    versionFor('p', cards, { programId, versionId });
  expect([chosen('p', 'old'), chosen('p', null), chosen('q', 'old')]).toEqual(['old', 'new', 'new']);
});

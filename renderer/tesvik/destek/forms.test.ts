/*
 * Checks what the support and card forms would send and which mistakes they report, without
 * drawing them. Typed values go through readForm together with the form's fixed part, and the
 * form's own check is called beside it. The cases cover references that the form hides, rules that
 * span two fields, and values of a stored record that its form has no field for.
 */
import { expect, test } from 'vitest';
import { readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import type { DestekCatalogDetail } from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import type { KatalogView } from '#shared/contracts/tesvik/destek/programs.ts';
import { entryForm, newEntryForm } from './card-forms.ts';
import { type SupportRow, supportForm } from './support-forms.ts';

/**
 * Two ids that differ only in their last character: ID stands for the stored reference, OTHER for
 * a changed one.
 */
const ID = '01JNQ0000AXXXXXXXXXXXXXXX8';
const OTHER = '01JNQ0000AXXXXXXXXXXXXXXX9';
const catalogue: KatalogView = {
  asOf: '2026-01-15',
  headline: '',
  attention: [],
  programs: [],
  versions: [],
  calls: [],
  rules: [],
};
/**
 * Holds just the id, the version and the references, hence the cast; the form is built from it as
 * from a record being edited.
 */
const stored = {
  id: ID,
  version: 3,
  companyId: ID,
  projectId: ID,
  partyId: ID,
  programId: ID,
  versionId: ID,
  callId: ID,
} as SupportRow;
/**
 * Leaves out partyId, versionId and callId, so when these turn up in a payload they can only have
 * come from the stored row.
 */
const typed = {
  title: 'Sensör hibesi',
  benefitKind: 'hibe',
  decision: 'basvuru',
  amountState: 'bilinmiyor',
  contractPhase: 'yok',
  amountMinor: '',
  projectId: ID,
  programId: ID,
};
/**
 * The fixed part is worked out from the same typed values, because what it keeps depends on the
 * programme and the project chosen. A form without one adds nothing.
 */
const sent = (form: ContractForm, values: Record<string, string>) =>
  readForm(form.fields, values, form.contract.input, form.fixed?.(values) ?? {}).payload;

test('what the form hides leaves with the programme or the project to which it belongs', () => {
  const form = supportForm({ id: ID, label: 'Ada' }, [], catalogue, stored);
  expect(sent(form, typed)).toMatchObject({ partyId: ID, versionId: ID, callId: ID });
  expect(sent(form, { ...typed, programId: OTHER })).toMatchObject({
    partyId: ID,
    versionId: null,
    callId: null,
  });
  // The project is cleared but the programme stays, so the party goes and the version remains; the
  // case above shows the reverse.
  expect(sent(form, { ...typed, projectId: '' })).toMatchObject({ partyId: null, versionId: ID });
});

// Each row lays its values over the typed support and lists every message expected. With kesin and
// an empty amount, a tax effect of 5 satisfies the check for kazanc_istisnasi but not for hibe.
test.each([
  [{ title: 'a' }, { title: 'Destek adını yazın.' }],
  [
    { amountMinor: '1.000,00' },
    { amountState: 'Tutar girdiyseniz durumu "Ön hesap" ya da "Kesinleşti" seçin.' },
  ],
  [{ amountState: 'on_hesap' }, { amountMinor: 'Tutarı girin ya da durumu "Bilinmiyor" yapın.' }],
  // The tax effect of a grant is hidden: it doesn't count as an amount.
  [{ amountState: 'kesin', taxEffectMinor: '5' }, { amountMinor: expect.any(String) }],
  [{ amountState: 'kesin', taxEffectMinor: '5', benefitKind: 'kazanc_istisnasi' }, {}],
])('a support with %j is told %j', (values, expected) => {
  // The check may return fields without a message, so these are dropped before the comparison;
  // otherwise the last row could not expect an empty object.
  const mistakes = supportForm({ id: ID, label: 'Ada' }, [], catalogue).check?.({ ...typed, ...values });
  expect(Object.fromEntries(Object.entries(mistakes ?? {}).filter(([, message]) => message))).toEqual(
    expected,
  );
});

/**
 * Joins the contract's errors with those of the form's own check. The latter are spread last, so
 * they win where both speak of one field.
 */
const entry = (target: DestekCatalogDetail, values: Record<string, string>) => {
  const form = newEntryForm(target, []);
  const { errors } = readForm(form.fields, values, form.contract.input, form.fixed?.(values) ?? {});
  const own = Object.entries(form.check?.(values) ?? {}).filter(([, message]) => message);
  return { ...errors, ...Object.fromEntries(own) };
};

// In the first row the values hold no rateText at all, yet its message is expected too: a field
// left out counts as a mistake just as an empty one does.
test.each<[DestekCatalogDetail, Record<string, string>, object]>([
  [
    'kademe-satiri',
    { versionId: ID, tierNo: '', fromCount: '-1' },
    { tierNo: 'Bu alan zorunludur.', fromCount: 'Tam sayı olmalıdır.', rateText: 'Oranı yazın.' },
  ],
  ['son-tarih', { dueOn: '2026-03-31', kind: 'basvuru' }, { callId: 'Çağrıyı seçin.' }],
  ['kademe', { verification: 'dogrulanmali' }, { versionId: 'Program sürümünü seçin.' }],
])('a card record of the kind %s with %j is told %j', (target, values, expected) => {
  expect(entry(target, values)).toEqual(expected);
});

// The record carries a version, a multiplier and a currency that the typed values below lack;
// saving the edit must not lose them.
test('an edited term keeps what its form lacks', () => {
  const record = {
    id: ID,
    version: 2,
    status: 'aktif',
    versionId: OTHER,
    element: 'Makine',
    supportKind: 'faiz_kar_payi',
    multiplierText: '1,5',
    capCurrency: 'USD',
  } as const;
  const form = entryForm({
    target: 'kosul',
    kind: '',
    title: 'Makine',
    detail: '',
    sourceRef: null,
    verification: 'dogrulanmali',
    record,
  });
  // The element and the verification differ from the record, so the payload also proves that typed
  // values win over stored ones.
  const typedTerm = { element: 'Makine alımı', supportKind: 'faiz_kar_payi', verification: 'dogrulandi' };
  expect(readForm(form.fields, typedTerm, form.contract.input, form.fixed?.(typedTerm) ?? {})).toEqual({
    errors: {},
    payload: expect.objectContaining({
      ...typedTerm,
      target: 'kosul',
      versionId: OTHER,
      multiplierText: '1,5',
      capCurrency: 'USD',
    }),
  });
});

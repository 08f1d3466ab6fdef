/*
 * Checks which messages a user gets when a form is filled in wrongly or not at all. Each row of
 * the table gives a form, the values typed into it and the complete set of errors expected. The
 * single test body lays those values over the form's defaults and reads them with readForm,
 * without drawing anything.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { profileForm, usageForm } from '../ihracat/forms.ts';
import { incomeForm, taskForm } from './ip-forms.ts';
import { obligationForm } from './obligation-forms.ts';

const companyId = '01JNQ0000AXXXXXXXXXXXXXXX8';
const YEAR = 'Yılı dört haneli yazın (örn. 2025).';
const NO_ASSET = 'Önce bir fikrî hak ekleyin ve seçin.';
const duty = obligationForm(companyId);
/**
 * The valid base for the rows on years; each of them overrides only the field it spoils.
 */
const years = { label: 'Fon', incomeYear: '2025', fundYear: '2026' };
/**
 * Every list is empty, so the usage form has no support to offer and must ask for one.
 */
const noSupports = {
  asOf: '',
  headline: '',
  attention: [],
  criticalCount: 0,
  next: [],
  params: [],
  trade: [],
  intl: [],
  intlTotals: [],
  catalogNote: '',
  projects: [],
};

// An expected `{}` means the form is accepted. The done task borrows companyId as its assetId,
// merely to have an id of the right shape, so that the missing date is the only error left.
test.each<[string, ContractForm, RecordFormValues, object]>([
  ['an obligation without a year of declaration', duty, years, {}],
  ['a year of two digits', duty, { ...years, fundYear: '26' }, { fundYear: YEAR }],
  [
    'a year with a letter',
    duty,
    { ...years, fundYear: '2026a', incomeYear: '' },
    { fundYear: YEAR, incomeYear: YEAR },
  ],
  [
    'an income without anything',
    incomeForm([], companyId),
    {},
    { assetId: NO_ASSET, incomeOn: 'Gelir tarihini seçin.', amountMinor: 'Gelir tutarını yazın.' },
  ],
  [
    'a task that is done, but not when',
    taskForm([], companyId),
    { assetId: companyId, title: 'Ücret', done: true },
    { doneOn: 'Tamamlanan görev için tamamlanma tarihini yazın.' },
  ],
  [
    'a short name of a task',
    taskForm([], companyId),
    { title: 'ab' },
    { assetId: NO_ASSET, title: 'Görev adı en az 3 karakter olmalıdır.' },
  ],
  [
    'an empty use of a support',
    usageForm(noSupports, companyId),
    {},
    {
      supportId: 'Önce bir destek dosyası ekleyin ve seçin.',
      usedOn: 'Kullanım tarihini seçin.',
      amountMinor: 'Tutarı yazın.',
    },
  ],
  [
    'a number of countries with a letter',
    profileForm(companyId),
    { label: 'Merkez', kind: 'nitelikli_hizmet', countryCount: '12a' },
    { countryCount: 'Ülke sayısını rakamla yazın.' },
  ],
])('the forms read %s', (_name, { contract, fields, fixed, shape }, typed, errors) => {
  // Defaults come first and typed values win, so `{}` stands for an untouched form. The whole
  // error object is compared, so an unexpected extra error fails the row too.
  const values = { ...defaultsOf(fields, undefined), ...typed };
  expect(readForm(fields, values, contract.input, fixed?.(values) ?? {}, shape).errors).toEqual(errors);
});

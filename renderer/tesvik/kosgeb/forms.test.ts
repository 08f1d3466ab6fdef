/*
 * Checks what the file form sends for given input, without rendering anything. The helper typed()
 * takes the form's defaults, lays the given values over them and reads the result through the
 * contract. The table test covers single fields with their messages, and the last test covers an
 * edit in which nothing is changed.
 */
import { expect, test } from 'vitest';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import { fileForm } from './forms.ts';

const ID = '01JNQ0000AXXXXXXXXXXXXXXX8';
/**
 * A programme that the empty card list does not contain, so the form has to take it from the row.
 */
const OLD = '01JNQ0000AXXXXXXXXXXXXXXX9';
const TYPED = { title: 'Pres', subprogram: 'kobigel' };
const SHARE = 'Ortaklık payı 0-100 arasında olmalıdır.';
const SCORE = 'Jüri puanı 0-100 arasında tam sayı olmalıdır.';

/**
 * The given values are spread last, so they win over the defaults, and fixed sees the merged
 * result just as readForm does.
 */
function typed(values: RecordFormValues, row?: Parameters<typeof fileForm>[2]) {
  const { contract, fields, fixed, shape, row: shown } = fileForm([], ID, row);
  const all = { ...defaultsOf(fields, shown ?? undefined), ...values };
  return readForm(fields, all, contract.input, fixed?.(all) ?? {}, shape);
}

// Each row holds the typed values, the exact errors expected and a part of the payload. A score is
// sent as a number, while a share stays text with its comma turned into a point: "12,5" becomes
// "12.5".
test.each<[RecordFormValues, object, object]>([
  [{ jurorScore: '85' }, {}, { jurorScore: 85, partnershipPercent: undefined, extraFacts: {} }],
  [{ jurorScore: '85,5' }, { jurorScore: SCORE }, {}],
  [{ jurorScore: '101' }, { jurorScore: SCORE }, {}],
  [{ partnershipPercent: '12,5' }, {}, { partnershipPercent: '12.5' }],
  [{ partnershipPercent: '150' }, { partnershipPercent: SHARE }, {}],
  [{ partnershipPercent: 'yarısı' }, { partnershipPercent: SHARE }, {}],
  [{ dijitalSirket: true }, {}, { extraFacts: { dijitalSirket: true } }],
  [{ technoBadge: 'hayir' }, {}, { technoBadge: false, fastGrowth: null }],
])('a file typed with %o', (values, errors, sent) => {
  const read = typed({ ...TYPED, ...values });
  expect(read.errors).toEqual(errors);
  expect(read.payload).toMatchObject(sent);
});

test('what a file declares comes back as it was when nothing is changed', () => {
  // Covers the three states of a fact; null must come back as null and not turn into false.
  const declared = { technoBadge: true, fastGrowth: false, equityPositive: null, naceVerified: true };
  const row = {
    ...TYPED,
    ...declared,
    stage: 'izleme',
    id: ID,
    companyId: ID,
    version: 3,
    programId: OLD,
    programCode: 'K-1',
    programName: 'Eski',
    versionId: null,
    callId: null,
    callTitle: null,
    extraFacts: { ortaklikMuaf: true },
  };
  expect(typed({}, row)).toMatchObject({
    errors: {},
    payload: { ...declared, stage: 'izleme', extraFacts: { ortaklikMuaf: true }, programId: OLD },
  });
  // The catalogue's list no longer holds it.
  expect(fileForm([], ID, row).fields.find(({ key }) => key === 'programId')?.options).toEqual([
    { value: OLD, label: 'K-1 · Eski (arşivde)' },
  ]);
});

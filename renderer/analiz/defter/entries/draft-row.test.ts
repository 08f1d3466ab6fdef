/*
 * Checks how typed lines become entries, which error is named first, and when the VAT hint speaks.
 * The cases share one valid income line and override single fields of it.
 */
import { expect, test } from 'vitest';
import { convert, type DraftRow, newRow, vatHint } from './draft-row.ts';

/**
 * At the default rate of 20 this amount makes 100050 × 0.2 = 20010 kuruş, the 200,10 ₺ in the
 * expected messages. Its VAT of 0 differs from that but still converts.
 */
const row = (values: Partial<DraftRow> = {}): DraftRow => ({
  ...newRow(1, '2025-03-01', 'gelir'),
  description: 'Danışmanlık',
  amount: '1.000,50',
  vat: '0',
  ...values,
});

// Several cases break two fields at once to pin the order of the checks: the earlier field must be
// the one reported.
test.each<[string, Partial<DraftRow>]>([
  ['tarih seçin.', { entryDate: '', description: '' }],
  ['açıklama yazın.', { description: ' a ', amount: '' }],
  ['tutarı yazın.', { amount: ' ', vatRate: '' }],
  ['KDV oranı: boş alan sıfır sayılmaz; tutar yoksa 0 yazın.', { vatRate: '' }],
  ['KDV oranı 0 ile 100 arasında olmalıdır.', { vatRate: '120', vat: '' }],
  ['KDV tutarı: boş alan sıfır sayılmaz; tutar yoksa 0 yazın.', { vat: '', vatRate: '0', withholding: '' }],
  ['KDV tutarı: Bu oranla KDV 200,10 ₺ eder; KDV yoksa oranı da 0 yazın.', { vat: '' }],
  ['stopaj: Tutar negatif olamaz.', { withholding: '-1' }],
])('a line that lacks something says: %s', (message, values) => {
  // The valid first line shows that the message counts lines from 1 and names the failing one.
  expect(convert([row(), row(values)])).toEqual({ message: `2. satır: ${message}` });
});

test('a line becomes an entry; only a fee can be uncollected, only an expense has a category', () => {
  const typed = { collected: false, expenseCategory: 'kira' } as const;
  expect(
    convert([row({ ...typed, vatRate: '0,2' }), row({ ...typed, kind: 'gider', documentNo: ' A ' })]),
  ).toMatchObject({
    rows: [
      { amountMinor: 100050, vatRate: '0.2', collected: false, expenseCategory: null, documentNo: null },
      { vatRate: '0.2', collected: true, expenseCategory: 'kira', documentNo: 'A' },
    ],
  });
});

// An empty VAT counts as zero for the hint. The last case stays silent because a demirbas line may
// leave its VAT out on purpose.
test.each<[Partial<DraftRow>, boolean]>([
  [{ vat: '' }, true],
  [{ vat: '0' }, true],
  [{ vat: '200,10' }, false],
  [{ vat: '0', vatRate: '0' }, false],
  [{ vat: '0', kind: 'demirbas' }, false],
])('a line with %j says what its VAT rate makes: %s', (values, isSaid) => {
  expect(vatHint(row(values))).toBe(
    isSaid ? 'Bu oranla KDV 200,10 ₺ eder; KDV yoksa oranı da 0 yazın.' : null,
  );
});

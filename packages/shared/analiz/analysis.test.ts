/*
 * Checks where an account code stands in the chart of accounts, and how the period data of a run
 * becomes notes and one scope line for a report. HALF_YEAR feeds both period tests, so a change to
 * it moves the expected texts of each.
 */
import { expect, test } from 'vitest';
import { accountSection } from './account-section.ts';
import { periodBasisScope, periodBasisView, type RunPeriods, scopeWithBasis } from './period-basis.ts';

// Group and section are found separately: 14 has no name of its own and falls back to “14 grubu”,
// yet still gets its section. “01” keeps its zero because codes are text.
test.each([
  ['100.01', '10', 'Hazır Değerler', 'Dönen Varlıklar'],
  ['140', '14', '14 grubu', 'Dönen Varlıklar'],
  ['600', '60', '60 grubu', 'Gelir tablosu hesapları'],
  ['770', '77', '77 grubu', 'Maliyet hesapları'],
  ['800', '80', '80 grubu', 'Serbest hesaplar'],
  ['950', '95', '95 grubu', 'Nazım hesaplar'],
  ['012', '01', '01 grubu', 'Nazım hesaplar'],
  ['KASA', null, 'Tanınmayan hesap kodu', 'Diğer'],
])('account %s stands in its place of the chart', (code, groupCode, groupName, sectionLabel) => {
  expect(accountSection(code)).toMatchObject({ groupCode, groupName, sectionLabel });
});

const HALF_YEAR: RunPeriods = {
  snapshot: { profitBeforeTax: null },
  periodBasis: {
    periodMonths: 6,
    annualized: true,
    comparable: false,
    openingPeriodId: null,
    openingLabel: null,
    comparativePeriodId: 'p',
    comparativeLabel: '2024',
  },
};

test('a run tells what the length of its periods means for its figures', () => {
  const basis = periodBasisView(HALF_YEAR, 12);
  expect(basis).toMatchObject({
    periodDays: 182.5,
    summary: 'Açılış: yok · Karşılaştırma: 2024 · 6 aylık ara dönem (182,5 gün)',
    rerunSuggested: false,
  });
  // The array is compared whole, so the order and the number of the notes are fixed too.
  expect(basis.notes).toEqual([
    expect.stringContaining('yıllıklandırıldı (6 aylık tutar × 12 / 6)'),
    expect.stringContaining('Karşılaştırma dönemi (2024) farklı uzunlukta'),
    expect.stringContaining('Açılış bilançosu (önceki yıl sonu) bulunamadığı'),
  ]);

  expect(periodBasisView(HALF_YEAR, 12, true).summary).toContain('6 aylık hesap dönemi (');

  // A run without periodBasis counts as comparable, takes its opening label from previousLabel and
  // suggests a rerun.
  const old = periodBasisView({ previousLabel: '2023', snapshot: {} }, 12);
  expect(old).toMatchObject({ openingPeriodLabel: '2023', comparable: true, rerunSuggested: true });
  expect(old.notes).toHaveLength(2);
});

test('a report has the line on its periods once, below the period', () => {
  const entry = periodBasisScope(periodBasisView(HALF_YEAR, 12));
  expect(entry.value).toMatch(/tahmini\) · karşılaştırma dönemi farklı uzunlukta$/);
  const period = { label: 'Dönem', value: '2025' };
  const company = { label: 'Şirket', value: 'Ada' };
  const scope = scopeWithBasis([period, company], entry);
  expect(scope).toEqual([period, entry, company]);
  // toBe asks for the very same array: adding the line twice must change nothing.
  expect(scopeWithBasis(scope, entry)).toBe(scope);
  expect(scopeWithBasis([company], entry)).toEqual([company, entry]);
});

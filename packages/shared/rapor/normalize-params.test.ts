/*
 * Runs one set of specs through both ways of checking parameters: normalizeReportParams, which
 * resolves relative dates against a given day, and validateReportParams, which keeps them as they
 * are. Refusals are compared as whole lists, so their order and wording count too.
 */
import { expect, test } from 'vitest';
import { fieldIssuesOf } from '../errors/field-issues.ts';
import { normalizeReportParams, type RawReportParams, validateReportParams } from './normalize-params.ts';
import { COMPANY_PARAM, type ReportParamSpec, YORUM_PARAM } from './params.ts';
import { resolveRelativeDate } from './relative-dates.ts';

const sirket = '01ARZ3NDEKTSV4RRFFQ69G5FAV';
/**
 * Half past midnight on 3 March, local time: where clocks run an hour or more ahead of UTC, a date
 * read in UTC would be 2 March.
 */
const today = new Date(2024, 2, 3, 0, 30);
const SPECS: ReportParamSpec[] = [
  COMPANY_PARAM,
  YORUM_PARAM,
  { key: 'para', label: 'Para', type: 'paraBirimi' },
  { key: 'gun', label: 'Gün', type: 'tarih' },
  { key: 'not', label: 'Not', type: 'metin' },
  { key: 'arsiv', label: 'Arşiv', type: 'evetHayir', defaultValue: true },
];

function issuesOf(raw: RawReportParams, allowRelativeDates = false) {
  try {
    normalizeReportParams(SPECS, raw, { today, allowRelativeDates });
    return [];
  } catch (failure) {
    return fieldIssuesOf(failure).map(({ path, message }) => `${path}: ${message}`);
  }
}

// Only an empty text, null or undefined gives way to the default, so false outlasts the default
// true of arsiv. The note has exactly the 200 characters allowed.
test('what is empty takes its default, and "no" is not empty', () => {
  const not = 'a'.repeat(200);
  expect(normalizeReportParams(SPECS, { sirket, yorumlar: '', not, arsiv: false }, { today })).toEqual({
    sirket,
    yorumlar: 'evet',
    para: null,
    gun: null,
    not,
    arsiv: false,
  });
});

test('all that is wrong is told at once', () => {
  const raw = {
    x: 1,
    sirket: '',
    yorumlar: 'belki',
    para: 'tl',
    gun: '2025-02-30',
    not: 'a'.repeat(201),
    arsiv: 'evet',
  };
  // Unknown keys come first, then the specs in their own order. An empty sirket has no default and
  // is asked for as missing, while a filled but wrong one, as below, is called invalid.
  expect(issuesOf(raw)).toEqual([
    'x: "x" bu raporun parametresi değil.',
    'sirket: Şirket seçilmelidir.',
    'yorumlar: Program yorumlarını dahil et için listedeki seçeneklerden biri seçilmelidir.',
    'para: Para üç harfli para kodu olmalıdır (TRY, USD, EUR).',
    'gun: Gün geçerli bir tarih olmalıdır.',
    'not: Not en fazla 200 karakterlik bir metin olmalıdır.',
    'arsiv: Arşiv evet veya hayır olmalıdır.',
  ]);
  expect(issuesOf({ sirket: 'ADA' })).toEqual(['sirket: Şirket geçerli bir kayıt olmalıdır.']);
});

// February 2024 has 29 days, so 30 days before 3 March is 2 February. The January case shows the
// previous month crossing into the old year.
test.each([
  ['@bugun', today, '2024-03-03'],
  ['@7-gun-once', today, '2024-02-25'],
  ['@30-gun-once', today, '2024-02-02'],
  ['@ay-basi', today, '2024-03-01'],
  ['@onceki-ay-sonu', today, '2024-02-29'],
  ['@onceki-ay-basi', new Date(2025, 0, 10), '2024-12-01'],
  ['@yil-basi', today, '2024-01-01'],
])('%s', (token, day, date) => {
  expect(resolveRelativeDate(token, day)).toBe(date);
});

// With a valid sirket the single issue must come from gun: first because relative dates are off,
// then because the token is unknown.
test('a relative date counts only where it is allowed and known', () => {
  expect(issuesOf({ sirket, gun: '@bugun' })).toHaveLength(1);
  expect(issuesOf({ sirket, gun: '@yarin' }, true)).toHaveLength(1);
  const options = { today, allowRelativeDates: true };
  expect(normalizeReportParams(SPECS, { sirket, gun: '@ay-basi' }, options).gun).toBe('2024-03-01');
});

test('parameters for later runs keep their relative dates, a default among them', () => {
  const span: ReportParamSpec[] = [
    { key: 'baslangic', label: 'Başlangıç', type: 'tarih' },
    { key: 'bitis', label: 'Bitiş', type: 'tarih', defaultValue: '@bugun' },
  ];
  // No day is passed in, so nothing could be resolved here; the default goes through the same
  // check as a value that was sent.
  expect(validateReportParams(span, { baslangic: '@ay-basi' })).toEqual({
    baslangic: '@ay-basi',
    bitis: '@bugun',
  });
  expect(() => validateReportParams(span, { bitis: '@yarin' })).toThrow('Bitiş geçerli bir tarih olmalıdır.');
});

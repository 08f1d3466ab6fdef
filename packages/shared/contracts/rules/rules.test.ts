/*
 * Tests rules that look at several fields of a value together, each by the places where it reports
 * an issue. The sentences aren't compared, so they can be reworded freely. The expected paths are
 * compared as whole lists, so their order counts as well.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { checkSectorData } from '../../oran/sektor/data-file-rule.ts';
import { checkForecastBase } from '../karar/rules/forecast-base.ts';
import { checkExpenseClass } from '../tesvik/arge/expense-class-rule.ts';
import { requireKeyForShared } from '../tesvik/teknokent/shared-expense-key-rule.ts';
import { reportStatusRule } from '../tesvik/tubitak/report-status-rule.ts';

/** The places at which a rule finds something wrong. */
function pathsOf<Value>(rule: (value: Value, issues: z.RefinementCtx) => void, value: Value): string[] {
  // The custom schema has no check of its own and lets every value through, so all issues come
  // from the rule. A path such as ['setler', 1] becomes "setler.1", and a value without issues
  // gives an empty list.
  const checked = z.custom<Value>().superRefine(rule).safeParse(value);
  return (checked.error?.issues ?? []).map(({ path }) => path.join('.'));
}

/**
 * The starting point of each row below, which overrides single fields. By itself it lacks only the
 * project share.
 */
const gider = {
  expenseClass: 'amortisman',
  deductionBasis: 'esas',
  grantEligibility: 'uygun',
  capitalized: false,
};

// A share of "0" counts as given. The last row keeps the basis "esas" and yet needs a reason
// instead of a share, so the expense class decides there.
test.each([
  [{}, ['projectSharePercent']],
  [{ projectSharePercent: '0' }, []],
  [{ deductionBasis: 'belirsiz' }, []],
  [{ deductionBasis: 'esas_degil', grantEligibility: 'uygun_degil' }, ['deductionReason', 'grantReason']],
  [{ expenseClass: 'vergi_resim_harc', capitalized: true }, ['deductionReason', 'capitalizedOn']],
])('the R&D expense with %o lacks %o', (fields, paths) => {
  expect(pathsOf(checkExpenseClass, { ...gider, ...fields })).toEqual(paths);
});

test('a shared expense needs its whole key, with a reason of ten characters', () => {
  const key = { keyKind: 'alan', keyNumerator: '0', keyDenominator: '10' };
  expect(pathsOf(requireKeyForShared, { treatment: 'ortak' })).toHaveLength(4);
  // Eleven characters with the spaces but nine without them: the outer spaces don't count towards
  // the ten.
  expect(pathsOf(requireKeyForShared, { treatment: 'ortak', ...key, keyRationale: ' 123456789 ' })).toEqual([
    'keyRationale',
  ]);
  expect(pathsOf(requireKeyForShared, { treatment: 'ortak', ...key, keyRationale: '1234567890' })).toEqual(
    [],
  );
  expect(pathsOf(requireKeyForShared, { treatment: 'istisna' })).toEqual([]);
});

test('a forecast needs its base and a sent report its proof', () => {
  // Each case fills in the field of the other base, which shows that it can't stand in for the
  // missing one.
  expect(pathsOf(checkForecastBase, { base: 'elle', runId: 'x' })).toEqual(['manual']);
  expect(pathsOf(checkForecastBase, { base: 'analiz', manual: {} })).toEqual(['runId']);
  expect(pathsOf(reportStatusRule, { reportStatus: 'gonderildi' })).toEqual(['submittedOn', 'submissionRef']);
  expect(pathsOf(reportStatusRule, { reportStatus: 'taslak' })).toEqual([]);
});

test('a sector file names its source and holds each set once, with its quartiles in order', () => {
  const kaynak = { durum: 'yuklendi', dosyaAdi: 'a.xlsx', erisimTarihi: '2025-01-01' } as const;
  const set = { nace: 'C', duzey: 'kisim', yil: 2024, olcek: 'tum', oranlar: {} } as const;
  expect(pathsOf(checkSectorData, { kaynak: { durum: 'yuklenmedi' }, setler: [] })).toEqual([]);
  // Of three equal sets the first stands, and each repetition is reported at its own position.
  expect(pathsOf(checkSectorData, { kaynak: { durum: 'yuklenmedi' }, setler: [set, set, set] })).toEqual([
    'kaynak.durum',
    'kaynak',
    'setler.1',
    'setler.2',
  ]);
  // A median alone is enough, and a null median is no fault. The quartiles "9" and "10" pass only
  // when compared as numbers, since as text "9" comes after "10". ROA has them reversed, and YOK
  // has no value at all.
  const oranlar = {
    CARI_ORAN: { medyan: '1.0' },
    DSO: { altCeyrek: '9', medyan: null, ustCeyrek: '10' },
    ROA: { altCeyrek: '0.5', ustCeyrek: '0.4' },
    YOK: {},
  };
  // A letter doesn't go with "bolum", nor a number with "kisim". The third set has a fitting
  // level, so only its ratios are reported.
  expect(
    pathsOf(checkSectorData, {
      kaynak,
      setler: [
        { ...set, duzey: 'bolum' },
        { ...set, nace: '10' },
        { ...set, nace: 'D', oranlar },
      ],
    }),
  ).toEqual(['setler.0.duzey', 'setler.1.duzey', 'setler.2.oranlar.ROA', 'setler.2.oranlar.YOK']);
});

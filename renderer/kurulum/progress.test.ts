/*
 * Checks the pure functions behind the wizard: where a saved wizard resumes, why a step can't be
 * left yet, and what the summary says. No screen is rendered; the cases vary one saved record.
 */
import { expect, test } from 'vitest';
import { STEP } from '#shared/sirket/setup/wizard.ts';
import { EMPTY_WIZARD, nextReason, resume, summaryOf } from './progress.ts';

const saved = {
  status: 'devam',
  step: STEP.origins,
  origins: ['dosya'],
  companyId: 'c',
  periodId: 'p',
  sourceIds: [],
  completedAt: null,
  skippedAt: null,
  updatedAt: '',
  version: 1,
} as const;

// resume gets no sources here, so a reader step falls back to the program step although an id is
// saved. Step 55 lies among the program steps, which don't exist without a program, so the last
// step before them is taken. A completed wizard gives null and therefore undefined.
test.each([
  ['a saved step', { ...saved, origins: ['dosya' as const], sourceIds: [] }, STEP.origins],
  ['a step that is no longer there', { ...saved, origins: [], sourceIds: [], step: 55 }, STEP.origins],
  [
    'the choice of firms',
    { ...saved, origins: ['zirve' as const], sourceIds: [], step: STEP.firms },
    STEP.program,
  ],
  [
    'a step whose sources are gone',
    { ...saved, origins: ['gms' as const], sourceIds: ['k'], step: STEP.reader },
    STEP.program,
  ],
  [
    'a completed wizard, which begins anew,',
    { ...saved, origins: [], sourceIds: [], status: 'tamamlandi' as const },
    undefined,
  ],
])('%s resumes in its place', (_, state, step) => {
  expect(resume(state)?.step).toBe(step);
});

test('without its company a wizard goes on at the choice of one', () => {
  // The saved step lies beyond the company step, and the missing company caps it there.
  expect(resume({ ...saved, origins: ['dosya'], sourceIds: [] }, false, false)?.step).toBe(STEP.company);
});

test('each step says what is still missing', () => {
  const company = { ...EMPTY_WIZARD, step: STEP.company };
  expect(nextReason(company)).toBe('Şirket seçin veya ekleyin.');
  expect(nextReason({ ...company, companyId: 'c' })).toBe('Dönem seçin veya ekleyin.');
  expect(nextReason({ ...company, step: STEP.origins })).toBe('En az bir veri kaynağı seçin.');
  // A company without a period is named but isn't done yet.
  expect(summaryOf({ name: 'Ada' }, undefined, []).map(({ text, done }) => [text, done])).toEqual([
    ['Ada', false],
    ['Seçilmedi', false],
  ]);
});

/*
 * Checks the wording of the calculation steps and next actions against evaluations from the real
 * assessment code, not against hand-made ones. `preview` varies the province and the verification
 * while all other input stays fixed, and `texts` reduces the steps to one line each. A change in
 * the incentive rules can therefore fail these tests even when result.ts is untouched.
 */
import { expect, test } from 'vitest';
import type { YasamOnizlemesi } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { resolveIncentiveParameters } from '#shared/tesvik/yatirim/parameters.ts';
import { previewAssessment } from '#shared/tesvik/yatirim/yasam/assessment.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { assessmentCalcSteps, assessmentNextActions } from './result.ts';

/**
 * The amount is in minor units, 50 million lira. The declared technology is `diger`, so the high
 * technology class expected below can only have come from the code 21.20. The fixed date keeps the
 * parameters from moving with the calendar.
 */
const preview = (province: string | null, verified: boolean): YasamOnizlemesi =>
  figuresToDto(
    previewAssessment(
      {
        province,
        verified,
        district: null,
        manualRegion: null,
        industrialZone: false,
        ek5District: false,
        earthquakeZone: false,
        investmentKind: 'komple_yeni',
        investment: fromMinor(50_000_000_00),
        naceCode: '21.20',
        classification: 'nace_rev2_1',
        priorityClause: null,
        declaredTechnology: 'diger',
        targetProgram: 'hedef',
        priorityTopicDeclared: false,
        localTopicDeclared: false,
        usedAssets: false,
        electricity: false,
        financeInsurance: false,
        buildOperateModel: false,
        preApplicationSpending: false,
      },
      resolveIncentiveParameters([], '2026-06-01'),
    ),
  );

/**
 * A step without a value text falls back to its reason, so known and missing results can be
 * compared in one list.
 */
const texts = (evaluation: YasamOnizlemesi) =>
  assessmentCalcSteps(evaluation, []).map(({ valueText, missingReason }) => valueText ?? missingReason);

test('the steps tell what opened or closed each programme', () => {
  expect(texts(preview('Konya', true))).toEqual([
    '2. bölge',
    'Açık (teknoloji sınıfı: Yüksek teknoloji)',
    'Karşılanıyor',
    'Uygun görünüyor',
  ]);
  expect(texts(preview(null, false))).toEqual([
    'İl veya bölge girilmediği için bölge belirlenemedi.',
    'Kapalı: NACE doğrulanmalı',
    'Bölge veya parametre eksik olduğu için karşılaştırılamadı.',
    'Belirsiz',
  ]);
  // Sets `met` to null but keeps the required minimum, which must give the reason about the amount
  // and not the one about the region.
  const { minimumInvestment, ...rest } = preview('Konya', true);
  expect(texts({ ...rest, minimumInvestment: { ...minimumInvestment, met: null } })[2]).toBe(
    'Sabit yatırım tutarı girilmediği için karşılaştırılamadı.',
  );
  // A missing required answer outweighs an evaluation that is present: the single step replaces
  // all the others.
  expect(assessmentCalcSteps(preview('Konya', true), ['Sabit yatırım tutarı'])).toMatchObject([
    { label: 'Program uygunluğu', valueText: null, missingReason: expect.stringContaining('Sabit yatırım') },
  ]);
});

test('a code that nobody verified is the first thing to do', () => {
  expect(assessmentNextActions(preview('Konya', false))[0]?.label).toBe('NACE kodunu doğrulayın');
  // With a verified code just the two fixed actions are left.
  expect(assessmentNextActions(preview('Konya', true))).toHaveLength(2);
});

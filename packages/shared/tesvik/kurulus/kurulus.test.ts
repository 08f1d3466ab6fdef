/*
 * Pins the rules of a formation process from the wizard's answers to its completion. The earlier
 * tests check single verdicts, cross-checks and how the step templates fit the fields, and then
 * plan a whole process from answers. The last one evaluates steps and answers built by hand with
 * the helpers above it, so it doesn't depend on the templates.
 */
import { expect, test } from 'vitest';
import { devamVerdict } from './continuation.ts';
import { crossChecks } from './cross-checks.ts';
import { evaluateKurulus } from './evaluate.ts';
import { KURULUS_FIELDS } from './fields.ts';
import { answerIssues, plannedQuestions, plannedSteps } from './plan.ts';
import { KURULUS_STEP_TEMPLATES } from './steps.ts';
import { KURULUS_AREA_LABELS, KURULUS_KINDS } from './vocabulary.ts';

// A reference of blanks counts as no document, so the second row waits for one. 'toString' is
// there because every plain object inherits that name: a careless lookup among the known answers
// would find it, yet it must count as unanswered.
test.each([
  ['devam_belgeli', '12.03.2026 / 4411', 'devam_belgeli'],
  ['devam_belgeli', '   ', 'belge_bekliyor'],
  ['yeni_basvuru', null, 'yeni_gerekli'],
  ['bekliyor', '4411', 'yanitlanmadi'],
  ['toString', null, 'yanitlanmadi'],
])('the answer %s with the document %j means %s', (answer, authorityRef, verdict) => {
  expect(devamVerdict({ answer, authorityRef })).toBe(verdict);
});

test.each([
  ['sermaye_sirketi', { reasonTax: 'evet' }, ['Şirket türü yalnız vergi oranına göre seçilemez.']],
  ['sermaye_sirketi', { reasonLiability: 'hayir' }, ['Tür seçimi için en az bir gerekçeyi']],
  ['sahis_isletmesi', { reasonTax: 'evet', reasonIncentive: 'evet' }, []],
  [
    'tur_degisikligi',
    { fromType: 'LTD', toType: 'LTD' },
    ['Tür seçimi için', 'Yeni tür mevcut türle aynı olamaz.'],
  ],
  ['tur_degisikligi', { reasonCapital: 'evet', fromType: 'LTD', toType: '' }, []],
  ['sube', {}, []],
] as const)('answers of %s are checked against each other: %j', (kind, values, messages) => {
  // Comparing whole arrays fixes the number and order of the messages, while stringContaining
  // leaves their full wording open. LTD to LTD without a reason must give two: the missing reason
  // first, then the unchanged type.
  expect(crossChecks(kind, values).map(({ message }) => message)).toEqual(
    messages.map((start) => expect.stringContaining(start)),
  );
});

test('every kind has steps in all areas, and each answer that rules a step out is asked for', () => {
  const areas = Object.keys(KURULUS_AREA_LABELS);
  for (const kind of KURULUS_KINDS) {
    const steps = KURULUS_STEP_TEMPLATES.filter(({ kinds }) => kinds.includes(kind));
    // Both sides are sorted and freed of duplicates, so only a missing or foreign area fails.
    expect([...new Set(steps.map(({ area }) => area))].sort()).toEqual([...areas].sort());
    const questions = plannedQuestions(kind, {}).length;
    // Outside the 'kapsam' step, a question must change the plan: a template of this kind skips on
    // it, or 'hayir' leaves fewer incentive questions. Kinds without such questions compare 0 with
    // 0, so only skipWhen can satisfy them.
    for (const { key } of KURULUS_FIELDS[kind].filter((field) => field.step !== 'kapsam'))
      expect(
        steps.some(({ skipWhen }) => skipWhen?.field === key) ||
          plannedQuestions(kind, { [key]: 'hayir' }).length < questions,
        `${kind}: ${key}`,
      ).toBe(true);
  }
});

test('a process opens with what the answers leave in question', () => {
  const answers = { title: 'Nakil', otherRegistry: 'hayir', hasCertificate: 'hayir' };
  expect(answerIssues('merkez_nakli', answers)).toEqual([]);
  // Questions left open, such as hasEmployees, rule nothing out; only the 'hayir' for
  // otherRegistry does.
  const skipped = plannedSteps('merkez_nakli', answers).filter(({ state }) => state === 'uygulanmaz');
  expect(skipped).toEqual([
    expect.objectContaining({
      stepKey: 'sicil-kayit-belgesi',
      note: 'Sihirbazda sicil müdürlüğünün değişmediği belirtildi.',
    }),
  ]);
  expect(plannedQuestions('merkez_nakli', answers)).toEqual([
    'arge-belgesi',
    'devreden-arge',
    'destek-projeleri',
    'sgk-tesvikleri',
  ]);
  // Together with hasCertificate these leave no incentive in question, which rules out the
  // notification step, the last one in template order.
  const none = { hasResearchCentre: 'hayir', hasSupportProject: 'hayir', hasPayrollIncentive: 'hayir' };
  expect(plannedSteps('merkez_nakli', { ...answers, ...none }).at(-1)).toMatchObject({
    stepKey: 'tesvik-bildirim',
    state: 'uygulanmaz',
  });
  expect(answerIssues('tur_degisikligi', { title: 'x', fromType: 'KRAL', toType: 'AS' })[0]?.key).toBe(
    'fromType',
  );
});

/**
 * The area is the text before the first dash, 'sicil' for 'sicil-a'; rest comes last so that it
 * can override any default.
 */
const step = (key: string, state: 'bekliyor' | 'tamam' | 'uygulanmaz', rest = {}) => ({
  key,
  area: key.split('-')[0] ?? '',
  title: key,
  state,
  doneOn: null,
  evidenceRef: null,
  note: null,
  ...rest,
});
const answer = (questionKey: string, given: string, rest = {}) => ({
  questionKey,
  answer: given,
  authorityRef: null,
  newDocRef: null,
  carriedMinor: null,
  note: null,
  ...rest,
});

test('only documented steps and settled questions let a process be completed', () => {
  // Closed are sicil-a, which has evidence, and vergi-c, which has a note. sicil-b is done but
  // undocumented, so it counts as open with vergi-d.
  const steps = [
    step('sicil-a', 'tamam', { evidenceRef: 'TSG 11500' }),
    step('sicil-b', 'tamam'),
    step('vergi-c', 'uygulanmaz', { note: 'Şube yok' }),
    step('vergi-d', 'bekliyor'),
  ];
  const devam = [answer('yatirim-belgesi', 'yeni_basvuru'), answer('sgk-tesvikleri', 'bekliyor')];
  const open = evaluateKurulus({ phase: 'tescil', steps, devam });
  expect(open).toMatchObject({
    total: 4,
    closed: 2,
    open: 2,
    devamOpen: 2,
    canComplete: false,
    headline: '4 kontrol adımından 2 tanesi kapandı; 2 teşvik devamı sorusu açık.',
    blockers: ['2 kontrol adımı açık.', '2 teşvik devamı sorusu açık.'],
    next: ['vergi-d.', 'SGK prim teşvikleri sorusunu yanıtlayın.'],
    areas: [
      { area: 'sicil', closed: 1, open: 1 },
      { area: 'vergi', closed: 1, open: 1 },
    ],
  });
  expect(open.attention).toEqual([
    'sicil-b: Dayanak belgesi eksik.',
    'Yatırım teşvik belgesi: Kuruma bildirimde bulunun ya da yeni belge alın; belge bilgisini buraya yazın.',
  ]);

  // A new document settles 'yeni_basvuru'; 'sona_erer' needs none.
  const settled = {
    steps: steps.slice(0, 1),
    devam: [
      answer('yatirim-belgesi', 'yeni_basvuru', { newDocRef: 'B-77' }),
      answer('sgk-tesvikleri', 'sona_erer'),
    ],
  };
  expect(evaluateKurulus({ phase: 'tescil', ...settled })).toMatchObject({ canComplete: true, blockers: [] });
  expect(evaluateKurulus({ phase: 'vazgecildi', ...settled })).toMatchObject({
    canComplete: false,
    attention: [],
  });
});

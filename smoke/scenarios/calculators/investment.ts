/*
 * Sample analyses are run twice over: the feasibility study straight through the engine, then
 * every tool in the window with its own example button. Engine values are compared as plain
 * decimals, window values as Turkish text, so '59695.56' and '59.695,56' are the same net present
 * value. In the window each sample is calculated first and its result text judged next, with
 * pictures taken after that.
 */
import { YATIRIM_FIZIBILITE_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import { YATIRIM_ROUTES, type YatirimKind } from '#shared/karar/yatirim/kinds.ts';
import { calculateSample, clickTab, snapshot, textBySmokeId } from '../../actions/calculator.ts';
import type { Scene } from '../../scene/scene.ts';
import { scanBadText } from '../../text/bad-text.ts';

/** −1.000.000, 225.000, 3 × 325.000 and 440.053 at 15 %; the rate at which they are worth nothing. */
export async function smokeYatirimStep(scene: Scene): Promise<void> {
  const result = await scene.call('yatirim.hesapla', {
    companyId: scene.stage.companyId,
    analysis: { kind: 'fizibilite', input: YATIRIM_FIZIBILITE_ORNEK },
  });
  // Narrows the union of results, without which npv, irr and card could not be read below.
  if (result.kind !== 'fizibilite') throw new Error('Fizibilite yerine başka bir sonuç geldi.');
  scene.check('npv', result.npv.value, '59695.56');
  scene.check('irr', result.irr.value, '0.172688');
  scene.check('disclaimer', result.card.disclaimer.includes('yatırım tavsiyesi değildir'));
}

const BOTTOM = 100_000;
/** Worked out by hand for each tool's sample. */
const TOOLS: Readonly<Record<Exclude<YatirimKind, 'fizibilite'>, string>> = {
  // Five free flows from 120.000.000 of sales and their last one grown by 10 % for ever, at 28 %; less 18.000.000 of debt.
  dcf: '78.330.356,60',
  // 60 % × (24 + 1,1 × 6 + 2) + 40 % × 34 × (1 − 25 %).
  wacc: '%29,76',
  // The median of 114, 118,4, 112, 108,8 and 110 million.
  carpan: '112.000.000,00',
  // 3,60 × 1,18 ÷ (26 % − 18 %).
  temettu: '53,10',
  // The price that was given.
  tahvil: '94.500,00',
};

async function runSample({ stage: { window } }: Scene, route: string): Promise<string | null> {
  const clicked = await calculateSample(window, {
    route,
    example: { smoke: 'yatirim-ornek' },
    calculate: { smoke: 'yatirim-hesapla' },
  });
  // If either button was not clicked the answer is null, so a result that happens to be on the
  // page is not taken for this run's.
  return clicked.example && clicked.calculate ? textBySmokeId(window, 'yatirim-sonuc') : null;
}

/** Every investment tool gives for its sample what is worked out by hand. */
export async function smokeYatirimWindow(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  // The check can show three outcomes: true, false when the text lacks the amount, and null when
  // there was no text at all.
  const judge = (name: string, result: string | null, expected: string) =>
    scene.check(
      name,
      { result: result?.includes(expected) ?? result, badText: scanBadText(result ?? '') },
      { result: true, badText: [] },
    );

  // The reads down to the sensitivity tab rest on this run's page, so they must finish before the
  // loop below opens another tool.
  judge('fizibilite', await runSample(scene, YATIRIM_ROUTES.fizibilite), '59.695,56');
  scene.check('nbd', (await textBySmokeId(window, 'yatirim-nbd'))?.includes('59.695,56'));
  scene.check('ivo', (await textBySmokeId(window, 'yatirim-ivo'))?.includes('%17,27'));
  await snapshot(window, dataDir, 'smoke-yatirim.png', 0);
  await snapshot(window, dataDir, 'smoke-yatirim-grafik.png', 1500);
  // The chart is looked for only once its tab has opened; a missing tab is then reported once, not
  // twice.
  if (scene.check('hassasiyet', await clickTab(window, 'Hassasiyet')))
    scene.check('tornado', (await textBySmokeId(window, 'yatirim-tornado')) !== null);
  await snapshot(window, dataDir, 'smoke-yatirim-hassasiyet.png', BOTTOM);

  // The keys serve as the last part of the route and in the picture names. The type of TOOLS asks
  // for an amount for every kind but fizibilite, which is judged above.
  for (const [kind, expected] of Object.entries(TOOLS)) {
    judge(kind, await runSample(scene, `/karar/yatirim/${kind}`), expected);
    await snapshot(window, dataDir, `smoke-yatirim-${kind}.png`, 0);
    await snapshot(window, dataDir, `smoke-yatirim-${kind}-alt.png`, 1500);
    await snapshot(window, dataDir, `smoke-yatirim-${kind}-son.png`, BOTTOM);
  }
}

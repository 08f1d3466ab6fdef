import { calculateSample, snapshot } from '../../actions/calculator.ts';
import { afterPaint, probeScreen, waitUntil } from '../../probes.ts';
import type { Scene } from '../../scene/scene.ts';
import { MIN_WINDOW } from '../../screen-pass.ts';

interface PayrollCase {
  route: string;
  /** Worked out by hand for the booklet's example, with the law's values. */
  expected: string;
  file: string;
  /** One of the values was never confirmed. */
  unverified?: boolean;
}

const GROSS_NET: PayrollCase = {
  // January 2026: 50.000 − 7.000 − 500 of premiums; tax 42.500 × 15 % − 4.211,33; stamp 379,50 − 250,70.
  route: '/uyum/bordro/brut-net',
  expected: '40.207,53',
  file: 'smoke-bordro-brut-net.png',
};
const CASES: readonly PayrollCase[] = [
  GROSS_NET,
  {
    // The year's exemption at the minimum wage: 6 × 4.211,33, then 4.537,75 in July, which crosses 190.000, and
    // 5 × 28.075,50 × 20 %.
    route: '/uyum/bordro/yillik',
    expected: '57.881,23',
    file: 'smoke-bordro-yillik.png',
  },
  {
    // The same employee and one with the minimum wage: 40.207,53 + 28.075,50.
    route: '/uyum/bordro/toplu',
    expected: '68.283,03',
    file: 'smoke-bordro-toplu.png',
  },
  {
    // The ceiling 73.729,87 × (10 + 13/365) less 7,59 ‰, and 56 days of 100.000 ÷ 30 less 15 % and 7,59 ‰.
    route: '/uyum/bordro/kidem-ihbar',
    expected: '891.558,54',
    file: 'smoke-bordro-kidem-ihbar.png',
  },
  {
    // The whole premium of the employer: 9 × 33.030 × 21,75 %.
    route: '/uyum/bordro/sgk-tesvikleri',
    expected: '64.656,23',
    file: 'smoke-bordro-sgk-tesvikleri.png',
  },
  {
    // 100 an hour and 750 a day: 1.500 + 2.500 + 750 + 4.500 + 2.250 + 10.500.
    route: '/uyum/bordro/iscilik-alacaklari',
    expected: '22.000,00',
    file: 'smoke-bordro-iscilik-alacaklari.png',
    unverified: true,
  },
];

const RESULT = '[aria-label="Sonuç"]';
const RESULT_WAIT_MS = 15_000;
const FURTHER_DOWN = [800, 1600];

/** What the screen shows of the case; its pictures also go further down. */
async function runCase({ window, dataDir }: Scene['stage'], { route, expected, file }: PayrollCase) {
  const clicked = await calculateSample(window, {
    route,
    example: { label: 'Kitapçık örneği' },
    calculate: { label: 'Hesapla' },
  });
  const shows = (text: string, within: string) =>
    `document.querySelector('${within}')?.innerText.includes(${JSON.stringify(text)}) ?? false`;
  const found = await waitUntil(window, shows(expected, RESULT), RESULT_WAIT_MS);
  await afterPaint(window);
  const { overflowX, badText } = await probeScreen(window);
  await snapshot(window, dataDir, file);
  for (const [index, top] of FURTHER_DOWN.entries())
    await snapshot(window, dataDir, file.replace('.png', `-alt${index + 1}.png`), top);
  return {
    ...clicked,
    found,
    overflowX,
    badText,
    verificationBadge: await window.run<boolean>(shows('Doğrulanmalı', RESULT)),
    disclaimer: await window.run<boolean>(shows('bilgilendirme amaçlıdır', '#icerik')),
  };
}

/** Every payroll calculator gives for the booklet's example what the law's values give by hand. */
export async function smokeBordro(scene: Scene): Promise<void> {
  const play = async (one: PayrollCase) =>
    scene.check(one.file, await runCase(scene.stage, one), {
      ...{ example: true, calculate: true, found: true, overflowX: false, badText: [] },
      ...{ verificationBadge: one.unverified ?? false, disclaimer: true },
    });
  for (const one of CASES) await play(one);
  await scene.stage.window.setSize(MIN_WINDOW);
  await play({ ...GROSS_NET, file: 'smoke-bordro-min-brut-net.png' });
}

import {
  MEVZUAT_ANALIZ_ROUTE,
  MEVZUAT_ARA_ROUTE,
  MEVZUAT_ARASTIRMA_ROUTE,
  MEVZUAT_BUGUN_ROUTE,
  MEVZUAT_DEGISIKLIKLER_ROUTE,
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_GECMIS_ROUTE,
  MEVZUAT_IZLEME_ROUTE,
  MEVZUAT_OZELGE_ROUTE,
  MEVZUAT_RAPORLAR_ROUTE,
  MEVZUAT_ROUTE,
  MEVZUAT_SEKMESI,
} from '#shared/mevzuat/yerler.ts';
import type { ShellPage } from '#shell/types.ts';
import { waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { until } from '../scene/until.ts';
import { User } from '../user.ts';
import { typeInto } from './fields.ts';
import { checkScreens } from './screens.ts';

/** Longer queries are cut on the screen. */
const SHOWN_OF_QUERY = 40;

const testId = (name: string) => `[data-testid="${name}"]`;

/** Searches on the search screen; tells whether the query's result came. */
export async function ara(page: ShellPage, sorgu: string): Promise<boolean> {
  const button = `${testId('mevzuat-ara-dugme')}:not(:disabled)`;
  await waitUntil(page, `document.querySelector('${testId('mevzuat-ara-sorgu')}') !== null`);
  await typeInto(page, testId('mevzuat-ara-sorgu'), sorgu);
  await waitUntil(page, `document.querySelector('${button}') !== null`);
  await page.run(`document.querySelector('${button}').click()`);
  const shown = JSON.stringify(sorgu.slice(0, SHOWN_OF_QUERY));
  return waitUntil(
    page,
    `(document.querySelector('${testId('mevzuat-ara-ileti')}')?.innerText ?? '').includes(${shown})`,
  );
}

/** The screens of legislation tracking, the history of its texts aside. */
export const MEVZUAT_EKRANLARI: readonly string[] = [
  MEVZUAT_DEGISIKLIKLER_ROUTE,
  MEVZUAT_ANALIZ_ROUTE,
  MEVZUAT_BUGUN_ROUTE,
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_IZLEME_ROUTE,
  MEVZUAT_ARASTIRMA_ROUTE,
  MEVZUAT_OZELGE_ROUTE,
  MEVZUAT_RAPORLAR_ROUTE,
  MEVZUAT_ARA_ROUTE,
  `${MEVZUAT_ROUTE}?sekme=${MEVZUAT_SEKMESI.sekme}`,
];

/** Looks through screens and at the comparison of the two newest versions of a stored text, and photographs them. */
export async function gorunum(
  scene: Scene,
  adim: string,
  { ekranlar, belge }: { ekranlar: readonly string[]; belge: string },
): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  await user.opens(MEVZUAT_GECMIS_ROUTE);
  await user.presses(belge, testId('mevzuat-gecmis-belge'));
  await user.presses('Önceki sürümle karşılaştır');
  const compared = `document.querySelector('${testId('mevzuat-fark')}') !== null`;
  scene.check(`${adim}Karsilastirma`, await waitUntil(window, compared));
  const comparison = await window.run<string>('location.hash.slice(1)');
  await checkScreens(scene, adim, [comparison, ...ekranlar], `smoke-${scene.shortName}-${adim}`);
}

/** Waits until no analysis of the Gazette is under way. */
export const analizBekle = (scene: Scene): Promise<void> =>
  until(async () => (await scene.call('mevzuat.analizIlerleme', {})).acikAnalizler.length === 0);

import { join } from 'node:path';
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
import { capturePng, probeScreen, settle, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { until } from '../scene/until.ts';
import { User } from '../user.ts';
import { typeInto } from './fields.ts';

const RESULT_WAIT_MS = 10_000;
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
    RESULT_WAIT_MS,
  );
}

/** The screens of legislation tracking with their headings. */
export const MEVZUAT_EKRANLARI: Readonly<Record<string, string>> = {
  [MEVZUAT_DEGISIKLIKLER_ROUTE]: 'Mevzuat Değişiklikleri',
  [MEVZUAT_ANALIZ_ROUTE]: 'Gazete Analizi',
  [MEVZUAT_BUGUN_ROUTE]: 'Bugünün Resmî Gazetesi',
  [MEVZUAT_ESLEME_ROUTE]: 'Eşleme ve Etki',
  [MEVZUAT_IZLEME_ROUTE]: 'İzleme Listesi',
  [MEVZUAT_ARASTIRMA_ROUTE]: 'Mevzuat Araştırması',
  [MEVZUAT_OZELGE_ROUTE]: 'Özelge Arşivi',
  [MEVZUAT_RAPORLAR_ROUTE]: 'Mevzuat Raporları ve Bülten',
  [MEVZUAT_ARA_ROUTE]: 'Mevzuat Arama',
  [`${MEVZUAT_ROUTE}?sekme=${MEVZUAT_SEKMESI.sekme}`]: 'Ayarlar ve Hesabım',
};

/**
 * Looks through screens and compares the two newest versions of a stored text. Every screen must load, fit and show
 * only what users understand; the comparison stays open and is photographed.
 */
export async function gorunum(
  scene: Scene,
  adim: string,
  { ekranlar, belge }: { ekranlar: Readonly<Record<string, string>>; belge: string },
): Promise<void> {
  const { window, dataDir } = scene.stage;
  const user = new User(window);
  const tasanlar: string[] = [];
  const bozukMetinler: string[] = [];
  const look = async (ad: string, baslik: string, opened = true) => {
    const readiness = await settle(window);
    const { heading, overflowX, textOverflow, badText } = await probeScreen(window);
    if (!opened || readiness !== 'hazir' || heading !== baslik || overflowX) {
      tasanlar.push(ad);
      scene.facts[`${adim}_${ad}_kaynak`] = { readiness, heading, overflowX, textOverflow };
    }
    bozukMetinler.push(...badText.map(({ context }) => `${ad}: ${context}`));
  };
  for (const [route, baslik] of Object.entries(ekranlar)) {
    await user.opens(route);
    await look(route, baslik);
  }
  await user.opens(MEVZUAT_GECMIS_ROUTE);
  await user.presses(belge, testId('mevzuat-gecmis-belge'));
  await user.presses('Önceki sürümle karşılaştır');
  const compared = await waitUntil(window, `document.querySelector('${testId('mevzuat-fark')}') !== null`);
  await look('karsilastirma', 'Mevzuat Sürüm Geçmişi', compared);
  scene.check(adim, tasanlar, []);
  scene.check(`${adim}MetinTemiz`, bozukMetinler, []);
  await capturePng(window, join(dataDir, `smoke-${scene.shortName}-${adim}.png`));
}

/** Waits until no analysis of the Gazette is under way. */
export const analizBekle = (scene: Scene): Promise<void> =>
  until(async () => (await scene.call('mevzuat.analizIlerleme', {})).acikAnalizler.length === 0);

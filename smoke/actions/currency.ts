import { type ConverterAsset, convertAmount, converterRatesOf } from '#shared/kur/converter.ts';
import type { CryptoStripCurrency } from '#shared/kur/kripto.ts';
import type { ShellPage } from '#shell/types.ts';
import { settle, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { until } from '../scene/until.ts';
import { User } from '../user.ts';
import { clickSelector, waitForSelector } from './fields.ts';

/** Chooses a value in a searchable list. */
export async function pick(page: ShellPage, pickerId: string, value: string): Promise<boolean> {
  const list = `[data-secici="${pickerId}"]`;
  await clickSelector(page, `[data-testid="${pickerId}"]`);
  const option = `${list} [data-secenek="${value}"]`;
  return (
    (await waitForSelector(page, option)) &&
    (await clickSelector(page, option)) &&
    waitUntil(page, `document.querySelector('${list}') === null`)
  );
}

/** What the conversion gives at the stored rates, outside the window; none when one of them is missing. */
export async function engineValue(
  scene: Scene,
  amount: string,
  from: ConverterAsset,
  to: ConverterAsset,
): Promise<string | null> {
  const [rates, coins] = await Promise.allSettled([
    scene.call('kur.latestAll', {}),
    scene.call('kripto.liste', {}),
  ]);
  if (rates.status === 'rejected' || coins.status === 'rejected') return null;
  const result = convertAmount({
    amount,
    from,
    to,
    fxSide: 'forexSelling',
    rates: converterRatesOf(rates.value, coins.value),
  });
  return result.status === 'ok' ? result.value.toFixed() : null;
}

/** Turns the strip of the top bar to its rates or to its crypto prices. */
export async function showGroup(page: ShellPage, group: 'doviz' | 'kripto'): Promise<boolean> {
  await clickSelector(page, `[data-testid="serit-nokta-${group}"]`);
  return waitForSelector(page, `[data-serit-grup="${group}"][data-etkin="true"]`);
}

/** Chooses the currency of the strip's crypto prices on the settings screen. */
export async function pickStripCurrency(scene: Scene, code: CryptoStripCurrency): Promise<boolean> {
  const { window } = scene.stage;
  const user = new User(window);
  const choice = `[data-kart="kur-kripto"] [data-testid="serit-para-${code}"]:not(:disabled)`;
  await user.opens('/yonetim/ayarlar');
  await settle(window);
  const found = await waitForSelector(window, choice);
  await clickSelector(window, choice);
  if (found) await until(async () => (await scene.call('kripto.latest', {})).stripCurrency === code);
  await user.opens('/');
  await settle(window);
  return found;
}

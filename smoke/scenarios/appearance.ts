/*
 * Two scenarios drive the running window and compare what it shows with fixed values. One applies
 * each look in turn, probes the colours the page ends up with and has the user's saved look put
 * back at the end. The other feeds prices in from a faked network, puts the same sums to the
 * engine and to the converter dialog, and then reads the price strip in lira and in dollars. Order
 * matters there: the first check needs prices to be absent, the later ones need the refresh.
 */
import { apply, type PaletteProbe, probeCode } from '../actions/appearance.ts';
import { engineValue, pick, pickStripCurrency, showGroup } from '../actions/currency.ts';
import { closeDialog } from '../actions/dialogs.ts';
import { clickSelector, typeInto, waitForSelector } from '../actions/fields.ts';
import { reloadAndWait, waitUntil } from '../probes.ts';
import { fakeNetwork } from '../scene/network.ts';
import type { Scene } from '../scene/scene.ts';

/**
 * Klasik comes last and has no palette attribute in its selector, so its null palette also shows
 * that the look before it was taken off.
 */
const LOOKS = [
  {
    palette: 'okyanus',
    theme: 'acik',
    selector: '[data-palette="okyanus"]',
    accent: 'rgb(31, 99, 181)',
  },
  {
    palette: 'zeytin',
    theme: 'koyu',
    selector: '.dark[data-palette="zeytin"]',
    accent: 'rgb(169, 199, 101)',
  },
  { palette: 'klasik', theme: 'acik', selector: ':root', accent: 'rgb(11, 119, 109)' },
] as const;

/** The whole window wears the palette and the theme that its user has saved. */
export async function renkPaleti(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const { palette: usualPalette, theme: usualTheme } = await scene.call('settings.get', {});
  scene.atEnd(() => apply(scene, usualPalette, usualTheme));
  for (const { palette, theme, selector, accent } of LOOKS) {
    const name = `${palette}, ${theme}`;
    scene.check(`${name}: uygulandı`, await apply(scene, palette, theme));
    // The shadow and the border colour are split off because neither has one exact value to meet:
    // the first must contain the accent, the second must differ from it.
    const { activeShadow, headerBorderColor, ...seen } = await window.run<PaletteProbe>(probeCode(selector));
    scene.check(name, seen, {
      palette: palette === 'klasik' ? null : palette,
      dark: theme === 'koyu',
      accent,
      expectedAccent: accent,
      mark: accent,
      brand: 'rgb(15, 42, 71)',
      headerBorderWidth: '1px',
    });
    scene.check(`${name}: etkin menü`, activeShadow?.includes(accent));
    // Calm: the palette colours what is chosen, not the frame.
    scene.check(`${name}: üst çubuk`, headerBorderColor !== null && headerBorderColor !== accent);
  }
}

const COINS = [
  { id: 'bitcoin', symbol: 'btc', name: 'Bitcoin', current_price: 4_192_770, market_cap_rank: 1 },
  { id: 'ethereum', symbol: 'eth', name: 'Ethereum', current_price: 150_000.5, market_cap_rank: 2 },
];
const DOLLARS = { bitcoin: { usd: 100_000 }, ethereum: { usd: 3577.6 } };

/** Prices as the service gives them: a list in lira, then the same in dollars. */
const priceService: typeof fetch = async (address) =>
  Response.json(String(address).includes('/coins/markets') ? COINS : DOLLARS);

async function withPrices(scene: Scene): Promise<void> {
  // The settings are read again on each call, so the closing call sends the version of that moment
  // and not the one from the start. It also writes TRY again after the scenario has picked
  // dollars.
  const setPrices = async (enabled: boolean) => {
    const { watchlist, settingsVersion: version } = await scene.call('kripto.latest', {});
    await scene.call('kripto.updateSettings', { enabled, watchlist, stripCurrency: 'TRY', version });
  };
  scene.atEnd(() => setPrices(false));
  await setPrices(true);
  fakeNetwork(scene, priceService);
  const { status } = await scene.call('kripto.refresh', {});
  scene.check('fiyatlar alındı', status, 'guncellendi');
  await reloadAndWait(scene.stage.window, 'ana');
}

/** At the run's rates: a dollar costs 41,9277 TL, a pound 55,6789 TL. */
const CONVERSIONS = [
  ['1.000', '1000', 'fx:USD', 'TRY', '41927.7'],
  ['250,5', '250.5', 'fx:GBP', 'TRY', '13947.56445'],
  ['0,5', '0.5', 'crypto:bitcoin', 'fx:USD', '50000'],
] as const;

/** The converter gives in the window what the stored rates give; the strip tells prices in the chosen currency. */
export async function donusturucuVeSerit(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  // Has to come before withPrices: null is the expected answer only while bitcoin has no price.
  scene.check('fiyat yokken', await engineValue(scene, '1', 'crypto:bitcoin', 'TRY'), null);
  await withPrices(scene);
  scene.check('sıfır tutar', await engineValue(scene, '0', 'fx:USD', 'TRY'), null);

  await clickSelector(window, '[data-testid="donusturucu-ac"]');
  scene.check('dönüştürücü açıldı', await waitForSelector(window, '[data-testid="donusturucu-from"]'));
  // The window gets the Turkish spelling and the engine a decimal point: '250,5' and '250.5' both
  // give 250,5 × 55,6789 = 13.947,56445.
  for (const [typed, amount, from, to, expected] of CONVERSIONS) {
    const picked = [await pick(window, 'donusturucu-from', from), await pick(window, 'donusturucu-to', to)];
    await typeInto(window, '#donusturucu-tutar', typed);
    const shown = `document.querySelector('[data-testid="donusturucu-sonuc"]')?.dataset.deger`;
    // The result of the row before may still stand in the dialog, so reading at once could catch
    // the old amount.
    await waitUntil(window, `${shown} === ${JSON.stringify(expected)}`);
    scene.check(
      `${typed} ${from} → ${to}`,
      { picked, window: await window.run(shown), engine: await engineValue(scene, amount, from, to) },
      { picked: [true, true], window: expected, engine: expected },
    );
  }
  await closeDialog(window);

  // Runs of white space become one blank, so that symbol and price can be matched as one string.
  // It throws when the crypto group is not in the page, hence the showGroup calls before it.
  const strip = () =>
    window.run<string>(
      `document.querySelector('[data-serit-grup="kripto"]').innerText.replace(/\\s+/g, ' ').trim()`,
    );
  scene.check('kripto fiyatları seçildi', await showGroup(window, 'kripto'));
  scene.check('TL fiyatı', (await strip()).startsWith('BTC 4.192.770,00'));
  scene.check('dolar seçildi', await pickStripCurrency(scene, 'USD'));
  await showGroup(window, 'kripto');
  scene.check('dolar fiyatı', (await strip()).startsWith('BTC 100.000,00'));
  scene.check('döviz kurları seçildi', await showGroup(window, 'doviz'));
}

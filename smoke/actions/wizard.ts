import type { ShellPage } from '#shell/types.ts';
import { inPage, waitUntil } from '../probes.ts';
import { go, press } from './calculator.ts';
import { clickSelector, waitForSelector } from './fields.ts';

const RESUME = '[data-wizard-resume]';

/** Opens a screen whose wizard then stands as at first: what was left half-way in it is given up. */
export async function openFresh(page: ShellPage, route: string, wizard = '[data-wizard]'): Promise<boolean> {
  // From another screen, so that the wizard is drawn anew.
  await go(page, '/');
  await go(page, route);
  if (!(await waitForSelector(page, wizard))) return false;
  // Its buttons are locked while it looks for what was left, and until the user has decided.
  const decided = `!document.querySelector('[data-wizard-toggle]:disabled')`;
  await waitUntil(page, `${decided} || document.querySelector('${RESUME}') !== null`);
  if (await page.run(decided)) return true;
  return (await press(page, { label: 'Yeni başla' })) && waitUntil(page, decided);
}

/** Takes a VAT exemption wizard, all on one page, from its sample to its result. */
export async function runWizard(page: ShellPage, key: string): Promise<boolean> {
  const wizard = `[data-kdv-sihirbaz="${key}"] [data-wizard]`;
  if (!(await openFresh(page, `/tesvik/istisna/kdv?sihirbaz=${key}`, wizard))) return false;
  const onOnePage = `${wizard}[data-wizard-mode="hizli"]`;
  if (!(await page.run(`document.querySelector('${onOnePage}') !== null`)))
    await clickSelector(page, `${wizard} [data-wizard-toggle]`);
  await waitForSelector(page, onOnePage);
  await clickSelector(page, '[data-kdv-ornek]');
  return (await inPage(page, submit)) && waitForSelector(page, `[data-kdv-sonuc="${key}"]`);
}

function submit(): boolean {
  const buttons = document.querySelectorAll<HTMLButtonElement>('[data-wizard] button[type="submit"]');
  const button = [...buttons].find(({ textContent }) => textContent?.includes('Hesapla'));
  button?.click();
  return button !== undefined;
}

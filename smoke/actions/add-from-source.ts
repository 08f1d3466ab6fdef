// From the home screen to the firms of an accounting program.
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import type { ShellPage } from '#shell/types.ts';
import { settle } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { clickButton, clickSelector, pressKey, waitForSelector } from './fields.ts';

export const ADD_WINDOW = '[data-testid="kaynaktan-ekle-penceresi"]';
const SWITCHER = '[data-sirket-secici]';
const ADD_FROM_SOURCE = '[data-sirket-eylem="kaynak"]';
const FOLDER_CARD = `${ADD_WINDOW} [data-kaynak-turu="klasor"]:not(:disabled)`;

const pressKeyOn = async (page: ShellPage, selector: string, key: string) => {
  await page.run(`document.querySelector(${JSON.stringify(selector)})?.focus()`);
  await pressKey(page, key, selector);
};

/** Opens the company switcher; tells whether firms can be added from there. */
export async function openCompanyMenu(page: ShellPage): Promise<boolean> {
  await pressKeyOn(page, SWITCHER, 'ArrowDown');
  return waitForSelector(page, ADD_FROM_SOURCE);
}

/** Opens the window that adds firms of an accounting program. */
export async function openAddWindow(page: ShellPage): Promise<boolean> {
  await page.run("location.hash = '#/'");
  await settle(page, 400, 5000);
  if (!(await openCompanyMenu(page))) return false;
  await pressKeyOn(page, ADD_FROM_SOURCE, 'Enter');
  return waitForSelector(page, ADD_WINDOW);
}

/** … and chooses there to take them from the program's folder. */
export const openWizard = async (page: ShellPage): Promise<boolean> =>
  (await openAddWindow(page)) && clickSelector(page, FOLDER_CARD);

/** … and goes on to the firms of this folder. */
export async function openWizardAndScan({ stage }: Scene, folder: string): Promise<boolean> {
  const { window, core } = stage;
  if (!(await openWizard(window))) return false;
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });
  return (
    (await clickButton(window, 'Program klasörünü seç ve tara', ADD_WINDOW)) &&
    (await waitForSelector(window, `${ADD_WINDOW} [data-klasor-program]`)) &&
    (await clickButton(window, 'İleri', ADD_WINDOW)) &&
    waitForSelector(window, `${ADD_WINDOW} [data-klasor-listesi]`)
  );
}

import type { ShellPage } from '#shell/types.ts';
import { clickSelector, waitForSelector } from './fields.ts';

export const RATIO_WINDOW = '[role="dialog"]:has([data-oran-bolum])';

/** Opens what there is to know of a ratio, from its name on the screen. */
export const openRatio = async (page: ShellPage, code: string): Promise<boolean> =>
  (await clickSelector(page, `[data-oran-kodu="${code}"]`)) &&
  waitForSelector(page, '[data-oran-bolum="Ne yapmalı"]');

/*
 * Turns report titles into the names shown in lists. Both exported functions look for a screen
 * with the same name and fall back to the capitalized title when there is none.
 */
import { MODULE_IDS, MODULE_LABELS } from '#shared/access/modules.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { capitalized } from '#shared/text/folding.ts';

const ENDING = ' raporu';

/**
 * Turkish lowercasing is needed because "I" must become "ı" and "İ" must become "i"; the default
 * rules would miss such matches.
 */
const folded = (text: string) => text.trim().toLocaleLowerCase('tr').replace(/\s+/g, ' ');

function screenOf(title: string, screenTitles: readonly string[]): string | undefined {
  const whole = folded(title);
  // "sektör  KIYASI Raporu " folds to "sektör kıyası raporu"; without the ending, "sektör kıyası"
  // equals the folded screen name.
  const base = whole.endsWith(ENDING) ? whole.slice(0, -ENDING.length) : whole;
  return screenTitles.find((screen) => folded(screen) === base);
}

/** A report that has a screen is listed under that screen's name. */
export function reportCatalogTitle(title: string, screenTitles: readonly string[]): string {
  const screen = screenOf(title, screenTitles);
  return screen ? screen + ENDING : capitalized(title.trim());
}

/** Where a saved report came from. */
export function reportSourceScreen(
  { title, reportCode, moduleId }: Pick<GeneratedReport, 'title' | 'reportCode' | 'moduleId'>,
  screenTitles: readonly string[],
): string {
  const isTable = reportCode === TABLE_REPORT_CODE;
  // A moduleId that is not in MODULE_IDS takes the label of "rapor", so the lookup always has a
  // valid key.
  const module = MODULE_LABELS[MODULE_IDS.find((id) => id === moduleId) ?? 'rapor'];
  // Table reports skip the screen search, so they are always written as module, title and
  // "(tablo)", even when the title equals a screen name.
  const screen = isTable ? undefined : screenOf(title, screenTitles);
  return screen ?? `${module} › ${capitalized(title.trim())}${isTable ? ' (tablo)' : ''}`;
}

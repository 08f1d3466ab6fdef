/*
 * Turns a screen key into its menu place, adding the view after " > " only for screens that define
 * one.
 */
import { OZET_SCREENS, type SummaryScreenKey } from '#shared/ozet/screens.ts';
import { screenPlace } from '../../../app/routes/registry.ts';

/** Where the menu has a summary's screen. */
export function ozetScreenLabel(key: SummaryScreenKey): string {
  const screen = OZET_SCREENS[key];
  const place = screenPlace(screen.path);
  return 'view' in screen ? `${place} > ${screen.view}` : place;
}

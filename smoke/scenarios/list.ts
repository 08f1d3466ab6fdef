import type { Scenario } from '../scene/run-scenario.ts';
import { takvimDosyasi } from './calendar-file.ts';
import { ikinciCekirdek } from './second-core.ts';
import { geciciSirket } from './temporary-company.ts';

/**
 * What the self-check plays, in this order: one line for each scenario. Those that need the company "SMK" empty come
 * first, those that fill it after them; the others bring a company of their own.
 */
export const SCENARIOS: readonly Scenario[] = [
  { code: 'ikinci-cekirdek', name: 'ikinci çekirdek', inWindow: false, run: ikinciCekirdek },
  { code: 'gecici-sirket', name: 'geçici şirket', inWindow: true, run: geciciSirket },
  { code: 'smokeWp166', name: 'vergi takvimi dosyası', inWindow: true, run: takvimDosyasi },
];

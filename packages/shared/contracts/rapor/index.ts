/*
 * Gathers the report contracts of all six modules into one tuple; a new contract list has to be
 * spread here to become part of it.
 */
import { appearanceContracts } from './appearance.ts';
import { degerlendirmeContracts } from './degerlendirme.ts';
import { paylasimContracts } from './paylasim.ts';
import { raporContracts } from './rapor.ts';
import { scheduleContracts } from './schedules.ts';
import { shareContracts } from './share.ts';

export const raporOperations = [
  ...raporContracts,
  ...degerlendirmeContracts,
  ...appearanceContracts,
  ...scheduleContracts,
  ...paylasimContracts,
  ...shareContracts,
] as const;

/*
 * Joins the procedure lists of five neighbouring modules into one readonly tuple, in which each
 * entry keeps its own type.
 */
import { gorevContracts } from './gorev.ts';
import { merkezContracts } from './merkez.ts';
import { ofisRecordContracts } from './ofis-records.ts';
import { ofisViewContracts } from './ofis-views.ts';
import { vergiTakvimiContracts } from './vergi-takvimi.ts';

export const takvimOperations = [
  ...vergiTakvimiContracts,
  ...gorevContracts,
  ...ofisViewContracts,
  ...ofisRecordContracts,
  ...merkezContracts,
] as const;

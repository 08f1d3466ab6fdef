/*
 * Joins the contract lists of this folder into one tuple; as const keeps each operation's own type
 * instead of a common one.
 */
import { analizYuklemeContracts } from './analiz-yukleme.ts';
import { levhaOturumContracts } from './levha-oturum.ts';
import { veriAkisiContracts } from './veri-akisi.ts';
import { yevmiyeContracts } from './yevmiye.ts';
import { yuklemeOturumuContracts } from './yukleme-oturumu.ts';

export const belgeOperations = [
  ...veriAkisiContracts,
  ...yuklemeOturumuContracts,
  ...analizYuklemeContracts,
  ...yevmiyeContracts,
  ...levhaOturumContracts,
] as const;
